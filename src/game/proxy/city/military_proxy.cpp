#include "game/proxy/city/military_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "platform/core/whole.h"

namespace {

constexpr int kCommand = 46;  // the id of the attribute that tells how many more men each post of a team holds

struct ArmRequest {
  int type = 0;
  FIELDS(type)
};
struct ArmAnswer {
  MilitaryInfo info;
  FIELDS(info)
};
struct AllArms {
  std::vector<MilitaryInfo> info;
  FIELDS(info)
};
struct MilitarySnapshot {
  std::vector<MilitaryInfo> militaryInfo;
  FIELDS(militaryInfo)
};
struct BonusCell {
  int kind = 0, owner = 0, id = 0, value = 0;
  FIELDS(kind, owner, id, value)
};

int commandOf(int arm, int rank) {
  auto bonus = MilitaryProxy::getAttriTableByConfigInfo(MilitaryProxy::getRankConfiInfo(arm, rank));
  return toWhole(bonus[kCommand]);
}

}  // namespace

MilitaryProxy::MilitaryProxy() {
  auto onRaised = [this](const ArmAnswer& answer) {
    // infos_ still holds the state before: its next step is the one just taken.
    MilitaryStep step{answer.info.type, getActionStateByType(answer.info.type)};
    infos_[step.arm] = answer.info;
    proxy<TroopPowerProxy>().soldierMaxFightChange();
    MsgCenter::sendNotification(AppEvent::PROXY_MILITARY_UPDATE, step);
  };
  onGranted<LIGHT_MARK>(onRaised);
  onGranted<RAISE_RANK>(onRaised);

  onMessage<ARMS_CHANGED>([this](const AllArms& all) {
    infos_.clear();
    for (const MilitaryInfo& info : all.info) infos_[info.type] = info;
    proxy<TroopPowerProxy>().soldierMaxFightChange();
  });
}

void MilitaryProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  for (const MilitaryInfo& info : fromSnapshot<MilitarySnapshot>(snapshot).militaryInfo) infos_[info.type] = info;
}

void MilitaryProxy::resetAttr() { infos_.clear(); }

MilitaryInfo MilitaryProxy::getMilitaryInfoByType(int arm) const {
  const MilitaryInfo* found = lookUp(infos_, arm);
  return found ? *found : MilitaryInfo{arm};
}

void MilitaryProxy::raiseLevel(int arm) { request<LIGHT_MARK>(ArmRequest{arm}); }
void MilitaryProxy::raiseRank(int arm) { request<RAISE_RANK>(ArmRequest{arm}); }

// ---- bonuses

Row MilitaryProxy::getRankConfiInfo(int arm, int rank) {
  return ConfigDataManager::find(ConfigData::MilitaryInstituteConfig, {{"type", arm}, {"rank", rank}});
}

Row MilitaryProxy::getLevelConfigInfo(int arm, int level, int rank) {
  return ConfigDataManager::find(ConfigData::MilitaryLevelConfig, {{"type", arm}, {"level", level}, {"rank", rank}});
}

MilitaryProxy::Bonus MilitaryProxy::getAttriTableByConfigInfo(Row row) {
  Bonus sum;
  for (const BonusCell& cell : row.cells<BonusCell>("property")) sum[cell.id] += cell.value;
  return sum;
}

MilitaryProxy::Bonus MilitaryProxy::getCurAttriTable(int arm) const {
  auto [type, rank, level, segment] = getMilitaryInfoByType(arm);
  if (level > 0) return getAttriTableByConfigInfo(getLevelConfigInfo(arm, level, rank));
  if (rank <= 1) return {};
  // A new rank begins with what the last one has brought.
  return getAttriTableByConfigInfo(getLevelConfigInfo(arm, getMaxLevelByType(arm, rank - 1), rank - 1));
}

MilitaryProxy::Bonus MilitaryProxy::getDiffAttriTable(int arm) const {
  MilitaryInfo info = getMilitaryInfoByType(arm);
  Bonus gain = getAttriTableByConfigInfo(getLevelConfigInfo(arm, info.level + 1, info.rank));
  for (auto [id, value] : getCurAttriTable(arm))
    if (auto* next = lookUp(gain, id)) *next -= value;
  return gain;
}

int MilitaryProxy::getAddingLastCtrlByType(int arm) const { return commandOf(arm, getMilitaryInfoByType(arm).rank); }

int MilitaryProxy::getAllLastCtrlNum() const {
  int sum = 0;
  for (const auto& [arm, info] : infos_) sum += getAddingLastCtrlByType(arm);
  return sum;
}

int MilitaryProxy::getNextLastCtrlByType(int arm) const {
  int next = getMilitaryInfoByType(arm).rank + 1;
  return getRankConfiInfo(arm, next) ? commandOf(arm, next) - getAddingLastCtrlByType(arm) : 0;
}

// ---- the stage

int MilitaryProxy::getMaxStagePosByType(int arm) const {
  return getRankConfiInfo(arm, getMilitaryInfoByType(arm).rank).num("segment");
}

int MilitaryProxy::getMaxLevelByType(int arm, int rank) const {
  return getRankConfiInfo(arm, rank ? rank : getMilitaryInfoByType(arm).rank).num("levelMax");
}

MilitaryAction MilitaryProxy::getActionStateByType(int arm) const {
  MilitaryInfo info = getMilitaryInfoByType(arm);
  if (info.level == getMaxLevelByType(arm)) return MilitaryAction::RANK;
  return info.segment + 1 == getMaxStagePosByType(arm) ? MilitaryAction::LAST_MARK : MilitaryAction::MARK;
}

std::string MilitaryProxy::getStagePosImgId(int arm, int rank, bool isLit, int slot) {
  std::string stage = std::to_string(rank);
  // Ranks 4 and 6 share their pictures, which come in two sizes.
  if (rank == 4) stage = slot < 5 ? "461" : "460";
  if (rank == 6) stage = slot < 6 ? "461" : "460";
  return std::to_string(arm) + stage + (isLit ? "1" : "0");
}
