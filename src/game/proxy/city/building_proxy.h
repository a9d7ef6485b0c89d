// The home city: every building inside the walls and every field slot outside them, their upgrades and what they
// produce.
//
//   auto barrack = proxy<BuildingProxy>().getBuildingInfo(BuildingTypeConfig::BARRACK, 2);
//   if (barrack && barrack->levelTime > 0) ...
//
// A building is known by its type and its index: the place inside the walls or the field slot (game/building_config.h).
// Records are shared and change in place. After a reconnect the city is built anew; whoever still holds an old record
// sees it as it was.
#pragma once
#include <set>

#include "framework/table.h"
#include "game/building_config.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/city/technology_proxy.h"

struct ProductionInfo {
  int typeid_ = 0;  // what is made: a row of the building's product table, or a science
  int num = 0;      // how many; of a science, the level that it rises from
  int state = 0;
  int remainTime = 0;
  int order = 0;  // the order's number in the building
  static constexpr int RUNNING = 1, WAITING = 2;
  FIELDS(typeid_, num, state, remainTime, order)
  bool operator==(const ProductionInfo& o) const { return order == o.order && typeid_ == o.typeid_ && num == o.num; }
};
struct BuildingInfo {
  int buildingType = 0, index = 0;
  int level = 0;      // 0: not built yet
  int levelTime = 0;  // seconds that the running upgrade takes, 0: none. getBuildingUpReTime: what is left of them
  std::vector<ProductionInfo> productionInfos = {};
  std::vector<TechnologyInfo> technologyInfos = {};  // of the academy, at login
  FIELDS(buildingType, index, level, levelTime, productionInfos, technologyInfos)
};
using Building = std::shared_ptr<const BuildingInfo>;

// Automatic building, as the server tells of it.
struct AutoBuildInfo {
  int type = 0;            // 1: it is on
  int autoRemainTime = 0;  // seconds
  FIELDS(type, autoRemainTime)
};

struct BuildingPos {
  int buildingType = 0, index = 0;
  FIELDS(buildingType, index)
  auto operator<=>(const BuildingPos&) const = default;
};

// How an upgrade or an order is sped up.
struct SpeedUp {
  static constexpr int GOLD = 1;
  static constexpr int FREE = GOLD;  // within the player's free time the server takes no gold
  static constexpr int ITEMS = 2;    // and above: by their place in the list of speed-up items
  int useType = GOLD;
  std::optional<int> useNum = {};  // of items
};

struct AcceptedOrder {
  BuildingPos at;
  int product = 0;
};

namespace AppEvent {
inline constexpr Event<BuildingInfo> PROXY_BUILDING_UPDATE;
inline constexpr Event<> PROXY_BUILDING_MULT_UPDATE;  // upgrades began or ended
inline constexpr Event<AcceptedOrder> PROXY_BUILDING_PROD_UPDATE;
inline constexpr Event<BuildingInfo> BUILDING_LEVEL_UP;
inline constexpr Event<BuildingPos> BUILDING_GONE;  // the field is empty again
inline constexpr Event<> PROXY_BUILDING_BUY_FIELD;  // no free queue: offer one
inline constexpr Event<> BUILDING_SUCCESS_UPDATE;   // a queue was bought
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
  Building getBuildingInfo(int type, int index) const;
  std::vector<Building> getOneTypeBuildingInfo(int type) const;
  std::vector<Building> getAllOutdoorBuilding() const;
  std::vector<Building> getBlankInfo() const;  // the empty field slots
  int getCommandLv() const;                    // of the residence, which opens most other things
  struct MaxLevel {
    int level = 0, index = 0;
  };
  MaxLevel getBuildingMaxLvByType(int type) const;

  // Upgrades.
  enum class PayType { RESOURCE = 1, GOLD = 2 };
  int isBuildingCanUpgrade(BuildingPos pos, PayType pay) const;  // 0 or a code of ErrorCodeDefine
  bool upgrade(BuildingPos pos, PayType pay);                    // also builds; tells the player why not
  // Whether its next level ends a new player's protection. One who has attacked another player has lost it already.
  static bool endsProtection(const BuildingInfo& building);
  bool cancelUpgrade(BuildingPos pos) { return ask<280003>(pos); }
  bool isAsked(BuildingPos pos) const;  // a request for this place has no answer yet, whatever is to stand there
  bool speedUpUpgrade(BuildingPos pos, SpeedUp by);
  bool askLegionForHelp(BuildingPos pos) { return ask<280017>(pos); }
  bool demolish(int fieldIndex);
  int getBuildingUpReTime(int type, int index) const;     // seconds left
  int getBuildingUpLevelTime(int type, int level) const;  // seconds from that level to the next
  int64_t getNeedNumberByDiscount(int64_t amount) const;  // what a resource price comes to
  struct Upgrades {
    int running = 0;
    BuildingPos next{-1, -1};  // the one that is done first
  };
  Upgrades buildingLvNum() const;
  std::vector<Building> getPersonBuildingDetailInfos() const;  // what could grow, the running upgrades first
  bool isComplete() const { return getPersonBuildingDetailInfos().empty() && getBlankInfo().empty(); }

