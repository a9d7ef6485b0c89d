#include "modules/events/change_luck/change_luck_module.h"

#include "component/widget/player/ui_get_prop.h"
#include "framework/config_data_manager.h"
#include "game/charge_goods.h"
#include "game/proxy/events/wheel_prizes.h"
#include "game/text_words.h"

namespace {

// The seconds for which the light rests on each slot, while it runs for five rounds and on to the prize. It starts and
// stops gently.
std::vector<float> pausesTo(int slot, int slotCount) {
  constexpr int rounds = 5, slowSteps = 8;
  constexpr float shortPause = 0.07f, addedPause = 0.02f;
  int steps = rounds * slotCount + slot;
  std::vector<float> pauses;
  for (int i = 0; i < steps; ++i) {
    int stepsLeft = steps - i;
    int slowness = std::max({0, slowSteps - i, slowSteps - stepsLeft});
    pauses.push_back(shortPause + addedPause * float(slowness));
  }
  return pauses;
}

}  // namespace

ChangeLuckPanel::ChangeLuckPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("ZhaoCaiZhuanYun");
  setBusyWhileAsking(proxy<ChangeLuckProxy>(), {.onClosing = 530001});  // 抽奖尚未结束，请稍候
  for (int i = 0; i < int(tabs_.size()); ++i) onTap(tabs_[size_t(i)].button, &ChangeLuckPanel::onTab, i + 1);
  onGuardedTap(drawBtn_, &ChangeLuckPanel::onDraw);
  onGuardedTap(freeBtn_, &ChangeLuckPanel::onDraw);
  onGuardedTap(rechargeBtn_, &ChangeLuckPanel::onRecharge);
  listen(AppEvent::PROXY_UPDATE_CHANGE_LUCK_INFO, &ChangeLuckPanel::updateUI);
  listen(AppEvent::PROXY_CHANGE_LUCK_DRAWN, &ChangeLuckPanel::onDrawn);
}

void ChangeLuckPanel::startAnew() {
  getPanelRoot().stopActions();
  wheelNumber_ = 1;
}

void ChangeLuckPanel::onShowHandler() {
  if (!activity() || isRevealing()) return;
  showPeriod("head/timeTxt");
  setText("head/infoTxt", activity()->info);
  showWheel();
}

void ChangeLuckPanel::updateUI() {
  const FortuneInfo& fortune = proxy<ChangeLuckProxy>().recordOf(activityId());
  for (int i = 0; i < int(tabs_.size()); ++i) tabs_[size_t(i)].badge.show(fortune.times(i + 1));

  int times = fortune.times(wheelNumber_);
  int freeTimes = fortune.free(wheelNumber_);
  setText("countTxt", TextWords::get(530003, times));  // 剩余次数 {}
  freeBtn_.setVisible(freeTimes > 0);
  drawBtn_.setVisible(freeTimes == 0 && times > 0);
  rechargeBtn_.setVisible(times == 0);
}

void ChangeLuckPanel::showWheel() {
  Row rules = ChangeLuckProxy::getRules(activityId());
  for (int i = 0; i < int(tabs_.size()); ++i) {
    const char* column = i == 0 ? "chargeAmount1" : "chargeAmount2";
    Row recharge = ConfigDataManager::find(ConfigData::ChargeConfig, rules.num(column));
    // 充值{}元宝 (the table's `limit` is in yuan)
    tabs_[size_t(i)].button.setText(TextWords::get(530000, recharge.num("limit") * ChargeGoods::goldPerYuan));
    tabs_[size_t(i)].chosen.setVisible(i + 1 == wheelNumber_);
  }

  int rewardGroup = rules.num(wheelNumber_ == 1 ? "rewardID1" : "rewardID2");
  wheel_.show(ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", rewardGroup}}),
              PrizeWheel::WITH_NAMES);
  updateUI();
}

// ---- taps

void ChangeLuckPanel::onTab(int wheelNumber) {
  if (!isIdleOrSay()) return;
  wheelNumber_ = wheelNumber;
  showWheel();
}

void ChangeLuckPanel::onDraw() {
  if (isIdleOrSay()) proxy<ChangeLuckProxy>().draw(activityId(), wheelNumber_);
}

// ---- the draw

WinningsShown ChangeLuckPanel::onDrawn(const FortuneDraw& draw) {
  if (draw.activityId != activityId()) return WinningsShown::NO;
  if (draw.wheel != wheelNumber_) {  // the screen was opened anew meanwhile
    wheelNumber_ = draw.wheel;
    showWheel();
  }

  prizeId_ = draw.rewardId;
  beginReveal(prizesOf({prizeId_}));
  wheel_.run(pausesTo(wheel_.slotOf(prizeId_), wheel_.count()), handler(this, &ChangeLuckPanel::onWheelStopped));
  return WinningsShown::YES;
}

void ChangeLuckPanel::onWheelStopped() {
  constexpr float showTime = 2;
  wheel_.shine(wheel_.slotOf(prizeId_));
  after(showTime, handler(this, &ChangeLuckPanel::showPrize));
}

void ChangeLuckPanel::showPrize() {
  endReveal();
  UIGetProp::show(prizesOf({prizeId_}));
}
