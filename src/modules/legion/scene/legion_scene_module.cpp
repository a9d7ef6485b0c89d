#include "modules/legion/scene/legion_scene_module.h"

#include "game/text_words.h"
#include "game/words.h"
#include "modules/legion/scene/legion_member_panels.h"
#include "modules/legion/scene/legion_scene_panels.h"

LegionSceneModule::LegionSceneModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionScenePanel, UILegionInfo, LegionSceneMemberInfoPanel, LegionSceneApprovePanel,
            LegionSceneSetJobPanel>();
}

// When the player comes back from the screen of one of the camp's buildings, the camp asks for what has changed.
void LegionSceneModule::onSightChange(bool isInSight) {
  if (isInSight) callIfShown(&LegionSceneHallPanel::askServer);
}

LegionScenePanel::LegionScenePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("legion");
  frame().setHtmlStr("html/help_legion.html");
  tabs_.add<LegionSceneHallPanel>(TextWords::get(Words::legion));
  tabs_.add<LegionSceneMemberPanel>(TextWords::get(3037));   // 成员
  tabs_.add<LegionSceneAllListPanel>(TextWords::get(3038));  // 天下同盟

  listen(AppEvent::PROXY_LEGION_APPROVE_POINT_UPDATE, &LegionScenePanel::updateApplicationBadge);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionScenePanel::updateApplicationBadge);
}

void LegionScenePanel::updateApplicationBadge() {
  tabs_.setBadge<LegionSceneMemberPanel>(proxy<LegionProxy>().getApprovePoint());
}
