#include "modules/events/open_server_gift/open_server_gift_module.h"

#include "component/widget/component_utils.h"
#include "framework/config_data_manager.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/reward_manager.h"
#include "game/text_words.h"
#include "game/words.h"

OpenServerGiftPanel::OpenServerGiftPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("serverGift");
  listen(AppEvent::PROXY_OPENSERVERGIFT_INFO_UPDATE, &OpenServerGiftPanel::updateOpenServerView);
}

// When the page opens, the gift that has waited longest stands on top, or else today's.
void OpenServerGiftPanel::onShowHandler() {
  if (module().isModuleRunAction()) return;  // onAfterActionHandler() calls again
  updateOpenServerView();
  const auto& gifts = proxy<OpenServerGiftProxy>().getOpenServerData();
  if (!gifts || !mustScroll_) return;

  mustScroll_ = false;
  auto oldest = std::ranges::min_element(gifts->canGet);
  int day = oldest == gifts->canGet.end() ? gifts->allDay : *oldest;
  list_.jumpToRow(std::max(0, day - 1));
}

void OpenServerGiftPanel::updateOpenServerView() {
  const auto& gifts = proxy<OpenServerGiftProxy>().getOpenServerData();
  std::vector<Gift> days;  // empty until the server has sent the gifts
  if (gifts) {
    for (Row row : ConfigDataManager::table(ConfigData::DayLandConfig))
      days.push_back({row.num("ID"), gifts->getState(row.num("ID"))});
  }
  fillRows(list_, days, &OpenServerGiftPanel::drawDay);
}

void OpenServerGiftPanel::drawDay(Day& row, const Gift& gift) {
  const auto& [day, state] = gift;
  row.title.setText(TextWords::get(2101, day));  // 第{}天
  const auto& rewards = ConfigDataManager::find(ConfigData::DayLandConfig, day).cells<int>("rewardId");
  ComponentUtils::renderRewards(row.root, RewardManager::getFirstOfEach(rewards));
  row.btn.setVisible(state == OpenServerData::CAN_TAKE);
  row.state.setVisible(state != OpenServerData::CAN_TAKE);
  row.state.setText(TextWords::get(state == OpenServerData::TAKEN ? Words::taken : 280137));  // 未开启
  onTap(row.btn, &OpenServerGiftPanel::onTake, day);
}

void OpenServerGiftPanel::onTake(int day) { proxy<OpenServerGiftProxy>().takeDayGift(day); }
