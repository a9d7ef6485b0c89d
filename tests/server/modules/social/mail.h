// The player's mail, for the rules that write to him.
#pragma once
#include "server/world.h"

inline constexpr PlayerPart MAILS{"mails"};

// `summary`: a MailShortInfo without its id, time and state. `detail`: what the whole letter has beyond that. The
// player hears of it at once, unless it is `ago` seconds old. Returns its id.
std::string sendMail(World& world, Json summary, Json detail = Json::object(), int64_t ago = 0);
// Tells the player by mail of something that has happened.
void mailNews(World& world, const std::string& title, const std::string& text);
// A letter from somebody else, which the player doesn't get when he has blocked him.
void mailLetter(World& world, const Cast::Person& from, const std::string& title, const std::string& text);
// Sends the player what he has won in something that is over, with a word about it. Without prizes there is no letter.
void mailPrizes(World& world, const std::string& title, const std::string& text, const std::vector<RewardItem>& prizes);
