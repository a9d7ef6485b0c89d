// What the buildings produce: soldiers, sciences, items.
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/error_code_define.h"
#include "game/player_power_define.h"
#include "game/product_price.h"
#include "game/proxy/player/vip_proxy.h"
#include "local_server/city.h"

namespace local {

namespace {

using Codes = ErrorCodeDefine;
using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

Row productRow(const City& city, int type, int product) {
  if (type == Types::SCIENCE) return TechnologyProxy::stepFrom(product, city.scienceLevel(product));
  return BuildingConfig::products(type).find(product);
}

// The reasons for which an order may fail. Each kind of building checks them in a sequence and with codes of its own.
enum Fault {
  WRONG_NUMBER,
  NO_PRODUCT,
  NOT_BUILT,
  QUEUE_IS_FULL,
  BUILDING_TOO_LOW,
  ROLE_TOO_LOW,
  IN_RESEARCH,
  SOLDIERS_SHORT,
  RESOURCES_SHORT,
  ITEMS_SHORT
};
struct Check {
  Fault fault;
  int code;
};

std::vector<Check> checksOf(int type) {
  switch (type) {
    case Types::BARRACK:
      return {{WRONG_NUMBER, Codes::M100006_1}, {RESOURCES_SHORT, Codes::M100006_2},
              {ITEMS_SHORT, Codes::M100006_3},  {QUEUE_IS_FULL, Codes::M100006_4},
              {ROLE_TOO_LOW, Codes::M100006_5}, {BUILDING_TOO_LOW, Codes::M100006_6},
              {NO_PRODUCT, Codes::M100006_8}};
    case Types::MAKE:
      return {{WRONG_NUMBER, Codes::M100006_7},     {NO_PRODUCT, Codes::M100006_8},
              {NOT_BUILT, Codes::M100006_8},        {QUEUE_IS_FULL, Codes::M100006_9},
              {RESOURCES_SHORT, Codes::M100006_11}, {ITEMS_SHORT, Codes::M100006_12}};
    case Types::REFORM:
      return {
          {WRONG_NUMBER, Codes::M100006_13},   {NO_PRODUCT, Codes::M100006_14},       {NOT_BUILT, Codes::M100006_14},
          {QUEUE_IS_FULL, Codes::M100006_4},   {BUILDING_TOO_LOW, Codes::M100006_27}, {ROLE_TOO_LOW, Codes::M100006_28},
          {SOLDIERS_SHORT, Codes::M100006_15}, {RESOURCES_SHORT, Codes::M100006_16},  {ITEMS_SHORT, Codes::M100006_12}};
    case Types::SCIENCE:
      return {{NO_PRODUCT, Codes::M100006_8},      {BUILDING_TOO_LOW, Codes::M100006_18},
              {ROLE_TOO_LOW, Codes::M100006_19},   {NOT_BUILT, Codes::M100006_20},
              {QUEUE_IS_FULL, Codes::M100006_9},   {IN_RESEARCH, Codes::M100006_26},
              {RESOURCES_SHORT, Codes::M100006_11}};
    default:
      return {{NO_PRODUCT, Codes::M100006_8}};
  }
}

struct PlannedOrder {
  const City& city;
  const Site& building;
  int product;
  int num;  // for a science its level
  Row row = productRow(city, building.type, product);

