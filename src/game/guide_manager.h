// Which guide leads a new player just now. Screens make way for the one that passes through them.
#pragma once

class GuideManager {
 public:
  static constexpr int EndGuideId = 104;  // the last of the first ones: it leads to the tavern
  static int getCurGuideId();             // 0: none runs
  static void setCurGuideId(int id);      // told by what runs the guides
};