  // Build queues.
  int getBuildQueues() const;  // how many upgrades may run at once: owned ones, and those that help for a time
  struct QueueOffer {
    enum { PRICE, NEEDS_VIP, ALL_OWNED } state = PRICE;
    int price = 0;  // gold
  };
  QueueOffer askBuyBuildSize() const;
  bool buyBuildSize() { return ask<280011>(); }
  // Buys nothing yet: the player is asked whether he wants another queue.
  void buyVipBuilding() const { MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_BUY_FIELD); }

  // While time for it is left, automatic building fills every free queue with the quickest upgrade that can be paid.
  bool getAutoBuildState() const { return autoBuild_.type == 1; }
  int getAutoBuildReTime() const;  // seconds
  bool buyAutoBuild() { return ask<280012>(); }
  int getAutoBuildBought() const { return autoBuildBought_; }  // times, since the client was started
  bool switchAutoBuild(bool on);
  void updateRoleInfo(const std::vector<int>& changedAttributes);  // called by the role's model

  // Production.
  int isBuildingCanProduction(int type, int index) const;  // 0, or ErrorCodeDefine::M100006_4: its queue is full
  bool isQueueFull(BuildingPos pos) const { return isBuildingCanProduction(pos.buildingType, pos.index) != 0; }
  int getBuildingProductionQueue() const;  // how many orders a building takes, with the one that runs
  // Requests about production return false while another request that pays has no answer.
  bool produce(BuildingPos pos, int productId, int num);  // num: as in ProductionInfo
  bool cancelProduction(BuildingPos pos, int order);
  bool speedUpProduction(BuildingPos pos, int order, SpeedUp by);
  int getBuildingProLineReTime(int index, int order) const;  // seconds left; no two producing buildings share an index
  struct ProductionSpeed {
    int rate = 0;      // percent by which production is faster
    int unitTime = 0;  // seconds for one; 0 without a product
  };
  ProductionSpeed getProductionSpeedRate(int type, int index, int productId = 0) const;
  int getBuildingProductionTime(int type, int index, int productId, int num) const;
  struct Condition {
    bool isMet = false;
    std::string text = {};  // what is missing
  };
  Condition getProductConditionResult(int type, int index, Row product) const;
  std::vector<int> getCanProductIdList(int type) const;

  // What is open, and which screen belongs to which building.
  bool isBuildingOpen(int type, int index) const;
  bool isBuildingOpenOrSay(int type, int index) const;
  struct Target {
    std::string moduleName;
    std::optional<BuildingPos> building = {};  // none belongs to the module
  };
  // "BarrackModule9_3" names a building by type and place, "BarrackModule9" the highest of a type; "BarrackModule"
  // leads to the highest of those that open the module. Nothing while the city lacks the named building. A name without
  // numbers leads nowhere until the city has all buildings that open the module.
  std::optional<Target> getBuildConfigByModuleName(const std::string& target) const;
  bool getBuildOpenByModuleName(const std::string& moduleName) const;

 private:
  struct Stored : BuildingInfo {
    int lastLevel = 0;  // the level when the building was last updated
  };
  using Record = std::shared_ptr<Stored>;

  Record stored(BuildingPos pos) const;
  Record fieldAt(int index) const;  // whatever stands there
  Record add(const BuildingInfo& info);
  void openSlots();
  void change(const Record& record, int type, int level, int seconds);
  void updateBuilding(const Record& record);
  enum class By { PLAYER, AUTO_BUILD };  // who asks for an upgrade: the player is told only if his own is refused
  void sendUpgrades(const std::vector<BuildingPos>& all, PayType pay, By by);
  void startUpgradeCountdown(const BuildingInfo& info, int seconds);
  void confirmUpgrades(const std::vector<BuildingPos>& ended);
  void listenToUpgrades();

  struct OrderPos {
    int buildingType = 0, index = 0, order = 0;
    FIELDS(buildingType, index, order)
  };
  void listenToProduction();
  void startOrderCountdown(const BuildingInfo& building, int order, int seconds);
  void confirmOrders(const std::vector<OrderPos>& ended);
  enum class End { DONE, CANCELLED };
  void endOrder(const Record& record, int order, End how, int nextOrder);

  void listenToRules();
  void setAutoBuild(const AutoBuildInfo& told);
  void triggerAutoBuild();
  void confirmAutoBuild() { send<280014>(); }
  // For the server's "not yet": it may have rounded the time left down to 0, but the countdown must go on.
  static int stillLeft(int seconds) { return std::max(1, seconds); }
  void askForResources();

  std::map<BuildingPos, Record> infos_;
  AutoBuildInfo autoBuild_;
  int autoBuildBought_ = 0;
  std::map<BuildingPos, By> asked_;  // places to be upgraded or pulled down when the server has granted it
  std::set<BuildingPos> cancelled_;  // upgrades that the player has cancelled: automatic building leaves them alone
};
