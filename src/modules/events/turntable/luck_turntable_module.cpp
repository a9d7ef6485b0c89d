#include "modules/events/turntable/luck_turntable_module.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/say.h"
#include "modules/events/turntable/turning.h"
#include "platform/core/chance.h"
#include "platform/scene/action.h"

namespace {
constexpr int kSpinsAtOnce = 10;
}

LuckTurntablePanel::LuckTurntablePanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("xingyunlunpan");
  setBusyWhileAsking(proxy<LuckTurntableProxy>());
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  onGuardedTap(freeBtn_, &LuckTurntablePanel::onSpin, 1);
  onGuardedTap(oneBtn_, &LuckTurntablePanel::onSpin, 1);
  onGuardedTap(tenBtn_, &LuckTurntablePanel::onSpin, kSpinsAtOnce);
  onGuardedTap(rechargeBtn_, &LuckTurntablePanel::onRecharge);
  listen(AppEvent::PROXY_LUCK_TURNTABLE_SPIN, &LuckTurntablePanel::playTurntable);
  listen(AppEvent::PROXY_UPDATE_LUCK_TURNTABLE_INFO, &LuckTurntablePanel::updateActivityInfoUI);
}

void LuckTurntablePanel::startAnew() {
  getPanelRoot().stopActions();  // or after() would still call showRewards
  for (Node* part : {&needle_, &outerRing_}) {
    part->stopActions();
    part->setRotation(0);
  }
}

void LuckTurntablePanel::onShowHandler() {
  if (!activity() || isRevealing()) return;
  showPeriod("timeTxt");
  setText("infoTxt", activity()->info);
  Row rules = LuckTurntableProxy::getRules(activityId());
  setText("counts/tipTxt", TextWords::get(520003, rules.num("chargeAmount")));  // 每充值{}元宝得一次机会

  prizeIds_.clear();
  for (Row row : ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", rules.num("rewardID")}})) {
    if (prizeIds_.size() == SECTORS) break;
    prizeIds_.push_back(row.num("ID"));
    const auto& items = row.cells<RewardItem>("item");
    if (!items.empty()) UIIcon::on(outerRing_.find("icon" + std::to_string(prizeIds_.size()))).updateData(items[0]);
  }
  updateActivityInfoUI();
}

void LuckTurntablePanel::updateActivityInfoUI() {
  const LuckyCoronaInfo& progress = proxy<LuckTurntableProxy>().recordOf(activityId());
  setText("counts/goldTxt", std::to_string(progress.currentGold));  // recharged towards the next spin
  setText("counts/timesTxt", std::to_string(progress.times));

  bool isFree = progress.freeTimes > 0;
  bool isUsedUp = !isFree && progress.times == 0;
  freeBtn_.setVisible(isFree);
  rechargeBtn_.setVisible(isUsedUp);
  oneBtn_.setVisible(!isFree && !isUsedUp);
  tenBtn_.setVisible(!isFree && !isUsedUp);
  NodeUtils::setGray(tenBtn_, progress.times < kSpinsAtOnce);  // a tap says why
}

void LuckTurntablePanel::onSpin(int times) {
  if (!isIdleOrSay()) return;
  // 剩余次数不足十次
  if (times == kSpinsAtOnce && proxy<LuckTurntableProxy>().recordOf(activityId()).times < kSpinsAtOnce)
    return say(520004);
  proxy<LuckTurntableProxy>().spin(activityId(), times);
}

// ---- a spin

WinningsShown LuckTurntablePanel::playTurntable(const LuckSpin& spin) {
  constexpr float spinTime = 4.6f, wobbleTime = 0.3f;
  constexpr float sectorAngle = 360.f / SECTORS;
  constexpr int rounds = 7;
  if (spin.activityId != activityId()) return WinningsShown::NO;

  rewards_ = spin.rewards;
  auto prize = std::ranges::find(prizeIds_, spin.rewardId);
  if (prize == prizeIds_.end()) {  // the prize isn't on the wheel
    showRewards();
    return WinningsShown::YES;
  }

  beginReveal(rewards_);
  int sector = int(prize - prizeIds_.begin());
  Effects::play("rpg-xingyunzhuanpan", needle_, {.once = true}).setPosition(needle_.width() / 2, needle_.height());
  Effects::playInMiddle("rpg-xyzp-gq", innerRing_, {.once = true});

  outerRing_.run(act::forever(act::sequence(act::rotateTo(wobbleTime, float(Chance::pick(2, 5))),
                                            act::rotateTo(wobbleTime, -float(Chance::pick(2, 5))))));
  const float middleOfSector = sectorAngle * (float(sector) + 0.5f);
  const float degrees = degreesTo(needle_.rotation(), middleOfSector, rounds);
  needle_.run(act::sequence(turnTicking(needle_, spinTime, degrees, sectorAngle),
                            act::call(handler(this, &LuckTurntablePanel::onStopped, sector))));
  return WinningsShown::YES;
}

void LuckTurntablePanel::onStopped(int sector) {
  constexpr float showTime = 1;
  if (!isRevealing()) return;  // the screen was left meanwhile
  outerRing_.stopActions();
  outerRing_.run(act::rotateTo(0.2f, 0));
  Node& icon = outerRing_.find("icon" + std::to_string(sector + 1));
  Effects::playInMiddle("rpg-zp-hq", icon, {.once = true});
  after(showTime, handler(this, &LuckTurntablePanel::showRewards));
}

void LuckTurntablePanel::showRewards() {
  endReveal();
  UIGetProp::show(rewards_, handler(this, &LuckTurntablePanel::resetNeedle));
}

void LuckTurntablePanel::resetNeedle() {
  if (!isRevealing()) needle_.setRotation(0);
}
