#include "modules/player/bag/bag_select_goods.h"

#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/timer_manager.h"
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
  UIIcon& shown = UIIcon::on(icon);
  shown.updateData({GamePowerConfig::Item, typeId, item.num});
  shown.writeName(name);
  RichLabel::on(info).setString(shown.look().dec);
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
  proxy<ItemProxy>().useItem({typeId, num});
  TimerManager::addOnce(150, handler([] { GameUi::current().setMask(false); }));
}
