// The player's own role: its attributes, who it is, and the rules that follow from them. Nearly every screen and model
// asks it:
//
//   int64_t silver = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_tael);
#pragma once
#include <array>

#include "framework/look_up.h"
#include "game/function_id.h"
#include "game/game_power_config.h"
#include "game/player_power_define.h"
#include "game/proxy/basic_proxy.h"
#include "game/world_tile.h"

struct AttrInfo {
  int typeid_ = 0;
  int64_t value = 0;
  FIELDS(typeid_, value)
};
struct AttrChanges {
  std::vector<AttrInfo> diffs;
  FIELDS(diffs)
};

// Who the role is, as the login snapshot tells it.
struct ActorInfo {
  std::vector<AttrInfo> attrInfos;
  std::string name;
  Id playerId;
  int iconId = 1, pendantId = 1;
  int worldTileX = 0, worldTileY = 0;
  Id legionId;
  std::string legionName;
  int legionLevel = 0, legionLeaderX = 0, legionLeaderY = 0;
  int fameState = 0;                                              // 1: today's prestige has been taken
  std::optional<int> engryprice, crusadeEnergyPrice;              // gold for the next purchase; none: the first price
  int boomRefTime = 0, energyRefTime = 0, crusadeEnergyTime = 0;  // seconds to the next point
  std::optional<int64_t> roleCreateTime;
  int newGift = 0;                    // 0: the gift for the first guide wasn't taken yet
  int fightCount = 0, backCount = 0;  // see RoleProxy::setLimitExpData
  FIELDS(attrInfos, name, playerId, iconId, pendantId, worldTileX, worldTileY, legionId, legionName, legionLevel,
         legionLeaderX, legionLeaderY, fameState, engryprice, crusadeEnergyPrice, boomRefTime, energyRefTime,
         crusadeEnergyTime, roleCreateTime, newGift, fightCount, backCount)
};

struct NameAnswer {
  int rs = 0;
  std::string name;
  FIELDS(rs, name)
};
struct HeadAnswer {
  int rs = 0, iconId = 0, pendantId = 0;
  FIELDS(rs, iconId, pendantId)
};

// What has changed about the role. If it names neither attributes nor a new name, anything may have changed, as after a
// login. `has` is false for every attribute then.
struct RoleInfoChange {
  std::vector<int> ids;               // of the attributes that have changed
  std::optional<NameAnswer> renamed;  // the answer to a request for a new name
  bool has(int id) const { return std::ranges::find(ids, id) != ids.end(); }
  // True also for a change that names nothing, and so may be about any attribute.
  bool mayConcern(int id) const { return has(id) || (ids.empty() && !renamed); }
};
struct LegionMembership {
  enum class Change { NONE, LEFT, REMOVED } how{};  // NONE: there is nothing to tell the player
};

namespace AppEvent {
inline constexpr Event<> PROXY_GET_ROLE_INFO;  // every model has read the login snapshot
inline constexpr Event<RoleInfoChange> PROXY_UPDATE_ROLE_INFO;
inline constexpr Event<> POWER_VALUE_UPDATE;  // the server has told attributes, which may be as they were
inline constexpr Event<HeadAnswer> PROXY_UPDATE_ROLE_HEAD;
inline constexpr Event<WorldTile> PROXY_BUILDING_MOVE;  // the city stands elsewhere
inline constexpr Event<> PROXY_UPDATE_BUFF_NUM;         // things were gained or paid, and all models know it
inline constexpr Event<> PROXY_BUYEVENT_UPDATE;         // energy or crusade energy was bought
inline constexpr Event<> PROXY_UPDATE_RECHARGE_INFO;    // isDoubleByLimit may say something else now
inline constexpr Event<> PROXY_QUEPANEL_HIDE;           // asks the list of marches to close
// The player may have joined a legion or left it.
inline constexpr Event<LegionMembership> PROXY_LEGION_MAINSCENE_BUILDING_UPDATE;
}  // namespace AppEvent

