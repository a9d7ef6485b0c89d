#include "modules/events/day_turntable/day_turntable_module.h"

#include "component/widget/player/ui_get_prop.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/proxy/events/wheel_prizes.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

// The seconds for which the light rests on each slot. It speeds up for a round, runs for two more, each a little slower,
// and slows down until it stops.
std::vector<float> pausesTo(int slot, int slotCount) {
  constexpr int rounds = 3;
  constexpr int firstPause = 20, shortestPause = 6, step = 2;  // hundredths of a second

  std::vector<float> pauses;
  int pause = firstPause;
  for (int i = 0; i < rounds * slotCount + slot; ++i) {
    const bool isFirstRound = i < slotCount;
    const bool isLastRound = i >= rounds * slotCount;
    const bool endsRound = i % slotCount == slotCount - 1;
    if (isFirstRound && i > 0 && pause > shortestPause) pause -= step;
    if (endsRound) ++pause;
    if (isLastRound) pause += step;
    pauses.push_back(float(pause) / 100);
  }
  return pauses;
}

}  // namespace

DayTurntableModule::DayTurntableModule() : ActivityModule(ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID) {
  addPanels<DayTurntablePanel>();
}

// ---- the frame

DayTurntablePanel::DayTurntablePanel(const PanelPlace& place) : RankedActivityPanel(place) {
  setTitleImg("dayturntable");
  setBusyWhileAsking(proxy<TurnTableProxy>(), {.onTap = Words::underWay});
  tabs_.add<DayTurntableMainPanel>(TextWords::get(18016));  // 转盘
  addRanking<DayTurntableRankPanel>(TextWords::get(Words::ranking));
}

// ---- the wheel

DayTurntableMainPanel::DayTurntableMainPanel(const PanelPlace& place) : ActivityPanel(place) {
  constexpr int spinsAtOnce = 10;
  onGuardedTap(find("oneBtn"), &DayTurntableMainPanel::spin, 1);
  onGuardedTap(find("tenBtn"), &DayTurntableMainPanel::spin, spinsAtOnce);
  onTap(find("head/infoBtn"), &DayTurntableMainPanel::onInfo);
  listen(AppEvent::PROXY_UPDATE_ZPVIEW, &DayTurntableMainPanel::onSpun);
  listen(AppEvent::PROXY_RESET_TTDATA, &DayTurntableMainPanel::showCounts);
}

void DayTurntableMainPanel::startAnew() {
  getPanelRoot().stopActions();
  buttonGlow_.setVisible(false);
}

void DayTurntableMainPanel::onShowHandler() {
  if (!activity() || isRevealing()) return;
  showPeriod("head/timeTxt");
  int rewardGroup = TurnTableProxy::getRules(activityId()).num("rewardID");
  wheel_.show(ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", rewardGroup}}));
  showCounts();
}

void DayTurntableMainPanel::showCounts() {
  auto [left, all] = proxy<TurnTableProxy>().getZPCount(activityId());
  setText("head/countTxt", fmt::format("{}/{}", left, all));
  const int64_t spentToday = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_all_spend_coin);
  setText("head/spentTxt", std::to_string(spentToday));
}

void DayTurntableMainPanel::spin(int times, const Tap& tap) {
  if (!isIdleOrSay()) return;
  const bool isAsked = proxy<TurnTableProxy>().spin(activityId(), times);
  if (isAsked) buttonGlow_.setPosition(tap.widget.position());
}

WinningsShown DayTurntableMainPanel::onSpun(const TurnTableSpin& spin) {
  if (spin.activityId != activityId() || spin.rewards.empty()) return WinningsShown::NO;
  beginReveal(prizesOf(spin.rewards));
  buttonGlow_.setVisible(true);
  prizeIds_ = spin.rewards;
  wheel_.run(pausesTo(wheel_.slotOf(prizeIds_.back()), wheel_.count()),
             handler(this, &DayTurntableMainPanel::onWheelStopped));
  return WinningsShown::YES;
}

void DayTurntableMainPanel::onWheelStopped() {
  constexpr float showTime = 1;
  buttonGlow_.setVisible(false);
  for (int prizeId : std::set(prizeIds_.begin(), prizeIds_.end())) wheel_.shine(wheel_.slotOf(prizeId));
  after(showTime, handler(this, &DayTurntableMainPanel::showPrizes));
}

void DayTurntableMainPanel::showPrizes() {
  endReveal();
  UIGetProp::show(prizesOf(prizeIds_));
}

void DayTurntableMainPanel::onInfo() {
  int limit = TurnTableProxy::getRules(activityId()).num("limit");
  const std::string spins = TextWords::get(280004, limit);  // 每日可免费转动1次，VIP可转2次\n当日每消费{}元宝再得1次
  const std::string points = TextWords::get(280013);        // 转动所得奖品均带有积分，积分决定排行名次
  UITip::show({{{spins, ColorUtils::tipSize20, ColorUtils::commonColor::MiaoShu}},
               {{points, ColorUtils::tipSize20, ColorUtils::commonColor::Green}}},
              TextWords::get(7502));  // 转盘说明
}
