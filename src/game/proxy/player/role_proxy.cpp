#include "game/proxy/player/role_proxy.h"

#include <cmath>

#include "framework/config_data_manager.h"
#include "framework/number_text.h"
#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/unlocked.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/proxy/reward_delivery.h"
#include "game/proxy/war/limit_exp_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/words.h"
#include "game/world_layout.h"
#include "platform/core/whole.h"

namespace {

using Power = PlayerPowerDefine;

struct RoleSnapshot {
  int64_t openServerTime = 0;
  ActorInfo actorInfo;
  std::vector<int> chargeDoubleList;
  FIELDS(openServerTime, actorInfo, chargeDoubleList)
};
struct IconRequest {
  int iconId = 0;
  FIELDS(iconId)
};
struct PendantRequest {
  int pendantId = 0;
  FIELDS(pendantId)
};

// No true attribute is larger than this. Within these bounds every sum and product of attributes fits.
int64_t valueInRange(int64_t value) {
  return std::clamp<int64_t>(value, -1'000'000'000'000'000, 1'000'000'000'000'000);
}

// Sets where the player's city stands: always inside the world, where the map looks for it.
void setCityPlace(ActorInfo& actor, int x, int y) {
  constexpr int last = WorldLayout::size - 1;
  actor.worldTileX = std::clamp(x, 0, last);
  actor.worldTileY = std::clamp(y, 0, last);
}

}  // namespace

RoleProxy::RoleProxy() {
  onMessage<ATTRIBUTES_CHANGED>(&RoleProxy::onTriggerNet20002Resp);
  onMessage<THINGS_DELIVERED>(&RoleProxy::onTriggerNet20007Resp);
  listenToIdentity();
  listenToRegeneration();
  proxy<RedPointProxy>().addCounter(RedPointType::DUNGEON, handler(this, &RoleProxy::dungeonRedPoint));
}

// ---- login and logout

void RoleProxy::initSyncData(const Message& snapshot) {
  EffectQueueManager::endEffects();  // those from before this login
  auto login = fromSnapshot<RoleSnapshot>(snapshot);
  isInitInfo_ = true;
  openServerTime_ = login.openServerTime;
  actor_ = std::move(login.actorInfo);
  setCityPlace(actor_, actor_.worldTileX, actor_.worldTileY);
  chargeDoubleList_ = std::move(login.chargeDoubleList);
  attrs_.clear();
  for (const AttrInfo& attr : actor_.attrInfos) attrs_[attr.typeid_] = valueInRange(attr.value);
  actor_.attrInfos.clear();  // attrs_ has them from now on
  setLegionId(actor_.legionId);

  setRegeneration(Power::POWER_boom, actor_.boomRefTime);
  setRegeneration(Power::POWER_energy, actor_.energyRefTime);
  setRegeneration(Power::POWER_crusadeEnergy, actor_.crusadeEnergyTime);

  RunState& run = GameConfig::run();
  run.actorid = actor_.playerId;
  if (actor_.roleCreateTime) run.roleCreateTime = *actor_.roleCreateTime;
}

void RoleProxy::announceLogin() {
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_RECHARGE_INFO);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
  MsgCenter::sendNotification(AppEvent::PROXY_GET_ROLE_INFO);
}

void RoleProxy::announceNewDay() {
  if (!isInitInfo_) return;
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
  MsgCenter::sendNotification(AppEvent::POWER_VALUE_UPDATE);
  proxy<RedPointProxy>().setToolbarRedPonintInfo();
}

void RoleProxy::resetAttr() {
  isInitInfo_ = isReconnect_ = GameConfig::run().isNewPlayer = false;
  GameConfig::run().roleCreateTime = 0;
  GameConfig::run().actorid = {};
  preid_ = 0;
  attrs_.clear();
}

