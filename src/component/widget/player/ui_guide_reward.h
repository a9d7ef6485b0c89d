// The gift for a new player: what it holds, on the layout "UIGuideReward". It flies into the bag by itself
// (animation_factory.h), or stands there until the player takes it:
//
//   UIGuideReward::open();
#pragma once
#include <vector>

#include "component/screen/basic_component.h"

class UIGuideReward final : public BasicComponent {
 public:
  static UIGuideReward& open();
  explicit UIGuideReward(Node& layout);  // made by Node::getOrAttach
  const std::vector<Node*>& icons() const { return icons_; }

 private:
  void onTake();
  std::vector<Node*> icons_;
  Node& rewardBtn_ = find("rewardBtn");
};
