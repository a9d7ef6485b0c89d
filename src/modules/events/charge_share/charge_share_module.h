// What the legion's members share when they recharge: what there is, and what the player has got.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "framework/table.h"
#include "game/proxy/events/legion_share_proxy.h"
#include "modules/events/activity_module.h"

class ChargeShareModule final : public ActivityModule {
 public:
  ChargeShareModule();
};

class ChargeSharePanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "ChargeSharePanel";
  explicit ChargeSharePanel(const PanelPlace& place);
  void updateRad();

 private:
  void onShowHandler() override { updateRad(); }
  void onHelp();
  UITabControl tabs{*this};
};

struct ShareLine {
  Node& root;
  Node& icon = root.find("icon");
  Text &name = root.find("nameTxt"), &info = root.find("infoTxt");
  void show(int share);  // in LegionShareConfig
};

class ActDescPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "ActDescPanel";
  explicit ActDescPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void drawShare(ShareLine& line, const Row& share, int index);
};

class GetRewardPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "GetRewardPanel";
  explicit GetRewardPanel(const PanelPlace& place) : ActivityPanel(place) {}
  void draw();

 private:
  struct Line {
    Node& root;
    ShareLine& share = root.as<ShareLine>();
    Text &player = root.find("playerTxt"), &time = root.find("infoTxt");
    Button& takeBtn = root.find("takeBtn");
    int pos = 0;
  };
  void onShowHandler() override { draw(); }
  void update() override;
  void drawPackage(Line& line, const LegionShareInfo& package, int index);
  void drawTime(Line& line);
  void onTake(int pos);
  ListView& list = find("list");
};
