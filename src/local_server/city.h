// The local server's own copy of the home city and of what the player holds. Times are the game server's.
#pragma once
#include "game/game_config.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/holdings.h"
#include "game/timer_define.h"

namespace local {

inline int64_t now() { return int64_t(GameConfig::run().serverTime); }

struct Order {
  int number = 0;  // tells apart the orders of a building
  int product = 0, num = 0;
  int64_t duration = 0;  // the seconds for this order alone, without those before it
  bool operator==(const Order&) const = default;
};

// A place inside the walls or a field slot, and what stands there.
struct Site {
  int type = 0, index = 0, level = 0;
  int64_t end = 0;                 // when the running upgrade ends; 0: there is none
  std::vector<Order> orders = {};  // one is made after the other
  int64_t orderBegin = 0;          // when the first order was begun

  BuildingPos pos() const { return {type, index}; }
  int64_t endOf(size_t order) const;
  bool operator==(const Site&) const = default;
};

// A building as messages describe it.
struct BuildingRecord {
  int buildingType = 0, index = 0, level = 0, levelTime = 0;
  std::vector<ProductionInfo> productionInfos = {};
  std::vector<TechnologyInfo> technologyInfos = {};
  std::vector<PieceInfo> buildingDetailInfos = {};
  int speedRate = 0;   // percent by which it produces faster
  int productNum = 0;  // how many orders it holds at most
  FIELDS(buildingType, index, level, levelTime, productionInfos, technologyInfos, buildingDetailInfos, speedRate,
         productNum)
};

// The kind and the id of anything that has an amount. The kinds are those of GamePowerConfig for attributes, items and
// soldiers, and ScienceLevel for the levels of sciences.
using Thing = std::pair<int, int>;
constexpr int ScienceLevel = 0;

struct City {
  std::map<Thing, int64_t> amounts;
  // The part of `amounts` that buildings have finished here, but not yet on the game server.
  std::map<Thing, int64_t> unconfirmed;
  std::vector<Site> sites;  // all of the city, also the empty ones
  struct AutoBuild {
    int64_t end = 0;          // when automatic building ends, or has ended
    int64_t secondsLeft = 0;  // of automatic building, while it is off
  } autoBuild;

  void load(const Message& snapshot);
  void load(const std::vector<BuildingRecord>& all);  // replaces all buildings
  void update(const std::vector<BuildingRecord>& changed);
  // Takes over the game server's times, and the orders that are missing here.
  void update(const TimeList& timers);

  void set(int kind, int id, int64_t amount);
  int64_t amountOf(int kind, int id) const;
  int64_t confirmedAmount(Thing thing) const;  // without the part in `unconfirmed`
  int64_t attr(int id) const { return amountOf(GamePowerConfig::Resource, id); }
  int scienceLevel(int science) const { return int(amountOf(ScienceLevel, science)); }
  // Takes away if the thing's number is below 0. No amount falls below 0.
  void add(const RewardItem& thing);
  bool has(const std::vector<RewardItem>& price, int64_t times = 1) const;
  void take(const std::vector<RewardItem>& price, int64_t times = 1);
  bool payGold(int64_t gold);  // false if the player hasn't enough

  // The building of that type at that place; null if something else or nothing stands there.
  Site* findBuilding(BuildingPos pos);
  // The site at that place inside the walls or that field slot, whatever stands there. The type only tells which of the
  // two is meant. Null if the city has no such site.
  const Site* siteAt(BuildingPos pos) const;
  Site* siteAt(BuildingPos pos) { return const_cast<Site*>(std::as_const(*this).siteAt(pos)); }
  int highestLevel(int type) const;

  bool isAutoBuildOn() const { return autoBuild.end > now(); }
  // Ends the upgrades whose time is over, and the orders whose time will be over in `ahead` seconds.
  void settle(int64_t ahead = 0);
  BuildingRecord record(const Site& building) const;
  TimeList timers() const;  // for the buildings and for automatic building
};

// Upgrades. Results are 0 or a code of ErrorCodeDefine.
using PayType = BuildingProxy::PayType;
bool isOpen(const City& city, BuildingPos pos);
int whyNotUpgrade(const City& city, BuildingPos pos, PayType pay);  // what upgrade() would return
int upgrade(City& city, BuildingPos pos, PayType pay);
int demolish(City& city, BuildingPos pos);

// `order` is an order's number, or UPGRADE for the building's upgrade.
constexpr int UPGRADE = -1;
int cancel(City& city, BuildingPos pos, int order);
int speedUp(City& city, BuildingPos pos, int order, int useType);  // useType: see SpeedUp

// Build queues. An offer is the price of the next queue, or one of these reasons for which none is sold. They can't be
// taken for prices, since every price is higher.
constexpr int ALL_OWNED = 1, NEEDS_VIP = 2, GOLD_IS_SHORT = 3;
int64_t queuePrice(const City& city);
int64_t offerQueue(const City& city);
int buyQueue(City& city);

// Automatic building: it fills the free queues, lowest levels first and the quickest of a level before the others.
std::vector<BuildingPos> automaticUpgrades(const City& city);  // where an upgrade could start now
std::vector<BuildingPos> upgradeByItself(City& city);          // where an upgrade has begun
int buyAutoBuild(City& city);
int switchAutoBuild(City& city, bool on);

// Production.
struct ProductionSpeed {
  int rate = 0;      // percent by which the building produces faster
  int64_t time = 0;  // the seconds that the order takes; 0 without a product
};
ProductionSpeed productionSpeed(const City& city, const Site& building, int product = 0, int num = 0);
int maxOrders(const City& city);  // how many orders each building holds at most
int produce(City& city, BuildingPos pos, int product, int num);
std::vector<RewardItem> orderPrice(const City& city, int type, int product);  // the price of a single piece
// What the building can make now. For the academy, all sciences with their levels.
std::vector<PieceInfo> productsOf(const City& city, const Site& building);

}  // namespace local
