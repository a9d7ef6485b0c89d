#include "game/proxy/war/lord_city_battle_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/say.h"

namespace {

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
  TeamSlots members_;  // the field "members"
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
  hearAsAnswer({ATTACK_BOSS, ATTACK_WALL, ATTACK_PLAYER}, BattleProxy::FIGHT);
  onGranted<GET_PLAYER_INFO>([this](const PlayerInfoAnswer& answer, const WhichCity& asked) {
    int cityId = asked.cityId;
    playerInfos_.try_emplace(cityId);  // it was answered, though the answer may be empty for a player who only watches
    if (!answer.infos) return;

    const LordCityPlayerInfo& info = *answer.infos;
    playerInfos_[cityId] = info;
    pushRemainTime(restKey(Rest::ATTACK, cityId), info.attackTime);
    pushRemainTime(restKey(Rest::DEFENCE, cityId), info.defendTime);
    proxy<LordCityProxy>().setChangeRemainTime(cityId, info.rechangeTime);
    if (info.isSetTeam) setHasTeam(cityId, *info.isSetTeam == 1);
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_PLAYERINFOMap);
  });

  onGranted<SET_DEFENCE_TEAM>([this](const ResultAnswer&, const DefenceTeam& asked) {
    int cityId = asked.cityId;
    setHasTeam(cityId, true);
    say(370046);  // 驻防部队已设置
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_DEFTEAM);
    askPlayerInfo(cityId);
  });
  onGranted<WITHDRAW_DEFENCE_TEAM>([this](const RestAnswer& answer, const WhichCity& asked) {
    int cityId = asked.cityId;
    if (answer.cd) pushRemainTime(restKey(Rest::DEFENCE, cityId), *answer.cd);
    setHasTeam(cityId, false);
    if (auto* defenders = lookUp(defenders_, cityId)) {
      std::erase_if(*defenders, [](const LordCityDefender& defender) {
        return defender.type == LordCityDefender::PLAYER && defender.name == proxy<RoleProxy>().getRoleName();
      });
    }
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_DEFTEAM);
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_DEFMAP);
    askPlayerInfo(cityId);
  });

  onGranted<GET_DEFENDERS>([this](const DefendersAnswer& answer, const WhichCity& asked) {
    updateDefenders(asked.cityId, answer.defenderInfoes, answer.actionType);
  });
  // A message that names no city is about the one whose defenders were asked for last.
  onMessage<DEFENDERS_CHANGED>([this](const DefendersPush& push) {
    updateDefenders(push.cityId.value_or(lastAskedCityId_), push.defenderInfoes, push.actionType);
  });

  // `rest` is in seconds, `boss` and `wall` are the health that each has left. None: unchanged.
  auto onAttack = [this](int cityId, std::optional<int> rest, std::optional<int64_t> boss,
                         std::optional<int64_t> wall) {
    if (rest) pushRemainTime(restKey(Rest::ATTACK, cityId), *rest);
    proxy<LordCityProxy>().updateHp(cityId, boss, wall);
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_ATTACK);
  };
  onGranted<ATTACK_BOSS>(
      [onAttack](const HitAnswer& answer, int cityId) { onAttack(cityId, answer.cd, answer.hpNow, {}); });
  onGranted<ATTACK_WALL>(
      [onAttack](const HitAnswer& answer, int cityId) { onAttack(cityId, answer.cd, {}, answer.hpNow); });
  onGranted<ATTACK_PLAYER>([onAttack](const RestAnswer& answer, int cityId) { onAttack(cityId, answer.cd, {}, {}); });
  onGranted<BUY_OFF_REST>([this](const ResultAnswer&, const WhichRest& asked) {
    removeRemainTime(restKey(Rest(asked.type), asked.cityId));
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_PLAYERINFOMap);
    say(370057);  // 休整已结束
  });

  onMessage<LORD_SKILLS_CHANGED>([this](const SkillPush& push) {
    skills_ = push.skillInfos;
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_SKILL);
  });
  onGranted<USE_SKILL>([this](const SkillAnswer& answer, const SkillUse& asked) {
    LordCitySkillInfo* skill = lookUp(skills_, answer.typeId, &LordCitySkillInfo::typeId);
    if (skill && skill->leesNum > 0) --skill->leesNum;  // how often it can still be used
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_SKILL,
                                AppEvent::CitySkillUsed{answer.typeId, asked.targetPlayerId});
  });

  MsgCenter::addEventListener(AppEvent::PROXY_LORDCITY_BATTLE_END, handler(this, [this](int cityId) {
                                setHasTeam(cityId, false);
                                proxy<TeamProxy>().resetLordCityAttackTeam();
                              }));
  // With another legion the player may no longer take part. Then he must not be offered to end his rest for gold.
  for (const Event<>* change : {&AppEvent::PROXY_LEGION_JOIN_INFO, &AppEvent::PROXY_LEGION_EXIT_INFO})
    MsgCenter::addEventListener(*change, handler(this, &LordCityBattleProxy::askAgain));
}

