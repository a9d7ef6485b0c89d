// Who says what to whom.
#pragma once
#include "server/world.h"

enum class Channel { PRIVATE, WORLD, LEGION };

// A line of the chat as the client gets it; the speaker is the player or one of the cast.
Json chatLine(World& world, const std::string& name, Channel channel, const std::string& context);
void sayInChannel(World& world, Json line);  // everybody in the channel hears the line
// Keeps what was shown in a channel, as 250000 tells it with its line: whoever logs in later sees it, too.
void rememberShown(World& world, const Json& shown);
bool hasLegion(const World& world);
// Finds another player by his id or his name, as requests name him. None for the player himself.
const Cast::Person* findOther(const World& world, const Json& request, const char* name);
