// The player's teams out in the world, other players' teams that stand by in his city, and the attacks on their way to it.
#pragma once
#include <set>

#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/player/role_proxy.h"

enum class March {
  ATTACK = 1,
  RETURN,
  GATHER,
  GO_HELP,     // on the way to an ally's city
  HELP_OTHER,  // stands by in an ally's city
  HELP_ME,     // another player's team, which stands by in this city
  LEGION_FIGHT,
  IMPERIAL_FIGHT,
};
enum class MarchTarget {
  PLAYER = 1,
  RESOURCE,
  EMPTY,
  REBELS,
  TOWN_PVP,  // held by a legion
  TOWN_PVE,
  IMPERIAL_PVP,
  IMPERIAL_PVE,
};

// One team away from home. CheckTeamModule shows it.
struct TaskTeamInfo {
  static constexpr int DEFENDS_CITY = 1, STANDS_BY = 2;  // values of `state`
  int64_t id = 0;
  March type{};
  MarchTarget targetType{};
  int x = 0, y = 0, startx = 0, starty = 0;
  std::string name;      // the target's name
  int level = 0;         // the target's level; below 0: it has none
  int loyaltyCount = 0;  // how rich a resource point is: the colour of its name shows it
  int icon = 0;          // the head picture of the guest whose team it is
  Id playerId;
  // How many seconds the march takes, and how many have passed. For a team that gathers: how much it came for, and how
  // much it has.
  int totalTime = 0, alreadyTime = 0;
  int product = 0;  // how much the team gathers in a second
  int64_t load = 0;
  int state = 0;
  TeamSlots fightInfos;
  int64_t capacity = 0;  // fighting power
  int soldierNum = 0, maxSoldierNum = 0;
  int initiative = 0;  // first-attack value
  FIELDS(id, type, targetType, x, y, startx, starty, name, level, loyaltyCount, icon, playerId, totalTime, alreadyTime,
         product, load, state, fightInfos, capacity, soldierNum, maxSoldierNum, initiative)

  bool operator==(const TaskTeamInfo& o) const { return id == o.id; }
  bool isOwn() const { return type != March::HELP_ME; }
  // Where its target lies. A team on its way home comes from there.
  WorldTile place() const { return type == March::RETURN ? WorldTile{startx, starty} : WorldTile{x, y}; }
};

// An attack on the city.
struct BeAttackInfo {
  int64_t key = 0;
  int time = 0, totalTime = 0;  // seconds until the attack lands, and those of its whole way
  // The attacker.
  std::string name;
  int level = 0, iconId = 0;
  Id playerId;
  // What is attacked, and where it lies: a resource point, by its row in ResourcePointConfig, or the city itself (0).
  int id = 0;
  int x = 0, y = 0;
  FIELDS(key, time, totalTime, name, level, iconId, playerId, id, x, y)
};

// What the troop hub is opened for. Opened without this, it shows the team that defends the city.
struct TeamOpen {
  enum class Target { NONE, WORLD, TOWN, EMPEROR_CITY } target{};
  WorldTile tile = {};
  Id owner = {};                  // the owner of a city that the map shows
  std::string otherCityStr = {};  // the target's name
  bool force = false;             // the team attacks even a player under protection
  bool isPlayerRes = false;       // the target is another player's resource point
  std::string legionName = {};    // the legion of the target's owner
  // The kind of a fight over a resource point (WorldProxy::getSubBattleType); 0: the target is something else.
  int subBattleType = 0;
  // How many seconds the way takes. Set only for an attack in a war that may end before the team is there.
  int marchTime = 0;

  bool isOnMap() const { return target != Target::NONE; }
};

struct MarchTime {
  int time = 0;  // seconds
  WorldTile target = {};
  FIELDS(time)
};

namespace AppEvent {
inline constexpr Event<> TASK_TEAM_INFO_UPDATE;
inline constexpr Event<> PROXY_TEAM_BEATTACTION;      // the attacks on the city have changed
inline constexpr Event<MarchTime> MARCH_TIME_UPDATE;  // the answer to askMarchTime
inline constexpr Event<> MARCH_STATIONED;             // a garrison is on its way
inline constexpr Event<> MARCH_ATTACKS;               // an attack is on its way
}  // namespace AppEvent

