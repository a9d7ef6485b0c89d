// Packs for money (world/packs.json), and the gifts that the first VIP level brings.
#include "framework/config_data_manager.h"
#include "game/proxy/trade/gift_bag_proxy.h"
#include "game/proxy/trade/vip_supply_proxy.h"
#include "server/activities.h"

namespace {

using enum GiftBagProxy::Command;

// The record of a pack as it is now; null when it is over or sold out.
Json packNow(const World& world, const Json& pack, int64_t begun) {
  Json info = pack["info"];
  int64_t lasts = pack["lasts"];
  int64_t left = begun + lasts - world.now();
  if (info.value("alreadyBuy", 0) >= info["buyLimit"] || (lasts > 0 && left <= 0)) return {};

  info["startTime"] = begun;
  info["durationTime"] = lasts > 0 ? left : 0;
  return info;
}

Json packs(const World& world, int64_t begun) {
  Json all = Json::array();
  for (const Json& pack : world.data.packs)
    if (Json info = packNow(world, pack, begun); !info.is_null()) all.push_back(info);
  return {{"giftBagInfos", all}, {"nextOpenTime", 0}};
}

void deliver(World& world, Json& info) {
  for (const char* list : {"baseRewardList", "extraRewardList", "itemRewardList"})
    for (const Json& item : info[list]) world.player.add({item["power"], item["typeid"], item["num"]});
  info["alreadyBuy"] = info.value("alreadyBuy", 0) + 1;
  world.push(PACK_CHANGED, {{"giftBagInfo", info}});
}

// The first VIP level brings a gift on each of five days, if the player reaches it before the offer ends.
class Supply {
 public:
  explicit Supply(World& world) : world_(world), offerEnd_(world.now() + 3 * 86'400) {
    if (hasPaidBefore(world)) days_ = {TAKEN, READY, AHEAD, AHEAD, AHEAD};  // it is his second day
  }
  Json info() {
    const bool hasReachedIt = isVip() && world_.now() < offerEnd_;
    if (hasReachedIt && !hasBegun()) days_[0] = READY;
    return {{"remainingTime", isVip() ? 0 : std::max<int64_t>(0, offerEnd_ - world_.now())}, {"receiveTimes", days_}};
  }
  // Each day the next gift is ready, whether the last one was taken or not.
  void beginDay() {
    auto next = std::ranges::find(days_, AHEAD);
    if (hasBegun() && next != days_.end()) *next = READY;
  }

  int take(int day) {
    constexpr int notReady = -1;
    if (day < 1 || day > int(days_.size()) || days_[size_t(day - 1)] != READY) return notReady;
    days_[size_t(day - 1)] = TAKEN;
    world_.player.add(ConfigDataManager::find(ConfigData::SupplyRewardConfig, day).cells<RewardItem>("reward"));
    return 0;
  }

 private:
  enum State { AHEAD, READY, TAKEN };
  bool hasBegun() const { return days_[0] != AHEAD; }
  bool isVip() const { return world_.player.attr(PlayerPowerDefine::POWER_vipLevel) > 0; }
  World& world_;
  int64_t offerEnd_;
  std::vector<int> days_{AHEAD, AHEAD, AHEAD, AHEAD, AHEAD};  // the State of each day's gift
};

}  // namespace

void addPackRules(World& world) {
  int64_t begun = world.now();
  world.atLogin["giftBagDataInfo"] = [&world, begun] { return packs(world, begun); };
  world.on(GET_PACKS, [&world, begun](const Json&) { return Json{{"giftBagDataInfo", packs(world, begun)}}; });
  world.on(ORDER_PACK, [&world, begun](const Json& request) {
    constexpr int gone = -1;
    Json answer{{"rs", gone}};
    for (const Json& pack : world.data.packs) {
      if (pack["info"]["type"] == request["giftType"] && pack["info"]["priceLimit"] == request["priceLimit"] &&
          !packNow(world, pack, begun).is_null())
        answer = {{"rs", 0}, {"giftType", request["giftType"]}, {"priceLimit", request["priceLimit"]}};
    }
    return answer;
  });
  world.activities->onPaid.push_back([&world](const PaidOrder& order) {
    for (Json& pack : world.data.packs)
      if (pack["info"]["type"] == order.type) deliver(world, pack["info"]);
  });

  auto supply = std::make_shared<Supply>(world);
  world.atLogin["vipSupplyInfo"] = [supply] { return supply->info(); };
  world.onNewDay.push_back([supply] { supply->beginDay(); });
  world.on(VipSupplyProxy::GET_SUPPLY, [supply](const Json&) { return Json{{"rs", 0}, {"info", supply->info()}}; });
  world.on(VipSupplyProxy::TAKE_GIFT, [supply](const Json& request) {
    return Json{{"rs", supply->take(request["receiveDay"])}, {"receiveDay", request["receiveDay"]}};
  });
}
