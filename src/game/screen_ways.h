// Ways to screens to which several others lead, with whatever stands before them.
#pragma once
#include "framework/table.h"

class ScreenWays {
 public:
  // Leads to where a task can be done now, by its columns jumpmodule and reaches. One that members do for their legion
  // names the page where a player finds one: withoutLegion. True when he is on his way there; otherwise he stays where
  // he is, and has been told why.
  static bool toTask(const Row& task);
  static bool toBandits(int level);  // to a camp that can be fought, of that level at least if there is one
};
