// The home city: every building inside the walls and every field slot outside them, their upgrades and what they
// produce.
//
//   auto barrack = proxy<BuildingProxy>().getBuildingInfo({BuildingTypeConfig::BARRACK, 2});
//   if (barrack && barrack->levelTime > 0) ...
//
// A building is known by its type and its index: the place inside the walls or the field slot (game/building_config.h).
// Records are shared and change in place. After a reconnect there are new ones; whoever still holds an old record sees
// it as it was.
#pragma once
#include <set>

#include "framework/table.h"
#include "game/building_config.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/city/technology_proxy.h"

struct ProductionInfo {
  static constexpr int RUNNING = 1, WAITING = 2;  // values of `state`

  int typeid_ = 0;  // what is made: a row of the building's product table, or a science
  int num = 0;      // how many are made; for a science, the level from which it rises
  int state = 0;
  int remainTime = 0;  // as the server has told it; getBuildingProLineReTime tells how many seconds are left now
  int order = 0;       // the order's number in the building
  FIELDS(typeid_, num, state, remainTime, order)
  bool operator==(const ProductionInfo& o) const { return order == o.order && typeid_ == o.typeid_ && num == o.num; }
};
struct BuildingInfo {
  int buildingType = 0, index = 0;
  int level = 0;  // 0: not built yet
  // How many seconds the running upgrade takes; 0: none runs. getBuildingUpReTime tells how many are left.
  int levelTime = 0;
  std::vector<ProductionInfo> productionInfos = {};
  std::vector<TechnologyInfo> technologyInfos = {};  // told at login, with the academy
  FIELDS(buildingType, index, level, levelTime, productionInfos, technologyInfos)
  BuildingPos pos() const { return {buildingType, index}; }
};
using Building = std::shared_ptr<const BuildingInfo>;

// Automatic building, as the server tells of it.
struct AutoBuildInfo {
  int type = 0;            // 1: it is on
  int autoRemainTime = 0;  // seconds that are left of it
  FIELDS(type, autoRemainTime)
};

// How an upgrade or an order is sped up.
struct SpeedUp {
  static constexpr int GOLD = 1;
  static constexpr int FREE = GOLD;  // within the player's free time the server takes no gold
  static constexpr int ITEMS = 2;    // the first of the speed-up items; 3 and more are the items after it
  int useType = GOLD;
  std::optional<int> useNum = {};  // how many items are used
};

struct AcceptedOrder {
  BuildingPos at;  // the building that produces
  int product = 0;
};

namespace AppEvent {
inline constexpr Event<BuildingInfo> PROXY_BUILDING_UPDATE;
inline constexpr Event<> PROXY_BUILDING_MULT_UPDATE;  // some upgrades have begun or ended
inline constexpr Event<AcceptedOrder> PROXY_BUILDING_PROD_UPDATE;
inline constexpr Event<BuildingInfo> BUILDING_LEVEL_UP;
inline constexpr Event<BuildingPos> BUILDING_GONE;  // the field is empty again
inline constexpr Event<> PROXY_BUILDING_BUY_FIELD;  // no build queue is free: the player is to be offered another one
inline constexpr Event<> BUILDING_SUCCESS_UPDATE;   // a build queue was bought
enum class AutoBuildChange { BOUGHT = 1, SWITCHED };
inline constexpr Event<AutoBuildChange> BUILDING_AUTO_UPGRATE;
}  // namespace AppEvent

class BuildingProxy final : public BasicProxy {
 public:
  BuildingProxy();
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // The city. Null where nothing stands; an empty field slot is a building of type 0, a place inside the walls that is
  // not built on yet one of level 0.
  Building getBuildingInfo(BuildingPos pos) const { return recordAt(pos); }
  std::vector<Building> getOneTypeBuildingInfo(int type) const;
  std::vector<Building> getAllOutdoorBuilding() const;
  std::vector<Building> getBlankInfo() const;  // the empty field slots
  int getCommandLv() const;                    // the level of the residence, which opens most other things
  struct MaxLevel {
    int level = 0, index = 0;
  };
  MaxLevel getBuildingMaxLvByType(int type) const;

