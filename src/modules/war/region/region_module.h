// Where campaigns begin: the chapters, and beside them the adventures.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "framework/table.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/limit_exp_proxy.h"
#include "platform/scene/effect.h"
#include "platform/scene/text.h"

class RegionModule : public BasicModule {
 public:
  RegionModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
};

class RegionPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "RegionPanel";
  explicit RegionPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { refreshBadges(); }
  void openSupport();  // the gifts of the people who support the player
  void refreshBadges();
  UITabControl tabs_{*this};
};

// A chapter or an adventure in its list.
struct RegionItem {
  explicit RegionItem(Node& row);
  void showLoss(Row dungeon);
  void showPortrait(Row dungeon);
  void setLocked(bool locked);

  Node& root;
  Sprite& ground = root.find("ground");
  Text& star = root.find("starTxt");
  Effect& box;    // shown while a star box can be opened
  Effect& knife;  // shown at the chapter that is being fought for
};

class CenterRegionPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "CenterRegionPanel";
  explicit CenterRegionPanel(const PanelPlace& place) : BasicPanel(place, "RegionListPanel") {
    listen(AppEvent::PROXY_DUNGEON_LIST_INFO_UPDATE, &CenterRegionPanel::refresh);
  }
  void scrollToChapter(int id);

 private:
  void onShowHandler() override;
  void drawChapter(RegionItem& item, const Row& chapter, int index);
  void refresh();
  TapAnswer onChapter(Row chapter);  // the answer says to the new-player guide whether the chapter has opened
  int openChapters_ = 0;  // how many were open when the list last jumped to the newest one; 0: it jumps again
  ListView& list_ = find("list");
};

class TravelPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TravelPanel";
  explicit TravelPanel(const PanelPlace& place) : BasicPanel(place, "RegionListPanel") {
    listen(AppEvent::PROXY_DUNGEON_LIST_INFO_UPDATE, &TravelPanel::refresh);
    listen(AppEvent::PROXY_DUNGEON_GET_INFOS, &TravelPanel::refresh);
    listen(AppEvent::PROXY_LIMIT_INFO_UPDATE, &TravelPanel::refresh);
    listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &TravelPanel::refresh);  // a new level opens adventures
  }

 private:
  void onShowHandler() override { refresh(); }
  void update() override;
  void drawAdventure(RegionItem& item, const Row& adventure);
  void onAdventure(Row adventure);
  void refresh();
  int shownStage_ = 0;  // of the expedition
  ListView& list_ = find("list");
};