class MarchProxy final : public BasicProxy {
 public:
  MarchProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // All teams away from home and all guests, the oldest first.
  const std::map<int64_t, TaskTeamInfo>& getTaskTeamInfo() const { return teams_; }
  std::vector<TaskTeamInfo> getSelfTaskTeamInfo() const;
  std::vector<TaskTeamInfo> getBeStationInfo() const;  // guests
  const TaskTeamInfo* find(int64_t id) const;
  int getMarchCount() const;
  int getTroopCount() const;  // how many teams may be away at once
  bool isMarchLimitReached() const { return getMarchCount() >= getTroopCount(); }
  int64_t getMarchRemainTime(int64_t id) const;  // seconds until the team arrives, or has gathered all
  // Whether the team may have arrived and been sent on already, while the news of it is still on its way here. speedUp()
  // would then call it home, and callHome() would speed it up, for gold.
  bool isTurning(int64_t id) const;
  int64_t getGathered(const TaskTeamInfo& team) const;  // how much the team has gathered so far

  void askMarchTime(WorldTile tile) const;
  // Such requests go one at a time: false while an earlier one has no answer.
  bool attack(const TeamSlots& team, WorldTile tile, bool force = false);  // force: even a player under protection
  bool station(const TeamSlots& team, WorldTile tile);
  bool speedUp(int64_t id);   // the team arrives at once, for gold
  bool callHome(int64_t id);  // for a team that stands by or gathers
  bool retreat(int64_t id);   // for a team that is still on its way
  // Lets a guest's team defend the city or, if it does so already, only stand by.
  bool defendCity(int64_t id);
  void askForDefender();  // asks which team defends the city; TASK_TEAM_INFO_UPDATE follows

  // These go by what the map shows now: while the player prepares a team, a point may change hands, a city may move, or
  // a war may end.
  bool isTeammateRes(const TeamOpen& target) const;  // a team of the player or his legion holds it
  bool isStillThere(const TeamOpen& target) const;
  bool comesInTime(const TeamSlots& team, const TeamOpen& target) const;  // it arrives before the war there ends

  // Attacks on the city.
  std::vector<BeAttackInfo> getAttactionData() const;
  int64_t getAttackRemainTime(int64_t key) const;
  bool hadBeingAttacked();                                     // whether there are attacks that it hasn't told of yet
  int getQuitAttackTimes() const { return quitAttackTimes_; }  // how many came while the player was away
  void setQuitAttackTimes(int times) { quitAttackTimes_ = times; }
  int getAttackPlayerTimes() const { return attackPlayerTimes_; }  // how often the player has attacked others

  int getQueueWorkCount() const { return int(teams_.size() + attacks_.size()); }  // what the city's queue lists

  // What the server is asked, and what it tells by itself.
  enum Command {
    ATTACK_OR_GATHER = 80001,
    TEAMS_CHANGED = 80003,
    SPEED_UP_OR_CALL_HOME = 80004,
    ASK_MARCH_TIME = 80012,
    STATION = 80013,
    CHOOSE_DEFENDER = 80014,
    RETREAT = 80017,
    ATTACKS_COUNTED = 80018,  // those of the player on others
    ASK_FOR_DEFENDER = 80019,
    CITY_MOVED_BY_SERVER = 80020,
    TEAM_GONE = 80103,
    TEAM_CHANGED = 80104,
    ATTACK_ENDED = 80107,     // one on the player's city
    ATTACKS_CHANGED = 80108,  // likewise
  };

 private:
  void onRefused() override;
  void setTeam(const TaskTeamInfo& team);
  void removeTeam(int64_t id);
  void setAttack(const BeAttackInfo& attack);
  void clearAttackList();
  void onTeamsChanged();
  void onMovedByPlayer(const WorldTile& home);
  void onMovedByServer(const WorldTile& to);

  std::map<int64_t, TaskTeamInfo> teams_;
  std::map<int64_t, BeAttackInfo> attacks_;
  std::set<int64_t> announced_;  // the attacks for which hadBeingAttacked was true
  int quitAttackTimes_ = 0, attackPlayerTimes_ = 0;
};
