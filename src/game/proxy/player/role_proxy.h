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
  int fameState = 0;  // today's prestige: 1 taken
  std::optional<int> engryprice, crusadeEnergyPrice;
  int boomRefTime = 0, energyRefTime = 0, crusadeEnergyTime = 0;  // seconds to the next point
  std::optional<int64_t> roleCreateTime;
  int newGift = 0;                    // for playing the first guide; 0: not taken yet
  int fightCount = 0, backCount = 0;  // fights and returns to the start that are left today in the expedition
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

// What has changed about the role. Without ids and a new name, anything may have, as after a login: then `has` is false
// for every attribute.
struct RoleInfoChange {
  std::vector<int> ids;               // of attributes
  std::optional<NameAnswer> renamed;  // a new name was granted or refused
  bool has(int id) const { return std::ranges::find(ids, id) != ids.end(); }
};
struct LegionMembership {
  enum class Change { NONE, LEFT, REMOVED } how{};  // NONE: nothing that the player is told
};

namespace AppEvent {
inline constexpr Event<> PROXY_GET_ROLE_INFO;  // every model has read the login snapshot
inline constexpr Event<RoleInfoChange> PROXY_UPDATE_ROLE_INFO;
inline constexpr Event<> POWER_VALUE_UPDATE;  // attributes came, changed or not
inline constexpr Event<HeadAnswer> PROXY_UPDATE_ROLE_HEAD;
inline constexpr Event<WorldTile> PROXY_BUILDING_MOVE;  // the city stands elsewhere
inline constexpr Event<> PROXY_UPDATE_BUFF_NUM;         // rewards or costs were booked
inline constexpr Event<> PROXY_BUYEVENT_UPDATE;         // energy was bought
inline constexpr Event<> PROXY_UPDATE_RECHARGE_INFO;
inline constexpr Event<> PROXY_QUEPANEL_HIDE;  // the list of marches is to close
// The player's legion may be another one, or none.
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
  void announceLogin();                            // every model has read the snapshot
  void announceNewDay();                           // every model has begun to count anew
  bool isInitInfo() const { return isInitInfo_; }  // a login has been read, and no logout has followed

  // Attributes, by the ids of PlayerPowerDefine.
  int64_t getRoleAttrValue(int id) const { return lookUpOrEmpty(attrs_, id); }
  // A level or a small count. An absurd one is cut, so that sums and prices made of it fit.
  int getRoleAttrInt(int id) const { return int(std::clamp<int64_t>(getRoleAttrValue(id), -1'000'000, 1'000'000)); }
  void setRoleAttrValue(int id, int64_t value) { attrs_[id] = value; }  // tells nobody
  int64_t getRolePowerValue(int power, int typeId) const;               // what the player holds of any kind of thing
  int64_t getRolePowerValue(const RewardItem& thing) const { return getRolePowerValue(thing.power, thing.typeid_); }
  static std::string attriToShowStr(int id, int64_t value);  // "12.5%", as ResourceConfig wants it

  // The five resources in the order of the HUD: silver, iron, stone, wood, food.
  struct ResData {
    int cur = 0, max = 0;  // attribute ids
    int64_t held = 0, capacity = 0;
    double percent = 0;  // at most 100
  };
  std::array<ResData, 5> getResDataAndConf() const;

  // Identity.
  const ActorInfo& getActorInfo() const { return actor_; }
  const std::string& getRoleName() const { return actor_.name; }
  Id getPlayerId() const { return actor_.playerId; }
  int getHeadId() const { return actor_.iconId; }
  int getPendantId() const { return actor_.pendantId; }
  int getSexByHeadId() const;  // 1: a man's face, 2: a woman's
  WorldTile getWorldTilePos() const { return {actor_.worldTileX, actor_.worldTileY}; }
  void updateRoleName(const NameAnswer& answer);
  void askNewGift() { askInParallel<20301>(); }  // the server knows whether it is still to be had
  void changeHead(int iconId);                   // asks the server
  void changePendant(int pendantId);

  bool hasLegion() const { return getRoleAttrValue(PlayerPowerDefine::POWER_LegionId) > 0; }
  bool hasLegionOrSay() const;
  Id getLegionId() const { return actor_.legionId; }
  void setLegionId(Id id);  // and the attribute POWER_LegionId; tells nobody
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
  int64_t getOpenServerTime() const { return openServerTime_; }  // Unix
  int getFreeTime() const;  // seconds at the end of a building's time that are free
  int calcNeedTime(MarchingType type, WorldTile from, WorldTile to) const;  // of a march, in seconds
  // The city's prosperity is `boom` in attributes and messages. While it is low, the city is a ruin.
  struct BoomState {
    bool isLow = false;
    int64_t threshold = 0;  // while low: what it must reach
    bool operator==(const BoomState&) const = default;
  };
  static BoomState calcBoomState(int64_t boom, int64_t cap);
  BoomState getBoomState() const;

  // Prosperity, energy and crusade energy grow by themselves: the server grants each point.
  static constexpr int energyMax = 20;
  int getRemainTimeByPower(int attribute) const;       // seconds to the next point
  enum class BoomTime { FULL, NOT_LOW, FULL_FROM_0 };  // until it is so; the last from 0 on, for the bar of a ruin
  int64_t getBoomRemainTime(BoomTime until = BoomTime::FULL) const;
  static constexpr int energyPrice = 5, crusadeEnergyPrice = 10;  // gold for a day's first; each makes the next dearer
  int getEnergyNeedMoney() const { return actor_.engryprice.value_or(energyPrice); }  // below 0: no more today
  int getCrusadeEnergyNeedMoney() const { return actor_.crusadeEnergyPrice.value_or(crusadeEnergyPrice); }
  bool buyEnergy() { return ask<20011>(); }
  bool buyCrusadeEnergy() { return ask<20018>(); }

  // Gifts and notes that wait for a screen.
  bool hasNewGift() const { return isInitInfo_ && actor_.newGift == 0; }  // not taken yet
  void getNewGift();                                                      // notes that the player has it now
  void setLimitExpData(int fightCount, int backCount) {                   // of the expedition
    actor_.fightCount = fightCount;
    actor_.backCount = backCount;
  }
  int getlimitExp() const;                             // 1 while something is left to do there today
  bool isDoubleByLimit(int amount) const;              // a recharge of this much still pays double
  int getPreid() { return std::exchange(preid_, 0); }  // the military rank just granted: told once, then 0
  // True from the return of a lost link until the login that follows it is complete.
  bool getReConnectState() const { return isReconnect_; }
  void setReConnectState(bool reconnected) { isReconnect_ = reconnected; }

  void onTriggerNet20002Resp(const AttrChanges& push);     // attributes have changed
  void onTriggerNet20007Resp(const RewardDelivery& push);  // things were gained or paid

 private:
  void listenToIdentity();
  void listenToRegeneration();
  int dungeonRedPoint() const;
  void levelUp(int before, int level);
  void setRegeneration(int attribute, int seconds);
  void restartRegeneration(const std::vector<int>& changed);
  void askForBoom();
  void askForEnergy();
  void askForCrusadeEnergy();

  std::unordered_map<int, int64_t> attrs_;
  ActorInfo actor_;
  std::vector<int> chargeDoubleList_;
  int64_t openServerTime_ = 0;
  int preid_ = 0;
  bool isInitInfo_ = false, isReconnect_ = false;
};