void RoleProxy::resetCountSyncData() {
  if (!isInitInfo_) return;
  actor_.fameState = 0;
  actor_.engryprice.reset();
  actor_.crusadeEnergyPrice.reset();
  for (int sumOfToday : {PlayerPowerDefine::POWER_today_charge, PlayerPowerDefine::POWER_all_spend_coin})
    setRoleAttrValue(sumOfToday, 0);
}

// ---- attributes

void RoleProxy::onTriggerNet20002Resp(const AttrChanges& push) {
  RoleInfoChange change;
  for (const auto& [id, received] : push.diffs) {
    int64_t value = valueInRange(received);
    int64_t old = getRoleAttrValue(id);
    if (value == old) continue;

    change.ids.push_back(id);
    if (id == Power::POWER_highestCapacity) {
      GameUi::current().playAnimation(
          {.type = GainAnimation::CapactityAnimation, .fightingOldVar = old, .fightingVar = value});
    }

    attrs_[id] = value;
    if (id == Power::POWER_level) onLevelUp(int(old), getRoleAttrInt(id));
    if (id == Power::POWER_legionLevel) actor_.legionLevel = getRoleAttrInt(id);
    // The attribute is only half of a legion's id. A new legion's whole id comes with the news that the player has
    // joined it.
    if (id == Power::POWER_LegionId && value == 0) actor_.legionId = {};
  }

  restartRegeneration(change);
  if (!change.ids.empty()) {
    proxy<BuildingProxy>().updateRoleInfo(change.ids);
    proxy<TroopPowerProxy>().soldierMaxFightChange();
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO, change);
  }

  MsgCenter::sendNotification(AppEvent::POWER_VALUE_UPDATE);
  for (RedPointType badge : {RedPointType::TASK, RedPointType::DUNGEON, RedPointType::MAP_MILITARY})
    proxy<RedPointProxy>().recount(badge);
}

void RoleProxy::onLevelUp(int levelBefore, int level) {
  GameUi::current().playAnimation({.type = GainAnimation::LevelUpAnimation});
  SDKManager::sendExtendDataRoleLevelUp(getRoleAttrValue(Power::POWER_gold));
  announceUnlocked(OpensBy::ROLE_LEVEL, levelBefore, level);
}

int64_t RoleProxy::getRolePowerValue(int kind, int typeId) const {
  switch (kind) {
    case GamePowerConfig::Item:
      return proxy<ItemProxy>().getItemNumByType(typeId);
    case GamePowerConfig::Resource:
      return getRoleAttrValue(typeId);
    case GamePowerConfig::Soldier:
      return proxy<SoldierProxy>().getSoldierCountById(typeId);
    case GamePowerConfig::Command:
      return proxy<BuildingProxy>().getCommandLv();
    case GamePowerConfig::OrdnanceFragment:
      return proxy<PartsProxy>().getPieceNumByID(typeId);
    case GamePowerConfig::HeroTreasureFragment:
      return proxy<HeroTreasureProxy>().getPieceNumByID(typeId);
    case GamePowerConfig::HeroFragment:
      return proxy<HeroProxy>().getHeroPieceNumByID(typeId);
    case GamePowerConfig::Hero:
      return proxy<HeroProxy>().getHeroNumById(typeId);
  }
  return 0;
}

std::string RoleProxy::attriToShowStr(int id, int64_t value) {
  constexpr int hundredths = 1, percent = 2;
  int type = ConfigDataManager::find(ConfigData::ResourceConfig, id).num("attributeType");
  std::string text = numberText(type == hundredths || type == percent ? double(value) / 100 : double(value));
  return type == percent ? text + "%" : text;
}

