#include "local_server/city.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/player/role_proxy.h"

namespace local {

namespace {

using Kind = GamePowerConfig;
using Types = BuildingTypeConfig;

constexpr int kHighestLevel = 9999;  // limits what is sent; no building gets that far

struct Snapshot {
  struct Actor {
    std::vector<AttrInfo> attrInfos;
    FIELDS(attrInfos)
  } actorInfo;
  std::vector<PieceInfo> itemList;
  std::vector<SoldierInfo> soldierList;
  std::vector<BuildingRecord> buildingInfos;
  FIELDS(actorInfo, itemList, soldierList, buildingInfos)
};

void finish(City& city, const Site& building, const Order& order) {
  RewardItem made{Kind::Soldier, order.product, order.num};
  if (building.type == Types::MAKE) made.power = Kind::Item;
  if (building.type == Types::SCIENCE) made = {ScienceLevel, order.product, 1};
  city.add(made);
  city.unconfirmed[{made.power, made.typeid_}] += made.num;
}

}  // namespace

int64_t Site::endOf(size_t order) const {
  int64_t time = orderBegin;
  for (size_t i = 0; i <= order; ++i) time += orders[i].duration;
  return time;
}

// ---- as the game server tells it

void City::load(const Message& snapshot) {
  (void)SchemaUse<NetChannel::LOGIN_SNAPSHOT, Way::S2C, Snapshot>::on;  // tests check the fields of Snapshot
  *this = {};
  auto login = snapshot.as<Snapshot>();
  for (const AttrInfo& attr : login.actorInfo.attrInfos) set(Kind::Resource, attr.typeid_, attr.value);
  for (const PieceInfo& item : login.itemList) set(Kind::Item, item.typeid_, item.num);
  for (const SoldierInfo& soldiers : login.soldierList) set(Kind::Soldier, soldiers.typeid_, soldiers.num);
  load(login.buildingInfos);
}

void City::load(const std::vector<BuildingRecord>& all) {
  // What the game server has not confirmed is still being made there, or never was.
  for (const auto& [thing, num] : unconfirmed) add({thing.first, thing.second, -num});
  unconfirmed.clear();

  sites.clear();
  for (Row place : BuildingConfig::inCity())
    sites.push_back({place.num("type"), place.num("ID"), place.num("initlevel")});
  for (Row slot : ConfigDataManager::table(ConfigData::BuildBlankConfig))
    sites.push_back({Types::EMPTY, slot.num("ID")});

  update(all);
}

void City::update(const std::vector<BuildingRecord>& changed) {
  for (const BuildingRecord& info : changed) {
    Site* building = siteAt({info.buildingType, info.index});
    if (!building) continue;
    *building = {info.buildingType, info.index, std::clamp(info.level, 0, kHighestLevel)};
    if (info.levelTime > 0) building->end = now() + info.levelTime;
    for (const TechnologyInfo& science : info.technologyInfos) set(ScienceLevel, science.typeid_, science.level);

    building->orderBegin = now();
    for (const ProductionInfo& order : info.productionInfos) {
      int64_t time = order.remainTime;
      if (time <= 0 && order.state != ProductionInfo::RUNNING)
        time = productionSpeed(*this, *building, order.typeid_, order.num).time;
      building->orders.push_back({order.order, order.typeid_, std::max(0, order.num), std::max<int64_t>(0, time)});
    }
  }
}

void City::update(const TimeList& timers) {
  autoBuild = {};
  for (const TimeInfo& timer : timers.timeInfos) {
    if (timer.bigtype == TimerDefine::BUILD_AUTO_LEVLE_UP) {
      if (timer.num > 0) {
        autoBuild.secondsLeft = timer.num;  // automatic building is off
      } else {
        autoBuild.end = now() + timer.remainTime;
      }
    }
    if (timer.bigtype == TimerDefine::BUILDING_LEVEL_UP)
      if (Site* building = findBuilding({timer.smalltype, timer.othertype})) building->end = now() + timer.remainTime;

    if (timer.bigtype != TimerDefine::BUILD_CREATE) continue;
    constexpr int anyInsideTheWalls = Types::COMMAND;  // an order's timer doesn't tell the building's type
    Site* building = siteAt({anyInsideTheWalls, timer.smalltype});
    if (!building || std::ranges::count(building->orders, timer.othertype, &Order::number) > 0) continue;
    if (building->orders.empty()) building->orderBegin = now() + timer.remainTime - timer.attr2;
    building->orders.push_back({timer.othertype, timer.attr1, timer.num, timer.attr2});
  }
}

// ---- amounts

// Limits the amounts, so that calculations with them can't overflow, whatever is sent.
void City::set(int kind, int id, int64_t amount) {
  constexpr int64_t most = 1'000'000'000'000'000;
  amounts[{kind, id}] = std::clamp<int64_t>(amount, -most, most);
  unconfirmed.erase({kind, id});
}

int64_t City::amountOf(int kind, int id) const { return lookUpOrEmpty(amounts, {kind, id}); }

int64_t City::confirmedAmount(Thing thing) const {
  return amountOf(thing.first, thing.second) - lookUpOrEmpty(unconfirmed, thing);
}

void City::add(const RewardItem& thing) {
  int64_t& amount = amounts[{thing.power, thing.typeid_}];
  amount = std::max<int64_t>(0, amount + thing.num);
}

bool City::has(const std::vector<RewardItem>& price, int64_t times) const {
  return std::ranges::all_of(
      price, [&](const RewardItem& part) { return amountOf(part.power, part.typeid_) >= part.num * times; });
}

void City::take(const std::vector<RewardItem>& price, int64_t times) {
  for (const RewardItem& part : price) add({part.power, part.typeid_, -part.num * times});
}

bool City::payGold(int64_t gold) {
  std::vector<RewardItem> price{{Kind::Resource, PlayerPowerDefine::POWER_gold, gold}};
  if (!has(price)) return false;
  take(price);
  return true;
}

// ---- buildings

Site* City::findBuilding(BuildingPos pos) {
  Site* building = siteAt(pos);
  return building && building->type == pos.buildingType ? building : nullptr;
}

const Site* City::siteAt(BuildingPos pos) const {
  auto found = std::ranges::find_if(sites, [&](const Site& site) {
    return site.index == pos.index && BuildingConfig::isField(site.type) == BuildingConfig::isField(pos.buildingType);
  });
  return found == sites.end() ? nullptr : &*found;
}

int City::highestLevel(int type) const {
  int level = 0;
  for (const Site& building : sites)
    if (building.type == type) level = std::max(level, building.level);
  return level;
}

void City::settle(int64_t ahead) {
  for (Site& building : sites) {
    if (building.end != 0 && building.end <= now()) {
      building.end = 0;
      ++building.level;
    }
    while (!building.orders.empty() && building.endOf(0) <= now() + ahead) {
      building.orderBegin = building.endOf(0);
      finish(*this, building, building.orders[0]);
      building.orders.erase(building.orders.begin());
    }
  }
}

BuildingRecord City::record(const Site& building) const {
  BuildingRecord record{building.type, building.index, building.level};
  if (building.end != 0) record.levelTime = int(std::max<int64_t>(0, building.end - now()));

  for (size_t i = 0; i < building.orders.size(); ++i) {
    const Order& order = building.orders[i];
    const bool isRunning = i == 0;
    int64_t time = isRunning ? building.endOf(0) - now() : order.duration;
    int state = isRunning ? ProductionInfo::RUNNING : ProductionInfo::WAITING;
    record.productionInfos.push_back({order.product, order.num, state, int(time), order.number});
  }

  record.buildingDetailInfos = productsOf(*this, building);
  if (building.type == Types::SCIENCE) {
    for (const PieceInfo& science : record.buildingDetailInfos)
      record.technologyInfos.push_back({science.typeid_, science.num});
  }
  record.speedRate = productionSpeed(*this, building).rate;
  record.productNum = maxOrders(*this);
  return record;
}

TimeList City::timers() const {
  TimeList list;
  list.fromClient = true;
  auto add = [&list](TimeInfo timer, int64_t end) {
    if (end <= now()) return;
    timer.remainTime = timer.lestime = int(end - now());
    timer.lasttime = end;
    list.timeInfos.push_back(timer);
  };

  for (const Site& building : sites) {
    add({TimerDefine::BUILDING_LEVEL_UP, building.type, building.index}, building.end);
    if (building.orders.empty()) continue;
    const Order& order = building.orders[0];
    TimeInfo timer{TimerDefine::BUILD_CREATE, building.index, order.number};
    timer.num = order.num;
    timer.attr1 = order.product;
    timer.attr2 = int(order.duration);
    add(timer, building.endOf(0));
  }

  TimeInfo timer{TimerDefine::BUILD_AUTO_LEVLE_UP};
  timer.num = int(autoBuild.secondsLeft);
  add(timer, autoBuild.secondsLeft > 0 ? now() + autoBuild.secondsLeft : autoBuild.end);
  return list;
}

}  // namespace local
