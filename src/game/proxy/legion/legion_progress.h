// How far a legion has come with one of its halls or sciences: what its members have gathered, and what the next level
// takes.
#pragma once
#include <cstdint>

struct LegionProgress {
  static constexpr int usualTop = 30;  // the highest level of most halls
  int level = 0, top = 0;
  int64_t gathered = 0, needed = 0;
  bool isTop() const { return level >= top; }
  bool canRise() const { return !isTop() && gathered >= needed; }
};
