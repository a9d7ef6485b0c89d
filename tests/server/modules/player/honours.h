// What a player wears for what he has done.
#pragma once
#include "server/world.h"

inline constexpr PlayerPart PENDANTS{"pendantHas"};

// Titles and head frames, each with the moment of its "end".
struct Honours {
  Json titles = Json::array(), frames = Json::array();
};
// Honours without an end, which stay as long as what they come from, such as a held city.
struct StandingHonours {
  std::vector<int> ids;
};

// Gives a title, and the head frame of the same number, for this many seconds from now.
void honour(World& world, int title, int64_t seconds);
void winPendant(World& world, int pendant);
Json wornHonours(World& world);  // as the player's lines in the chat tell of them
