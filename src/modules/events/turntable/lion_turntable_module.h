// The lion turntable. The outer ring tells how many soldiers are won, the inner one, which can be locked, their kind.
#pragma once
#include "game/proxy/events/lion_turntable_proxy.h"
#include "modules/events/activity_module.h"

class LionTurntablePanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "LionTurntablePanel";
  explicit LionTurntablePanel(const PanelPlace& place);

 private:
  static constexpr int KINDS = 4;
  struct Slot {
    Node& root;
  };
  WinningsShown afterConscript(const LionSpin& spin);
  void updateLionTurnView();
  void startAnew() override { getPanelRoot().stopActions(); }
  void onShowHandler() override;
  void showAtRest();
  // Turns the inner ring to the kind of soldiers that was won last. Unless it is locked, it sways there.
  void restInnerRing();
  int slotOf(int soldierType) const;  // from 0; -1: the inner ring has no such kind
  int priceOf(int times) const;
  std::optional<Offer> spinOffer(int times) const;
  void onLock();
  bool isLocked() const { return lockedActivityId_ == activityId(); }
  void setLocked(bool locked);
  void onStopped();
  void showReward();

  LionSpin spin_;
  int lockedActivityId_ = 0;  // the activity whose inner ring is locked; 0: none
  Node& outerRing_ = find("board/outer");
  Node& innerRing_ = find("board/inner");
  Node& pointer_ = find("board/pointer");
  Node& outerEffects_ = outerRing_.find("shine");
  Node& pointerEffects_ = pointer_.find("light");
  std::vector<Slot> icons_ = findNumbered<Slot>("board/inner/icon", KINDS);
  Button& lockBtn_ = find("board/lockBtn");
  Button& oneBtn_ = find("oneBtn");
  Button& tenBtn_ = find("tenBtn");
};

using LionTurntableModule = ActivityScreenOf<ActivityDefine::LIMIT_LIONTURNTABLE_ID, LionTurntablePanel>;
