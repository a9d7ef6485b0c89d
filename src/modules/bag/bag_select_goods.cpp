#include "modules/bag/bag_select_goods.h"

#include "component/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/timer_manager.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

BagSelectGoods::BagSelectGoods(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(5049));
  slider.onChange = handler(this, &BagSelectGoods::onCount);
  onTap(useBtn, &BagSelectGoods::onUse);
  publish("useBtn", useBtn);
}

void BagSelectGoods::onShow(const ItemInfo& item) {
  constexpr int most = 100;
  typeId = item.typeid_;
  RewardItem reward{GamePowerConfig::Item, typeId, item.num};
  KindIconInfo shown = RewardManager::getConfigByPowerAndID(reward.power, typeId);
  UIIcon::on(icon).updateData(reward);
  name.setText(shown.name);
  name.setColor(ColorUtils::getColorByQuality(shown.color));
  info.setText(std::string(shown.row.text("info")));
  slider.setEnterCount(std::min(item.num, most));
}

void BagSelectGoods::onCount(int to) {
  num = to;
  count.setText(std::to_string(std::max(1, to)));
  useBtn.setTouchEnabled(to > 0);
}

// The use is sent when the popup is gone, and a moment later the screen takes touches again: a quick second tap uses
// nothing.
void BagSelectGoods::onUse() {
  GameUi::current().setMask(true);
  BagModule::showUseTips(typeId);
  hide(handler(this, &BagSelectGoods::onHidden));
}
void BagSelectGoods::onHidden() {
  module<BagModule>().sendUse(typeId, num);
  TimerManager::addOnce(150, handler([] { GameUi::current().setMask(false); }));
}
