#include "modules/city/barrack/barrack_module.h"

#include "game/audio_manager.h"
#include "game/text_words.h"
#include "modules/city/barrack/barrack_product_panel.h"
#include "modules/city/barrack/barrack_recruit_panel.h"
#include "modules/city/barrack/barrack_tips.h"
#include "modules/city/barrack/recruiting_panel.h"

using Types = BuildingTypeConfig;

BarrackModule::BarrackModule() : ProductionModule({Types::BARRACK, Types::REFORM, Types::MAKE}) {
  panels<BarrackPanel, BarrackBuildPanel, BarrackRecruitPanel, RecruitingPanel, BarrackProductPanel,
         BarrackSoldierTipPanel, BarrackTipPanel>();
}

void BarrackModule::onOpenModule(const ExtraMsg&) { AudioManager::playEffect("yx01"); }

BarrackPanel::BarrackPanel(const PanelPlace& place) : BasicPanel(place) {
  tabs.add<BarrackBuildPanel>("");
  tabs.add<BarrackRecruitPanel>("");
  tabs.add<RecruitingPanel>("");
  listen(AppEvent::CUR_BUILDING_UPDATE, &BarrackPanel::showBuilding);
}

void BarrackPanel::showBuilding() {
  Building building = module<ProductionModule>().building();
  int type = building ? building->buildingType : Types::EMPTY;
  if (type != Types::BARRACK && type != Types::REFORM && type != Types::MAKE) return;
  const char* title = type == Types::MAKE ? "gongjiangfang" : type == Types::REFORM ? "jiaochang" : "bingying";
  setTitleImg(title, fmt::format("(Lv.{})", building->level));
  bool isUsable = type != Types::REFORM || building->level > 0;
  for (int i = 0; i < tabs.strip().count(); ++i) {
    // The titles stand under the digits of 8, the building's type and the tab.
    tabs.strip().tab(i).setText(TextWords::get(std::stoi(fmt::format("8{}{}", type, i + 1))));
    if (i > 0) tabs.strip().setVisible(i, isUsable);
  }
}
