// The expedition to the west: one stage after the other, ranks and replays of those who got far, and sweeps.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/army/sortie_panel.h"
#include "component/widget/question.h"
#include "game/proxy/war/limit_exp_proxy.h"
#include "platform/scene/text.h"

class LimitExpModule : public BasicModule {
 public:
  LimitExpModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void askForState() { proxy<LimitExpProxy>().askState(); }
  WinningsShown onSweepRewards(const std::vector<RewardItem>& rewards);
};

class LimitExpPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LimitExpPanel";
  explicit LimitExpPanel(const PanelPlace& place);
  void setWaiting(bool on) { find("mask")->setVisible(on); }  // while it is on, nothing can be pressed

 private:
  void onShowHandler() override { refresh(); }
  void update() override;
  void showSweep();
  void onFight();
  std::optional<Offer> sweepOffer() const;  // the offer to begin a sweep, or to end it
  std::optional<Offer> goBackOffer() const;
  void onRanks();
  void onReplays();
  void onRewards();
  void onTip();
  void refresh();

  std::optional<int64_t> stagesLeft_;  // that the sweep still had to win at the last update()
  Node& fightBtn_ = find("fightBtn");
  Node& setBackBtn_ = find("setBackBtn");  // leads back to the first stage
  Node& clearBtn_ = find("clearBtn");      // begins or ends a sweep
};

class limitExpCityPanel : public SortiePanel {
 public:
  static constexpr auto NAME = "limitExpCityPanel";
  explicit limitExpCityPanel(const PanelPlace& place);
  void setSubject(const Row& stage);

 private:
  void onInfo() { whenSeen(handler(this, &limitExpCityPanel::closeIfGone)); }
  void closeIfGone();
  void onAccepted(const Handler<void()>& start);
  int stageId_ = 0;
};
