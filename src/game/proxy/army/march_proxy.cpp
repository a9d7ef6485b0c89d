#include "game/proxy/army/march_proxy.h"

#include "framework/look_up.h"
#include "game/game_ui.h"
#include "game/modules/world.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/own_legion.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/say.h"

namespace {

struct MarchSnapshot {
  std::vector<TaskTeamInfo> list;
  std::vector<BeAttackInfo> infos;
  int attackTimes = 0, attackPlayerTimes = 0;
  FIELDS(list, infos, attackTimes, attackPlayerTimes)
};
struct Attack {
  TeamSlots team;
  int x = 0, y = 0, force = 0;
  FIELDS(team, x, y, force)
};
struct Station {
  TeamSlots team;
  int x = 0, y = 0;
  FIELDS(team, x, y)
};
struct TeamIdAnswer {
  int rs = 0;
  int64_t id = 0;
  FIELDS(rs, id)
};
struct TeamList {
  int rs = 0;
  std::vector<TaskTeamInfo> list;
  FIELDS(rs, list)
};
struct TeamChange {
  int rs = 0;
  TaskTeamInfo taskTeamInfo;
  FIELDS(rs, taskTeamInfo)
};
struct AttackList {
  std::vector<BeAttackInfo> infos;
  FIELDS(infos)
};
struct AttackEnd {
  enum { ONE, ALL };
  int rs = ONE;
  int64_t key = 0;
  FIELDS(rs, key)
};
struct AttackTimes {
  int rs = 0, times = 0;
  FIELDS(rs, times)
};

std::string teamKey(int64_t id) { return "teamTask" + std::to_string(id); }
std::string attackKey(int64_t key) { return "teamBeAttactionTask" + std::to_string(key); }

constexpr int64_t kNewsDelay = 3;  // s that news takes on a slow link. A team's countdown outlasts its march by this.

}  // namespace

MarchProxy::MarchProxy() {
  auto ownMarches = [this] { return getMarchCount(); };
  proxy<RedPointProxy>().addCounter(RedPointType::TEAM, handler(this, ownMarches));

  onGranted<TEAMS_CHANGED>([this](const TeamList& push) {
    for (const TaskTeamInfo& team : push.list) setTeam(team);
    onTeamsChanged();
  });
  onGranted<TEAM_CHANGED>([this](const TeamChange& push) {
    setTeam(push.taskTeamInfo);
    onTeamsChanged();
  });
  onGranted<TEAM_GONE>([this](const TeamIdAnswer& push) {
    removeTeam(push.id);
    onTeamsChanged();
  });
  onGranted<RETREAT>([this](const TeamIdAnswer& answer) {
    if (TaskTeamInfo* team = lookUp(teams_, answer.id)) team->type = March::RETURN;
    onTeamsChanged();
  });

  onGranted<ASK_FOR_DEFENDER>([this](const TeamIdAnswer& answer) {
    for (auto& [id, team] : teams_) team.state = id == answer.id ? TaskTeamInfo::DEFENDS_CITY : TaskTeamInfo::STANDS_BY;
    MsgCenter::sendNotification(AppEvent::TASK_TEAM_INFO_UPDATE);
  });
  // The request chooses a guest or, if he defends the city already, lets him rest. The player must see at once which.
  onGranted<CHOOSE_DEFENDER>([this](const ResultAnswer&, const IdRequest& asked) {
    for (auto& [id, team] : teams_) {
      const bool isChosen = id == asked.id && team.state != TaskTeamInfo::DEFENDS_CITY;
      team.state = isChosen ? TaskTeamInfo::DEFENDS_CITY : TaskTeamInfo::STANDS_BY;
    }
    MsgCenter::sendNotification(AppEvent::TASK_TEAM_INFO_UPDATE);
    askForDefender();
  });

  onGranted<ASK_MARCH_TIME>([](const MarchTime& answer, const WorldTile& asked) {
    MsgCenter::sendNotification(AppEvent::MARCH_TIME_UPDATE, {answer.time, asked});
  });
  onGranted<ATTACK_OR_GATHER>([] { MsgCenter::sendNotification(AppEvent::MARCH_ATTACKS); });
  onGranted<STATION>([] { MsgCenter::sendNotification(AppEvent::MARCH_STATIONED); });
  onGranted<ATTACKS_COUNTED>([this](const AttackTimes& push) { attackPlayerTimes_ = push.times; });

  // After a move no attack finds the city. If the player chose the place, the server tells of the teams anew.
  onGranted<WorldProxy::MOVE_CITY>(&MarchProxy::onMovedByPlayer);
  onGranted<ItemProxy::MOVE_CITY_AT_RANDOM>([this] { clearAttackList(); });
  onMessage<CITY_MOVED_BY_SERVER>(&MarchProxy::onMovedByServer);

  onMessage<ATTACK_ENDED>([this](const AttackEnd& push) {
    if (push.rs == AttackEnd::ALL) return clearAttackList();
    if (push.rs != AttackEnd::ONE) return;
    attacks_.erase(push.key);
    removeRemainTime(attackKey(push.key));
    MsgCenter::sendNotification(AppEvent::PROXY_TEAM_BEATTACTION);
  });
  onMessage<ATTACKS_CHANGED>([this](const AttackList& push) {
    for (const BeAttackInfo& attack : push.infos) setAttack(attack);
    MsgCenter::sendNotification(AppEvent::PROXY_TEAM_BEATTACTION);
  });
}

