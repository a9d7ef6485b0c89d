#include "game/proxy/city/building_proxy.h"

#include <climits>
#include <cmath>
#include <ranges>

#include "framework/look_up.h"
#include "framework/time_utils.h"
#include "game/error_code_define.h"
#include "game/game_ui.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/unlocked.h"
#include "game/text_words.h"
#include "platform/core/whole.h"

namespace {

using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

constexpr int kUnfinished = -3;  // the result of an upgrade that isn't over yet by the server's clock
constexpr int kNoReason = -500;  // shown when the server refuses without saying why
constexpr BuildingPos kCommandBuilding{Types::COMMAND, 1}, kMint{Types::MINT, 1};

// Limits for whatever the server sends, so that sums of levels and times stay in range.
constexpr int kHighestLevel = 9999;
constexpr int kLongestTime = 10 * 365 * 86400;
int levelInRange(int level) { return std::clamp(level, 0, kHighestLevel); }
int timeInRange(int64_t seconds) { return int(std::clamp<int64_t>(seconds, 0, kLongestTime)); }

struct BuildingShortInfo {
  int buildingType = 0, index = 0, rs = 0, level = 0, levelTime = 0;
  FIELDS(buildingType, index, rs, level, levelTime)
};
struct ShortInfos {
  std::vector<BuildingShortInfo> buildingShortInfos;
  FIELDS(buildingShortInfos)
};
struct UpgradeRequest {
  int type = 0;
  std::vector<BuildingPos> buildingShortInfos;
  FIELDS(type, buildingShortInfos)
};
struct ConfirmRequest {
  std::vector<BuildingPos> buildingShortInfos;
  FIELDS(buildingShortInfos)
};
struct SpeedUpRequest {
  int buildingType = 0, index = 0, useType = 0;
  std::optional<int> useNum = {};
  FIELDS(buildingType, index, useType, useNum)
};
struct SpeedUpAnswer {
  int buildingType = 0, index = 0, levelTime = 0;
  FIELDS(buildingType, index, levelTime)
};
struct CitySnapshot {
  std::vector<BuildingInfo> buildingInfos;
  AutoBuildInfo autoUpgradeInfo;
  FIELDS(buildingInfos, autoUpgradeInfo)
};

std::string upgradeKey(BuildingPos pos) {
  return "LvUp" + std::to_string(pos.buildingType) + "_" + std::to_string(pos.index);
}

}  // namespace

BuildingProxy::BuildingProxy() {
  listenToUpgrades();
  listenToProduction();
  listenToRules();
}

// ---- the city

void BuildingProxy::afterInitSyncData(const Message& snapshot) {
  const auto cancelled = cancelled_;
  forgetAll();
  cancelled_ = cancelled;  // automatic building goes on after a new login

  const auto city = fromSnapshot<CitySnapshot>(snapshot);
  for (const BuildingInfo& info : city.buildingInfos) {
    Record record = addRecord(info);
    updateBuilding(record);
    startUpgradeCountdown(*record, record->levelTime);
    for (const ProductionInfo& order : record->productionInfos) {  // a waiting one comes with 0 seconds: no countdown
      const bool isRunning = order.state == ProductionInfo::RUNNING;
      setOrderTimeLeft(*record, order.order, isRunning ? stillLeft(order.remainTime) : order.remainTime);
    }
  }

  // The server leaves out what has never been built.
  for (Row place : BuildingConfig::inCity()) {
    const BuildingPos pos{place.num("type"), place.num("ID")};
    if (!recordAt(pos)) updateBuilding(addRecord({pos.buildingType, pos.index}));
  }

  openSlots();
  setAutoBuild(city.autoUpgradeInfo);
  askForResources();
}

void BuildingProxy::resetAttr() {
  records_.clear();
  askedPlaces_.clear();
  cancelled_.clear();
}

BuildingProxy::Record BuildingProxy::recordAt(BuildingPos pos) const { return lookUpOrEmpty(records_, pos); }