  // Upgrades.
  enum class PayType { RESOURCE = 1, GOLD = 2 };
  int isBuildingCanUpgrade(BuildingPos pos, PayType pay) const;  // 0: it can; else a code of ErrorCodeDefine
  // Also builds what isn't there yet. If it can't be done, the player is told why.
  bool upgrade(BuildingPos pos, PayType pay);
  // Whether its next level ends a new player's protection. One who has attacked another player has lost it already.
  static bool endsProtection(const BuildingInfo& building);
  bool cancelUpgrade(BuildingPos pos) { return request<CANCEL_UPGRADE>(pos); }
  bool isAsked(BuildingPos pos) const;  // a request for this place has no answer yet, whatever is to stand there
  bool speedUpUpgrade(BuildingPos pos, SpeedUp means);
  bool askLegionForHelp(BuildingPos pos) { return request<ASK_LEGION_FOR_HELP>(pos); }
  bool demolish(int fieldIndex);
  int getBuildingUpReTime(BuildingPos pos) const;         // seconds left of its upgrade
  int getBuildingUpLevelTime(int type, int level) const;  // seconds from that level to the next
  int64_t getNeedNumberByDiscount(int64_t amount) const;  // what the player pays of a resource price
  struct Upgrades {
    int running = 0;
    BuildingPos next{-1, -1};  // the one that is done first
  };
  Upgrades buildingLvNum() const;
  std::vector<Building> getPersonBuildingDetailInfos() const;  // all that can grow, those that do so now first
  bool isComplete() const { return getPersonBuildingDetailInfos().empty() && getBlankInfo().empty(); }

