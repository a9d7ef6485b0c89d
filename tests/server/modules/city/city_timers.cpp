// The buildings for a client that uses module 10 and shows timers for them. The usual rules (building.cpp) do the
// work, but the server ends it by itself, and doesn't wait until the client confirms the end.
#include "framework/config_data_manager.h"
#include "game/error_code_define.h"
#include "game/net_channel.h"
#include "game/timer_define.h"
#include "local_server/game_server.h"
#include "platform/core/clock.h"
#include "server/modules/city/production.h"
#include "server/world.h"

namespace {

using Codes = ErrorCodeDefine;
using Types = BuildingTypeConfig;
using Order = CityBuilding::Order;
constexpr int kTheUpgrade = -1;  // stands for an upgrade in place of an order's number

class CityTimers {
 public:
  explicit CityTimers(World& world) : world_(world), player_(world.player) {}

  Json list() const;
  void noteBegun(int type, int index, int order) { own_.insert({type, index, order}); }
  void forget() { told_ = {}; }  // so that all timers are told again
  void settle();

 private:
  struct Work {
    int type, index, order;
    auto operator<=>(const Work&) const = default;
  };
  static constexpr int64_t waiting = 0, gone = -1;
  int64_t endOf(const Work& work);  // when it ends, or one of these two
  void finish(const Work& work);