BuildingProxy::Record BuildingProxy::fieldAt(int index) const {
  for (const auto& [pos, record] : records_)
    if (pos.index == index && BuildingConfig::isField(pos.buildingType)) return record;
  return nullptr;
}

BuildingProxy::Record BuildingProxy::addRecord(const BuildingInfo& info) {
  auto record = std::make_shared<Stored>(Stored{info});
  record->level = levelInRange(info.level);
  record->levelTime = timeInRange(info.levelTime);
  record->lastLevel = record->level;
  if (info.buildingType == Types::SCIENCE) proxy<TechnologyProxy>().initTechnology(info.technologyInfos);
  records_[info.pos()] = record;
  return record;
}

void BuildingProxy::openSlots() {
  for (Row slot : BuildingConfig::slots(getCommandLv())) {
    const int index = slot.num("ID");
    if (!fieldAt(index)) updateBuilding(addRecord({Types::EMPTY, index}));
  }
}

// Changes what stands at a place, its level, and the time that its upgrade takes; 0: none runs.
void BuildingProxy::changeBuilding(const Record& record, int type, int level, int upgradeSeconds) {
  if (upgradeSeconds <= 0) proxy<LegionHelpProxy>().deleteHelpInfos(record->pos());
  removeRemainTime(upgradeKey(record->pos()));
  records_.erase(record->pos());

  record->buildingType = type;
  record->level = levelInRange(level);
  record->levelTime = timeInRange(upgradeSeconds);
  records_[{type, record->index}] = record;

  startUpgradeCountdown(*record, record->levelTime);
  updateBuilding(record);
}

// To be called after every change of a building: tells the screens, and the player of a new level.
void BuildingProxy::updateBuilding(const Record& record) {
  const BuildingInfo& info = *record;
  int type = info.buildingType;
  int level = info.level;
  int levelBefore = record->lastLevel;
  record->lastLevel = level;
  MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_UPDATE, info);
  if (level == levelBefore) return;

  Row row = BuildingConfig::level(type, level);
  std::string name(row.text("name"));
  bool isBuilt = levelBefore == 0 && level == 1;
  // {}建造完成 / {}升到了{}级
  if (row) GameUi::current().showSysMessage(isBuilt ? TextWords::get(814, name) : TextWords::get(815, name, level));

  int highestBefore = levelBefore;  // of all buildings of its type
  for (const Building& other : getOneTypeBuildingInfo(type))
    if (other != record) highestBefore = std::max(highestBefore, other->level);
  // What comes with a new building isn't announced, only what its levels open.
  if (!isBuilt && type == Types::COMMAND) announceUnlocked(OpensBy::COMMAND_LEVEL, levelBefore, level);
  if (!isBuilt && type == Types::BARRACK) announceUnlocked(OpensBy::BARRACKS_LEVEL, highestBefore, level);

  if (type == Types::COMMAND) openSlots();
  if (level > 0) MsgCenter::sendNotification(AppEvent::BUILDING_LEVEL_UP, info);
}

std::vector<Building> BuildingProxy::getOneTypeBuildingInfo(int type) const {
  std::vector<Building> all;
  auto entry = records_.lower_bound({type, INT_MIN});
  for (; entry != records_.end() && entry->first.buildingType == type; ++entry) all.push_back(entry->second);
  return all;
}

std::vector<Building> BuildingProxy::getAllOutdoorBuilding() const {
  std::vector<Building> all;
  for (const auto& [pos, record] : records_)
    if (BuildingConfig::isField(pos.buildingType)) all.push_back(record);
  return all;
}

int BuildingProxy::getCommandLv() const {
  Record command = recordAt(kCommandBuilding);
  return command ? command->level : 0;
}

BuildingProxy::MaxLevel BuildingProxy::getBuildingMaxLvByType(int type) const {
  MaxLevel highest;
  for (const Building& info : getOneTypeBuildingInfo(type))
    if (info->level > highest.level) highest = {info->level, info->index};
  return highest;
}

// ---- upgrades

