// Where campaigns begin: the chapters, and beside them the adventures.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "framework/table.h"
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
  void refreshBadges();

 private:
  void onShowHandler() override { refreshBadges(); }
  void onHeart();
  UITabControl tabs{*this};
};

// A chapter or an adventure in its list.
struct RegionItem {
  explicit RegionItem(Node& row);
  void showLoss(Row dungeon);
  void setLocked(bool locked);

  Node& root;
  Sprite& ground = root.find("ground");
  Text& star = root.find("starTxt");
  Effect &box, &knife;  // a star box waits; this one is fought for now
};

class CenterRegionPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "CenterRegionPanel";
  explicit CenterRegionPanel(const PanelPlace& place) : BasicPanel(place, "RegionListPanel") {}
  void refresh();

 private:
  void onShowHandler() override { refresh(); }
  void drawChapter(RegionItem& item, const Row& chapter, int index);
  TapAnswer onChapter(Row chapter);
  ListView& list = find("list");
};

class TravelPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TravelPanel";
  explicit TravelPanel(const PanelPlace& place) : BasicPanel(place, "RegionListPanel") {}
  void refresh();

 private:
  void onShowHandler() override { refresh(); }
  void drawAdventure(RegionItem& item, const Row& adventure, int index);
  void onAdventure(Row adventure);
  ListView& list = find("list");
};
