#include "modules/world/rebels/rebels_module.h"

#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "modules/world/rebels/rebels_info_panel.h"
#include "modules/world/rebels/rebels_rank_panel.h"
#include "modules/world/rebels/rebels_reward_panel.h"

RebelsModule::RebelsModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<RebelsPanel>();
}

bool RebelsModule::mayOpenOrSay(const ExtraMsg&) { return proxy<RoleProxy>().isOpenOrSay(FunctionId::REBELS); }

RebelsPanel::RebelsPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("dijunlaixi");
  tabs_.add<RebelsInfoPanel>(TextWords::get(401000));    // 叛军动向
  tabs_.add<RebelsRankPanel>(TextWords::get(401001));    // 剿敌排行
  tabs_.add<RebelsRewardPanel>(TextWords::get(401002));  // 排行奖励
  listen(AppEvent::PROXY_REBELS_REWARD_UPDATE, &RebelsPanel::updateRewardRedCount);
}

void RebelsPanel::updateRewardRedCount() {
  tabs_.setBadge<RebelsRewardPanel>(proxy<RebelsProxy>().getRankRewardRedPointCount());
}