enum class MarchingType { World = 1, Town = 2, Rebels = 3 };

struct RewardDelivery;

class RoleProxy final : public BasicProxy {
 public:
  RoleProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;
  void announceLogin();                            // to be called when every model has read the snapshot
  void announceNewDay();                           // to be called when every model has begun to count anew
  bool isInitInfo() const { return isInitInfo_; }  // whether the player is logged in and his snapshot was read

  // Attributes, by the ids of PlayerPowerDefine.
  int64_t getRoleAttrValue(int id) const { return lookUpOrEmpty(attrs_, id); }
  // For levels and small counts. Absurd ones are cut, so that sums and prices made of them don't overflow.
  int getRoleAttrInt(int id) const { return int(std::clamp<int64_t>(getRoleAttrValue(id), -1'000'000, 1'000'000)); }
  void setRoleAttrValue(int id, int64_t value) { attrs_[id] = value; }  // sends no event
  // How much the player holds of any thing. `kind` is one of GamePowerConfig's, `typeId` the thing's id within it.
  int64_t getRolePowerValue(int kind, int typeId) const;
  int64_t getRolePowerValue(const RewardItem& thing) const { return getRolePowerValue(thing.power, thing.typeid_); }
  static std::string attriToShowStr(int id, int64_t value);  // such as "12.5%"; ResourceConfig says in which form

  // The five resources in the order of the HUD: silver, iron, stone, wood, food.
  struct ResData {
    int cur = 0, max = 0;  // the ids of the attributes that hold `stock` and `capacity`
    int64_t stock = 0, capacity = 0;
    double percent = 0;  // at most 100
  };
  std::array<ResData, 5> getResDataAndConf() const;

  // Identity.
  const ActorInfo& getActorInfo() const { return actor_; }
  const std::string& getRoleName() const { return actor_.name; }
  Id getPlayerId() const { return actor_.playerId; }
  int getHeadId() const { return actor_.iconId; }
  int getPendantId() const { return actor_.pendantId; }
  static constexpr int MAN = 1, WOMAN = 2;  // the sexes, as the server and the table of faces number them
  int getSexByHeadId() const;               // MAN or WOMAN, whichever the player's chosen face shows
  WorldTile getWorldTilePos() const { return {actor_.worldTileX, actor_.worldTileY}; }
  void updateRoleName(const NameAnswer& answer);
  void askNewGift() { requestInParallel<TAKE_NEWCOMERS_GIFT>(); }  // the server refuses it if the player has had it
  void changeHead(int iconId);
  void changePendant(int pendantId);

  bool hasLegion() const { return getRoleAttrValue(PlayerPowerDefine::POWER_LegionId) > 0; }
  bool hasLegionOrSay() const;
  Id getLegionId() const { return actor_.legionId; }
  void setLegionId(Id id);  // also sets the attribute POWER_LegionId; sends no event
  const std::string& getLegionName() const { return actor_.legionName; }
  int getLegionLevel() const { return actor_.legionLevel; }
  WorldTile getLegionLeaderWorldTilePos() const { return {actor_.legionLeaderX, actor_.legionLeaderY}; }
  void setLegionLeaderWorldTilePos(WorldTile tile);
  int getPrestigeState() const { return actor_.fameState; }  // 1: today's has been taken
  void setPrestigeState(int state);

  // Rules.
  bool isOpen(FunctionId id) const;
  bool isOpenOrSay(FunctionId id) const;
  int getRoleMaxLevel() const;
  int64_t getOpenServerTime() const { return openServerTime_; }  // Unix time at which this server has opened
  // The last seconds of an upgrade, which cost no gold when it is sped up.
  int getFreeTime() const;
  int calcNeedTime(MarchingType type, WorldTile from, WorldTile to) const;  // the seconds that a march takes
  // The city's prosperity is `boom` in attributes and messages. While it is low, the city is a ruin.
  struct BoomState {
    bool isLow = false;
    int64_t threshold = 0;  // the prosperity at which the ruin ends; 0 if it isn't low
    bool operator==(const BoomState&) const = default;
  };
  static BoomState calcBoomState(int64_t boom, int64_t cap);
  BoomState getBoomState() const;

