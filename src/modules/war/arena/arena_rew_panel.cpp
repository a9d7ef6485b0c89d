#include "modules/war/arena/arena_rew_panel.h"

#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "framework/config_data_manager.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

ArenaRewPanel::ArenaRewPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(19006));  // 排名奖励
  fillRows(find("listView"), ConfigDataManager::filter(ConfigData::ArenaRewardConfig, {}), &ArenaRewPanel::drawBand);
  onTap(getBtn_, &ArenaRewPanel::onTake);
  listen(AppEvent::PROXY_ARENA_ALLINFOS, &ArenaRewPanel::refresh);
  listen(AppEvent::PROXY_ARENA_GETREWARD, &ArenaRewPanel::refresh);
}

void ArenaRewPanel::drawBand(Band& band, const Row& row) {
  band.title.setText(row.text("info"));
  // fixreward names rows of FixRewardConfig, each with a single reward.
  ComponentUtils::renderRewards(band.root, RewardManager::getFirstOfEach(row.cells<int>("fixreward")));
}

void ArenaRewPanel::refresh() {
  const ArenaInfo* known = proxy<ArenaProxy>().getAllInfos();
  ArenaInfo info = known ? *known : ArenaInfo();
  showRewardedRank(rankTxt_, info);
  showClaim(getBtn_, claimOf(info.lastReward == ArenaInfo::READY, info.lastReward == ArenaInfo::TAKEN), greyClaim);
}
