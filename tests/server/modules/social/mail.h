// The player's mail, for the rules that write to him.
#pragma once
#include "server/world.h"

// `summary`: a MailShortInfo without its id, time and state. He hears of it at once.
void sendMail(World& world, Json summary);
