// A wheel of two rings: how much is to be recharged, and what part of it comes back.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/recharge_rebate_proxy.h"
#include "modules/events/activity_module.h"

class RechargeRebatePanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "RechargeRebatePanel";
  explicit RechargeRebatePanel(const PanelPlace& place);

 private:
  static constexpr int SECTORS = 10;
  void afterTurn(int activityId);
  void draw();
  void onShowHandler() override;
  void drawRings();
  void drawState();
  void turnRing(Node& ring, float to, int rounds, const Handler<void()>& done = {});
  void onTurned();
  std::optional<Offer> nextTurn();
  void start();
  void onTake();
  const RechargeRebateInfo& info() const { return proxy<RechargeRebateProxy>().of(activityId()); }
  std::vector<Row> sectors(bool isOuter) const;
  float angleOf(bool isOuter, int value) const;

  bool turns_ = false;
  Node& outer = find("wheel/outer");
  Node& inner = find("wheel/inner");
  Node& needle = find("wheel/needle");
  Node& light = find("wheel/light");
  Node& ready = find("ready");
  Button& startBtn = find("wheel/startBtn");
  Button& takeBtn = find("takeBtn");
  ProgressBar& bar = find("bar/bar");
};

using RechargeRebateModule = ActivityScreenOf<ActivityDefine::LIMIT_RECHARGEREBATE_ID, RechargeRebatePanel>;
