// A place in a team as it travels: posts 1 to 6 are soldiers, 9 is the adviser.
#pragma once
#include <optional>

#include "framework/id.h"
#include "platform/core/fields.h"

struct TeamSlot {
  static constexpr int ADVISER = 9;
  int post = 0, typeid_ = 0, num = 0;
  std::optional<Id> adviserId = {};
  std::optional<int> adviserLv = {};
  FIELDS(post, typeid_, num, adviserId, adviserLv)
};
