// The weapon and the horse of a place of the lineup. The layout hides both slots, and nothing is worked out for a
// hidden one: they wait for a layout that shows them.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

class TreasureSlots final : public BasicComponent {
 public:
  TreasureSlots(BasicPanel& owner, Node& place);
  void draw(int position);

 private:
  struct Slot {
    Node& root;
    Node& icon = root.find("icon");
    Node& lock = root.find("treasureLockImg");
    Node& tip = root.find("treasureTipImg");
    Node& stars = root.find("starPanel");
    Text& level = root.find("advLevelLab");
  };
  void drawSlot(Slot& slot, int part);
  void onSlot(int part);

  BasicPanel& owner_;
  int position_ = 1;
  std::vector<Slot> slots_ = findNumbered<Slot>("treasureBox", HeroTreasureProxy::PARTS);
};