int BuildingProxy::getBuildingUpLevelTime(int type, int level) const {
  auto speed = double(proxy<RoleProxy>().getRoleAttrValue(Power::NOR_POWER_buildspeedrate));
  return timeInRange(TimeUtils::getTimeBySpeedRate(BuildingConfig::level(type, level).num("time"), speed));
}

int BuildingProxy::getBuildingUpReTime(BuildingPos pos) const { return int(getRemainTime(upgradeKey(pos))); }

int64_t BuildingProxy::getNeedNumberByDiscount(int64_t amount) const {
  // Despite its name, the attribute tells how many percent of the price are left to pay.
  int64_t percent = proxy<RoleProxy>().getRoleAttrValue(Power::POWER_buildLevelUpDiscount);
  return percent > 0 ? toWhole<int64_t>(std::ceil(double(amount) * double(percent) / 100)) : amount;
}

BuildingProxy::Upgrades BuildingProxy::buildingLvNum() const {
  Upgrades upgrades;
  int shortest = INT_MAX;
  for (const auto& [pos, record] : records_) {
    if (record->levelTime == 0) continue;
    ++upgrades.running;
    int left = getBuildingUpReTime(pos);
    if (left < shortest) {
      shortest = left;
      upgrades.next = pos;
    }
  }
  return upgrades;
}

int BuildingProxy::isBuildingCanUpgrade(BuildingPos pos, PayType pay) const {
  const auto& role = proxy<RoleProxy>();
  if (areBuildQueuesBusy()) return ErrorCodeDefine::M100001_6;
  Record info = recordAt(pos);
  if (!info) return 0;  // an empty slot, on which the server decides
  if (info->levelTime > 0) return ErrorCodeDefine::M100001_2;
  if (!BuildingConfig::level(pos.buildingType, info->level + 1)) return ErrorCodeDefine::M100001_3;

  Row row = BuildingConfig::level(pos.buildingType, info->level);
  for (const auto& [type, level] : row.cells<BuildingLevelCell>("commandlv"))
    if (getBuildingMaxLvByType(type).level < level) return ErrorCodeDefine::M100001_5;

  if (pay == PayType::GOLD)
    return role.getRoleAttrValue(Power::POWER_gold) < row.num("gold") ? ErrorCodeDefine::M100001_8 : 0;
  for (const auto& [id, amount] : row.cells<AttrCell>("need"))
    if (getNeedNumberByDiscount(amount) > role.getRoleAttrValue(id)) return ErrorCodeDefine::M100001_4;
  return 0;
}

bool BuildingProxy::isAsked(BuildingPos pos) const {
  auto isSamePlace = [pos](BuildingPos other) {
    bool areFields = BuildingConfig::isField(pos.buildingType) && BuildingConfig::isField(other.buildingType);
    return other == pos || (areFields && other.index == pos.index);
  };
  return std::ranges::any_of(std::views::keys(askedPlaces_), isSamePlace);
}

bool BuildingProxy::upgrade(BuildingPos pos, PayType pay) {
  if (isAsked(pos)) return false;  // tapped twice
  int code = isBuildingCanUpgrade(pos, pay);
  cancelled_.erase(pos);
  if (code == 0) {
    sendUpgrades({pos}, pay, AskedBy::PLAYER);
  } else if (code == ErrorCodeDefine::M100001_6) {  // no free queue: the player is offered another one
    buyVipBuilding();
  } else {
    NetChannel::errorCodeHandler(UPGRADE, code);
  }
  return code == 0;
}

void BuildingProxy::sendUpgrades(const std::vector<BuildingPos>& places, PayType pay, AskedBy askedBy) {
  for (BuildingPos pos : places) askedPlaces_[pos] = askedBy;
  requestInParallel<UPGRADE>(UpgradeRequest{int(pay), places});
}

bool BuildingProxy::speedUpUpgrade(BuildingPos pos, SpeedUp means) {
  return request<SPEED_UP_UPGRADE>(SpeedUpRequest{pos.buildingType, pos.index, means.useType, means.useNum});
}

void BuildingProxy::startUpgradeCountdown(const BuildingInfo& info, int seconds) {
  pushRemainTime(upgradeKey(info.pos()), timeInRange(seconds), CONFIRM_UPGRADES, info.pos(),
                 &BuildingProxy::confirmUpgrades);
}

