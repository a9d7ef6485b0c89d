// A bar of experience with its figures (a "bar" of the layout). What was gained fills it once for every level that it
// brings, while the figures run along.
//
//   LevelBar expBar_{find("expBar"), handler(this, &X::expOf)};    // what a level takes; 0: there is none above it
//   expBar_.onLevel = handler(this, &X::showLevel);
//   expBar_.show({hero.level, hero.exp});
//   expBar_.runTo({hero.level, hero.exp});                         // later, from what it shows
#pragma once
#include "platform/scene/button.h"

struct LevelProgress {
  int level = 0, exp = 0;  // exp: within the level
  bool operator==(const LevelProgress&) const = default;
};

class LevelBar : public Owner {
 public:
  LevelBar(Node& bar, const Handler<int(int)>& need) : bar_(bar.find("bar")), num_(bar.find("num")), needOf_(need) {}

  void show(const LevelProgress& progress);
  void runTo(const LevelProgress& progress);
  void stop();                 // for a bar that is no longer seen
  Handler<void(int)> onLevel;  // called with each level that the bar reaches on its way

 private:
  void onMoved(float percentRun);
  void write(int exp, int need);

  ProgressBar& bar_;
  Text& num_;
  Handler<int(int)> needOf_;
  LevelProgress shown_, from_, to_;
};
