#include "game/proxy/player/talent_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/army/army_worth.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/say.h"

namespace {

struct TalentRequest {
  int talentId = 0;
  FIELDS(talentId)
};

bool isFormation(int talentId) { return TalentProxy::getWarBookConfById(talentId).num("talentActivate") == 1; }

}  // namespace

TalentProxy::TalentProxy() {
  onMessage<TALENTS_CHANGED>(&TalentProxy::onTalentsResp);
  onGranted<RAISE_TALENT>(&TalentProxy::onLevelUpResp);
  onGranted<RESET_TALENTS>([this] { onTalentsResp({}); });
  onGranted<USE_FORMATION>(&TalentProxy::onUseResp);
}

void TalentProxy::initSyncData(const Message& snapshot) { onTalentsResp(fromSnapshot<Talents>(snapshot)); }

void TalentProxy::resetAttr() {
  talents_.clear();
  powers_.clear();
}

const TalentInfo* TalentProxy::getTalentInfoById(int talentId) const {
  return lookUp(talents_, talentId, &TalentInfo::talentId);
}

const std::map<int, double>& TalentProxy::getSoldierPowerMap(int soldierTypeId) const {
  return lookUpOrEmpty(powers_, soldierTypeId);
}

int TalentProxy::getCurSequenceIcon() const {
  constexpr int withoutFormation = 1;
  for (const TalentInfo& talent : talents_) {
    if (talent.talentState != TalentInfo::IN_USE || !isFormation(talent.talentId)) continue;
    Row upgrade = ConfigDataManager::find(ConfigData::WarBookUpgrade, {{"talentID", talent.talentId}});
    Row order = ConfigDataManager::find(ConfigData::WarBookSequence, upgrade.num("orderID"));
    if (order) return order.num("firstIcon");
  }
  return withoutFormation;
}

Row TalentProxy::getWarBookConfById(int talentId) {
  return ConfigDataManager::find(ConfigData::WarBookTalent, talentId);
}

Row TalentProxy::getWarBookUpgradeByIdLv(int talentId, int level) {
  return ConfigDataManager::find(ConfigData::WarBookUpgrade, {{"talentID", talentId}, {"level", level}});
}

int TalentProxy::getUnlockNumByClass(int talentClass) {
  return ConfigDataManager::find(ConfigData::WarBookClass, {{"talentClass", talentClass}}).num("unlockNum");
}

int TalentProxy::getWarBookParameter() {
  return ConfigDataManager::find(ConfigData::WarBookParameter, 1).num("resetPrice");
}

bool TalentProxy::levelUp(int talentId) { return request<RAISE_TALENT>(TalentRequest{talentId}); }
bool TalentProxy::resetTalents() { return request<RESET_TALENTS>(); }
bool TalentProxy::use(int talentId) { return request<USE_FORMATION>(TalentRequest{talentId}); }

void TalentProxy::onTalentsResp(const Talents& all) {
  talents_ = all.talentInfo;
  countPowers();
  MsgCenter::sendNotification(AppEvent::PROXY_TALENT_UPDATE);
}

void TalentProxy::onLevelUpResp(const TalentAnswer& answer) {
  if (TalentInfo* learnt = lookUp(talents_, answer.talentId, &TalentInfo::talentId)) {
    ++learnt->talentLv;
  } else {
    const int state = isFormation(answer.talentId) ? TalentInfo::AT_REST : TalentInfo::IN_USE;
    talents_.push_back({answer.talentId, 1, state});
  }
  countPowers();
  MsgCenter::sendNotification(AppEvent::PROXY_TALENT_UPDATE_SINGLE, answer.talentId);
}

void TalentProxy::onUseResp(const TalentAnswer& answer) {
  int talentClass = getWarBookConfById(answer.talentId).num("talentClass");
  for (TalentInfo& talent : talents_) {
    if (getWarBookConfById(talent.talentId).num("talentClass") == talentClass)
      talent.talentState = talent.talentId == answer.talentId ? TalentInfo::IN_USE : TalentInfo::AT_REST;
  }
  say(577);  // 阵法已启用
  MsgCenter::sendNotification(AppEvent::PROXY_TALENT_USED);
}

void TalentProxy::countPowers() {
  powers_.clear();
  for (Row soldier : ConfigDataManager::table(ConfigData::ArmKindsConfig))
    powers_[soldier.num("ID")] = ArmyWorth::talentBonus(talents_, soldier);
  proxy<TroopPowerProxy>().soldierMaxFightChange();
}
