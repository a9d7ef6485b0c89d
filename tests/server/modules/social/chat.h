// Who says what to whom.
#pragma once
#include "game/proxy/social/chat_proxy.h"
#include "server/world.h"

// A line of the chat as the client gets it; the speaker is the player or one of the cast.
Json chatLine(World& world, const std::string& name, ChatChannel channel, const std::string& text);

// One of the cast says something, in a channel or to the player alone. What those say whom the player has blocked
// doesn't reach him.
void sayInChannel(World& world, Json line);
void whisper(World& world, const std::string& name, const std::string& text);

// Keep for later logins what was said in a channel: a line, or the message 250000 in which somebody shows something.
void rememberLine(World& world, const Json& line);
void rememberShown(World& world, const Json& shown);

bool isBlocked(World& world, BlockedIn where, const std::string& playerId);

// Names that the player can't take: his lines would be taken for another's, or for the world's own notices.
constexpr auto noticeName = "系统";
bool isNameTaken(const World& world, const std::string& name);
