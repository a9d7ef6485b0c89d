// A stage of a campaign with its enemy and its rewards, and the sortie against it.
#include "component/screen/screen_of.h"
#include "component/widget/army/ui_city_info_panel.h"
#include "component/widget/army/ui_team_detail_panel.h"
#include "gallery/gallery_module.h"
#include "game/battle_type.h"

namespace {

class GallerySortiePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GallerySortiePanel";
  explicit GallerySortiePanel(const PanelPlace& place) : BasicPanel(place) { setTitle("出征"); }
  void setSubject(bool isSweep) { isSweep_ = isSweep; }

 private:
  void onShowHandler() override {
    sortie_.show({.battleType = BattleType::level, .id = 1101, .star = 3, .isSweep = isSweep_, .monsterGroup = 1005});
  }

  bool isSweep_ = false;
  UITeamDetailPanel sortie_{*this, find("sortie")};
};

class GalleryStagePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryStagePanel";
  explicit GalleryStagePanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("虎牢关");
    info_.onGo = handler(this, [this](bool isSweep) {
      hideAtOnce();
      module().show<GallerySortiePanel>(isSweep);
    });
    info_.updateData(
        {.monsterGroup = 1005,
         .star = 3,
         .rewards = {{{GamePowerConfig::Resource, 201, 20000}, true}, {{GamePowerConfig::Item, 4071, 1}}}});
  }

 private:
  UICityInfoPanel info_{*this, find("info"), UICityInfoPanel::Kind::CAMPAIGN};
};

using GallerySortieModule = ScreenOf<ModuleShowType::NONE, GalleryStagePanel, GallerySortiePanel>;

}  // namespace

void addSortieGallery(ModuleRegistry& modules) { modules.add<GallerySortieModule>(Modules::GallerySortieModule); }
