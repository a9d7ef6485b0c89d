// Rewards that fly into the bag.
//
//   UIRewardWithAct::show(screen, rewards, bag, handler(this, &X::onAllSeen), handler(this, &X::onComplete));
#pragma once
#include <vector>

#include "game/game_power_config.h"
#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;
struct TouchEvent;

// One thing on its own: it leaves after `delay` seconds, shrinks on the way, and light shows where it lands.
void flyToBag(Node& thing, Vec2 bag, float delay, const Handler<void()>& onLanded = {});

// A picture of the thing flies over a screen from one widget to another.
void flyIcon(Node& screen, const RewardItem& thing, Node& from, Node& to, float delay = 0);

// The things of a list appear one after another over the dimmed screen, and then fly off. A touch ends the show
// once the first has been seen; then `onAllSeen` may never be called. Long lists come in smaller pictures and faster.
// `multiples` says what luck has multiplied each thing by.
class UIRewardWithAct : public Owner {
 public:
  static void show(Node& screen, const std::vector<RewardItem>& rewards, Vec2 bag, const Handler<void()>& onAllSeen,
                   const Handler<void()>& onComplete, const std::vector<int>& multiples = {});
  // Where one of `count` things appears on the canvas. They are counted from 0.
  static Vec2 getShowPos(int index, int count);

  explicit UIRewardWithAct(Node& dim) : dim_(dim) {}  // made by show()

 private:
  void appear(int index);
  void fadeAway();
  void finish();
  FollowsFinger onTouch(const TouchEvent& event);

  Node& dim_;
  std::vector<RewardItem> rewards_;
  std::vector<int> multiples_;
  std::vector<Node*> places_;
  Handler<void()> onAllSeen_, onComplete_;
  bool canSkip_ = false;  // true once the player has seen the first thing
};
