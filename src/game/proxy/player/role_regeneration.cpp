// Prosperity, energy and crusade energy of the role grow by a point now and then. The client counts the seconds, the
// server grants the point.
#include "game/global_config.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

using Power = PlayerPowerDefine;

constexpr int kPointAdded = -1;  // in an answer, in place of the seconds that are left

// The seconds in which an attribute grows by a point. Low prosperity grows more slowly.
constexpr int64_t kBoomTime = 60, kLowBoomTime = 90;
constexpr int kEnergyTime = 1800, kCrusadeEnergyTime = 3600;

std::string key(int attribute) { return "key_role_" + std::to_string(attribute); }

int64_t limitOf(int attribute) {
  if (attribute == Power::POWER_energy) return RoleProxy::energyMax;
  if (attribute == Power::POWER_crusadeEnergy) return GlobalConfig::maxCrusadeEnergy;
  return proxy<RoleProxy>().getRoleAttrValue(Power::POWER_boomUpLimit);
}

struct BoomPoint {
  int boomRefTime = 0;
  FIELDS(boomRefTime)
};
struct EnergyPoint {
  int energyRefTime = 0;
  FIELDS(energyRefTime)
};
struct Price {
  int price = 0;
  FIELDS(price)
};

}  // namespace

void RoleProxy::listenToRegeneration() {
  onGranted<ASK_FOR_BOOM>([this](const BoomPoint& answer) {
    if (answer.boomRefTime != kPointAdded) return setRegeneration(Power::POWER_boom, answer.boomRefTime);
    bool isFull = getRoleAttrValue(Power::POWER_boom) >= getRoleAttrValue(Power::POWER_boomUpLimit);
    int64_t timePerPoint = getBoomState().isLow ? kLowBoomTime : kBoomTime;
    setRegeneration(Power::POWER_boom, isFull ? 0 : int(timePerPoint));
  });

  // Energy and crusade energy grow here, since the server sends no attribute change for them.
  auto onEnergy = [this](int attribute, int secondsPerPoint, const EnergyPoint& answer) {
    if (answer.energyRefTime != kPointAdded) return setRegeneration(attribute, answer.energyRefTime);
    int64_t valueBefore = getRoleAttrValue(attribute);
    const bool wasFull = valueBefore >= limitOf(attribute);
    // The game goes by the value before this point: the point that fills the attribute starts a countdown, too.
    setRegeneration(attribute, wasFull ? 0 : secondsPerPoint);
    bool mayExceed = attribute == Power::POWER_crusadeEnergy;  // every granted point of it counts, even above the limit
    if (!wasFull || mayExceed) setRoleAttrValue(attribute, valueBefore + 1);
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
  };
  onGranted<ASK_FOR_ENERGY>([=](const EnergyPoint& answer) { onEnergy(Power::POWER_energy, kEnergyTime, answer); });
  onGranted<ASK_FOR_CRUSADE_ENERGY>(
      [=](const EnergyPoint& answer) { onEnergy(Power::POWER_crusadeEnergy, kCrusadeEnergyTime, answer); });

  onGranted<BUY_ENERGY>([this] {
    actor_.engryprice = getEnergyNeedMoney() + energyPrice;
    say(Words::bought);
    MsgCenter::sendNotification(AppEvent::PROXY_BUYEVENT_UPDATE);
  });
  onGranted<BUY_CRUSADE_ENERGY>([this] {
    actor_.crusadeEnergyPrice = getCrusadeEnergyNeedMoney() + crusadeEnergyPrice;
    say(Words::bought);
    MsgCenter::sendNotification(AppEvent::PROXY_BUYEVENT_UPDATE);
  });
  onMessage<ENERGY_PRICE_CHANGED>([this](const Price& push) {
    actor_.engryprice = push.price;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
  });
}

// The server may have rounded the seconds left down to 0: an attribute that isn't full yet grows on all the same.
void RoleProxy::setRegeneration(int attribute, int secondsLeft) {
  constexpr int soon = 3;
  if (secondsLeft < 0) return;  // the server has told no time: the countdown stays as it is
  if (secondsLeft == 0 && getRoleAttrValue(attribute) < limitOf(attribute)) secondsLeft = soon;

  if (attribute == Power::POWER_boom) pushRemainTime(key(attribute), secondsLeft, ASK_FOR_BOOM, &RoleProxy::askForBoom);
  if (attribute == Power::POWER_energy)
    pushRemainTime(key(attribute), secondsLeft, ASK_FOR_ENERGY, &RoleProxy::askForEnergy);
  if (attribute == Power::POWER_crusadeEnergy)
    pushRemainTime(key(attribute), secondsLeft, ASK_FOR_CRUSADE_ENERGY, &RoleProxy::askForCrusadeEnergy);
}

int RoleProxy::getRemainTimeByPower(int attribute) const { return int(getRemainTime(key(attribute))); }

void RoleProxy::askForBoom() { send<ASK_FOR_BOOM>(); }
void RoleProxy::askForEnergy() { send<ASK_FOR_ENERGY>(); }
void RoleProxy::askForCrusadeEnergy() { send<ASK_FOR_CRUSADE_ENERGY>(); }

// An attribute that was spent may have to grow again, and so may one that was full, when there is room for more.
void RoleProxy::restartRegeneration(const RoleInfoChange& change) {
  auto needsCountdown = [this](int attribute) {
    return getRoleAttrValue(attribute) < limitOf(attribute) && getRemainTimeByPower(attribute) == 0;
  };

  const bool hasBoomChanged = change.has(Power::POWER_boom) || change.has(Power::POWER_boomUpLimit);
  if (hasBoomChanged && needsCountdown(Power::POWER_boom)) askForBoom();
  if (change.has(Power::POWER_energy) && needsCountdown(Power::POWER_energy)) askForEnergy();
  if (change.has(Power::POWER_crusadeEnergy) && needsCountdown(Power::POWER_crusadeEnergy)) askForCrusadeEnergy();
}

int64_t RoleProxy::getBoomRemainTime(BoomTime until) const {
  int64_t untilNextPoint = getRemainTimeByPower(Power::POWER_boom);
  int64_t boom = getRoleAttrValue(Power::POWER_boom);
  int64_t limit = getRoleAttrValue(Power::POWER_boomUpLimit);
  auto [isLow, threshold] = getBoomState();
  int64_t fromThresholdToLimit = (limit - threshold) * kBoomTime;

  if (limit - boom <= 1) return untilNextPoint;
  // Only asked for the bar of a ruin, whose prosperity is low and far from full. In a bar it doesn't matter that the
  // point which grows now counts twice.
  if (until == BoomTime::FULL_FROM_0) return untilNextPoint + threshold * kLowBoomTime + fromThresholdToLimit;
  if (!isLow) return untilNextPoint + (limit - boom - 1) * kBoomTime;

  int64_t untilNotLow = untilNextPoint + (threshold - boom - 1) * kLowBoomTime;
  return until == BoomTime::NOT_LOW ? untilNotLow : untilNotLow + fromThresholdToLimit;
}