// An army is refused if something else stands at its goal now.
void MarchProxy::onRefused() { MsgCenter::sendNotification(AppEvent::PROXY_WORLD_CHANGED); }

void MarchProxy::initSyncData(const Message& snapshot) {
  auto login = fromSnapshot<MarchSnapshot>(snapshot);
  teams_.clear();
  attacks_.clear();
  for (const TaskTeamInfo& team : login.list) setTeam(team);
  for (const BeAttackInfo& attack : login.infos) setAttack(attack);
  quitAttackTimes_ = login.attackTimes;
  attackPlayerTimes_ = login.attackPlayerTimes;

  onTeamsChanged();
  MsgCenter::sendNotification(AppEvent::PROXY_TEAM_BEATTACTION);
}

void MarchProxy::resetAttr() {
  teams_.clear();
  attacks_.clear();
  announced_.clear();
  quitAttackTimes_ = attackPlayerTimes_ = 0;
}

// ---- teams

void MarchProxy::setTeam(const TaskTeamInfo& team) {
  teams_.insert_or_assign(team.id, team);
  const int64_t left = int64_t(team.totalTime) - team.alreadyTime;  // seconds, or what is still to be gathered
  int64_t seconds = left;
  if (team.type == March::GATHER) seconds = team.product > 0 ? left / team.product : 0;
  pushRemainTime(teamKey(team.id), seconds > 0 ? seconds + kNewsDelay : 0);
}

void MarchProxy::removeTeam(int64_t id) {
  teams_.erase(id);
  removeRemainTime(teamKey(id));
}

void MarchProxy::onTeamsChanged() {
  if (!teams_.empty()) askForDefender();
  MsgCenter::sendNotification(AppEvent::TASK_TEAM_INFO_UPDATE);
  proxy<RedPointProxy>().recount(RedPointType::TEAM);
}

void MarchProxy::askForDefender() { query<ASK_FOR_DEFENDER>(); }

std::vector<TaskTeamInfo> MarchProxy::getSelfTaskTeamInfo() const { return valuesOf(teams_, &TaskTeamInfo::isOwn); }

std::vector<TaskTeamInfo> MarchProxy::getBeStationInfo() const {
  return valuesOf(teams_, std::not_fn(&TaskTeamInfo::isOwn));
}

const TaskTeamInfo* MarchProxy::find(int64_t id) const { return lookUp(teams_, id); }

int MarchProxy::getMarchCount() const {
  return int(std::ranges::count_if(teams_, [](const auto& team) { return team.second.isOwn(); }));
}

int MarchProxy::getTroopCount() const { return proxy<VipProxy>().getPrivilege("troopCount"); }

int64_t MarchProxy::getMarchRemainTime(int64_t id) const {
  return std::max<int64_t>(0, getRemainTime(teamKey(id)) - kNewsDelay);
}

bool MarchProxy::isTurning(int64_t id) const {
  const int64_t left = getRemainTime(teamKey(id));  // with the delay; 0: no countdown
  return left > 0 && left <= 2 * kNewsDelay;
}

int64_t MarchProxy::getGathered(const TaskTeamInfo& team) const {
  // For a team that gathers, totalTime is the amount for which it came.
  const int64_t stillToGather = getMarchRemainTime(team.id) * team.product;
  return std::clamp<int64_t>(team.totalTime - stillToGather, 0, std::max<int64_t>(0, team.load));
}

void MarchProxy::askMarchTime(WorldTile tile) const { query<ASK_MARCH_TIME>(tile); }

bool MarchProxy::attack(const TeamSlots& team, WorldTile tile, bool force) {
  return request<ATTACK_OR_GATHER>(Attack{team, tile.x, tile.y, force});
}

bool MarchProxy::station(const TeamSlots& team, WorldTile tile) {
  return request<STATION>(Station{team, tile.x, tile.y});
}

