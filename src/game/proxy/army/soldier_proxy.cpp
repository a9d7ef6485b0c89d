#include "game/proxy/army/soldier_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

struct ArmySnapshot {
  std::vector<SoldierInfo> soldierList;
  std::vector<WoundedSoldierInfo> soldiers;
  FIELDS(soldierList, soldiers)
};
struct HealRequest {
  int typeid_ = 0, type = 0;
  FIELDS(typeid_, type)
};

}  // namespace

SoldierProxy::SoldierProxy() {
  proxy<RedPointProxy>().addCounter(RedPointType::TEAM, handler(this, [this] { return int(wounded_.size()); }));
  onGranted<WOUNDED_CHANGED>(&SoldierProxy::onBadSolidersListResp);
  onGranted<HEAL>(&SoldierProxy::onBadSolidersListResp);
}

void SoldierProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto army = fromSnapshot<ArmySnapshot>(snapshot);
  soldiers_.update(army.soldierList);
  wounded_ = std::move(army.soldiers);
  // Screens may have stayed open while the link was down. They are told with a delay, since they also ask models that
  // read the snapshot after this one.
  MsgCenter::delaySendNotification(AppEvent::PROXY_SOLIDER_MOFIDY);
  MsgCenter::delaySendNotification(AppEvent::PROXY_DEFTEAM_UPDATE);
  MsgCenter::delaySendNotification(AppEvent::BAD_SOLDIER_LIST_UPDATE);
}

void SoldierProxy::resetAttr() {
  soldiers_.clear();
  wounded_.clear();
}

void SoldierProxy::updateSoldiersList(const std::vector<SoldierInfo>& infos) {
  soldiers_.update(infos);
  proxy<TroopPowerProxy>().soldierMaxFightChange();
  MsgCenter::delaySendNotification(AppEvent::PROXY_SOLIDER_MOFIDY);
  MsgCenter::delaySendNotification(AppEvent::PROXY_DEFTEAM_UPDATE);
}

std::vector<SoldierInfo> SoldierProxy::onShowEveryPosCount(const TeamSlots& team) const {
  std::map<int, int> unassigned = soldiers_.all();
  for (const TeamSlot& slot : team) {
    int* num = lookUp(unassigned, slot.typeid_);
    if (num && slot.isSoldiers()) *num -= slot.num;
  }

  std::vector<SoldierInfo> freeSoldiers;
  for (auto [typeId, num] : unassigned)
    if (num > 0) freeSoldiers.push_back({typeId, num});
  std::ranges::stable_sort(freeSoldiers, {}, [](const SoldierInfo& soldier) {
    return ConfigDataManager::find(ConfigData::ArmKindsConfig, soldier.typeid_).num("sort");
  });
  if (freeSoldiers.empty()) say(soldiers_.all().empty() ? Words::noSoldiers : 710);  // 没有空闲的士兵
  return freeSoldiers;
}

// Heard only when the request was granted: a refusal tells nothing of the wounded.
void SoldierProxy::onBadSolidersListResp(const Wounded& answer) {
  wounded_ = answer.soldiers;
  proxy<RedPointProxy>().recount(RedPointType::TEAM);
  MsgCenter::sendNotification(AppEvent::BAD_SOLDIER_LIST_UPDATE);
}

bool SoldierProxy::heal(int typeId, HealFor price) { return request<HEAL>(HealRequest{typeId, int(price)}); }

int SoldierProxy::getModelId(int typeId) {
  int model = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId).num("model");
  return ConfigDataManager::find(ConfigData::ModelGroConfig, model).num("modelID");
}
