// Ways to screens that several others lead to, with all that has to be checked before.
#pragma once
#include "framework/table.h"

class ScreenWays {
 public:
  // Leads the player to where a task can be done now, by its columns jumpmodule and reaches. A task for members of a
  // legion also has withoutLegion, the page on which a player finds one to join. True when he is on his way there.
  // Otherwise he has been told why not, or the screen opens with the server's answer, or the task has no jumpmodule.
  static bool toTask(const Row& task);
  // Leads to a bandits' camp that can be fought now. It is of this level or above, if there is such a one.
  static bool toBandits(int level);
  // Leads to what an activity of the hall gives for nothing.
  static bool toGifts(int activity);
};
