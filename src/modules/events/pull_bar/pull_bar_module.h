// The lever slot: three reels that stop one after another on what was drawn.
#pragma once
#include "component/widget/events/ui_move_node.h"
#include "game/proxy/events/pull_bar_proxy.h"
#include "modules/events/activity_module.h"

class PullBarActivityPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "PullBarActivityPanel";
  explicit PullBarActivityPanel(const PanelPlace& place);

 private:
  static constexpr int REELS = 3;
  struct Reel {
    Node& root;
    UIMoveNode& strip = root.find("glass/window").getOrAttach<UIMoveNode>();
    Node& light = root.find("light");
  };
  struct Lever {
    Node& root;
    Node& up = root.find("up");
    Node& down = root.find("down");
  };
  void updateInfo();
  WinningsShown onDrawn(const LabaInfo& drawn);
  void startAnew() override { getPanelRoot().stopActions(); }
  void onShowHandler() override;
  // Until the server has told the price, a draw is refused with Words::underWay.
  std::optional<Offer> drawOffer(int times);
  void pull(LabaInfo::Type type);

  enum Levers { UP, DOWN };
  void setLevers(Levers levers);  // the reels' lights burn while the levers are down
  void onReelStopped(int reelIndex);
  void showPrizes();
  void onPayTable();
  void onInfo();

  LabaInfo drawn_;
  std::vector<Reel> reels_ = findNumbered<Reel>("machine/reel", REELS);
  std::vector<Lever> levers_ = findNumbered<Lever>("machine/lever", 2);
  Button& oneBtn_ = find("oneBtn");
  Button& tenBtn_ = find("tenBtn");
};

// Which pictures win what.
class PullBarInfo : public ActivityPanel {
 public:
  static constexpr auto NAME = "PullBarInfo";
  explicit PullBarInfo(const PanelPlace& place);
  void setSubject(int group);

 private:
  struct Line {
    Node& root;
  };
  void render(Line& line, const Row& row);
};

using PullBarActivityModule = ActivityScreenOf<ActivityDefine::LIMIT_ACTION_LABA_ID, PullBarActivityPanel, PullBarInfo>;
