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
  onTap(freeBtn_, &LuckTurntablePanel::onSpin, 1);
  onTap(oneBtn_, &LuckTurntablePanel::onSpin, 1);
  onTap(tenBtn_, &LuckTurntablePanel::onSpin, kSpinsAtOnce);
  onTap(rechargeBtn_, &LuckTurntablePanel::onRecharge);
  listen(AppEvent::PROXY_LUCK_TURNTABLE_SPIN, &LuckTurntablePanel::playTurntable);
  listen(AppEvent::PROXY_UPDATE_LUCK_TURNTABLE_INFO, &LuckTurntablePanel::updateActivityInfoUI);
}

void LuckTurntablePanel::startAnew() {
  getPanelRoot().stopActions();  // or after() would still call showRewards
  for (Node* turned : {&needle_, &outer_}) {
    turned->stopActions();
    turned->setRotation(0);
  }
}

void LuckTurntablePanel::onShowHandler() {
  if (!activity() || isRevealing()) return;
  showPeriod("timeTxt");
  setText("infoTxt", activity()->info);
  Row rules = LuckTurntableProxy::getRules(activityId());
  setText("counts/tipTxt", TextWords::get(520003, rules.num("chargeAmount")));  // 每充值{}元宝得一次机会

  prizes_.clear();
  for (Row row : ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", rules.num("rewardID")}})) {
    if (prizes_.size() == SECTORS) break;
    prizes_.push_back(row.num("ID"));
    const auto& items = row.cells<RewardItem>("item");
    if (!items.empty()) UIIcon::on(outer_.find("icon" + std::to_string(prizes_.size()))).updateData(items[0]);
  }
  updateActivityInfoUI();
}

void LuckTurntablePanel::updateActivityInfoUI() {
  const LuckyCoronaInfo& progress = proxy<LuckTurntableProxy>().of(activityId());
  setText("counts/goldTxt", std::to_string(progress.currentGold));  // recharged towards the next spin
  setText("counts/timesTxt", std::to_string(progress.times));

  bool isFree = progress.freeTimes > 0;
  bool isOut = !isFree && progress.times == 0;
  freeBtn_.setVisible(isFree);
  rechargeBtn_.setVisible(isOut);
  oneBtn_.setVisible(!isFree && !isOut);
  tenBtn_.setVisible(!isFree && !isOut);
  NodeUtils::setGray(tenBtn_, progress.times < kSpinsAtOnce);  // a tap says why
}

void LuckTurntablePanel::onSpin(int times) {
  if (!isIdleOrSay()) return;
  // 剩余次数不足十次
  if (times == kSpinsAtOnce && proxy<LuckTurntableProxy>().of(activityId()).times < kSpinsAtOnce) return say(520004);
  proxy<LuckTurntableProxy>().spin(activityId(), times);
}

void LuckTurntablePanel::onRecharge() {
  if (isIdleOrSay()) ActivityPanel::onRecharge();
}

// ---- a spin

Winnings LuckTurntablePanel::playTurntable(const LuckSpin& spin) {
  constexpr float spinTime = 4.6f, wobbleTime = 0.3f;
  constexpr float sector = 360.f / SECTORS;
  constexpr int rounds = 7;
  if (spin.activityId != activityId()) return Winnings::NOT_SHOWN;

  won_ = spin.rewards;
  auto prize = std::ranges::find(prizes_, spin.rewardId);
  if (prize == prizes_.end()) {  // the prize isn't on the wheel
    showRewards();
    return Winnings::SHOWN;
  }

  beginReveal(won_);
  int at = int(prize - prizes_.begin());
  Effects::play("rpg-xingyunzhuanpan", needle_, {.once = true}).setPosition(needle_.width() / 2, needle_.height());
  Effects::play("rpg-xyzp-gq", inner_, {.once = true}).setPosition(inner_.width() / 2, inner_.height() / 2);

  outer_.run(act::forever(act::sequence(act::rotateTo(wobbleTime, float(Chance::pick(2, 5))),
                                        act::rotateTo(wobbleTime, -float(Chance::pick(2, 5))))));
  needle_.run(act::sequence(
      turnTicking(needle_, spinTime, degreesTo(needle_.rotation(), sector * (float(at) + 0.5f), rounds), sector),
      act::call(handler(this, &LuckTurntablePanel::onStopped, at))));
  return Winnings::SHOWN;
}

void LuckTurntablePanel::onStopped(int sector) {
  constexpr float showTime = 1;
  if (!isRevealing()) return;  // the screen was left meanwhile
  outer_.stopActions();
  outer_.run(act::rotateTo(0.2f, 0));
  Node& icon = outer_.find("icon" + std::to_string(sector + 1));
  Effects::play("rpg-zp-hq", icon, {.once = true}).setPosition(icon.width() / 2, icon.height() / 2);
  after(showTime, handler(this, &LuckTurntablePanel::showRewards));
}

void LuckTurntablePanel::showRewards() {
  endReveal();
  UIGetProp::show(won_, handler(this, &LuckTurntablePanel::rest));
}

void LuckTurntablePanel::rest() {
  if (!isRevealing()) needle_.setRotation(0);
}
