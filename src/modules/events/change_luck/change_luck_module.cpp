#include "modules/events/change_luck/change_luck_module.h"

#include "component/widget/player/ui_get_prop.h"
#include "framework/config_data_manager.h"
#include "game/charge_goods.h"
#include "game/proxy/events/wheel_prizes.h"
#include "game/text_words.h"

namespace {

// The light runs for five rounds and on to the prize. It starts and stops gently.
std::vector<float> pausesTo(int slot, int count) {
  constexpr int rounds = 5, slowSteps = 8;
  constexpr float shortPause = 0.07f, addedPause = 0.02f;
  int last = rounds * count + slot;
  std::vector<float> pauses;
  for (int i = 0; i < last; ++i)
    pauses.push_back(shortPause + addedPause * float(std::max({0, slowSteps - i, slowSteps - (last - i)})));
  return pauses;
}

}  // namespace

ChangeLuckPanel::ChangeLuckPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("ZhaoCaiZhuanYun");
  setBusyWhileAsking(proxy<ChangeLuckProxy>(), {.onClosing = 530001});  // 抽奖尚未结束，请稍候
  for (int i = 0; i < int(groups_.size()); ++i)
    onHarmlessTap(groups_[size_t(i)].button, &ChangeLuckPanel::onGroup, i + 1);
  onTap(drawBtn_, &ChangeLuckPanel::onDraw);
  onTap(freeBtn_, &ChangeLuckPanel::onDraw);
  onTap(rechargeBtn_, &ChangeLuckPanel::onRecharge);
  listen(AppEvent::PROXY_UPDATE_CHANGE_LUCK_INFO, &ChangeLuckPanel::updateUI);
  listen(AppEvent::PROXY_CHANGE_LUCK_DRAWN, &ChangeLuckPanel::onDrawn);
}

void ChangeLuckPanel::startAnew() {
  getPanelRoot().stopActions();
  group_ = 1;
}

void ChangeLuckPanel::onShowHandler() {
  if (!activity() || isRevealing()) return;
  showPeriod("head/timeTxt");
  setText("head/infoTxt", activity()->info);
  showGroup();
}

void ChangeLuckPanel::updateUI() {
  const FortuneInfo& fortune = proxy<ChangeLuckProxy>().of(activityId());
  for (int i = 0; i < int(groups_.size()); ++i) {
    Group& group = groups_[size_t(i)];
    int times = fortune.times(i + 1);
    group.badge.setVisible(times > 0);
    group.num.setText(std::to_string(times));
  }

  int times = fortune.times(group_);
  int free = fortune.free(group_);
  setText("countTxt", fmt::format("剩余次数 {}", times));
  freeBtn_.setVisible(free > 0);
  drawBtn_.setVisible(free == 0 && times > 0);
  rechargeBtn_.setVisible(times == 0);
}

void ChangeLuckPanel::showGroup() {
  Row rules = ChangeLuckProxy::getRules(activityId());
  for (int i = 0; i < int(groups_.size()); ++i) {
    const char* amount = i == 0 ? "chargeAmount1" : "chargeAmount2";
    Row recharge = ConfigDataManager::find(ConfigData::ChargeConfig, rules.num(amount));
    // 充值{}元宝 (the table's `limit` is in yuan)
    groups_[size_t(i)].button.setText(TextWords::get(530000, recharge.num("limit") * ChargeGoods::goldPerYuan));
    groups_[size_t(i)].chosen.setVisible(i + 1 == group_);
  }

  wheel_.show(ConfigDataManager::filter(ConfigData::CurrentRewardConfig,
                                        {{"rewardgroup", rules.num(group_ == 1 ? "rewardID1" : "rewardID2")}}),
              PrizeWheel::WITH_NAMES);
  updateUI();
}

// ---- taps

void ChangeLuckPanel::onGroup(int group) {
  if (!isIdleOrSay()) return;
  group_ = group;
  showGroup();
}

void ChangeLuckPanel::onRecharge() {
  if (isIdleOrSay()) ActivityPanel::onRecharge();
}

void ChangeLuckPanel::onDraw() {
  if (isIdleOrSay()) proxy<ChangeLuckProxy>().draw(activityId(), group_);
}

// ---- the draw

Winnings ChangeLuckPanel::onDrawn(const FortuneDraw& draw) {
  if (draw.activityId != activityId()) return Winnings::NOT_SHOWN;
  if (draw.wheel != group_) {  // the screen was opened anew meanwhile
    group_ = draw.wheel;
    showGroup();
  }

  won_ = draw.rewardId;
  beginReveal(prizesOf({won_}));
  wheel_.run(pausesTo(wheel_.slotOf(won_), wheel_.count()), handler(this, &ChangeLuckPanel::onStopped));
  return Winnings::SHOWN;
}

void ChangeLuckPanel::onStopped() {
  constexpr float showTime = 2;
  wheel_.shine(wheel_.slotOf(won_));
  after(showTime, handler(this, &ChangeLuckPanel::onWon));
}

void ChangeLuckPanel::onWon() {
  endReveal();
  UIGetProp::show(prizesOf({won_}));
}
