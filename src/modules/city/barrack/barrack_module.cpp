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
  addPanels<BarrackPanel, BarrackProductPanel, BarrackSoldierTipPanel, BarrackTipPanel>();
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

  const char* title = "bingying";
  if (type == Types::REFORM) title = "jiaochang";
  if (type == Types::MAKE) title = "gongjiangfang";
  setTitleImg(title, fmt::format("(Lv.{})", shown->level));

  // An unbuilt drill ground has only its first tab. Barracks and workshop show all of them from the start.
  bool hasAllTabs = type != Types::REFORM || shown->level > 0;
  for (int i = 0; i < tabs_.strip().count(); ++i) {
    // 建筑, 训练 and so on: the digits of the text's number are 8, the building's type, and the tab.
    std::string digits = fmt::format("8{}{}", type, i + 1);
    int caption = toWhole(textNumber(digits).value_or(0));
    tabs_.strip().tab(i).setText(TextWords::get(caption));
    if (i > 0) tabs_.strip().setVisible(i, hasAllTabs);
  }
}
