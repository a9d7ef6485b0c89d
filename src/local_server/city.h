// The local server's own copy of the home city and of what the player holds. Times are the game server's.
#pragma once
#include "game/game_config.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/holdings.h"
#include "game/timer_define.h"

namespace local {

inline int64_t now() { return int64_t(GameConfig::run().serverTime); }

struct Order {
  int number = 0;  // the order's number in the building
  int product = 0, num = 0;
  int64_t duration = 0;  // the order's own time, without those before it
  bool operator==(const Order&) const = default;
};

// A place inside the walls or a field slot, and what stands there.
struct Site {
  int type = 0, index = 0, level = 0;
  int64_t end = 0;                 // of the running upgrade; 0: none
  std::vector<Order> orders = {};  // one is made after the other
  int64_t since = 0;               // the first of them is being made since then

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

// Attributes, items, soldiers and the levels of sciences, by kind and id.
using Thing = std::pair<int, int>;
constexpr int ScienceLevel = 0;  // the kinds of the others are GamePowerConfig's

struct City {
  std::map<Thing, int64_t> held;
  std::map<Thing, int64_t> early;  // the part that buildings have finished here, but not yet on the game server
  std::vector<Site> sites;         // all that there are
  struct AutoBuild {
    int64_t end = 0;   // automatic building runs until then
    int64_t kept = 0;  // seconds that are left while it is off
  } autoBuild;

  void load(const Message& snapshot);
  void load(const std::vector<BuildingRecord>& all);  // replaces those that stand
  void update(const std::vector<BuildingRecord>& some);
  void update(const TimeList& timers);  // the game server's: adds orders that are missing here

  void set(int kind, int id, int64_t amount);
  int64_t amountOf(int kind, int id) const;
  int64_t confirmed(Thing thing) const;  // without what the game server has yet to confirm
  int64_t attr(int id) const { return amountOf(GamePowerConfig::Resource, id); }
  int scienceLevel(int science) const { return int(amountOf(ScienceLevel, science)); }
  void add(const RewardItem& thing);  // none falls below 0
  bool has(const std::vector<RewardItem>& price, int64_t times = 1) const;
  void take(const std::vector<RewardItem>& price, int64_t times = 1);
  bool payGold(int64_t gold);

  Site* find(BuildingPos pos);
  // What stands at that place or on that slot, whatever its type is.
  const Site* at(BuildingPos pos) const;
  Site* at(BuildingPos pos) { return const_cast<Site*>(std::as_const(*this).at(pos)); }
  int highestLevel(int type) const;

  bool isAutoBuildOn() const { return autoBuild.end > now(); }
  void settle(int64_t ahead = 0);  // ends upgrades that are over, and orders that will be over `ahead` seconds from now
  BuildingRecord record(const Site& building) const;
  TimeList timers() const;  // of the buildings, and of automatic building
};

// Upgrades. Results are 0 or a code of ErrorCodeDefine.
enum PayType { WITH_RESOURCES = 1, WITH_GOLD = 2 };
bool isOpen(const City& city, BuildingPos pos);
int whyNotUpgrade(const City& city, BuildingPos pos, int payType);
int upgrade(City& city, BuildingPos pos, int payType);
int demolish(City& city, BuildingPos pos);

constexpr int UPGRADE = -1;  // in place of an order's number
int cancel(City& city, BuildingPos pos, int order);
int speedUp(City& city, BuildingPos pos, int order, int useType);  // useType: see SpeedUp

// Build queues. An offer is the price, or one of these reasons why there is none: every price is higher.
constexpr int ALL_OWNED = 1, NEEDS_VIP = 2, GOLD_IS_SHORT = 3;
int64_t queuePrice(const City& city);
int64_t offerQueue(const City& city);
int buyQueue(City& city);

// Automatic building: it fills the free queues, lowest levels first and the quickest of a level before the others.
std::vector<BuildingPos> automaticUpgrades(const City& city);  // those that could start now
std::vector<BuildingPos> upgradeByItself(City& city);          // those that have begun
int buyAutoBuild(City& city);
int switchAutoBuild(City& city, bool on);

// Production.
struct ProductionSpeed {
  int rate = 0;  // percent more
  int64_t time = 0;
};
ProductionSpeed productionSpeed(const City& city, const Site& building, int product = 0, int num = 0);
int orderPlaces(const City& city);  // of each building
int produce(City& city, BuildingPos pos, int product, int num);
std::vector<RewardItem> orderPrice(const City& city, int type, int product);  // for one
std::vector<PieceInfo> productsOf(const City& city, const Site& building);

}  // namespace local
