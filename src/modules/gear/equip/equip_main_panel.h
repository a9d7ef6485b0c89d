// One post: its general, and the six pieces of equipment that he wears.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/badge.h"
#include "component/widget/ui_tip.h"
#include "game/proxy/gear/equip_proxy.h"

// A place for a piece of equipment: the post whose general wears it, and the attribute that it raises.
struct EquipPlace {
  int position = 0, attribute = 0;
};

class EquipMainPanelNewPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipMainPanelNewPanel";
  explicit EquipMainPanelNewPanel(const PanelPlace& place);
  using BasicPanel::setSubject;  // shown without a post, the panel keeps the one that was seen last
  void setSubject(int position) { position_ = position; }
  static bool isOpenOrSay(int position);  // whether the player's level has opened the post

 private:
  struct Slot {
    Node& root;
    Sprite& sign = root.find("sign");
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Badge badge{root.find("badge")};
  };
  struct Bonus {
    Node& root;
    Text& label = root.find("labelTxt");
    Text& value = root.find("valueTxt");
  };
  void refresh();
  void onShowHandler() override { refresh(); }
  void drawSlot(Slot& slot, int attribute);  // the piece that raises this attribute
  void onSlot(int attribute, const Tap& tap);
  FollowsFinger onTouch(const TouchEvent& touch);
  void turnBy(int posts);  // to another post: 1 the next, -1 the one before
  void onWearBest(int position);
  void onSets();
  UITip::Content setsTip() const;
  void onLevelUp();
  void onChangeGeneral();
  void onSoul();

  int position_ = 1;  // the post
  std::vector<Slot> slots_ = findNumbered<Slot>("page/slot", EquipProxy::PIECES);
  std::vector<Bonus> bonuses_ = findNumbered<Bonus>("bonuses/bonus", EquipProxy::PIECES);
  Node& page_ = find("page");
  Node& swipe_ = find("page/swipe");
  Node& stand_ = find("page/stand");
  Sprite& figure_ = find("page/stand/figure");
  Node& lock_ = find("page/lock");
  Text& lockTxt_ = find("page/lock/txt");
  Text& name_ = find("facts/nameTxt");
  Text& level_ = find("facts/lvTxt");
  Button& setsBtn_ = find("facts/setBtn");
  Button& btnOneKey_ = find("btnOneKey");
  Button& levelBtn_ = find("levelBtn");
  Button& changeBtn_ = find("changeBtn");
  Button& soulBtn_ = find("soulBtn");
};