// Both are the same request: the server goes by what the team is doing.
bool MarchProxy::speedUp(int64_t id) { return request<SPEED_UP_OR_CALL_HOME>(IdRequest{id}); }
bool MarchProxy::callHome(int64_t id) { return request<SPEED_UP_OR_CALL_HOME>(IdRequest{id}); }
bool MarchProxy::retreat(int64_t id) { return request<RETREAT>(IdRequest{id}); }
bool MarchProxy::defendCity(int64_t id) { return request<CHOOSE_DEFENDER>(IdRequest{id}); }

bool MarchProxy::isStillThere(const TeamOpen& target) const {
  const auto& world = proxy<WorldProxy>();
  if (!target.owner.isZero()) return world.ownerOf(target.tile) == target.owner;
  WorldTileInfo place = world.tile(target.tile);

  // A war whose end the map doesn't tell counts as going on.
  auto warGoesOn = [&](int stateTime) { return stateTime <= 0 || world.getStateTime(target.tile) > 0; };
  if (const auto& town = place.townInfo) {
    const bool mayDefend = isOwnLegion(town->legionName);  // at any time
    return mayDefend || (town->stateStatus == TownInfo::AT_WAR && warGoesOn(town->nextStateTime));
  }
  if (const auto& city = place.cityInfo)
    return city->cityStatus == EmperorCityInfo::AT_WAR && warGoesOn(city->nextStateTime);
  if (const auto& city = place.buildingInfo) return city->name == target.otherCityStr;
  return true;  // the map tells nothing of other targets
}

bool MarchProxy::comesInTime(const TeamSlots& team, const TeamOpen& target) const {
  const int64_t warTimeLeft = proxy<WorldProxy>().getStateTime(target.tile);  // 0: not told
  const TeamSlot* adviser = adviserOf(team);
  const Id adviserId = adviser ? adviser->adviserId : Id{};
  const int marchTime = proxy<ConsigliereProxy>().getMarchTime(target.marchTime, adviserId);
  return warTimeLeft == 0 || marchTime <= warTimeLeft;
}

bool MarchProxy::isTeammateRes(const TeamOpen& target) const {
  auto gathersThere = [&target](const auto& team) {
    return team.second.type == March::GATHER && WorldTile{team.second.x, team.second.y} == target.tile;
  };
  if (std::ranges::any_of(teams_, gathersThere)) return true;
  WorldTileInfo place = proxy<WorldProxy>().tile(target.tile);
  return isOwnLegion(place.isPlayerRes ? place.legionName : target.legionName);
}

// ---- attacks on the city

// The server may send an attack again, with another time. It doesn't land later than it has said before.
void MarchProxy::setAttack(const BeAttackInfo& attack) {
  attacks_.insert_or_assign(attack.key, attack);
  int64_t secondsBefore = getAttackRemainTime(attack.key);  // 0: the attack is new
  int64_t seconds = secondsBefore > 0 ? std::min<int64_t>(secondsBefore, attack.time) : attack.time;
  pushRemainTime(attackKey(attack.key), seconds);
}

std::vector<BeAttackInfo> MarchProxy::getAttactionData() const { return valuesOf(attacks_); }
int64_t MarchProxy::getAttackRemainTime(int64_t key) const { return getRemainTime(attackKey(key)); }

bool MarchProxy::hadBeingAttacked() {
  if (attacks_.empty()) announced_.clear();
  const size_t announcedBefore = announced_.size();
  for (const auto& [key, attack] : attacks_) announced_.insert(key);
  return announced_.size() > announcedBefore;
}

void MarchProxy::clearAttackList() {
  for (const auto& [key, attack] : attacks_) removeRemainTime(attackKey(key));
  attacks_.clear();
  MsgCenter::sendNotification(AppEvent::PROXY_TEAM_BEATTACTION);
}

// The server tells of the teams anew, perhaps before this answer. So teams that begin or end at the new place are kept:
// the server has just told of them.
void MarchProxy::onMovedByPlayer(const WorldTile& home) {
  std::vector<int64_t> outdated;
  for (const auto& [id, team] : teams_)
    if (WorldTile{team.x, team.y} != home && WorldTile{team.startx, team.starty} != home) outdated.push_back(id);
  for (int64_t id : outdated) removeTeam(id);

  clearAttackList();
  onTeamsChanged();
}

void MarchProxy::onMovedByServer(const WorldTile& to) {
  say(370);  // 主城已被迁移
  if (GameUi::current().isModuleShow(Modules::MapModule)) proxy<WorldProxy>().showTile(to);
  clearAttackList();
}
