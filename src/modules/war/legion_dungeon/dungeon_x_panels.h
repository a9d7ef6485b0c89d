// The map of a chapter of the legion's campaign, and what opens over it: a stronghold with what can be won there, and
// the team against it.
#pragma once
#include "component/widget/army/sortie_panel.h"
#include "component/widget/army/ui_city_info_panel.h"
#include "component/widget/question.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "modules/war/campaign/stage_map.h"
#include "modules/war/legion_dungeon/dungeon_x_module.h"

class DungeonXMapPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "DungeonXMapPanel";
  static constexpr int GROUND = 1;  // one picture for all chapters
  explicit DungeonXMapPanel(const PanelPlace& place);
  void beginAnew() {  // the next show begins at the start of the road
    shownNextPlace_ = 0;
    map_.forgetPosition();
  }

 private:
  void onShowHandler() override;
  const DungeonXProxy::Strongholds& strongholds() const {
    return proxy<DungeonXProxy>().getOneChapterEventsInfoByID(module<DungeonXModule>().chapter());
  }
  void draw();
  void drawCity(const LegionDungeonEventInfo& stronghold, int place);
  void onStronghold(int strongholdId);
  std::optional<Offer> buyBoxOffer(int strongholdId);
  void buyBox(int strongholdId);
  void followProgress();  // draws what the legion has done, and scrolls to where it fights now
  int nextPlace() const;

  int shownNextPlace_ = 0;  // nextPlace() when the map was last shown or scrolled; 0: it begins anew
  StageMap& map_ = StageMap::on(find("map"));
};

class DungeonXCityInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "DungeonXCityInfoPanel";
  explicit DungeonXCityInfoPanel(const PanelPlace& place);
  void setSubject(const LegionDungeonEventInfo& stronghold);

 private:
  void redrawOrClose();
  void onGo();
  LegionDungeonEventInfo stronghold_;
  UICityInfoPanel info_{*this, find("info"), UICityInfoPanel::Kind::LEGION};
};

class DungeonXCityPanel : public SortiePanel {
 public:
  static constexpr auto NAME = "DungeonXCityPanel";
  explicit DungeonXCityPanel(const PanelPlace& place);
  void setSubject(const LegionDungeonEventInfo& stronghold);

 private:
  void redrawOrClose();
  int strongholdId_ = 0;
};