std::array<RoleProxy::ResData, 5> RoleProxy::getResDataAndConf() const {
  std::array<ResData, 5> all{{{Power::POWER_tael, Power::POWER_tael_Capacity},
                              {Power::POWER_iron, Power::POWER_iron_Capacity},
                              {Power::POWER_stones, Power::POWER_stones_Capacity},
                              {Power::POWER_wood, Power::POWER_wood_Capacity},
                              {Power::POWER_food, Power::POWER_food_Capacity}}};
  for (ResData& res : all) {
    res.stock = getRoleAttrValue(res.cur);
    res.capacity = getRoleAttrValue(res.max);
    const bool isFull = res.capacity <= res.stock;
    res.percent = isFull ? 100 : std::max(0.0, double(res.stock) / double(res.capacity) * 100);
  }
  return all;
}

// ---- identity

void RoleProxy::listenToIdentity() {
  struct Tile {
    int worldTileX = 0, worldTileY = 0;
    FIELDS(worldTileX, worldTileY)
  };
  struct Place {
    int rs = 0, x = 0, y = 0;
    FIELDS(rs, x, y)
  };
  struct Legion {
    std::string name;
    FIELDS(name)
  };
  struct Leader {
    int legionLeaderX = 0, legionLeaderY = 0;
    FIELDS(legionLeaderX, legionLeaderY)
  };
  struct Rank {
    int rs = 0, preid = 0;
    FIELDS(rs, preid)
  };
  struct NewRole {
    int rs = 0;
    std::string name;
    int64_t roleCreateTime = 0;
    FIELDS(rs, name, roleCreateTime)
  };
  struct DoubleList {
    int rs = 0;
    std::vector<int> chargeDoubleList;
    FIELDS(rs, chargeDoubleList)
  };

  onMessage<CREATE_ROLE>([this](const NewRole& answer) {
    RunState& run = GameConfig::run();
    if (answer.rs == 0)
      run.roleCreateTime = answer.roleCreateTime > 0 ? answer.roleCreateTime : int64_t(run.serverTime);
    updateRoleName({answer.rs, answer.name});
  });
  onMessage<CHANGE_PORTRAIT>([this](const HeadAnswer& answer) {
    if (answer.iconId != 0) actor_.iconId = answer.iconId;
    if (answer.pendantId != 0) actor_.pendantId = answer.pendantId;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_HEAD, answer);
  });

  // The answer to the player's own move may come well before the push that tells of it.
  onGranted<WorldProxy::MOVE_CITY>([this](const Place& moved) { setCityPlace(actor_, moved.x, moved.y); });
  onMessage<CITY_MOVED>([this](const Tile& push) {
    setCityPlace(actor_, push.worldTileX, push.worldTileY);
    MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_MOVE, getWorldTilePos());
  });

  onGranted<MILITARY_RANK_GRANTED>([this](const Rank& push) { preid_ = push.preid; });
  // The name may come after the news that the player has joined the legion.
  onMessage<LEGION_NAME_CHANGED>([this](const Legion& push) {
    actor_.legionName = push.name;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO, {{Power::POWER_LegionId}, {}});
  });
  onGranted<TAKE_NEWCOMERS_GIFT>([this] { getNewGift(); });
  onMessage<LEGION_LEADER_MOVED>(
      [this](const Leader& push) { setLegionLeaderWorldTilePos({push.legionLeaderX, push.legionLeaderY}); });
  onGranted<DOUBLE_RECHARGES_CHANGED>([this](const DoubleList& push) {
    chargeDoubleList_ = push.chargeDoubleList;
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_RECHARGE_INFO);
  });
}

void RoleProxy::updateRoleName(const NameAnswer& answer) {
  if (answer.rs == 0) actor_.name = answer.name;
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO, {{}, answer});
}

void RoleProxy::changeHead(int iconId) { request<CHANGE_PORTRAIT>(IconRequest{iconId}); }
void RoleProxy::changePendant(int pendantId) { request<CHANGE_PORTRAIT>(PendantRequest{pendantId}); }

int RoleProxy::getSexByHeadId() const {
  int gender = ConfigDataManager::find(ConfigData::HeadPortraitConfig, actor_.iconId).num("gender");
  return gender == 0 ? MAN : gender;  // 0: the table lacks the head
}

