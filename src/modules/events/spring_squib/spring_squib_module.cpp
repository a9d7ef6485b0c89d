#include "modules/events/spring_squib/spring_squib_module.h"

#include <numeric>

#include "component/screen/effects.h"
#include "component/widget/component_utils.h"
#include "framework/config_data_manager.h"
#include "game/gain_animation.h"
#include "game/game_ui.h"
#include "game/say.h"
#include "game/text_words.h"
#include "platform/scene/action.h"

namespace {

// How much must be recharged for the nth firecracker.
int rechargeFor(int nth) { return ConfigDataManager::find(ConfigData::FirecrackerConfig, nth).num("recharge"); }

// Each firecracker has the same part of the bar, however much is to be recharged for it.
float percentOf(int64_t charge) {
  constexpr float part = 100.f / SquibProxy::ALL;
  int reached = SquibProxy::getEarned();
  if (reached == SquibProxy::ALL) return 100;
  int from = reached == 0 ? 0 : rechargeFor(reached);
  int to = std::max(from + 1, rechargeFor(reached + 1));
  float partOfNext = float(charge - from) / float(to - from);
  return part * (float(reached) + partOfNext);
}

}  // namespace

SpringSquibPanel::SpringSquibPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("baozhuyouli");
  tabs_.add<SpringSquibMainPanel>(TextWords::get(390000));    // 燃放
  tabs_.add<SpringSquibRewardPanel>(TextWords::get(390001));  // 奖励
}

// ---- the string

SpringSquibMainPanel::SpringSquibMainPanel(const PanelPlace& place) : ActivityPanel(place) {
  setText("head/infoTxt", TextWords::get(390002));  // 当日充值达到指定数额即得爆竹，点燃爆竹赢取好礼
  for (int i = 0; i < SquibProxy::ALL; ++i) {
    onGuardedTap(squibs_[size_t(i)].root, &SpringSquibMainPanel::onSquib, i);
    Effects::play("rgb-cjhd-tixing", squibs_[size_t(i)].reminder);
    Effects::play("rgb-cjhd-sanguang", marks_[size_t(i)].spark);
    marks_[size_t(i)].num.setText(std::to_string(rechargeFor(i + 1)));
  }
  Effects::play("rgb-cjhd-jidutiao", runner_);
  listen(AppEvent::PROXY_SQUIB_AFTER_KINDLE, &SpringSquibMainPanel::afterKindle);
  listen(AppEvent::PROXY_UPDATE_SQUIBINFO, &SpringSquibMainPanel::updateMainPanel);
}

void SpringSquibMainPanel::startAnew() {
  constexpr float interval = 3.3f;
  for (Squib& squib : squibs_) setLook(squib, Look::NONE);
  nextToSwing_ = 0;
  getPanelRoot().stopActions();
  getPanelRoot().run(act::forever(act::after(interval, handler(this, &SpringSquibMainPanel::swing))));
}

// A firecracker that is bursting is left alone: it goes on to its reward.
void SpringSquibMainPanel::updateMainPanel() {
  const auto& squibsProxy = proxy<SquibProxy>();
  if (!activity()) return;
  const std::vector<int>& lit = squibsProxy.recordOf(activityId()).pos;
  int64_t charge = SquibProxy::getCharge();
  int earned = SquibProxy::getEarned();
  int left = squibsProxy.getSquibCanTouchTime(activityId());

  showPeriod("head/timeTxt");
  setText("head/chargeTxt", std::to_string(charge));
  setText("head/leftTxt", std::to_string(left));
  bool isAllLit = earned == SquibProxy::ALL && left == 0;
  find("head/doneTxt")->setVisible(isAllLit);
  for (const char* part : {"head/leftCaption", "head/leftTxt"}) find(part)->setVisible(!isAllLit);

  for (int i = 0; i < SquibProxy::ALL; ++i) {
    Squib& squib = squibs_[size_t(i)];
    bool isLit = std::ranges::count(lit, i + 1) > 0;
    const bool isNew = squib.look == Look::NONE;
    const bool isBursting = squib.look == Look::EXPLODING;
    const bool looksLit = squib.look == Look::OPENED;
    if (isNew || (looksLit != isLit && !isBursting)) setLook(squib, isLit ? Look::OPENED : Look::STILL);
    squib.reminder.setVisible(left > 0 && (squib.look == Look::STILL || squib.look == Look::SWINGING));
    marks_[size_t(i)].spark.setVisible(i < earned && i >= int(lit.size()));
    marks_[size_t(i)].taken.setVisible(i < int(lit.size()));
  }

  float percent = percentOf(charge);
  bar_.setPercent(percent);
  runner_.setVisible(percent > 0 && percent < 100);
  runner_.setX(bar_.x() + bar_.width() * (percent / 100 - bar_.anchor().x));
}

