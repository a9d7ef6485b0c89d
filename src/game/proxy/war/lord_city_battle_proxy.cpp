#include "game/proxy/war/lord_city_battle_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/say.h"

namespace {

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
  SKILLS_CHANGED = 360050,
  USE_SKILL = 360051
};

struct PlayerInfoAnswer {
  int rs = 0;
  std::optional<LordCityPlayerInfo> infos;
  FIELDS(rs, infos)
};
struct DefendersAnswer {
  int rs = 0;
  std::vector<LordCityDefender> defenderInfoes;
  std::optional<int> actionType;
  FIELDS(rs, defenderInfoes, actionType)
};
struct DefendersPush {
  std::vector<LordCityDefender> defenderInfoes;
  std::optional<int> actionType, cityId;
  FIELDS(defenderInfoes, actionType, cityId)
};
struct RestAnswer {
  int rs = 0;
  std::optional<int> cd;
  FIELDS(rs, cd)
};
struct HitAnswer {
  int rs = 0;
  std::optional<int> cd;
  std::optional<int64_t> hpNow;
  FIELDS(rs, cd, hpNow)
};
struct DefenceTeam {
  int cityId = 0;
  TeamSlots members_;
  FIELDS(cityId, members_)
};
struct Attack {
  int cityId = 0;
  TeamSlots infos;
  FIELDS(cityId, infos)
};
struct AttackOnPlayer {
  int cityId = 0;
  int64_t playerId = 0;
  TeamSlots infos;
  FIELDS(cityId, playerId, infos)
};
struct WhichRest {
  int type = 0, cityId = 0;
  FIELDS(type, cityId)
};
struct SkillPush {
  std::vector<LordCitySkillInfo> skillInfos;
  FIELDS(skillInfos)
};
struct SkillUse {
  int typeId = 0;
  Id targetPlayerId;
  FIELDS(typeId, targetPlayerId)
};
struct SkillAnswer {
  int rs = 0, typeId = 0;
  FIELDS(rs, typeId)
};
struct SkillSnapshot {
  std::vector<LordCitySkillInfo> citySkillInfos;
  FIELDS(citySkillInfos)
};

}  // namespace

LordCityBattleProxy::LordCityBattleProxy() {
  onGranted<GET_PLAYER_INFO>([this](const PlayerInfoAnswer& answer, const WhichCity& asked) {
    int city = asked.cityId;
    infos_.try_emplace(city);  // the server has answered, even if it tells nothing to a player who may only watch
    if (!answer.infos) return;

    const LordCityPlayerInfo& info = *answer.infos;
    infos_[city] = info;
    pushRemainTime(key(Rest::ATTACK, city), info.attackTime);
    pushRemainTime(key(Rest::DEFENCE, city), info.defendTime);
    proxy<LordCityProxy>().setChangeRemainTime(city, info.rechangeTime);
    if (info.isSetTeam) setTeam(city, *info.isSetTeam == 1);
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_PLAYERINFOMap);
  });

  onGranted<SET_DEFENCE_TEAM>([this](const ResultAnswer&, const DefenceTeam& asked) {
    int city = asked.cityId;
    setTeam(city, true);
    say(370046);  // 驻防部队已设置
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_DEFTEAM);
    askPlayerInfo(city);
  });
  onGranted<WITHDRAW_DEFENCE_TEAM>([this](const RestAnswer& answer, const WhichCity& asked) {
    int city = asked.cityId;
    if (answer.cd) pushRemainTime(key(Rest::DEFENCE, city), *answer.cd);
    setTeam(city, false);
    if (auto* defenders = lookUp(defenders_, city)) {
      std::erase_if(*defenders, [](const LordCityDefender& defender) {
        return defender.type == LordCityDefender::PLAYER && defender.name == proxy<RoleProxy>().getRoleName();
      });
    }
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_DEFTEAM);
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_DEFMAP);
    askPlayerInfo(city);
  });

  onGranted<GET_DEFENDERS>([this](const DefendersAnswer& answer, const WhichCity& asked) {
    updateDefenders(asked.cityId, answer.defenderInfoes, answer.actionType);
  });
  onMessage<DEFENDERS_CHANGED>([this](const DefendersPush& push) {
    updateDefenders(push.cityId.value_or(askedFor_), push.defenderInfoes, push.actionType);
  });

  // `rest` is in seconds, `boss` and `wall` are the health that each has left. None: unchanged.
  auto onAttack = [this](int city, std::optional<int> rest, std::optional<int64_t> boss, std::optional<int64_t> wall) {
    if (rest) pushRemainTime(key(Rest::ATTACK, city), *rest);
    proxy<LordCityProxy>().updateHp(city, boss, wall);
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_ATTACK);
  };
  onGranted<ATTACK_BOSS>(
      [onAttack](const HitAnswer& answer, int city) { onAttack(city, answer.cd, answer.hpNow, {}); });
  onGranted<ATTACK_WALL>(
      [onAttack](const HitAnswer& answer, int city) { onAttack(city, answer.cd, {}, answer.hpNow); });
  onGranted<ATTACK_PLAYER>([onAttack](const RestAnswer& answer, int city) { onAttack(city, answer.cd, {}, {}); });
  onGranted<BUY_OFF_REST>([this](const ResultAnswer&, const WhichRest& asked) {
    removeRemainTime(key(Rest(asked.type), asked.cityId));
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_PLAYERINFOMap);
    say(370057);  // 休整已结束
  });

  onMessage<SKILLS_CHANGED>([this](const SkillPush& push) {
    skills_ = push.skillInfos;
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_SKILL);
  });
  onGranted<USE_SKILL>([this](const SkillAnswer& answer, const SkillUse& asked) {
    LordCitySkillInfo* skill = lookUp(skills_, answer.typeId, &LordCitySkillInfo::typeId);
    if (skill && skill->leesNum > 0) --skill->leesNum;
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_SKILL,
                                AppEvent::CitySkillUsed{answer.typeId, asked.targetPlayerId});
  });

  MsgCenter::addEventListener(AppEvent::PROXY_LORDCITY_BATTLE_END, handler(this, [this](int city) {
                                setTeam(city, false);
                                proxy<TeamProxy>().resetLordCityAttackTeam();
                              }));
  // The legion decides whether the player takes part. Who only watches must not be offered the end of a rest for gold.
  for (const Event<>* change : {&AppEvent::PROXY_LEGION_JOIN_INFO, &AppEvent::PROXY_LEGION_EXIT_INFO})
    MsgCenter::addEventListener(*change, handler(this, &LordCityBattleProxy::askAgain));
}