  World& world_;
  Player& player_;
  std::set<Work> own_;  // work that module 10 has begun
  Json told_;           // the timers that the client knows
  int alarm_ = 0;       // the event when the next work ends, by its number in World::after
};

Json timer(int kind, int smallType, int otherType, int64_t end, int64_t seconds) {
  return {{"bigtype", kind},       {"smalltype", smallType}, {"othertype", otherType},
          {"remainTime", seconds}, {"lestime", seconds},     {"lasttime", end}};
}

Json CityTimers::list() const {
  int64_t now = Clock::now();
  Json all = Json::array();
  for (const CityBuilding& building : player_.buildings) {
    if (building.end > now) {
      all.push_back(
          timer(TimerDefine::BUILDING_LEVEL_UP, building.type, building.index, building.end, building.end - now));
    }

    int64_t end = now;
    for (const Order& order : building.orders) {
      int64_t seconds = orderTime(player_, building, order);
      end = order.end != 0 ? order.end : end + seconds;
      Json info = timer(TimerDefine::BUILD_CREATE, building.index, order.number, end, order.end ? end - now : 0);
      info.update({{"num", order.num}, {"attr1", order.typeId}, {"attr2", seconds}});
      if (end > now) all.push_back(info);
    }
  }

  if (int64_t left = player_.autoBuild.left(now); left > 0) {
    bool isOn = player_.autoBuild.on;
    // While it rests it has no end. Any fixed moment will do: a new one each second would be told each second.
    int64_t end = isOn ? now + left : player_.autoBuild.since;
    all.push_back(timer(TimerDefine::BUILD_AUTO_LEVLE_UP, 0, 0, end, left));
    if (!isOn) all.back()["num"] = left;
  }
  return all;
}

int64_t CityTimers::endOf(const Work& work) {
  const CityBuilding* building = player_.find(work.type, work.index);
  if (!building) return gone;
  if (work.order == kTheUpgrade) return building->end ? building->end : gone;
  auto order = std::ranges::find(building->orders, work.order, &Order::number);
  return order == building->orders.end() ? gone : order->end;
}

void CityTimers::finish(const Work& work) {
  Json what{{"buildingType", work.type}, {"index", work.index}, {"order", work.order}};
  if (work.order == kTheUpgrade) {
    world_.ask(BuildingProxy::CONFIRM_UPGRADES, {{"buildingShortInfos", Json::array({what})}});
  } else {
    world_.ask(BuildingProxy::CONFIRM_ORDER, what);
  }
  Json info = player_.buildingInfo(*player_.find(work.type, work.index));
  world_.push(GameServer::BUILDINGS, {{"rs", 0}, {"buildingInfos", Json::array({info})}});
}

// Ends work that is due, tells of timers that have changed, and looks again when the next one is over.
void CityTimers::settle() {
  int64_t next = 0;
  for (const Work& work : std::set(own_)) {
    int64_t end = endOf(work);
    if (end == waiting) continue;
    if (end > Clock::now()) {
      next = next == 0 ? end : std::min(next, end);
      continue;
    }
    if (end != gone) finish(work);
    own_.erase(work);
  }

  world_.cancel(alarm_);
  // The event needn't do anything: settle() is called after each.
  alarm_ = next == 0 ? 0 : world_.after(next - world_.now(), [] {});

  Json timers = list();
  Json ends = timers;
  for (Json& info : ends) {
    info.erase("remainTime");
    info.erase("lestime");
  }

  if (ends == told_) return;
  told_ = ends;
  world_.pushState(NetChannel::TIMERS, {{"timeInfos", timers}, {"type", 0}});
}

// The offer of one more build queue: its price, or why there is none.
enum { ALL_OWNED = 1, NEEDS_VIP, NO_GOLD };

int queueOffer(const Player& player) {
  auto allowed = [](Row vip) { return vip.num("bulidqueue"); };
  int most = 0;
  for (Row vip : ConfigDataManager::table(ConfigData::VipDataConfig)) most = std::max(most, int(allowed(vip)));

  int own = int(player.attr(PlayerPowerDefine::POWER_buildsize));
  int now = allowed(player.vip());

  if (now <= BuildingDefine::MIN_BUILD_SIZE) return NEEDS_VIP;
  if (now <= own) return most <= own ? ALL_OWNED : NEEDS_VIP;
  int price = BuildingDefine::queuePrice(own);
  return player.attr(PlayerPowerDefine::POWER_gold) < price ? NO_GOLD : price;
}

// GameServer::PRODUCE has refusals for each kind of building where BuildingProxy::PRODUCE has one for all: not built, no
// such product, a resource is short, the queue is full, the science is in research, a level is too low.
int orderCode(int type, int rs) {
  static const std::map<int, std::array<int, 6>> codes = {
      {Types::BARRACK, {Codes::M100006_6, Codes::M100006_1, Codes::M100006_2, Codes::M100006_4, 0, Codes::M100006_6}},
      {Types::REFORM,
       {Codes::M100006_27, Codes::M100006_14, Codes::M100006_16, Codes::M100006_4, 0, Codes::M100006_27}},
      {Types::MAKE, {Codes::M100006_8, Codes::M100006_8, Codes::M100006_11, Codes::M100006_9, 0, Codes::M100006_8}},
      {Types::SCIENCE,
       {Codes::M100006_18, Codes::M100006_8, Codes::M100006_11, Codes::M100006_9, Codes::M100006_26,
        Codes::M100006_18}}};
  return rs == 0 || !codes.contains(type) ? rs : codes.at(type).at(size_t(-1 - rs));
}

// Buys the item with which the player wants to speed something up, if he lacks it.
int buySpeedItem(Player& player, const Json& request) {
  int type = request["buildingType"];
  int chosen = request["useType"].get<int>() - SpeedUp::ITEMS;

  std::span<const int> items = BuildingConfig::upgradeSpeedItems;
  if (request["order"] != kTheUpgrade) items = BuildingConfig::productSpeedItems(type);
  if (chosen < 0 || chosen >= int(items.size())) return 0;

  RewardItem item{GamePowerConfig::Item, items[size_t(chosen)], 1};
  if (player.has({item})) return 0;
  if (!ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", item.typeid_}})) return Codes::M100004_5;
  if (!player.payOrBuy({item})) return Codes::M100004_7;
  player.book({item});
  return 0;
}

}  // namespace

void addCityTimerRules(World& world) {
  Player& player = world.player;
  auto timers = std::make_shared<CityTimers>(world);
  world.afterEach.push_back([timers] { timers->settle(); });
  world.beforeLogin.push_back([timers] { timers->forget(); });
  world.on(NetChannel::TIMERS, [timers](const Json&) { return Json{{"timeInfos", timers->list()}, {"type", 0}}; });

  auto answer = [&player](int rs, const Json& request) {
    Json told{{"rs", rs}};
    if (CityBuilding* building = player.find(request["buildingType"], request["index"]))
      told["buildingInfo"] = player.buildingInfo(*building);
    return told;
  };
  world.on(GameServer::BUILDINGS, [&player](const Json&) {
    constexpr int all = 1;
    Json infos = Json::array();
    for (const CityBuilding& building : player.buildings) infos.push_back(player.buildingInfo(building));
    return Json{{"rs", all}, {"buildingInfos", infos}};
  });
  world.on(GameServer::UPGRADE_BUILDING, [&world, timers, answer](const Json& request) {
    Json what{{"buildingType", request["buildingType"]}, {"index", request["index"]}};
    Json done =
        world.ask(BuildingProxy::UPGRADE, {{"type", request["type"]}, {"buildingShortInfos", Json::array({what})}});
    int rs = done["buildingShortInfos"][0]["rs"];
    if (rs == 0) timers->noteBegun(request["buildingType"], request["index"], kTheUpgrade);
    if (rs != Codes::M100001_6 || request["isAutoLv"] == 1) return answer(rs, request);

    // No queue is free: he is offered one more in place of an answer.
    world.push(GameServer::OFFER_QUEUE, world.ask(GameServer::OFFER_QUEUE, {}));
    return Json();
  });
  world.on(GameServer::CANCEL, [&world, &player, answer](const Json& request) {
    if (!player.find(request["buildingType"], request["index"])) return answer(Codes::M100003_1, request);
    Json done = world.ask(request["order"] == kTheUpgrade ? BuildingProxy::CANCEL_UPGRADE : BuildingProxy::CANCEL_ORDER,
                          request);
    return answer(done["rs"] == 0 ? 0 : Codes::M100003_2, request);
  });
  world.on(GameServer::SPEED_UP, [&world, &player](const Json& request) {
    bool isUpgrade = request["order"] == kTheUpgrade;
    CityBuilding* building = player.find(request["buildingType"], request["index"]);
    if (!building) return Json{{"rs", Codes::M100004_1}};

    auto isAsked = [&request](const Order& order) { return order.number == request["order"]; };
    bool isThere = isUpgrade ? building->end != 0 : std::ranges::any_of(building->orders, isAsked);
    if (!isThere) return Json{{"rs", isUpgrade ? Codes::M100004_2 : Codes::M100004_8}};

    if (int rs = buySpeedItem(player, request)) return Json{{"rs", rs}};
    int rs = world.ask(isUpgrade ? BuildingProxy::SPEED_UP_UPGRADE : BuildingProxy::SPEED_UP_ORDER, request)["rs"];
    constexpr int noItem = -2;
    return Json{{"rs", rs == noItem ? Codes::M100004_5 : rs}};
  });
  world.on(GameServer::DEMOLISH, [&world, &player](const Json& request) {
    int type = request["buildingType"], index = request["index"];
    Json told{{"rs", Codes::M100005_1}, {"buildingType", type}, {"index", index}};
    CityBuilding* building = player.find(type, index);
    if (!building) return told;
    told["rs"] = Codes::M100005_2;
    if (!BuildingConfig::isField(type) || type <= Types::MINT) return told;

    building->end = 0;  // the upgrade ends with the building
    told["rs"] = world.ask(BuildingProxy::DEMOLISH, {{"index", index}})["rs"];
    told["buildingInfo"] = player.buildingInfo(*player.field(index));
    return told;
  });
  world.on(GameServer::PRODUCE, [&world, timers, answer](const Json& request) {
    int type = request["buildingType"], index = request["index"];
    Json done = world.ask(BuildingProxy::PRODUCE, request);
    if (done["rs"] != 0) return Json{{"rs", orderCode(type, done["rs"])}};
    timers->noteBegun(type, index, done["productionInfo"]["order"]);
    return answer(0, request);
  });

  auto autoBuild = [&player](int rs) {
    constexpr int runs = 1, rests = 2;
    return Json{{"rs", rs}, {"type", player.autoBuild.on && player.autoBuild.left(Clock::now()) > 0 ? runs : rests}};
  };
  world.on(GameServer::OFFER_QUEUE, [&player](const Json&) {
    int price = BuildingDefine::queuePrice(int(player.attr(PlayerPowerDefine::POWER_buildsize)));
    return Json{{"rs", queueOffer(player)}, {"gold", price}};
  });
  world.on(GameServer::BUY_QUEUE, [&world, &player, autoBuild](const Json&) {
    int offer = queueOffer(player);
    if (offer <= NO_GOLD) return autoBuild(offer);
    world.ask(BuildingProxy::BUY_BUILD_QUEUE, {});
    // With the new queue, automatic building begins again if it has time left.
    player.autoBuild.change(Clock::now(), player.autoBuild.left(Clock::now()) > 0);
    return autoBuild(0);
  });
  world.on(GameServer::BUY_AUTO_BUILD,
           [&world, autoBuild](const Json&) { return autoBuild(world.ask(BuildingProxy::BUY_AUTO_BUILD, {})["rs"]); });
  world.on(GameServer::SWITCH_AUTO_BUILD, [&world, &player, autoBuild](const Json& request) {
    if (request["type"] == 1 && player.autoBuild.left(Clock::now()) == 0) return autoBuild(Codes::M100012_1);
    world.ask(BuildingProxy::SWITCH_AUTO_BUILD, request);
    return autoBuild(0);
  });
}
