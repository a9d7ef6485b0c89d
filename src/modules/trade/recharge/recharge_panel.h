// The amounts that can be paid, the way to the next VIP level, and the gift for the first payment until it is made.
#pragma once
#include "component/screen/basic_panel.h"
#include "framework/table.h"

struct RoleInfoChange;

class RechargePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "RechargePanel";
  explicit RechargePanel(const PanelPlace& place);

 private:
  struct Cell {
    Node& root;
    Sprite& picture = root.find("picture");
    Node& doubleMark = root.find("doubleImg");
    Text& gold = root.find("goldTxt");
    Text& bonus = root.find("bonusTxt");
    Button& price = root.find("priceBtn");
  };
  void onShowHandler() override { draw(); }
  void onRole(const RoleInfoChange& change);
  void draw();
  void drawVip();
  void drawTier(Cell& cell, const Row& tier);
  void onVip();
  void onTier(int yuan);

  Node& firstGift_ = find("first");  // for the first payment
  Node& vipPart_ = find("vip");
  ListView& list_ = find("list");
};
