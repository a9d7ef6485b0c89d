#include "modules/events/turntable/lion_turntable_module.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/say.h"
#include "modules/events/turntable/turning.h"
#include "platform/scene/action.h"

namespace {

// The angle at which the outer ring stops: its three sectors win 1, 3 and 5 soldiers.
float angleOf(int soldiers) {
  if (soldiers == 3) return 240;
  return soldiers == 5 ? 120 : 0;
}

constexpr int kSpinsAtOnce = 10, kRounds = 10;
constexpr float kInnerSector = 90, kOuterSector = 120, kSpinTime = 4;

}  // namespace

LionTurntablePanel::LionTurntablePanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("lionTurntable");
  // 转盘转动中，请稍候 / 正在抽奖中，请稍候
  setBusyWhileAsking(proxy<LionTurntableProxy>(), {.onTap = 450002, .onClosing = 520001});
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  // 转动醒狮转盘，招募精锐士兵…外圈决定倍数，内圈决定兵种；锁定内圈后只转外圈
  setText("infoTxt", TextWords::get(450000) + "\n" + TextWords::get(260008));
  onGuardedTap(lockBtn_, &LionTurntablePanel::onLock);
  listen(AppEvent::PROXY_LIONTURN_CONSCRIPT, &LionTurntablePanel::afterConscript);
  listen(AppEvent::PROXY_UPDATE_LIONTURNINFO, &LionTurntablePanel::updateLionTurnView);
}

// Whatever was turning when the screen was left is over. A ring that was locked for this activity stays so.
void LionTurntablePanel::onShowHandler() {
  if (!activity() || isRevealing()) return;
  showPeriodToLastMinute("timeTxt");
  for (int i = 0; i < KINDS; ++i) {
    int soldierType = ConfigDataManager::find(ConfigData::LionSoldierConfig, i + 1).num("soldierType");
    UIIcon::on(icons_[size_t(i)].root).updateData({GamePowerConfig::Soldier, soldierType, 1}, {.showNum = false});
  }
  outerRing_.setRotation(0);
  setLocked(isLocked() && proxy<LionTurntableProxy>().recordOf(activityId()).lastSoldierType != 0);
  showAtRest();
}

int LionTurntablePanel::slotOf(int soldierType) const {
  for (int i = 0; i < KINDS; ++i)
    if (UIIcon::on(icons_[size_t(i)].root).item().typeid_ == soldierType) return i;
  return -1;
}

int LionTurntablePanel::priceOf(int times) const {
  const char* column = isLocked() ? "extraPrice" : "commonPrice";
  return LimitedActivityProxy::getPrice(LionTurntableProxy::getRules(activityId()), column, times);
}

void LionTurntablePanel::updateLionTurnView() {
  const bool isFree = proxy<LionTurntableProxy>().getLionTurnFreeTime(activityId()) > 0;
  oneBtn_.setText(TextWords::get(isFree ? 450012 : 450013));  // 免费转动 / 转动一次
  offerOn(oneBtn_, find("onePrice"), &LionTurntablePanel::spinOffer, 1);
  offerOn(tenBtn_, find("tenPrice"), &LionTurntablePanel::spinOffer, kSpinsAtOnce);
}

// ---- while nothing is won

void LionTurntablePanel::showAtRest() {
  letAnnouncementsCome();
  constexpr float roundTime = 36;
  outerRing_.stopActions();
  outerRing_.run(act::forever(act::rotateBy(roundTime, 360)));
  pointer_.stopActions();
  pointer_.setRotation(0);
  outerEffects_.removeChildren();
  pointerEffects_.removeChildren();
  restInnerRing();
  updateLionTurnView();
}

void LionTurntablePanel::restInnerRing() {
  constexpr float angle = 2, time = 0.8f;
  int slot = slotOf(proxy<LionTurntableProxy>().recordOf(activityId()).lastSoldierType);
  innerRing_.stopActions();
  innerRing_.setRotation(-kInnerSector * float(std::max(0, slot)));
  if (!isLocked()) innerRing_.run(act::forever(act::sequence(act::rotateBy(time, -angle), act::rotateBy(time, angle))));
}

void LionTurntablePanel::onLock() {
  // 转动一次之后才能锁定兵种
  if (proxy<LionTurntableProxy>().recordOf(activityId()).lastSoldierType == 0) return say(450001);
  if (!isIdleOrSay()) return;
  setLocked(!isLocked());
  updateLionTurnView();
}

