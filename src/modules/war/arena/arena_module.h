// The arena: rivals to challenge, and the team that fights there. Without a team nobody is let in.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/war/arena_proxy.h"

// Shows the rank for which the player was last rewarded.
void showRewardedRank(Text& text, const ArenaInfo& info);

class ArenaModule : public BasicModule {
 public:
  ArenaModule();
  void watchRival(Id playerId);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onInfo();
  void scheduleRefresh();  // for when the server chooses new rivals
  void refresh() { proxy<ArenaProxy>().askInfo(); }

  bool waitsForTeam_ = false;  // the player has none yet; as soon as he has one, the rivals are shown
};

class ArenaPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ArenaPanel";
  explicit ArenaPanel(const PanelPlace& place);
  void chooseUsualTab();  // the rivals, or the team if the player has none yet

 private:
  void onShowHandler() override { markStrongerTeam(); }
  void markStrongerTeam();
  bool onTab(std::string_view panel);  // called before a tab opens; false keeps it closed
  UITabControl tabs_{*this};
};