void LordCityBattleProxy::initSyncData(const Message& snapshot) {
  skills_ = fromSnapshot<SkillSnapshot>(snapshot).citySkillInfos;
  teams_.clear();  // their wars may have ended since; the server says which teams still stand
}

void LordCityBattleProxy::resetAttr() {
  playerInfos_.clear();
  defenders_.clear();
  skills_.clear();
  teams_.clear();
  lastAskedCityId_ = 0;
}

void LordCityBattleProxy::updateDefenders(int cityId, const std::vector<LordCityDefender>& all,
                                          std::optional<int> actionType) {
  constexpr int teamFell = 0;  // a value of actionType
  const std::string& name = proxy<RoleProxy>().getRoleName();
  const bool hadTeam = getIsHaveTeam(cityId);

  // While the city's boss stands, the server names only him, whoever waits behind him.
  const bool hasBossFallen = std::ranges::count(all, int(LordCityDefender::BOSS), &LordCityDefender::type) == 0;
  if (hasBossFallen) {
    const bool isListed = !name.empty() && std::ranges::count(all, name, &LordCityDefender::name) > 0;
    setHasTeam(cityId, isListed);
  }
  if (hadTeam && !getIsHaveTeam(cityId)) askPlayerInfo(cityId);  // to learn how long the team rests

  if (actionType == teamFell) MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_TEAMDIE, cityId);
  defenders_[cityId] = all;
  MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_DEFMAP);
}

const LordCityPlayerInfo* LordCityBattleProxy::getPlayerInfo(int cityId) const { return lookUp(playerInfos_, cityId); }

bool LordCityBattleProxy::takesPart(int cityId) const {
  const LordCityPlayerInfo* info = getPlayerInfo(cityId);
  return info && info->participate.value_or(0) != 0;
}

void LordCityBattleProxy::askPlayerInfo(int cityId) { query<GET_PLAYER_INFO>(WhichCity{cityId}); }

void LordCityBattleProxy::askDefenders(int cityId) {
  lastAskedCityId_ = cityId;
  query<GET_DEFENDERS>(WhichCity{cityId});
}

void LordCityBattleProxy::askAgain() {
  for (const auto& [cityId, info] : playerInfos_) askPlayerInfo(cityId);
  if (lastAskedCityId_ != 0) askDefenders(lastAskedCityId_);
}

bool LordCityBattleProxy::setDefenceTeam(int cityId, const TeamSlots& members) {
  return request<SET_DEFENCE_TEAM>(DefenceTeam{cityId, members});
}

bool LordCityBattleProxy::withdrawDefenceTeam(int cityId) { return request<WITHDRAW_DEFENCE_TEAM>(WhichCity{cityId}); }

bool LordCityBattleProxy::attack(int cityId, const LordCityDefender& defender, const TeamSlots& team) {
  switch (defender.type) {
    case LordCityDefender::BOSS:
      return requestWithContext<ATTACK_BOSS>(cityId, Attack{cityId, team});
    case LordCityDefender::WALL:
      return requestWithContext<ATTACK_WALL>(cityId, Attack{cityId, team});
    default:
      return requestWithContext<ATTACK_PLAYER>(cityId, AttackOnPlayer{cityId, defender.id, team});
  }
}

bool LordCityBattleProxy::buyOffRest(Rest rest, int cityId) {
  return request<BUY_OFF_REST>(WhichRest{int(rest), cityId});
}

LordCityBattleProxy::TroopCut LordCityBattleProxy::getTroopCut(int cityId) {
  Row city = ConfigDataManager::find(ConfigData::CityBattleConfig, cityId);
  std::vector<int> ownCities = proxy<LordCityProxy>().getOwnCities();
  int highestLevel = 0;
  for (int id : ownCities)
    highestLevel = std::max(highestLevel, ConfigDataManager::find(ConfigData::CityBattleConfig, id).num("level"));
  if (ownCities.empty() || highestLevel < city.num("level")) return {};  // all men may come to a higher city

  constexpr const char* cuts[] = {"firstDebuff", "secondDebuff", "thirdDebuff"};  // columns for 1, 2 and 3 held cities
  const int cityCount = int(ownCities.size());
  if (ownCities.size() > std::size(cuts)) return {.cityCount = cityCount};  // all four: none is left to attack
  return {.cityCount = cityCount, .percentLeft = 100 - city.num(cuts[cityCount - 1])};
}

// Cuts the soldiers of each post to the share that may come.
TeamSlots LordCityBattleProxy::updateCommand(int cityId, TeamSlots members) {
  const int percentLeft = std::clamp(getTroopCut(cityId).percentLeft, 0, 100);
  for (TeamSlot& slot : members)
    if (slot.isSoldiers()) slot.num = int(int64_t(slot.num) * percentLeft / 100);
  return members;
}

bool LordCityBattleProxy::useSkill(int typeId, Id targetPlayerId) {
  return request<USE_SKILL>(SkillUse{typeId, targetPlayerId});
}
