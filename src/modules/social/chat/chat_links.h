// What a line of the chat leads to: a hero, an item or a report that somebody shared, a place of the world map, the
// screen that a notice tells of.
#pragma once
#include "game/proxy/social/chat_proxy.h"

class BasicModule;

void openChatLink(BasicModule& chat, const ChatInfo& line);  // only for lines with a `share`
