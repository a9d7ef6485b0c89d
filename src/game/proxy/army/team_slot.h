// The places of a team, as messages and stored records have them.
#pragma once
#include <vector>

#include "framework/id.h"
#include "platform/core/fields.h"

struct TeamSlot {
  static constexpr int ADVISER = 9;
  int post = 0;  // 1 to 6: soldiers; ADVISER: who leads them all
  int typeid_ = 0, num = 0;
  Id adviserId = {};  // zero in the soldiers' slots
  int adviserLv = 0;
  int heroType = 0;  // the post's hero, told only of other players' teams
  FIELDS(post, typeid_, num, adviserId, adviserLv, heroType)
  bool operator==(const TeamSlot&) const = default;

  bool isAdviser() const { return post == ADVISER || post == 19; }  // the server may send either number
  bool isFilled() const { return typeid_ > 0 && num > 0; }
  bool isSoldiers() const { return !isAdviser() && isFilled(); }
};
using TeamSlots = std::vector<TeamSlot>;

const TeamSlot* adviserOf(const TeamSlots& slots);  // null: the team has no adviser
