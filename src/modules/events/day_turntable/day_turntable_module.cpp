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

// The light speeds up for a round, runs for two more, and slows down until it stops.
std::vector<float> pausesTo(int slot, int count) {
  constexpr int rounds = 3;
  std::vector<float> pauses;
  int hundredths = 20;
  for (int i = 0; i < rounds * count + slot; ++i) {
    if (i > 0 && i < count && hundredths > 6) hundredths -= 2;
    if (i % count == count - 1) ++hundredths;
    if (i >= rounds * count) hundredths += 2;
    pauses.push_back(float(hundredths) / 100);
  }
  return pauses;
}

}  // namespace

DayTurntableModule::DayTurntableModule() : ActivityModule(ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID) {
  panels<DayTurntablePanel, DayTurntableMainPanel, DayTurntableRankPanel>();
}

// ---- the frame

DayTurntablePanel::DayTurntablePanel(const PanelPlace& place) : RankedActivityPanel(place) {
  setTitleImg("dayturntable");
  staysFor(proxy<TurnTableProxy>(), 280010);
  tabs_.add<DayTurntableMainPanel>(TextWords::get(18016));  // 转盘
  addRanking<DayTurntableRankPanel>(TextWords::get(Words::ranking));
}

// ---- the wheel

DayTurntableMainPanel::DayTurntableMainPanel(const PanelPlace& place) : ActivityPanel(place) {
  constexpr int spinsAtOnce = 10;
  onTap(find("oneBtn"), &DayTurntableMainPanel::onSpin, 1);
  onTap(find("tenBtn"), &DayTurntableMainPanel::onSpin, spinsAtOnce);
  onSafeTap(find("head/infoBtn"), &DayTurntableMainPanel::onInfo);
  listenToWon(AppEvent::PROXY_UPDATE_ZPVIEW, &DayTurntableMainPanel::onSpun);
  listen(AppEvent::PROXY_RESET_TTDATA, &DayTurntableMainPanel::showCount);
}

void DayTurntableMainPanel::onShowHandler() {
  if (takeOpening()) {
    getPanelRoot().stopActions();
    running_.setVisible(false);
  }
  if (!activity() || isRevealing()) return;
  showPeriod("head/timeTxt");
  wheel_.show(ConfigDataManager::filter(ConfigData::CurrentRewardConfig,
                                        {{"rewardgroup", TurnTableProxy::getRules(activityId()).num("rewardID")}}));
  showCount();
}

void DayTurntableMainPanel::showCount() {
  auto [left, all] = proxy<TurnTableProxy>().getZPCount(activityId());
  setText("head/countTxt", fmt::format("{}/{}", left, all));
  setText("head/spentTxt",
          std::to_string(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_all_spend_coin)));
}

void DayTurntableMainPanel::onSpin(int times, const Tap& tap) {
  if (isIdleOrSay() && proxy<TurnTableProxy>().spin(activityId(), times)) running_.setPosition(tap.widget.position());
}

Won DayTurntableMainPanel::onSpun(const TurnTableSpin& spin) {
  if (spin.activityId != activityId() || spin.rewards.empty()) return Won::NOT_SHOWN;
  beginReveal(prizesOf(spin.rewards));
  running_.setVisible(true);
  won_ = spin.rewards;
  wheel_.run(pausesTo(wheel_.slotOf(won_.back()), wheel_.count()), handler(this, &DayTurntableMainPanel::onStopped));
  return Won::SHOWN;
}

void DayTurntableMainPanel::onStopped() {
  running_.setVisible(false);
  for (int row : std::set(won_.begin(), won_.end())) wheel_.shine(wheel_.slotOf(row));
  after(1, handler(this, &DayTurntableMainPanel::onWon));
}

void DayTurntableMainPanel::onWon() {
  endReveal();
  UIGetProp::show(prizesOf(won_));
}

void DayTurntableMainPanel::onInfo() {
  int limit = TurnTableProxy::getRules(activityId()).num("limit");
  UITip::show({{{TextWords::get(280004, limit), ColorUtils::tipSize20, ColorUtils::commonColor::MiaoShu}},
               {{TextWords::get(280013), ColorUtils::tipSize20, ColorUtils::commonColor::Green}}},
              TextWords::get(7502));  // 转盘说明
}
