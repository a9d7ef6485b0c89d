#include "modules/player/head_and_pendant/head_and_pendant_module.h"

#include "game/say.h"
#include "modules/player/head_and_pendant/face_panel.h"
#include "modules/player/head_and_pendant/honour_panel.h"

HeadAndPendantModule::HeadAndPendantModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<HeadAndPendantPanel>();
  listen(AppEvent::PROXY_UPDATE_ROLE_HEAD, &HeadAndPendantModule::onSaved);
}

// The event is also sent when a picture has arrived; then nothing was saved.
void HeadAndPendantModule::onSaved(const HeadAnswer& answer) {
  if (answer.rs == 0 && (answer.iconId != 0 || answer.pendantId != 0)) say(1428);  // 形象已保存
}

HeadAndPendantPanel::HeadAndPendantPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("setting");
  tabs_.add<HeadSettingPanel>(TextWords::get(1430));     // 头像
  tabs_.add<PendantSettingPanel>(TextWords::get(1431));  // 挂饰
  tabs_.add<TitleSettingPanel>(TextWords::get(592));     // 称号
  tabs_.add<TopFramePanel>(TextWords::get(1439));        // 头像框
}
