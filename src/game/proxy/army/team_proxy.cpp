#include "game/proxy/army/team_proxy.h"

#include "framework/look_up.h"
#include "framework/value.h"
#include "game/battle_type.h"
#include "game/local_db_manager.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/say.h"

namespace {

constexpr std::string_view kLordCityKey = "lordcity_attack_team";

struct TeamsSnapshot {
  std::vector<TeamInfo> info, teamInfo;
  FIELDS(info, teamInfo)
};
struct SaveRequest {
  TeamInfo info;
  int64_t formationCapacity = 0;
  FIELDS(info, formationCapacity)
};
struct SaveAnswer {
  int rs = 0;
  std::vector<TeamInfo> info;
  FIELDS(rs, info)
};
struct PresetRequest {
  TeamInfo info;
  FIELDS(info)
};
struct PresetAnswer {
  int rs = 0;
  std::optional<TeamInfo> info;
  FIELDS(rs, info)
};
struct RenameRequest {
  int type = 0;
  std::string name;
  FIELDS(type, name)
};

// The adviser himself while he is free, else perhaps another free one of his kind and level.
Id freeAdviser(const TeamSlot& wanted, TeamProxy::Adviser adviserChoice) {
  const auto& advisers = proxy<ConsigliereProxy>();
  if (advisers.isFreeAdviser(wanted.adviserId)) return wanted.adviserId;
  if (adviserChoice == TeamProxy::Adviser::AS_CHOSEN) return {};

  for (const auto& [id, adviser] : advisers.getAdvisers())
    if (adviser.typeId == wanted.typeid_ && adviser.lv == wanted.adviserLv && adviser.pos == 0) return id;
  return {};
}

}  // namespace

TeamProxy::TeamProxy() {
  onGranted<SAVE_TEAM>([this](const SaveAnswer& answer, const SaveRequest& asked) {
    teams_[SavedTeam(asked.info.type)] = asked.info.members_;  // the answer needn't repeat the team
    for (const TeamInfo& team : answer.info) teams_[SavedTeam(team.type)] = team.members_;
    say(785);  // 保存成功
    MsgCenter::delaySendNotification(AppEvent::PROXY_DEFTEAM_UPDATE);
    MsgCenter::sendNotification(AppEvent::PROXY_TEAM_SAVED, SavedTeam(asked.info.type));
  });

  onGranted<SAVE_PRESET>([this](const PresetAnswer& answer, const PresetRequest& asked) {
    say(785);  // 保存成功
    const bool isTeamRepeated = answer.info.has_value();
    presets_[asked.info.type] = isTeamRepeated ? *answer.info : asked.info;
    MsgCenter::sendNotification(AppEvent::PROXY_SETTEAM_UPDATE, asked.info.type);
  });
  onGranted<RENAME_PRESET>([this](const ResultAnswer&, const RenameRequest& asked) {
    say(783);  // 改名成功
    TeamInfo* preset = lookUp(presets_, asked.type);
    if (!preset) return;
    preset->name = asked.name;
    MsgCenter::sendNotification(AppEvent::PROXY_PRESET_RENAMED, asked.type);
  });
}

void TeamProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto login = fromSnapshot<TeamsSnapshot>(snapshot);
  for (const TeamInfo& team : login.info) teams_[SavedTeam(team.type)] = team.members_;
  for (const TeamInfo& preset : login.teamInfo) presets_[preset.type] = preset;
}

void TeamProxy::resetAttr() {
  teams_.clear();
  presets_.clear();
}

TeamSlots TeamProxy::setCheckExample(TeamSlots members, Adviser adviserChoice) {
  std::ranges::stable_sort(members, {}, &TeamSlot::post);
  const TeamSlot* adviserSlot = adviserOf(members);
  Id adviserId = adviserSlot ? freeAdviser(*adviserSlot, adviserChoice) : Id{};
  int cap = proxy<TroopPowerProxy>().getPostCap(adviserId);
  std::map<int, int> freeSoldiers = proxy<SoldierProxy>().getTotalSoldierList();

  TeamSlots team;
  for (TeamSlot slot : members) {
    if (!slot.isSoldiers()) continue;
    int& free = freeSoldiers[slot.typeid_];
    slot.num = std::min({slot.num, cap, free});
    free -= slot.num;
    if (slot.num > 0) team.push_back(slot);
  }

  if (const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(adviserId))
    team.push_back({TeamSlot::ADVISER, adviser->typeId, 1, adviser->id, adviser->lv});
  return team;
}

// ---- by purpose

TeamSlots TeamProxy::getTeam(SavedTeam type) const {
  const TeamSlots* team = lookUp(teams_, type);
  return team ? setCheckExample(*team) : TeamSlots{};
}

bool TeamProxy::hasMen(SavedTeam type) const { return std::ranges::any_of(getTeam(type), &TeamSlot::isSoldiers); }

bool TeamProxy::isSaved(SavedTeam type) const {
  return std::ranges::any_of(lookUpOrEmpty(teams_, type), &TeamSlot::isSoldiers);
}

bool TeamProxy::saveTeam(SavedTeam type, const TeamSlots& members, int64_t fight) {
  return request<SAVE_TEAM>(SaveRequest{{int(type), {}, members}, fight});
}

bool TeamProxy::isPve(int battleType) {
  constexpr std::array types{0,
                             BattleType::level,
                             BattleType::explore,
                             BattleType::kill,
                             BattleType::west,
                             BattleType::rebels,
                             BattleType::emperor_city};
  return std::ranges::count(types, battleType);
}

void TeamProxy::onFightUpdatePveTeam(int battleType, const TeamSlots& members) {
  if (isPve(battleType)) teams_[SavedTeam::PVE] = members;
}

// ---- presets

TeamSlots TeamProxy::getPreset(int number) const {
  const TeamInfo* preset = lookUp(presets_, number);
  return preset ? setCheckExample(preset->members_, Adviser::AS_CHOSEN) : TeamSlots{};
}

bool TeamProxy::savePreset(const TeamInfo& preset) { return request<SAVE_PRESET>(PresetRequest{preset}); }

void TeamProxy::renamePreset(int number, const std::string& name) {
  requestInParallel<RENAME_PRESET>(RenameRequest{number, name});
}

// ---- against lord cities

TeamSlots TeamProxy::getLordCityAttackTeam() const {
  return unserialize(LocalDBManager::getValueForKey(kLordCityKey).value_or("nil")).as<TeamSlots>();
}

void TeamProxy::setLordCityAttackTeam(const TeamSlots& members) const {
  LocalDBManager::setValueForKey(kLordCityKey, serialize(Value::of(members)));
}

void TeamProxy::resetLordCityAttackTeam() const { LocalDBManager::setValueForKey(kLordCityKey, "nil"); }