void RoleProxy::setPrestigeState(int state) {
  if (state == actor_.fameState) return;
  actor_.fameState = state;
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
}

void RoleProxy::setLegionId(Id id) {
  actor_.legionId = id;
  attrs_[Power::POWER_LegionId] = id.low();
}

void RoleProxy::setLegionLeaderWorldTilePos(WorldTile tile) {
  actor_.legionLeaderX = tile.x;
  actor_.legionLeaderY = tile.y;
}

// The first guide is over once the player has the gift for it.
void RoleProxy::getNewGift() {
  actor_.newGift = 1;
  GameConfig::run().isNewPlayer = false;
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);
}

int RoleProxy::getlimitExp() const {
  return LimitExpProxy::isOpen() && (actor_.fightCount != 0 || actor_.backCount != 0);
}

// The campaign's badge also counts what its screen leads to: the expedition, and the points of popular support.
int RoleProxy::dungeonRedPoint() const {
  auto expedition = int64_t(getlimitExp());
  int support = isOpen(FunctionId::SUPPORT) ? getRoleAttrInt(Power::POWER_support) : 0;
  return asCount(expedition + support);
}

bool RoleProxy::isDoubleByLimit(int amount) const {
  return std::ranges::find(chargeDoubleList_, amount) != chargeDoubleList_.end();
}

// ---- rules

bool RoleProxy::isOpen(FunctionId id) const {
  Row function = rowOf(id);
  const bool isByRole = kindOf(function) == OpensBy::ROLE_LEVEL;
  int64_t level = isByRole ? getRoleAttrValue(Power::POWER_level) : proxy<BuildingProxy>().getCommandLv();
  return id == FunctionId::NONE || level >= function.num("need");
}

bool RoleProxy::isOpenOrSay(FunctionId id) const {
  if (!isOpen(id)) GameUi::current().showSysMessage(std::string(rowOf(id).text("opentips")));
  return isOpen(id);
}

bool RoleProxy::hasLegionOrSay() const {
  if (!hasLegion()) say(Words::legionFirst);
  return hasLegion();
}

int RoleProxy::getRoleMaxLevel() const { return proxy<SeasonsProxy>().getWorldPlayerLevelLimit(); }

int RoleProxy::getFreeTime() const { return proxy<VipProxy>().getPrivilege("freetimes"); }

int RoleProxy::calcNeedTime(MarchingType type, WorldTile from, WorldTile to) const {
  Row march = ConfigDataManager::find(ConfigData::WorldMarchingConfig, int(type));
  double base = march ? march.num("timeLimit") : 60;  // seconds, as all times here
  double perTile = march ? march.num("timeEach") : 12;
  double distance = std::hypot(double(from.x) - to.x, double(from.y) - to.y);

  auto bonus = double(getRoleAttrValue(Power::NOR_POWER_speedRate));  // in hundredths of a percent
  const auto& seasons = proxy<SeasonsProxy>();
  if (type == MarchingType::Rebels && seasons.isWorldLevelOpen())
    bonus += seasons.getWorldLevelConfigData().num("goSpeed");

  constexpr int longest = 1'000'000'000;
  double usualSeconds = std::floor(distance * perTile + base);
  double speed = std::max(0.01, 1 + bonus / 10000);
  return toWhole(std::ceil(usualSeconds / speed), 0, longest);
}

RoleProxy::BoomState RoleProxy::calcBoomState(int64_t boom, int64_t cap) {
  constexpr double thresholdRate = 0.41;  // of the cap
  constexpr int64_t highestThreshold = 600;
  int64_t threshold = std::min(int64_t(std::floor(double(cap) * thresholdRate)), highestThreshold);
  return boom < threshold ? BoomState{true, threshold} : BoomState{};
}

RoleProxy::BoomState RoleProxy::getBoomState() const {
  return calcBoomState(getRoleAttrValue(Power::POWER_boom), getRoleAttrValue(Power::POWER_boomUpLimit));
}