void SpringSquibMainPanel::setLook(Squib& squib, Look look) {
  squib.look = look;
  squib.place.removeChildren();
  if (look == Look::STILL) Effects::play("rgb-cjhd-yaobaidan", squib.place);
  if (look == Look::SWINGING) Effects::play("rgb-cjhd-yaobai", squib.place);
  if (look == Look::OPENED) Effects::play("rgb-cjhd-hezi", squib.place);
}

void SpringSquibMainPanel::swing() {
  if (nextToSwing_ >= SquibProxy::ALL) return;
  Squib& squib = squibs_[size_t(nextToSwing_)];
  ++nextToSwing_;
  if (squib.look == Look::STILL) setLook(squib, Look::SWINGING);
}

void SpringSquibMainPanel::onSquib(int index) {
  Squib& squib = squibs_[size_t(index)];
  if (squib.look == Look::EXPLODING || squib.look == Look::OPENED) return;
  if (isRevealing()) return say(390005);  // 爆竹正在燃放，请稍候
  auto& squibsProxy = proxy<SquibProxy>();
  if (squibsProxy.getSquibCanTouchTime(activityId()) > 0) {
    squibsProxy.kindle(activityId(), index + 1);
  } else {
    ask(&SpringSquibMainPanel::rechargeOffer);
  }
}

std::optional<Offer> SpringSquibMainPanel::rechargeOffer() {
  if (proxy<SquibProxy>().getSquibCanTouchTime(activityId()) > 0) return {};
  return Offer{.key = {activityId()},
               .content = TextWords::get(390004),  // 爆竹不足，充值即可获得爆竹，是否前往充值？
               .onYes = handler(this, &SpringSquibMainPanel::onRecharge)};
}

WinningsShown SpringSquibMainPanel::afterKindle(const SquibKindled& kindled) {
  int pos = kindled.pos;
  if (kindled.activityId != activityId() || pos < 1 || pos > SquibProxy::ALL) return WinningsShown::NO;
  Squib& squib = squibs_[size_t(pos - 1)];
  rewards_ = kindled.rewards;
  beginReveal(rewards_);
  setLook(squib, Look::EXPLODING);
  Effects::play("rgb-cjhd-bianpao", squib.place,
                {.once = true, .onComplete = handler(this, &SpringSquibMainPanel::onExploded, pos - 1)});
  return WinningsShown::YES;
}

void SpringSquibMainPanel::onExploded(int index) {
  if (!isRevealing()) return;  // the screen was left meanwhile
  endReveal();
  setLook(squibs_[size_t(index)], Look::STILL);  // updateMainPanel() opens it, unless a new day has made it whole again
  updateMainPanel();
  GameUi::current().playAnimation({.type = GainAnimation::GetGoodsEffect, .rewards = rewards_});
}

// ---- the rewards

SpringSquibRewardPanel::SpringSquibRewardPanel(const PanelPlace& place) : ActivityPanel(place) {
  setText("infoTxt", TextWords::get(390003));  // 按点燃的次序依次获得以下奖励
  listen(AppEvent::PROXY_UPDATE_SQUIBINFO, &SpringSquibRewardPanel::updateListView);
}

void SpringSquibRewardPanel::updateListView() {
  std::vector<int> all(SquibProxy::ALL);
  std::iota(all.begin(), all.end(), 1);
  fillRows(find("list"), all, &SpringSquibRewardPanel::renderItemPanel);
}

void SpringSquibRewardPanel::renderItemPanel(Reward& row, const int& nth) {
  const SquibInfo& squibs = proxy<SquibProxy>().recordOf(activityId());
  row.title.setText(TextWords::get(390006, nth, rechargeFor(nth)));  // 第{}枚  充值{}元宝
  row.taken.setVisible(nth <= int(squibs.pos.size()));
  ComponentUtils::renderRewards(row.root, SquibProxy::getRewards(nth));
}
