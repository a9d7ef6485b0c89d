#include "modules/legion/scene/legion_scene_module.h"

#include "game/text_words.h"
#include "game/words.h"
#include "modules/legion/scene/legion_member_panels.h"
#include "modules/legion/scene/legion_scene_panels.h"

LegionSceneModule::LegionSceneModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionScenePanel, LegionSceneHallPanel, LegionSceneMemberPanel, LegionSceneAllListPanel, UILegionInfo,
            LegionSceneMemberInfoPanel, LegionSceneApprovePanel, LegionSceneSetJobPanel>();
}

// What the player has done on the screens of the camp's buildings shows when he is back.
void LegionSceneModule::setHidden(Hidden why, bool on) {
  BasicModule::setHidden(why, on);
  if (why == Hidden::COVERED && !on && isOpen()) callIfShown(&LegionSceneHallPanel::ask);
}

LegionScenePanel::LegionScenePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("legion");
  frame().setHtmlStr("html/help_legion.html");
  tabs_.add<LegionSceneHallPanel>(TextWords::get(Words::legion));
  tabs_.add<LegionSceneMemberPanel>(TextWords::get(3037));   // 成员
  tabs_.add<LegionSceneAllListPanel>(TextWords::get(3038));  // 天下同盟

  listen(AppEvent::PROXY_LEGION_APPROVE_POINT_UPDATE, &LegionScenePanel::showApplications);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionScenePanel::showApplications);
}

void LegionScenePanel::showApplications() {
  tabs_.setBadge<LegionSceneMemberPanel>(proxy<LegionProxy>().getApprovePoint());
}