void BuildingProxy::confirmUpgrades(const std::vector<BuildingPos>& ended) {
  send<CONFIRM_UPGRADES>(ConfirmRequest{ended});
}

void BuildingProxy::listenToUpgrades() {
  onMessage<UPGRADE>([this](const ShortInfos& answer) {
    const bool isRefused = answer.buildingShortInfos.empty();  // as a whole
    if (isRefused && std::ranges::count(std::views::values(askedPlaces_), AskedBy::PLAYER) > 0)
      NetChannel::errorCodeHandler(UPGRADE, kNoReason);

    for (const BuildingShortInfo& building : answer.buildingShortInfos) {
      const BuildingPos pos{building.buildingType, building.index};
      const auto asked = askedPlaces_.extract(pos);
      if (building.rs != 0) {
        if (!asked || asked.mapped() == AskedBy::PLAYER) NetChannel::errorCodeHandler(UPGRADE, building.rs);
        continue;
      }

      Record record = recordAt(pos);
      if (!record && BuildingConfig::isField(pos.buildingType)) record = recordAt({Types::EMPTY, pos.index});
      if (!record) continue;
      int seconds = building.levelTime;
      if (seconds <= 0) seconds = getBuildingUpLevelTime(pos.buildingType, record->level);  // the server tells no time
      changeBuilding(record, pos.buildingType, record->level, seconds);
    }

    // An answer may leave out places that it refuses. They can be asked for again once a request was refused as a
    // whole, or no other answer is on its way.
    if (isRefused || !isAwaiting()) askedPlaces_.clear();
    if (!isRefused) MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_MULT_UPDATE);
  });

  // The end of an upgrade may be asked for twice, and is then confirmed twice.
  onMessage<CONFIRM_UPGRADES>([this](const ShortInfos& answer) {
    for (const BuildingShortInfo& building : answer.buildingShortInfos) {
      Record record = recordAt({building.buildingType, building.index});
      if (!record || record->levelTime == 0) continue;
      if (building.rs == 0) changeBuilding(record, building.buildingType, record->level + 1, 0);
      if (building.rs == kUnfinished) startUpgradeCountdown(*record, stillLeft(building.levelTime));
    }
    if (answer.buildingShortInfos.empty()) return;
    triggerAutoBuild();
    MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_MULT_UPDATE);
  });

  onGranted<CANCEL_UPGRADE>([this](const BuildingPos& cancelled) {
    Record record = recordAt(cancelled);
    if (!record) return;
    cancelled_.insert(cancelled);

    // On other fields, a building whose first upgrade is cancelled stays at level 0. The mint leaves its field empty.
    bool isLotEmpty = cancelled == kMint && record->level == 0;
    changeBuilding(record, isLotEmpty ? Types::EMPTY : cancelled.buildingType, record->level, 0);

    triggerAutoBuild();
    MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_MULT_UPDATE);
    if (isLotEmpty) MsgCenter::sendNotification(AppEvent::BUILDING_GONE, kMint);
  });

  onGranted<SPEED_UP_UPGRADE>([this](const SpeedUpAnswer& answer) {
    Record record = recordAt({answer.buildingType, answer.index});
    if (!record || record->levelTime == 0) return;
    const bool isDone = answer.levelTime <= 0;
    const int level = isDone ? record->level + 1 : record->level;
    changeBuilding(record, answer.buildingType, level, answer.levelTime);
    if (isDone) triggerAutoBuild();
    MsgCenter::sendNotification(AppEvent::PROXY_BUILDING_MULT_UPDATE);
  });

  onMessage<UPGRADES_CHANGED>([this](const ShortInfos& push) {
    for (const BuildingShortInfo& building : push.buildingShortInfos) {
      Record record = recordAt({building.buildingType, building.index});
      if (building.rs == 0 && record) changeBuilding(record, building.buildingType, building.level, building.levelTime);
    }
    triggerAutoBuild();  // the legion's help may have ended an upgrade
  });
}
