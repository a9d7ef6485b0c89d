// The arena: rivals to challenge, and the team that fights there. Without a team nobody is let in.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/war/arena_proxy.h"

// Writes the rank for which the player was last rewarded.
void writeRank(Text& place, const ArenaInfo& info);

class ArenaModule : public BasicModule {
 public:
  ArenaModule();
  void watchRival(Id playerId);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onInfo();
  void onRefreshTime();
  void refresh() { proxy<ArenaProxy>().askInfo(); }

  // The player has no team yet. As soon as he has one, the rivals are shown.
  bool isLocked_ = false;
};

class ArenaPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ArenaPanel";
  explicit ArenaPanel(const PanelPlace& place);
  void chooseUsualTab();

 private:
  void onShowHandler() override { showStronger(); }
  void showStronger();
  bool onTab(std::string_view panel);
  UITabControl tabs_{*this};
};
