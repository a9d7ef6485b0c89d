#include "modules/legion/gift/legion_gift_module.h"

#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "game/building_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/legion.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/text_words.h"
#include "platform/scene/button.h"

namespace {

constexpr size_t kTakeButton = 0;  // the first of the activity's buttons takes the gift

const ActivityInfo* giftActivity() {
  return proxy<ActivityProxy>().getDataByCondition(ActivityDefine::LEGION_JOIN_CONDITION);
}

}  // namespace

LegionGiftPanel::LegionGiftPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1339));  // 入盟好礼
  onTap(find("foundBtn"), &LegionGiftPanel::onFound);
  onTap(find("joinBtn"), &LegionGiftPanel::onJoin);
  onTap(find("takeBtn"), &LegionGiftPanel::onTake);
  listen(AppEvent::PROXY_ACTIVITY_INFO, &LegionGiftPanel::refresh);
}

void LegionGiftPanel::refresh() {
  const ActivityInfo* activity = giftActivity();
  if (!activity || activity->buttons.empty() || activity->effectInfos.empty()) return module().hideSelf();

  int state = activity->buttons[kTakeButton].type;
  bool mustJoin = state == ActivityInfo::Button::GO;
  find("foundBtn")->setVisible(mustJoin);
  find("joinBtn")->setVisible(mustJoin);
  Button& take = find("takeBtn");
  take.setVisible(!mustJoin);
  showClaim(take, state == ActivityInfo::Button::REWARD ? Claim::READY : Claim::TAKEN);
  ComponentUtils::renderRewards(getPanelRoot(), activity->effectInfos[0].rewards);
}

void LegionGiftPanel::openLegionApply(const std::string& page) {
  constexpr BuildingPos hall{BuildingTypeConfig::LEGIONHALL, 14};
  if (!proxy<BuildingProxy>().isBuildingOpenOrSay(hall)) return;
  module().hideSelf();
  ModuleJumpManager::jump(Modules::LegionApplyModule, page);
}

void LegionGiftPanel::onTake() {
  const ActivityInfo* activity = giftActivity();
  if (activity && proxy<ActivityProxy>().claimButton(*activity, kTakeButton)) module().hideSelf();
}