  // Prosperity, energy and crusade energy grow by themselves: the server grants each point.
  static constexpr int energyMax = 20;
  int getRemainTimeByPower(int attribute) const;  // seconds to the next point
  // The seconds until prosperity is full, or no longer low. FULL_FROM_0 is the whole time from 0 on, for a ruin's bar.
  enum class BoomTime { FULL, NOT_LOW, FULL_FROM_0 };
  int64_t getBoomRemainTime(BoomTime until = BoomTime::FULL) const;
  // Gold for the first purchase of a day. Each purchase makes the next one dearer by the same amount.
  static constexpr int energyPrice = 5, crusadeEnergyPrice = 10;
  int getEnergyNeedMoney() const { return actor_.engryprice.value_or(energyPrice); }  // below 0: none is sold any more
  int getCrusadeEnergyNeedMoney() const { return actor_.crusadeEnergyPrice.value_or(crusadeEnergyPrice); }
  bool buyEnergy() { return request<BUY_ENERGY>(); }
  bool buyCrusadeEnergy() { return request<BUY_CRUSADE_ENERGY>(); }

  // Gifts and notes that wait for a screen.
  bool hasNewGift() const { return isInitInfo_ && actor_.newGift == 0; }  // whether the gift still waits for the player
  void getNewGift();                                                      // notes that the player has it now
  // What the player can still do in the expedition today: fights, and returns to its start.
  void setLimitExpData(int fightCount, int backCount) {
    actor_.fightCount = fightCount;
    actor_.backCount = backCount;
  }
  int getlimitExp() const;                 // 1 while something is left to do there today, otherwise 0
  bool isDoubleByLimit(int amount) const;  // whether a recharge of this much still pays double
  // The military rank that was granted since the last call, or 0: each rank is returned once.
  int getPreid() { return std::exchange(preid_, 0); }
  // True from the return of a lost link until the login that follows it is complete.
  bool getReConnectState() const { return isReconnect_; }
  void setReConnectState(bool reconnected) { isReconnect_ = reconnected; }

  void onTriggerNet20002Resp(const AttrChanges& push);     // attributes have changed
  void onTriggerNet20007Resp(const RewardDelivery& push);  // things were gained or paid

  // What the server is asked, and what it tells by itself.
  enum Command {
    ATTRIBUTES_CHANGED = 20002,
    THINGS_DELIVERED = 20007,
    CREATE_ROLE = 20008,
    BUY_ENERGY = 20011,
    CHANGE_PORTRAIT = 20012,
    ENERGY_PRICE_CHANGED = 20013,
    CITY_MOVED = 20014,
    MILITARY_RANK_GRANTED = 20017,
    BUY_CRUSADE_ENERGY = 20018,
    LEGION_NAME_CHANGED = 20201,
    TAKE_NEWCOMERS_GIFT = 20301,
    ASK_FOR_BOOM = 20500,
    ASK_FOR_ENERGY = 20501,
    ASK_FOR_CRUSADE_ENERGY = 20502,
    LEGION_LEADER_MOVED = 20700,
    DOUBLE_RECHARGES_CHANGED = 20807
  };

 private:
  void listenToIdentity();
  void listenToRegeneration();
  int dungeonRedPoint() const;
  void onLevelUp(int levelBefore, int level);
  void setRegeneration(int attribute, int secondsLeft);
  void restartRegeneration(const RoleInfoChange& change);
  void askForBoom();
  void askForEnergy();
  void askForCrusadeEnergy();

  std::unordered_map<int, int64_t> attrs_;
  ActorInfo actor_;
  std::vector<int> chargeDoubleList_;  // the amounts of isDoubleByLimit
  int64_t openServerTime_ = 0;
  int preid_ = 0;  // the granted military rank that getPreid() has yet to tell
  bool isInitInfo_ = false, isReconnect_ = false;
};
