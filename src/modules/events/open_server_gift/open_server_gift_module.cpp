#include "modules/events/open_server_gift/open_server_gift_module.h"

#include "component/widget/component_utils.h"
#include "framework/config_data_manager.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

// Without any the days are still ahead.
static OpenServerData gifts() { return proxy<OpenServerGiftProxy>().getOpenServerData().value_or(OpenServerData()); }

OpenServerGiftPanel::OpenServerGiftPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("serverGift");
  listen(AppEvent::PROXY_OPENSERVERGIFT_INFO_UPDATE, &OpenServerGiftPanel::updateOpenServerView);
}

// Today stands on top.
void OpenServerGiftPanel::onShowHandler() {
  if (module().isModuleRunAction()) return;
  updateOpenServerView();
  list.jumpToRow(std::max(0, gifts().allDay - 1));
}
void OpenServerGiftPanel::updateOpenServerView() {
  std::vector<int> days;
  for (Row row : ConfigDataManager::table(ConfigData::DayLandConfig)) days.push_back(row.num("ID"));
  rows(list, days, &OpenServerGiftPanel::drawDay);
}

void OpenServerGiftPanel::drawDay(Day& row, const int& day) {
  constexpr int places = 4;
  auto state = gifts().getState(day);
  row.title.setText(TextWords::get(2101, day));
  const auto& rewards = ConfigDataManager::find(ConfigData::DayLandConfig, day).cells<int>("rewardId");
  ComponentUtils::renderRewards(row.root, RewardManager::getFirstOfEach(rewards), places);
  row.btn.setVisible(state == OpenServerData::CAN_TAKE);
  row.state.setVisible(state != OpenServerData::CAN_TAKE);
  row.state.setText(TextWords::get(state == OpenServerData::TAKEN ? 18000 : 280137));
  onTap(row.btn, &OpenServerGiftPanel::onTake, day);
}
void OpenServerGiftPanel::onTake(int day) { proxy<OpenServerGiftProxy>().takeDayGift(day); }
