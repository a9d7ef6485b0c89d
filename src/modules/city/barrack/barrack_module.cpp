#include "modules/city/barrack/barrack_module.h"

#include "framework/number_text.h"
#include "game/audio_manager.h"
#include "game/text_words.h"
#include "modules/city/barrack/barrack_product_panel.h"
#include "modules/city/barrack/barrack_recruit_panel.h"
#include "modules/city/barrack/barrack_tips.h"
#include "modules/city/barrack/recruiting_panel.h"
#include "platform/core/whole.h"

using Types = BuildingTypeConfig;

BarrackModule::BarrackModule() : ProductionModule(Types::BARRACK) {
  panels<BarrackPanel, BarrackBuildPanel, BarrackRecruitPanel, RecruitingPanel, BarrackProductPanel,
         BarrackSoldierTipPanel, BarrackTipPanel>();
}

void BarrackModule::onOpenModule(const ExtraMsg& extraMsg) {
  ProductionModule::onOpenModule(extraMsg);
  AudioManager::playEffect("yx01");
}

BarrackPanel::BarrackPanel(const PanelPlace& place) : ProductionPanel(place) {
  tabs_.add<BarrackBuildPanel>("");
  tabs_.add<BarrackRecruitPanel>("");
  tabs_.add<RecruitingPanel>("");
}

void BarrackPanel::refresh() {
  Building shown = building();
  int type = shown ? shown->buildingType : Types::EMPTY;
  if (type != Types::BARRACK && type != Types::REFORM && type != Types::MAKE) return;
  const char* title = type == Types::MAKE ? "gongjiangfang" : type == Types::REFORM ? "jiaochang" : "bingying";
  setTitleImg(title, fmt::format("(Lv.{})", shown->level));
  bool isUsable = type != Types::REFORM || shown->level > 0;
  for (int i = 0; i < tabs_.strip().count(); ++i) {
    // The number of a title's text is made of the digits 8, the building's type and the tab.
    tabs_.strip().tab(i).setText(TextWords::get(toWhole(textNumber(fmt::format("8{}{}", type, i + 1)).value_or(0))));
    if (i > 0) tabs_.strip().setVisible(i, isUsable);
  }
}
