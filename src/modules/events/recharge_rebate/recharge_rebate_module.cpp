#include "modules/events/recharge_rebate/recharge_rebate_module.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/events/turntable/turning.h"

namespace {

constexpr float kSector = 36;  // degrees

void gleam(const char* effect, Node& node) { Effects::playInMiddle(effect, node, {.once = true}); }

}  // namespace

RechargeRebatePanel::RechargeRebatePanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("rechargeRebate");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  setText("infoTxt", TextWords::get(393002));  // 先转动轮盘，抽取充值目标与返利比例，此后的充值才会计入
  onTap(takeBtn_, &RechargeRebatePanel::onTake);
  onGuardedTap(find("rechargeBtn"), &RechargeRebatePanel::onRecharge);
  listen(AppEvent::PROXY_RECHARGEREBATE_AFTER_TURN, &RechargeRebatePanel::afterTurn);
  listen(AppEvent::PROXY_RECHARGEREBATE_INFO_UPDATE, &RechargeRebatePanel::draw);
}

void RechargeRebatePanel::onShowHandler() {
  constexpr float swingTime = 1, swing = 3;  // swing: degrees
  if (isTurning_) return;
  light_.setVisible(false);
  needle_.stopActions();
  needle_.setRotation(0);
  needle_.run(act::forever(act::sequence(act::rotateBy(swingTime, swing), act::rotateBy(swingTime, -swing))));
  draw();
}

// ---- the rings: the value i (from 0) is at the needle when its ring has turned back by i sectors

std::vector<Row> RechargeRebatePanel::sectors(Ring ring) const {
  Row rules = RechargeRebateProxy::getRules(activityId());
  if (ring == REBATES)
    return ConfigDataManager::filter(ConfigData::RechargeScaleConfig, {{"rewardID", rules.num("rewardID")}});
  return ConfigDataManager::filter(ConfigData::RechargeConditionConfig, {{"conditionID", rules.num("conditionID")}});
}

float RechargeRebatePanel::angleOf(Ring ring, int value) const {
  const char* column = ring == REBATES ? "reward" : "conditionTime";  // percent, or gold to recharge
  auto all = sectors(ring);
  auto found = std::ranges::find(all, value, [&](const Row& row) { return row.num(column); });
  return found == all.end() ? 0 : -kSector * float(found - all.begin());
}

void RechargeRebatePanel::drawRings() {
  constexpr float roundTime = 36, fullTurn = 360;
  auto rebates = sectors(REBATES);
  auto targets = sectors(TARGETS);
  for (size_t i = 0; i < SECTORS; ++i) {
    Text& rebate = outerRing_.find(fmt::format("txt{}", i + 1));
    Text& target = innerRing_.find(fmt::format("txt{}", i + 1));
    rebate.setText(i < rebates.size() ? TextWords::get(393000, rebates[i].num("reward")) : "");  // {}%
    target.setText(i < targets.size() ? StringUtils::formatNumberByK3(targets[i].num("conditionTime")) : "");
  }

  outerRing_.stopActions();
  innerRing_.stopActions();
  bool isDrawn = info().condition != 0;  // else both rings turn slowly until the player draws
  outerRing_.setRotation(isDrawn ? angleOf(REBATES, info().rebate) : 0);
  innerRing_.setRotation(isDrawn ? angleOf(TARGETS, info().condition) : 0);
  if (isDrawn) return;
  outerRing_.run(act::forever(act::rotateBy(roundTime, fullTurn)));
  innerRing_.run(act::forever(act::rotateBy(roundTime, -fullTurn)));
}

// While the wheel turns, nothing is drawn: what the turn has brought shows when the wheel stands.
void RechargeRebatePanel::draw() {
  if (isTurning_) return;
  TextureManager::updateButtonNormal(startBtn_, "images/rechargeRebate/startBtn_selected.png");
  drawRings();
  drawState();
}

void RechargeRebatePanel::drawState() {
  if (!activity()) return;

  offerOn(startBtn_, &RechargeRebatePanel::nextTurnOffer, {}, {.lockMs = 500});
  const auto& [id, recharged, target, rebate, usedTurns] = info();
  showPeriodToLastMinute("timeTxt");
  find("bar")->setVisible(target > 0);  // the first turn draws the target
  bar_.setProgress(recharged, target);
  setText("bar/num", TextWords::get(393001, recharged, target));  // {}/{}
  setText("state/rebateTxt", std::to_string(int64_t(target) * rebate / 100));

  int left = std::max(0, RechargeRebateProxy::getRules(activityId()).num("freeTime") - usedTurns);
  Text& times = find("state/timesTxt");
  times.setText(std::to_string(left));
  times.setColor(ColorUtils::enoughColor(left > 0));

  ready_.setVisible(info().isReady());
  NodeUtils::setEnable(takeBtn_, info().isReady());
}

// ---- a turn

// A new turn gives up what the last one has brought.
std::optional<Offer> RechargeRebatePanel::nextTurnOffer() {
  const RechargeRebateInfo& now = info();
  return Offer{.key = {now.condition, now.rebate, now.isReady()},
               // 再次转动将放弃当前的充值进度与返利，是否继续？
               .content = now.condition ? TextWords::get(393003) : "",
               .onYes = handler(this, &RechargeRebatePanel::requestTurn),
               .whyNot = isTurning_ ? Words::underWay : 0};
}

void RechargeRebatePanel::requestTurn() {
  if (isTurning_) return;
  const bool isAsked = proxy<RechargeRebateProxy>().turn(activityId());
  if (!isAsked) return;

  light_.setVisible(false);
  TextureManager::updateButtonNormal(startBtn_, "images/rechargeRebate/startBtn.png");
}

void RechargeRebatePanel::afterTurn(int turnedActivityId) {
  if (turnedActivityId != activityId()) return;
  isTurning_ = true;
  gleam("rpg-chongzhifanli", startBtn_);
  constexpr int rounds = 4;
  turnRing(outerRing_, angleOf(REBATES, info().rebate), rounds, handler(this, &RechargeRebatePanel::onTurned));
  turnRing(innerRing_, angleOf(TARGETS, info().condition), -rounds);
}

void RechargeRebatePanel::turnRing(Node& ring, float angle, int rounds, const Handler<void()>& onStopped) {
  constexpr float seconds = 5;
  ring.stopActions();
  float degrees = degreesTo(ring.rotation(), angle, rounds);
  ring.run(act::sequence(act::ease(act::Curve::SineInOut, act::rotateBy(seconds, degrees)), act::call(onStopped)));
}

void RechargeRebatePanel::onTurned() {
  isTurning_ = false;
  draw();
  gleam("rpg-cjfl-guang", needle_);
  gleam("rgb-czfl-tixing", find("bar"));
  gleam("rgb-czfl-tixing2", find("state/rebateTxt"));
  gleam("rpg-cjfl-g", startBtn_);
  light_.setVisible(true);
}

// While the wheel turns, the player doesn't know yet what he would take.
void RechargeRebatePanel::onTake() {
  if (isTurning_) {
    say(Words::underWay);
  } else {
    proxy<RechargeRebateProxy>().take(activityId());
  }
}