  bool isShortOf(int kind) const {
    std::vector<RewardItem> price = orderPrice(city, building.type, product);
    std::erase_if(price, [kind](const RewardItem& part) { return part.power != kind; });
    return !city.has(price, building.type == Types::SCIENCE ? 1 : num);
  }
  bool isBuildingTooLow() const {
    if (building.type == Types::SCIENCE) return building.level < row.num("reqSCenterLv");
    const auto& need = row.cells<int>("Lvneed");  // the type of a building, and the level that it must have
    if (need.size() != 2) return false;
    const int level = building.type == need[0] ? building.level : city.highestLevel(need[0]);
    return level < need[1];
  }
  bool isRoleTooLow() const {
    if (building.type == Types::SCIENCE) return city.attr(Power::POWER_prestigeLevel) < row.num("reqPrestigeLv");
    return city.attr(Power::POWER_level) < row.num("commanderLv");
  }
  bool has(Fault fault) const {
    switch (fault) {
      case WRONG_NUMBER:
        return num < 1 || num > BuildingDefine::SODIER_CREATE_MAX_NUM;
      case NO_PRODUCT:
        return !row;
      case NOT_BUILT:
        return building.level == 0;
      case QUEUE_IS_FULL:
        return int(building.orders.size()) >= maxOrders(city);
      case BUILDING_TOO_LOW:
        return isBuildingTooLow();
      case ROLE_TOO_LOW:
        return isRoleTooLow();
      case IN_RESEARCH:
        return std::ranges::count(building.orders, product, &Order::product) > 0;
      case SOLDIERS_SHORT:
        return isShortOf(Kind::Soldier);
      case RESOURCES_SHORT:
        return isShortOf(Kind::Resource);
      case ITEMS_SHORT:
        return isShortOf(Kind::Item);
    }
    return true;
  }
};

}  // namespace

std::vector<RewardItem> orderPrice(const City& city, int type, int product) {
  Row row = productRow(city, type, product);
  return type == Types::SCIENCE ? sciencePrice(row, city.attr(Power::POWER_519)) : productPrice(type, row);
}

ProductionSpeed productionSpeed(const City& city, const Site& building, int product, int num) {
  bool isScience = building.type == Types::SCIENCE;
  int64_t rate = BuildingConfig::level(building.type, building.level).num("producteffect", 0);
  if (int attribute = BuildingConfig::speedAttribute(building.type)) rate += city.attr(attribute);
  if (isScience && TechnologyProxy::isResourcesType(product)) rate += city.attr(Power::NOR_POWER_technologyResSpeedAdd);
  if (product == 0) return {int(rate)};
  int seconds = productRow(city, building.type, product).num(isScience ? "time" : "timeneed");
  return {int(rate), TimeUtils::getTimeBySpeedRate(seconds, double(rate)) * (isScience ? 1 : num)};
}

int maxOrders(const City& city) {
  return VipProxy::getVipNum(VipDefine::VIP_WAITQUEUE, int(city.attr(Power::POWER_vipLevel))) +
         BuildingDefine::MIN_WAITQUEUE;
}

int produce(City& city, BuildingPos pos, int product, int num) {
  Site* building = city.findBuilding(pos);
  if (!building) return Codes::M100006_8;
  const PlannedOrder order{city, *building, product, num};
  for (const auto& [fault, code] : checksOf(building->type))
    if (order.has(fault)) return code;

  city.take(orderPrice(city, building->type, product), building->type == Types::SCIENCE ? 1 : num);
  auto& orders = building->orders;
  if (orders.empty()) building->orderBegin = now();
  int last = orders.empty() ? 0 : std::ranges::max(orders, {}, &Order::number).number;
  orders.push_back({last + 1, product, num, productionSpeed(city, *building, product, num).time});
  return 0;
}

std::vector<PieceInfo> productsOf(const City& city, const Site& building) {
  std::vector<PieceInfo> all;
  if (building.type == Types::SCIENCE) {
    for (Row science : ConfigDataManager::table(ConfigData::MuseumConfig))
      all.push_back({science.num("scienceType"), city.scienceLevel(science.num("scienceType"))});
    return all;
  }
  for (Row row : BuildingConfig::products(building.type)) {
    const PlannedOrder order{city, building, row.num("ID"), 1, row};
    const bool isWorkshop = building.type == Types::MAKE;  // makes all items, whatever its level
    if (isWorkshop || !(order.isBuildingTooLow() || order.isRoleTooLow())) all.push_back({row.num("ID")});
  }
  return all;
}

}  // namespace local
