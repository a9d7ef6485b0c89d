// What the legion's members share when they recharge: one tab says what each recharge brings, the other one has the
// rewards that the player may take.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "framework/table.h"
#include "game/proxy/events/charge_share_proxy.h"
#include "modules/events/activity_module.h"

class ChargeSharePanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "ChargeSharePanel";
  explicit ChargeSharePanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateRad(); }
  void onHelp();
  void updateRad();  // draws the badge of the rewards' tab
  UITabControl tabs_{*this};
};

struct ShareLine {
  Node& root;
  Node& icon = root.find("icon");
  Text& name = root.find("nameTxt");
  Text& info = root.find("infoTxt");
  void show(int shareId);  // in LegionShareConfig
};

class ActDescPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "ActDescPanel";
  explicit ActDescPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void drawShare(ShareLine& line, const Row& share);
};

class GetRewardPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "GetRewardPanel";
  explicit GetRewardPanel(const PanelPlace& place) : ActivityPanel(place) {
    listen(AppEvent::PROXY_PKG_INFO, &GetRewardPanel::draw);
  }

 private:
  struct Line {
    Node& root;
    ShareLine& share = root.getOrAttach<ShareLine>();
    Text& player = root.find("playerTxt");
    Text& time = root.find("infoTxt");
    Button& takeBtn = root.find("takeBtn");
    int packagePos = 0;
  };
  void draw();
  void onShowHandler() override { draw(); }
  void update() override;
  void drawPackage(Line& line, const LegionShareInfo& package);
  void drawTime(Line& line);
  void onTake(int packagePos);
  ListView& list_ = find("list");
};

using ChargeShareModule = ActivityScreenOf<ActivityDefine::LIMIT_ACTION_LEGIONSHARE_ID, ChargeSharePanel>;
