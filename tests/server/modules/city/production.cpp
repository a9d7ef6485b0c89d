// What the buildings produce: soldiers, sciences, items.
#include "server/modules/city/production.h"
#include "framework/time_utils.h"
#include "game/product_price.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/city/technology_proxy.h"
#include "platform/core/clock.h"
#include "server/world.h"

namespace {

using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;
using Kind = GamePowerConfig;
using Order = CityBuilding::Order;
using enum BuildingProxy::Command;

enum { NOT_BUILT = -1, CLOSED = -2, SHORT = -3, FULL = -4, IN_RESEARCH = -5, TOO_LOW = -6 };

// The row of a product in its building's table. For a science it is the one that raises it from its present level.
Row productOf(const Player& player, int type, int product) {
  if (type != Types::SCIENCE) return BuildingConfig::products(type).find(product);
  int level = lookUpOrEmpty(player.sciences, product);
  return BuildingConfig::products(type).find({{"scienceType", product}, {"level", level}});
}

std::vector<RewardItem> priceOf(const Player& player, int type, Row product) {  // of one
  return type == Types::SCIENCE ? sciencePrice(product, player.attr(Power::POWER_519)) : productPrice(type, product);
}

// Whether the building and the player have the levels that the product needs.
bool isMet(const Player& player, const CityBuilding& building, Row product) {
  if (building.type == Types::SCIENCE) {
    return building.level >= product.num("reqSCenterLv") &&
           player.attr(Power::POWER_prestigeLevel) >= product.num("reqPrestigeLv");
  }
  const auto& need = product.cells<int>("Lvneed");
  int level = need[0] == building.type ? building.level : player.highestLevel(need[0]);
  return level >= need[1] && player.attr(Power::POWER_level) >= product.num("commanderLv");
}

// Adds an order, which begins at once if no other one runs. Returns 0 or a refusal.
int start(Player& player, CityBuilding* building, int product, int num) {
  if (!building || building->level == 0) return NOT_BUILT;
  Row row = productOf(player, building->type, product);
  bool isScience = building->type == Types::SCIENCE;
  if (!row || num < (isScience ? 0 : 1) || num > BuildingDefine::SODIER_CREATE_MAX_NUM) return CLOSED;

  size_t places = size_t(player.vip().num("waitqueue") + BuildingDefine::MIN_WAITQUEUE);
  auto& orders = building->orders;
  if (orders.size() >= places) return FULL;

  if (isScience && std::ranges::find(orders, product, &Order::typeId) != orders.end()) return IN_RESEARCH;
  if (!isMet(player, *building, row)) return TOO_LOW;
  if (!player.pay(priceOf(player, building->type, row), isScience ? 1 : num)) return SHORT;

  int last = 0;
  for (const Order& order : orders) last = std::max(last, order.number);
  orders.push_back({product, num, last + 1});
  if (orders.size() == 1) orders[0].end = Clock::now() + orderTime(player, *building, orders[0]);
  return 0;
}

void finish(Player& player, const CityBuilding& building, const Order& order) {
  if (building.type == Types::SCIENCE) {
    player.learn(order.typeId);
  } else if (building.type == Types::MAKE) {
    player.add({Kind::Item, order.typeId, order.num});
  } else {
    player.add({Kind::Soldier, order.typeId, order.num});
    player.did(Player::TRAIN, order.typeId, order.num);
    player.did(building.type == Types::REFORM ? Player::REMOULD_BATCH : Player::TRAIN_BATCH);
  }
}

// Removes the order, and starts the next one at that time. Returns the next one's number, or 0.
int remove(Player& player, CityBuilding& building, std::vector<Order>::iterator order, int64_t now) {
  building.orders.erase(order);
  if (building.orders.empty() || building.orders[0].end != 0) return 0;
  Order& next = building.orders[0];
  next.end = now + orderTime(player, building, next);
  return next.number;
}

void finishAll(Player& player, int64_t until) {
  auto isDone = [until](const Order& order) { return order.end != 0 && order.end <= until; };
  for (CityBuilding& building : player.buildings) {
    for (;;) {
      auto done = std::ranges::find_if(building.orders, isDone);
      if (done == building.orders.end()) break;
      finish(player, building, *done);
      remove(player, building, done, done->end);
    }
  }
}

}  // namespace

