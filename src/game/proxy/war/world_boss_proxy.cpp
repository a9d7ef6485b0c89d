#include "game/proxy/war/world_boss_proxy.h"

#include "framework/look_up.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/unlocked.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

struct WhichActivity {
  int activityId = 0;
  FIELDS(activityId)
};
struct WhichMonster {
  int monsterId = 0;
  FIELDS(monsterId)
};
struct WhichInspire {
  int typeId = 0;
  FIELDS(typeId)
};
struct TeamRequest {
  TeamSlots members_;
  FIELDS(members_)
};
struct TeamOfBoss {
  int activityId = 0;
  TeamSlots members;
};
struct SwitchRequest {
  int type = 0;
  FIELDS(type)
};
struct SwitchAnswer {
  int rs = 0, type = 0;
  FIELDS(rs, type)
};
struct TeamAnswer {
  int rs = 0, icon = 0;
  FIELDS(rs, icon)
};
struct InspireInfo {
  int inSpireId = 0, level = 0;
  FIELDS(inSpireId, level)
};

}  // namespace

struct WorldBossProxy::BossAnswer : WorldBossInfo {
  int rs = 0, readTime = 0, endTime = 0, coldDownTime = 0;
  TeamSlots members_;
  std::vector<InspireInfo> inSpireinfos;
  FIELDS(rs, activityId, state, endActivityTime, name, bossIcon, monsterId, totalHp, nowHp, myDamage, myRank, autoFight,
         killerName, teamIcon, readTime, endTime, coldDownTime, members_, inSpireinfos)
};
struct WorldBossProxy::AttackAnswer {
  int rs = 0, activityId = 0, state = 0, coldDownTime = 0;
  int64_t myDamage = 0;
  FIELDS(rs, activityId, state, coldDownTime, myDamage)
};
struct WorldBossProxy::HitsPush {
  int myRank = 0;
  int64_t nowHp = 0;
  std::vector<BossHitInfo> infos;
  FIELDS(myRank, nowHp, infos)
};
struct WorldBossProxy::EndPush {
  int activityId = 0, isKill = 0;
  std::vector<std::string> killerName;
  FIELDS(activityId, isKill, killerName)
};

WorldBossProxy::WorldBossProxy() {
  hearAsAnswer({ATTACK}, BattleProxy::FIGHT);
  onMessage<GET_BOSS>(&WorldBossProxy::onBoss);
  onMessage<ATTACK>(&WorldBossProxy::onAttack);

  onGranted<BUY_INSPIRE>([this](const ResultAnswer&, const Inspire& asked) {
    ++inspires_[asked.activityId][asked.type];
    MsgCenter::sendNotification(AppEvent::PROXY_WORLDBOSS_UPDATE_INSPIREVIEW);
  });
  onGranted<SAVE_TEAM>([this](const TeamAnswer& answer, const TeamOfBoss& asked) {
    proxy<TeamProxy>().setWorldBossTeam(asked.members);
    if (WorldBossInfo* boss = lookUp(bosses_, asked.activityId)) boss->teamIcon = answer.icon;
    say(280104);  // 部队保存成功
    MsgCenter::sendNotification(AppEvent::PROXY_TEAM_SAVED, SavedTeam::WORLD_BOSS);
  });

  onMessage<HITS_CAME>(&WorldBossProxy::onHits);
  onMessage<BOSS_GONE>(&WorldBossProxy::onBossGone);
  onGranted<GET_RANKS>(
      [](const BossRanks& answer) { MsgCenter::sendNotification(AppEvent::PROXY_WORLDBOSS_UPDATE_RANKVIEW, answer); });

  onMessage<SET_AUTO_BATTLE>([this](const SwitchAnswer& answer, int activityId) {
    WorldBossInfo* boss = lookUp(bosses_, activityId);
    if (answer.rs == 0 && boss) {
      boss->autoFight = answer.type;
      say(answer.type == 1 ? 280134 : 280135);    // 自动讨伐已开启 / 自动讨伐已停止
      if (answer.type != 1) askBoss(activityId);  // to learn how long the player's team still rests
    }
    MsgCenter::sendNotification(AppEvent::PROXY_WORLDBOSS_UPDATE_AUTOBATTLE);
  });
  onGranted<END_PAUSE>([this](const ResultAnswer&, int activityId) {
    removeRemainTime(pauseKey(activityId));
    say(280105);  // 冷却已清除，可以再次攻击
    MsgCenter::sendNotification(AppEvent::PROXY_WORLDBOSS_CANCEL_COLDDOWN);
  });
}

void WorldBossProxy::initSyncData(const Message&) {
  for (auto& [id, boss] : bosses_) boss.state = WorldBossInfo::OVER;  // until the server sends the state again
}

void WorldBossProxy::resetAttr() {
  bosses_.clear();
  inspires_.clear();
  currentActivityId_ = 0;
}

bool WorldBossProxy::isOpenOrSay() {
  Row function = rowOf(FunctionId::WORLD_BOSS);
  if (kindOf(function) != OpensBy::ROLE_LEVEL) return false;  // never so in the table
  int need = function.num("need");
  if (proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level) >= need) return true;
  say(Words::opensAtLevel, need, function.text("name"));
  return false;
}

// ---- the boss, and how long there is for him

void WorldBossProxy::askBoss(int activityId) {
  currentActivityId_ = activityId;
  query<GET_BOSS>(WhichActivity{activityId});
}

