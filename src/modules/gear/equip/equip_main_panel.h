// One post: its general, and the six pieces of equipment that he wears.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tip.h"
#include "game/proxy/gear/equip_proxy.h"

struct EquipPlace {
  int position = 0, attribute = 0;
};

class EquipMainPanelNewPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipMainPanelNewPanel";
  explicit EquipMainPanelNewPanel(const PanelPlace& place);
  using BasicPanel::onShow;  // the post that was seen last
  void onShow(int position) { position_ = position; }
  static bool isOpenOrSay(int position);  // whether the player's level has opened the post

 private:
  struct Slot {
    Node& root;
    Sprite& sign = root.find("sign");
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Node& badge = root.find("badge");
    Text& num = root.find("badge/num");
  };
  struct Bonus {
    Node& root;
    Text& label = root.find("labelTxt");
    Text& value = root.find("valueTxt");
  };
  void refresh();
  void onShowHandler() override { refresh(); }
  void drawSlot(Slot& slot, int attribute);
  void onSlot(int attribute, const Tap& tap);
  bool onTouch(const TouchEvent& touch);
  void turn(int by);
  void onWearBest(int position);
  void onSets();
  UITip::Told sets() const;
  void onLevelUp();
  void onChangeGeneral();
  void onSoul();

  int position_ = 1;
  std::vector<Slot> slots = each<Slot>("page/slot", EquipProxy::POSITIONS);
  std::vector<Bonus> bonuses = each<Bonus>("bonuses/bonus", EquipProxy::POSITIONS);
  Node& page = find("page");
  Node& swipe = find("page/swipe");
  Node& stand = find("page/stand");
  Sprite& figure = find("page/stand/figure");
  Node& lock = find("page/lock");
  Text& lockTxt = find("page/lock/txt");
  Text& name = find("facts/nameTxt");
  Text& level = find("facts/lvTxt");
  Button& setBtn = find("facts/setBtn");
  Button& btnOneKey = find("btnOneKey");
  Button& levelBtn = find("levelBtn");
  Button& changeBtn = find("changeBtn");
  Button& soulBtn = find("soulBtn");
};
