// What the player does in the war over a lord city: his attacks and the rest after them, the team that he leaves there
// for the defence, and the skills that a conquered city gives its lord.
#pragma once
#include <set>

#include "framework/look_up.h"
#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"

struct LordCityPlayerInfo {
  int attackTime = 0, defendTime = 0;  // seconds that the player still rests before he can attack, and defend
  int rechangeTime = 0;                // seconds until anybody can attack the city, which has just changed hands
  std::optional<int> isSetTeam;        // 1: a team of the player's defends the city
  std::optional<int> participate;      // 0 or none: the player may only watch
  int score = 0;
  FIELDS(attackTime, defendTime, rechangeTime, isSetTeam, participate, score)
};
struct LordCityDefender {
  enum Type { BOSS = 1, PLAYER, WALL };
  int type = 0;
  int64_t id = 0;  // by type: CityBossConfig, the player's, CityWallConfig
  std::string name = {};
  int level = 0;
  int64_t capacity = 0;
  int icon = 0;
  FIELDS(type, id, name, level, capacity, icon)
  bool operator==(const LordCityDefender& o) const { return type == o.type && id == o.id; }
};
struct LordCitySkillInfo {
  int typeId = 0;   // CityBattleSkillConfig
  int leesNum = 0;  // how often the skill can still be used
  FIELDS(typeId, leesNum)
  bool operator==(const LordCitySkillInfo& o) const { return typeId == o.typeId; }
};

namespace AppEvent {
inline constexpr Event<> PROXY_LORDCITY_PLAYERINFOMap;
inline constexpr Event<> PROXY_LORDCITY_DEFMAP;      // a city's defenders have changed
inline constexpr Event<int> PROXY_LORDCITY_TEAMDIE;  // a team has fallen in that city
inline constexpr Event<> PROXY_LORDCITY_DEFTEAM;     // the player has set or withdrawn his team in a city
inline constexpr Event<> PROXY_LORDCITY_ATTACK;      // the server has granted the player's attack
struct CitySkillUsed {
  int typeId = 0;  // 0: none was used, but the player's skills have changed
  Id target;       // the player whom it was used on
};
inline constexpr Event<CitySkillUsed> PROXY_LORDCITY_SKILL;
}  // namespace AppEvent

class LordCityBattleProxy final : public BasicProxy {
 public:
  enum class Rest { ATTACK, DEFENCE };  // after either, the player's troops have to rest

  LordCityBattleProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  void askPlayerInfo(int cityId);
  void askDefenders(int cityId);
  const LordCityPlayerInfo* getPlayerInfo(int cityId) const;
  bool takesPart(int cityId) const;  // whether the player may fight there; otherwise he may only watch
  // Null until askDefenders() is answered.
  const std::vector<LordCityDefender>* getDefenderInfoMap(int cityId) const { return lookUp(defenders_, cityId); }
  int64_t getRestRemainTime(Rest rest, int cityId) const { return getRemainTime(restKey(rest, cityId)); }
  bool getIsHaveTeam(int cityId) const { return teams_.contains(cityId); }  // whether his team defends the city

  bool setDefenceTeam(int cityId, const TeamSlots& members);
  bool withdrawDefenceTeam(int cityId);
  bool attack(int cityId, const LordCityDefender& defender, const TeamSlots& team);
  bool buyOffRest(Rest rest, int cityId);

  // A legion that already holds a city of the same level or a higher one may bring fewer men.
  struct TroopCut {
    int cityCount = 0;      // how many cities it holds, if they count
    int percentLeft = 100;  // how many of its men may come
  };
  static TroopCut getTroopCut(int cityId);
  static TeamSlots updateCommand(int cityId, TeamSlots members);  // returns the team, cut to that percentage

  const std::vector<LordCitySkillInfo>& getSkillInfos() const { return skills_; }
  bool useSkill(int typeId, Id targetPlayerId);

  // What the server is asked, and what it tells by itself.
  enum Command {
    SET_DEFENCE_TEAM = 360014,
    WITHDRAW_DEFENCE_TEAM = 360019,
    GET_DEFENDERS = 360020,
    ATTACK_BOSS = 360021,
    ATTACK_WALL = 360022,
    ATTACK_PLAYER = 360023,
    BUY_OFF_REST = 360024,
    GET_PLAYER_INFO = 360042,
    DEFENDERS_CHANGED = 360044,
    LORD_SKILLS_CHANGED = 360050,
    USE_SKILL = 360051
  };

 private:
  void askAgain();
  void onRefused() override { askAgain(); }
  static std::string restKey(Rest rest, int cityId) {
    return (rest == Rest::ATTACK ? "attack_" : "defence_") + std::to_string(cityId);
  }
  void updateDefenders(int cityId, const std::vector<LordCityDefender>& all, std::optional<int> actionType);
  void setHasTeam(int cityId, bool hasTeam) {
    if (hasTeam) {
      teams_.insert(cityId);
    } else {
      teams_.erase(cityId);
    }
  }

  std::map<int, LordCityPlayerInfo> playerInfos_;
  std::map<int, std::vector<LordCityDefender>> defenders_;
  std::vector<LordCitySkillInfo> skills_;
  int lastAskedCityId_ = 0;  // the city whose defenders were asked for last: messages that name no city are about it
  std::set<int> teams_;      // cities that the player's teams defend
};