const WorldBossInfo* WorldBossProxy::getBossInfoById(int activityId) const { return lookUp(bosses_, activityId); }
WorldBossInfo* WorldBossProxy::currentBoss() { return lookUp(bosses_, currentActivityId_); }

int WorldBossProxy::getStateById(int activityId) const {
  const WorldBossInfo* boss = getBossInfoById(activityId);
  return boss ? boss->state : WorldBossInfo::OVER;
}

void WorldBossProxy::onBoss(const BossAnswer& answer) {
  if (answer.rs == 0) storeBoss(answer);
  MsgCenter::sendNotification(AppEvent::PROXY_WORLDBOSS_SHOW_VIEW, {answer.rs});
}

void WorldBossProxy::storeBoss(const BossAnswer& answer) {
  int id = answer.activityId;
  bosses_[id] = answer;
  auto& levels = inspires_[id];
  levels.clear();
  for (const InspireInfo& inspire : answer.inSpireinfos) levels[inspire.inSpireId] = inspire.level;
  proxy<TeamProxy>().setWorldBossTeam(answer.members_);

  if (answer.state == WorldBossInfo::PREPARING) {
    const int seconds = std::max(1, answer.readTime);  // in the last second before the start the server may say 0
    pushRemainTime(startKey(id), seconds, handler(this, &WorldBossProxy::onStartDue, id));
  }
  if (answer.state != WorldBossInfo::OVER && answer.endTime > 0)
    pushRemainTime(endKey(id), answer.endTime, handler(this, &WorldBossProxy::onEndDue, id));
  if (answer.coldDownTime > 0) pushRemainTime(pauseKey(id), answer.coldDownTime);
}

void WorldBossProxy::onStartDue(int activityId) {
  bosses_[activityId].state = WorldBossInfo::FIGHTING;
  MsgCenter::sendNotification(AppEvent::PROXY_WORLDBOSS_SHOW_VIEW);
}

void WorldBossProxy::onEndDue(int activityId) {
  bosses_[activityId].state = WorldBossInfo::OVER;  // the server may report the end later
  closeActivity(activityId);
}

void WorldBossProxy::closeActivity(int activityId) const {
  proxy<BattleActivityProxy>().updateActivityState(activityId);
  proxy<TeamProxy>().resetWorldBossTeam();
}

void WorldBossProxy::onBossGone(const EndPush& push) {
  int id = push.activityId ? push.activityId : currentActivityId_;
  WorldBossInfo& boss = bosses_[id];
  boss.killerName = push.killerName;
  boss.state = WorldBossInfo::OVER;
  if (push.isKill == 1) boss.nowHp = 0;  // the server reports the last hit after the end, if at all
  boss.autoFight = 0;

  for (const std::string& key : {startKey(id), endKey(id), pauseKey(id)}) removeRemainTime(key);
  closeActivity(id);
  if (id == currentActivityId_) MsgCenter::sendNotification(AppEvent::PROXY_WORLDBOSS_BOSS_DIED, {push.isKill == 1});
}

// ---- the player's attacks and those of the others

void WorldBossProxy::watch(bool on) const {
  constexpr int begin = 1, end = 2;
  query<WATCH>(SwitchRequest{on ? begin : end});
}

bool WorldBossProxy::setAutoBattle(bool on) {
  return requestWithContext<SET_AUTO_BATTLE>(currentActivityId_, SwitchRequest{on});
}

void WorldBossProxy::onAttack(const AttackAnswer& answer) {
  if (answer.rs == 0) {
    int id = answer.activityId ? answer.activityId : currentActivityId_;
    WorldBossInfo& boss = bosses_[id];
    boss.state = answer.state;
    boss.myDamage = answer.myDamage;
    pushRemainTime(pauseKey(id), answer.coldDownTime);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_WORLDBOSS_SHOW_MYATTACK, {answer.rs});
}

void WorldBossProxy::onHits(const HitsPush& push) {
  WorldBossInfo* boss = currentBoss();
  if (!boss) return;
  boss->myRank = push.myRank;
  boss->nowHp = push.nowHp;
  // The answers to the player's own attacks bring the sum of his damage. Attacks that his team makes by itself are
  // reported only here.
  for (const BossHitInfo& hit : push.infos)
    if (boss->autoFight == 1 && hit.name == proxy<RoleProxy>().getRoleName()) boss->myDamage += hit.damage;
  MsgCenter::sendNotification(AppEvent::PROXY_WORLDBOSS_UPDATE_BOSSINFO, push.infos);
}

bool WorldBossProxy::saveTeam(const TeamSlots& members) {
  return requestWithContext<SAVE_TEAM>(TeamOfBoss{currentActivityId_, members}, TeamRequest{members});
}

bool WorldBossProxy::cancelColdDown() { return requestWithContext<END_PAUSE>(currentActivityId_, None{}); }

void WorldBossProxy::askRanks() const {
  if (const WorldBossInfo* boss = getBossInfoById(currentActivityId_)) query<GET_RANKS>(WhichMonster{boss->monsterId});
}

// ---- inspires

const std::map<int, int>& WorldBossProxy::getInspireDataById(int activityId) const {
  return lookUpOrEmpty(inspires_, activityId);
}

int WorldBossProxy::getInspireLevelByType(int activityId, int type) const {
  return lookUpOrEmpty(getInspireDataById(activityId), type);
}

bool WorldBossProxy::buyInspire(int type) {
  return requestWithContext<BUY_INSPIRE>(Inspire{currentActivityId_, type}, WhichInspire{type});
}
