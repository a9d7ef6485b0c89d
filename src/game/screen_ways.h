// Ways to screens to which several others lead, with whatever stands before them.
#pragma once
#include "framework/table.h"

class ScreenWays {
 public:
  // Leads to where a task is done, by its columns jumpmodule and reaches. True when the player is on his way there;
  // otherwise he stays where he is, and has been told why.
  static bool toTask(const Row& task);
};
