// An army as reports tell of it: who stood at each post and fell there, its adviser and its war book.
#pragma once
#include <optional>
#include <vector>

#include "platform/core/fields.h"

struct ReportPost {
  int post = 0, typeId = 0;  // a soldier kind, or a monster
  int lostNum = 0, allNum = 0, heroTypeId = 0;
  FIELDS(post, typeId, lostNum, allNum, heroTypeId)
};
struct ReportWarBook {
  int warBookFightId = 0, skillLevel1 = 0, skillLevel2 = 0;
  FIELDS(warBookFightId, skillLevel1, skillLevel2)
};
struct ReportAdviser {
  int typeid_ = 0, level = 0;
  FIELDS(typeid_, level)
};

struct ReportArmy {
  std::vector<ReportPost> posts = {};
  ReportAdviser adviser = {};
  std::optional<ReportWarBook> warBook = {};
};
