// A team as the player arranges it: six posts of soldiers and, apart from them, the adviser who leads it.
#pragma once
#include <vector>

#include "framework/id.h"
#include "platform/core/fields.h"

// One line of a team as messages and stored records have it.
struct TeamSlot {
  static constexpr int ADVISER = 9;
  int post = 0;  // 1 to 6 are soldiers
  int typeid_ = 0, num = 0;
  Id adviserId = {};  // of the adviser alone
  int adviserLv = 0;
  FIELDS(post, typeid_, num, adviserId, adviserLv)
  bool operator==(const TeamSlot&) const = default;
};
using TeamSlots = std::vector<TeamSlot>;
