#include "modules/legion/apply/legion_apply_module.h"

#include "game/answering.h"
#include "game/modules/legion.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/text_words.h"
#include "modules/legion/apply/legion_apply_panels.h"

LegionApplyModule::LegionApplyModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionApplyPanel, UILegionInfo>();
  listen(AppEvent::PROXY_LEGION_JOIN_INFO, &LegionApplyModule::onJoined);
}

void LegionApplyModule::onOpenModule(const ExtraMsg&) {
  proxy<LegionProxy>().askLegions();
  getPanel<LegionApplyPanel>().updateTabs();
}

// The choice of a vice legion ends with this screen, even if none was chosen.
void LegionApplyModule::onHideModule() { proxy<LordCityAffairsProxy>().clearChildLegion(); }

// A player who has joined a legion has nothing left to do here, so the screen closes. The legion's camp opens only if
// he has stayed on this screen since he asked to join.
void LegionApplyModule::onJoined() {
  if (!GameUi::current().hasPlayerChangedScreen())
    showAnyway([] { GameUi::current().openModule(Modules::LegionSceneModule); });
  hideSelf();  // behind the camp, which slides in over this screen
}

LegionApplyPanel::LegionApplyPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("legionHall");
  tabs_.add<LegionRecommendPanel>(TextWords::get(3035));  // 推荐同盟
  tabs_.add<LegionListPanel>(TextWords::get(3000));       // 同盟列表
  tabs_.add<LegionCreatePanel>(TextWords::get(3001));     // 创建同盟
}

void LegionApplyPanel::updateTabs() {
  bool isViceChoice = proxy<LordCityAffairsProxy>().isSetChildLegion().has_value();
  for (int i = 0; i < tabs_.strip().count(); ++i)
    tabs_.strip().setVisible(i, !isViceChoice || i == tabs_.indexOf(LegionListPanel::NAME));

  if (isViceChoice) {
    tabs_.setDefault<LegionListPanel>();
  } else {
    tabs_.setDefault<LegionRecommendPanel>();
  }
}
