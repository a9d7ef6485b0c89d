// The server's red bags, and the show of what was in one.
#pragma once
#include "component/screen/basic_component.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/winnings.h"
#include "platform/scene/effect.h"
#include "platform/scene/text.h"

class RedBagButtons : public BasicComponent {
 public:
  explicit RedBagButtons(Node& layout);
  void update();  // called every second

 private:
  struct Slot {
    Node& root;
    Node& btn = root.find("btn");
    Text& sharesLeft = root.find("numTxt");
    Effect& ready = root.find("ready");
    Effect& waiting = root.find("waiting");
  };

  void onTouchRedBag(int id);

  std::vector<Slot> slots_ = findNumbered<Slot>("redBagBtn", 3);
};

class RedBagShow : public BasicComponent {
 public:
  static void play(const std::vector<RewardItem>& rewards);
  explicit RedBagShow(Node& layout);

 private:
  void showRewards();
  void close() { getPanelRoot().removeFromParent(); }

  Reveal reveal_;  // holds the rewards until the player has seen them
  Effect& packet_ = find("packet");
  Node& rewards_ = find("rewards");
};
