// The daily reel, which takes the place of the gifts for the first days: three columns, a prize from each.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/events/ui_move_node.h"
#include "game/game_power_config.h"
#include "game/proxy/events/open_server_gift_proxy.h"

class TigerMachineModule : public BasicModule {
 public:
  TigerMachineModule();
};

class TigerMachinePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TigerMachinePanel";
  explicit TigerMachinePanel(const PanelPlace& place);
  void onClosePanelHandler() override;

 private:
  static constexpr int COLUMNS = 3;
  WinningsShown updatePanel(const ReelAnswer& answer);
  void onNewDay();
  void onShowHandler() override;
  void onHideHandler() override { isTurning_ = false; }
  void askState();
  void fillReel(size_t column);
  void onDraw();
  void onReelStopped(int column);

  enum class Wait { NOTHING, STATE, PRIZES };
  Wait awaited_ = Wait::NOTHING;  // the answer that is still to come
  bool isTurning_ = false;
  std::vector<std::vector<RewardItem>> entries_;  // of each column
  std::vector<RewardItem> prizes_;
  std::vector<UIMoveNode*> reels_;
  Button& drawBtn_ = find("drawBtn");
  Node& doneTxt_ = find("doneTxt");
};
