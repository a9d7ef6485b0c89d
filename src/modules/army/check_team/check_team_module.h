// One team away from home, or a guest's: who is in it, and what it is worth. From here the player finds it on the map
// and calls it home.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/army/team_board.h"
#include "game/proxy/army/march_proxy.h"

class CheckTeamModule : public BasicModule {
 public:
  CheckTeamModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
};

class CheckTeamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "CheckTeamPanel";
  explicit CheckTeamPanel(const PanelPlace& place);
  void showTeam(const TaskTeamInfo& team);
  void update() override { showFacts(); }

 private:
  void redrawOrClose();
  void refresh();  // offers what can be done with the team now, and writes its facts
  void showFacts();
  std::optional<WorldTile> tileToShow() const;  // where onJump leads; none: its button is hidden
  void onJump();
  void onReturn();

  TaskTeamInfo team_;
  TeamBoard board_{*this, find("board")};
};