  // Build queues.
  int getBuildQueues() const;  // how many upgrades may run at once: a queue is owned, or lent for a time
  bool areBuildQueuesBusy() const { return buildingLvNum().running >= getBuildQueues(); }
  struct QueueOffer {
    enum { PRICE, NEEDS_VIP, ALL_OWNED } state = PRICE;
    int price = 0;  // gold
  };
  QueueOffer askBuyBuildSize() const;
  static QueueOffer queueOfferFor(int owned, int vipLevel);
  bool buyBuildSize() { return request<BUY_BUILD_QUEUE>(); }
  // Buys nothing yet: the player is asked whether he wants another queue.
  void buyVipBuilding() const { MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_BUY_FIELD); }

  // While time for it is left, automatic building fills every free queue with the quickest upgrade that can be paid.
  bool getAutoBuildState() const { return autoBuild_.type == 1; }
  int getAutoBuildReTime() const;  // seconds
  bool buyAutoBuild() { return request<BUY_AUTO_BUILD>(); }
  int getAutoBuildBought() const { return autoBuildBought_; }  // how many times since the client was started
  bool switchAutoBuild(bool on);
  void updateRoleInfo(const std::vector<int>& changedAttributes);  // called by the role's model

  // Production.
  int isBuildingCanProduction(BuildingPos pos) const;  // 0, or ErrorCodeDefine::M100006_4: its queue is full
  bool isQueueFull(BuildingPos pos) const { return isBuildingCanProduction(pos) != 0; }
  int getBuildingProductionQueue() const;  // how many orders a building takes, with the one that runs
  // Requests about production return false while another request that pays has no answer.
  bool produce(BuildingPos pos, int productId, int num);  // num: as in ProductionInfo
  bool cancelProduction(BuildingPos pos, int order);
  bool speedUpProduction(BuildingPos pos, int order, SpeedUp means);
  int getBuildingProLineReTime(BuildingPos pos, int order) const;  // seconds left of the order
  struct ProductionSpeed {
    int rate = 0;      // percent by which production is faster
    int unitTime = 0;  // seconds for one; 0 without a product
  };
  ProductionSpeed getProductionSpeedRate(BuildingPos pos, int productId = 0) const;
  int getBuildingProductionTime(BuildingPos pos, int productId, int num) const;
  struct Condition {
    bool isMet = false;
    std::string text = {};  // what is missing
  };
  Condition getProductConditionResult(BuildingPos pos, Row product) const;
  std::vector<int> getCanProductIdList(int type) const;

  // What is open, and which screen belongs to which building.
  bool isBuildingOpen(BuildingPos pos) const;
  bool isBuildingOpenOrSay(BuildingPos pos) const;
  struct Target {
    std::string moduleName;
    std::optional<BuildingPos> building = {};  // none belongs to the module
  };
  // "BarrackModule9_3" names a building by type and place, "BarrackModule9" the highest of a type; "BarrackModule"
  // leads to the highest of those that open the module. Nothing while the city lacks the named building. A name without
  // numbers leads nowhere until the city has all buildings that open the module.
  std::optional<Target> getBuildConfigByModuleName(const std::string& target) const;
  bool getBuildOpenByModuleName(const std::string& moduleName) const;

  // What the server is asked, and what it tells by itself.
  enum Command {
    UPGRADE = 280001,
    CONFIRM_UPGRADES = 280002,  // asks whether they have ended
    CANCEL_UPGRADE = 280003,
    SPEED_UP_UPGRADE = 280004,
    DEMOLISH = 280005,
    PRODUCE = 280006,
    CONFIRM_ORDER = 280007,  // asks whether it is done
    CANCEL_ORDER = 280008,
    SPEED_UP_ORDER = 280009,
    BUY_BUILD_QUEUE = 280011,
    BUY_AUTO_BUILD = 280012,
    SWITCH_AUTO_BUILD = 280013,
    CONFIRM_AUTO_BUILD = 280014,  // asks whether its time is over
    ASK_FOR_RESOURCES = 280015,   // what the city has produced; also the client's sign of life
    UPGRADES_CHANGED = 280016,    // by the legion's help
    ASK_LEGION_FOR_HELP = 280017,
  };

 private:
  struct Stored : BuildingInfo {
    int lastLevel = 0;  // the level when the building was last updated
  };
  using Record = std::shared_ptr<Stored>;

  Record recordAt(BuildingPos pos) const;
  Record fieldAt(int index) const;  // whatever stands there
  Record addRecord(const BuildingInfo& info);
  void openSlots();
  void changeBuilding(const Record& record, int type, int level, int upgradeSeconds);
  void updateBuilding(const Record& record);
  // Who asks for an upgrade. If it is refused, the player is told only if he has asked for it himself.
  enum class AskedBy { PLAYER, AUTO_BUILD };
  void sendUpgrades(const std::vector<BuildingPos>& places, PayType pay, AskedBy askedBy);
  void startUpgradeCountdown(const BuildingInfo& info, int seconds);
  void confirmUpgrades(const std::vector<BuildingPos>& ended);
  void listenToUpgrades();

  struct OrderPos {
    int buildingType = 0, index = 0, order = 0;
    FIELDS(buildingType, index, order)
  };
  void listenToProduction();
  void setOrderTimeLeft(const BuildingInfo& building, int order, int seconds);
  void startOrder(const BuildingInfo& building, const ProductionInfo& order);
  void confirmOrders(const std::vector<OrderPos>& ended);
  enum class OrderEnd { DONE, CANCELLED };
  void endOrder(const Record& record, int order, OrderEnd end, int nextOrder);

  void listenToRules();
  void setAutoBuild(const AutoBuildInfo& info);
  void triggerAutoBuild();
  void confirmAutoBuild() { send<CONFIRM_AUTO_BUILD>(); }
  // For the server's "not yet": it may have rounded the time left down to 0, but the countdown must go on.
  static int stillLeft(int seconds) { return std::max(1, seconds); }
  void askForResources();

  std::map<BuildingPos, Record> records_;
  AutoBuildInfo autoBuild_;
  int autoBuildBought_ = 0;
  // Where something is to be built or pulled down, and the server hasn't answered yet.
  std::map<BuildingPos, AskedBy> askedPlaces_;
  std::set<BuildingPos> cancelled_;  // where the player has cancelled an upgrade: automatic building begins none there
};