// Locking keeps the kind of soldiers that was won last; the other kinds step back.
void LionTurntablePanel::setLocked(bool locked) {
  constexpr float time = 0.1f, smallScale = 0.8f;
  constexpr int faint = 110;
  lockedActivityId_ = locked ? activityId() : 0;

  // The button's ground says what a tap will do, the sign on it how the ring is now.
  const char* picture = locked ? "images/lionTurntable/unlock" : "images/lionTurntable/lock";
  TextureManager::updateButtonNormal(lockBtn_, picture);
  TextureManager::updateImageView(lockBtn_.find("sign"), locked ? "images/ui/lock" : "images/ui/lockOpen");
  restInnerRing();

  int keptSlot = slotOf(proxy<LionTurntableProxy>().recordOf(activityId()).lastSoldierType);
  for (int i = 0; i < KINDS; ++i) {
    bool isAside = locked && i != keptSlot;
    icons_[size_t(i)].root.run(act::scaleTo(time, isAside ? smallScale : 1));
    icons_[size_t(i)].root.setOpacity(isAside ? faint : 255);
  }
}

// ---- a spin

std::optional<Offer> LionTurntablePanel::spinOffer(int times) const {
  const auto& lion = proxy<LionTurntableProxy>();
  int locked = isLocked() ? lion.recordOf(activityId()).lastSoldierType : 0;
  const bool isFree = times == 1 && lion.getLionTurnFreeTime(activityId()) > 0;
  int price = isFree ? 0 : priceOf(times);

  return Offer{
      .key = {times, locked},
      .gold = price,
      .isOnlyAboutGold = true,
      .content = TextWords::get(450003, price),  // 是否花费{}元宝转动转盘？
      .onYes = handler([id = activityId(), times, locked] { proxy<LionTurntableProxy>().spin(id, times, locked); }),
      .checksGoldFirst = true};
}

WinningsShown LionTurntablePanel::afterConscript(const LionSpin& spin) {
  constexpr float swing = 3, swingTime = 0.3f;
  if (spin.activityId != activityId()) return WinningsShown::NO;

  spin_ = spin;
  beginReveal({spin.won()});
  keepAnnouncementsBack();

  if (!isLocked()) {
    const float angle = -kInnerSector * float(std::max(0, slotOf(spin.soldierType)));
    innerRing_.stopActions();
    const float degrees = degreesTo(innerRing_.rotation(), angle, -kRounds);
    innerRing_.run(turnTicking(innerRing_, kSpinTime, degrees, kInnerSector));
  }

  pointer_.run(act::forever(act::sequence(act::rotateBy(swingTime, swing), act::rotateBy(swingTime, -swing))));
  Effects::play("rgb-tjxs-quan", outerEffects_);
  Effects::play("rgb-tjxs-zhizhen", pointerEffects_);
  Effects::play("rgb-tjxs-zhizhens", pointerEffects_, {.once = true});
  if (!isLocked()) Effects::playInMiddle("rgb-tjxs-quanz", lockBtn_, {.once = true});

  outerRing_.stopActions();
  const float degrees = degreesTo(outerRing_.rotation(), angleOf(spin.soldierNum), kRounds);
  outerRing_.run(act::sequence(turnTicking(outerRing_, kSpinTime, degrees, kOuterSector),
                               act::call(handler(this, &LionTurntablePanel::onStopped))));
  return WinningsShown::YES;
}

void LionTurntablePanel::onStopped() {
  constexpr float showTime = 1;
  if (!isRevealing()) return;  // the screen was left meanwhile
  pointer_.stopActions();
  pointer_.setRotation(0);
  outerEffects_.removeChildren();
  pointerEffects_.removeChildren();
  Effects::play("rgb-tjxs-jiesu", pointerEffects_);  // until the player has seen what he has won
  Effects::play("rgb-tjxs-wupin", pointerEffects_, {.once = true});
  after(showTime, handler(this, &LionTurntablePanel::showReward));
}

void LionTurntablePanel::showReward() {
  endReveal();
  updateLionTurnView();
  UIGetProp::show({spin_.won()}, handler(this, &LionTurntablePanel::showAtRest));
}
