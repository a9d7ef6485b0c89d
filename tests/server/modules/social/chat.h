// Who says what to whom.
#pragma once
#include "server/world.h"

enum class Channel { PRIVATE, WORLD, LEGION };

// A line of the chat as the client gets it; the speaker is the player or one of the cast.
Json chatLine(World& world, const std::string& name, Channel channel, const std::string& context);
// Lets one of the cast say something, in a channel or to the player alone, unless the player has blocked him.
void sayInChannel(World& world, Json line);
void whisper(World& world, const std::string& name, const std::string& context);
// Keep a line of a channel, and what was shown in one (as message 250000 has it, with its line), for later logins.
void rememberLine(World& world, const Json& line);
void rememberShown(World& world, const Json& shown);
enum class BlockedIn;  // game/proxy/social/chat_proxy.h
bool isBlocked(World& world, BlockedIn where, const std::string& playerId);
// Names that the player can't take: his lines would be taken for another's, or for the world's own notices.
constexpr auto noticeName = "系统";
bool isNameTaken(const World& world, const std::string& name);
// Finds another player by his id or his name, as requests name him. None for the player himself.
const Cast::Person* findOther(const World& world, const Json& request, const char* nameField);
