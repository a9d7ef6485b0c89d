// Rebates on recharges: by the day, and for all of them together.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "game/proxy/events/vip_rebate_proxy.h"
#include "modules/events/activity_module.h"

class VipRebateModule final : public ActivityModule {
 public:
  VipRebateModule();
  const VipRebateInfo& record() const { return proxy<VipRebateProxy>().recordOf(activityId()); }
};

class VipRebatePanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "VipRebatePanel";
  explicit VipRebatePanel(const PanelPlace& place);

 private:
  void onHelp();
  UITabControl tabs_{*this};
};

class VipRebateMainPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "VipRebateMainPanel";
  explicit VipRebateMainPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& charge = root.find("chargeTxt");
    Button& takeBtn = root.find("takeBtn");
  };
  void draw();
  void onShowHandler() override { draw(); }
  void drawTier(Line& line, const VipRebateTier& tier);
  void onTake(int tierId);
};

class VipGrandTotalPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "VipGrandTotalPanel";
  explicit VipGrandTotalPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { draw(); }
  void onTake();
  void draw();
};