void LordCityBattleProxy::initSyncData(const Message& snapshot) {
  skills_ = fromSnapshot<SkillSnapshot>(snapshot).citySkillInfos;
  teams_.clear();  // their wars may have ended since; the server tells which teams still stand
}

void LordCityBattleProxy::resetAttr() {
  infos_.clear();
  defenders_.clear();
  skills_.clear();
  teams_.clear();
  askedFor_ = 0;
}

void LordCityBattleProxy::updateDefenders(int cityId, const std::vector<LordCityDefender>& all,
                                          std::optional<int> actionType) {
  constexpr int hasFallen = 0;  // actionType: a team has fallen
  const std::string& name = proxy<RoleProxy>().getRoleName();
  const bool stood = getIsHaveTeam(cityId);

  // While the city's boss stands, the server names only him, whoever waits behind him.
  const bool hasBossFallen = std::ranges::count(all, int(LordCityDefender::BOSS), &LordCityDefender::type) == 0;
  if (hasBossFallen) setTeam(cityId, !name.empty() && std::ranges::count(all, name, &LordCityDefender::name) > 0);
  if (stood && !getIsHaveTeam(cityId)) askPlayerInfo(cityId);  // to learn how long the team rests

  if (actionType == hasFallen) MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_TEAMDIE, cityId);
  defenders_[cityId] = all;
  MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_DEFMAP);
}

const LordCityPlayerInfo* LordCityBattleProxy::getPlayerInfo(int cityId) const { return lookUp(infos_, cityId); }

bool LordCityBattleProxy::takesPart(int cityId) const {
  const LordCityPlayerInfo* own = getPlayerInfo(cityId);
  return own && own->participate.value_or(0) != 0;
}

void LordCityBattleProxy::askPlayerInfo(int cityId) { query<GET_PLAYER_INFO>(WhichCity{cityId}); }

void LordCityBattleProxy::askDefenders(int cityId) {
  askedFor_ = cityId;
  query<GET_DEFENDERS>(WhichCity{cityId});
}

void LordCityBattleProxy::askAgain() {
  for (const auto& [city, info] : infos_) askPlayerInfo(city);
  if (askedFor_ != 0) askDefenders(askedFor_);
}

bool LordCityBattleProxy::setDefenceTeam(int cityId, const TeamSlots& members) {
  return request<SET_DEFENCE_TEAM>(DefenceTeam{cityId, members});
}

bool LordCityBattleProxy::withdrawDefenceTeam(int cityId) { return request<WITHDRAW_DEFENCE_TEAM>(WhichCity{cityId}); }

bool LordCityBattleProxy::attack(int cityId, const LordCityDefender& whom, const TeamSlots& team) {
  return whom.type == LordCityDefender::BOSS ? requestWithContext<ATTACK_BOSS>(cityId, Attack{cityId, team})
         : whom.type == LordCityDefender::WALL
             ? requestWithContext<ATTACK_WALL>(cityId, Attack{cityId, team})
             : requestWithContext<ATTACK_PLAYER>(cityId, AttackOnPlayer{cityId, whom.id, team});
}

bool LordCityBattleProxy::buyOffRest(Rest rest, int cityId) {
  return request<BUY_OFF_REST>(WhichRest{int(rest), cityId});
}

LordCityBattleProxy::TroopCut LordCityBattleProxy::getTroopCut(int cityId) {
  Row city = ConfigDataManager::find(ConfigData::CityBattleConfig, cityId);
  std::vector<int> own = proxy<LordCityProxy>().getOwnCities();
  int highest = 0;
  for (int id : own)
    highest = std::max(highest, ConfigDataManager::find(ConfigData::CityBattleConfig, id).num("level"));
  if (own.empty() || highest < city.num("level")) return {};

  constexpr const char* cuts[] = {"firstDebuff", "secondDebuff", "thirdDebuff"};  // for one, two and three held cities
  const bool hasCut = own.size() <= std::size(cuts);                              // all four: none is left to attack
  return {.held = int(own.size()), .percent = hasCut ? 100 - city.num(cuts[own.size() - 1]) : 100};
}

TeamSlots LordCityBattleProxy::updateCommand(int cityId, TeamSlots members) {
  int percent = std::clamp(getTroopCut(cityId).percent, 0, 100);
  for (TeamSlot& slot : members)
    if (slot.isSoldiers()) slot.num = int(int64_t(slot.num) * percent / 100);
  return members;
}

bool LordCityBattleProxy::useSkill(int typeId, Id targetPlayerId) {
  return request<USE_SKILL>(SkillUse{typeId, targetPlayerId});
}
