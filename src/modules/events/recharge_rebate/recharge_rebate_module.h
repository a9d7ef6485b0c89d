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
  enum Ring { REBATES, TARGETS };  // the outer and the inner one
  void afterTurn(int turnedActivityId);
  void draw();
  void startAnew() override { isTurning_ = false; }
  void onShowHandler() override;
  void drawRings();
  void drawState();
  void turnRing(Node& ring, float angle, int rounds, const Handler<void()>& onStopped = {});
  void onTurned();
  std::optional<Offer> nextTurnOffer();
  void requestTurn();
  void onTake();
  const RechargeRebateInfo& info() const { return proxy<RechargeRebateProxy>().recordOf(activityId()); }
  std::vector<Row> sectors(Ring ring) const;
  float angleOf(Ring ring, int value) const;

  bool isTurning_ = false;
  Node& outerRing_ = find("wheel/outer");
  Node& innerRing_ = find("wheel/inner");
  Node& needle_ = find("wheel/needle");
  Node& light_ = find("wheel/light");
  Node& ready_ = find("ready");
  Button& startBtn_ = find("wheel/startBtn");
  Button& takeBtn_ = find("takeBtn");
  ProgressBar& bar_ = find("bar/bar");
};

using RechargeRebateModule = ActivityScreenOf<ActivityDefine::LIMIT_RECHARGEREBATE_ID, RechargeRebatePanel>;