int64_t orderTime(const Player& player, const CityBuilding& building, const Order& order) {
  Row product = productOf(player, building.type, order.typeId);
  int64_t speed = player.attr(BuildingConfig::speedAttribute(building.type)) +
                  BuildingConfig::level(building.type, building.level).num("producteffect", 0);
  bool isScience = building.type == Types::SCIENCE;
  if (isScience && TechnologyProxy::isResourcesType(order.typeId))
    speed += player.attr(Power::NOR_POWER_technologyResSpeedAdd);
  return TimeUtils::getTimeBySpeedRate(product.num(isScience ? "time" : "timeneed"), double(speed)) *
         (isScience ? 1 : order.num);
}

void addProductionRules(World& world) {
  Player& player = world.player;
  world.whileAway.push_back([&world, &player] { finishAll(player, world.now()); });
  world.on(PRODUCE, [&player](const Json& request) {
    CityBuilding* building = player.find(request["buildingType"], request["index"]);
    int rs = start(player, building, request["typeid"], request["num"]);
    Json answer{{"rs", rs}, {"buildingType", request["buildingType"]}, {"index", request["index"]}};
    if (rs != 0) return answer;

    answer["productionInfo"] = player.buildingInfo(*building)["productionInfos"].back();
    return answer;
  });

  // All other commands name an order that must be there.
  using Rule = std::function<void(CityBuilding&, std::vector<Order>::iterator, const Json& request, Json& answer)>;
  auto onOrder = [&world, &player](int command, Rule rule) {
    world.on(command, [&player, rule](const Json& request) {
      constexpr int over = -1;
      Json answer{{"rs", over}, {"order", request["order"]}};
      for (const char* field : {"buildingType", "index"}) answer[field] = request[field];

      CityBuilding* building = player.find(request["buildingType"], request["index"]);
      if (!building) return answer;
      auto order = std::ranges::find(building->orders, request["order"].get<int>(), &Order::number);
      if (order == building->orders.end()) return answer;

      answer["rs"] = 0;
      rule(*building, order, request, answer);
      return answer;
    });
  };
  auto tellNext = [](Json& answer, int order) {
    if (order != 0) answer["nextOrder"] = order;
  };
  onOrder(CONFIRM_ORDER, [&player, tellNext](CityBuilding& building, auto order, const Json&, Json& answer) {
    constexpr int unfinished = -2;
    int64_t left = order->end - Clock::now();
    if (order->end == 0 || left > 0) {
      answer["rs"] = unfinished;
      answer["remainTime"] = std::max<int64_t>(left, 1);
      return;
    }

    player.isAsking = false;  // the client asks by itself when an order is due: the gain must not cover the screen
    finish(player, building, *order);
    tellNext(answer, remove(player, building, order, order->end));
  });
  onOrder(CANCEL_ORDER, [&player, tellNext](CityBuilding& building, auto order, const Json&, Json& answer) {
    bool isScience = building.type == Types::SCIENCE;
    for (RewardItem part : priceOf(player, building.type, productOf(player, building.type, order->typeId))) {
      part.num *= isScience ? 1 : order->num;
      if (part.power == Kind::Resource) part.num = part.num * BuildingDefine::CANCEL_LEVEL_RETURN / 100;
      player.book({part});
    }
    tellNext(answer, remove(player, building, order, Clock::now()));
  });
  onOrder(SPEED_UP_ORDER, [&player, tellNext](CityBuilding& building, auto order, const Json& request, Json& answer) {
    int64_t end = order->end != 0 ? order->end : Clock::now() + orderTime(player, building, *order);
    answer["rs"] = speedUp(player, end, request, BuildingConfig::productSpeedItems(building.type));
    answer["remainTime"] = end - Clock::now();
    if (answer["rs"] != 0) return;

    order->end = end;
    if (answer["remainTime"] != 0) return;
    finish(player, building, *order);
    tellNext(answer, remove(player, building, order, Clock::now()));
  });
}
