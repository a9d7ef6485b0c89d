#include "game/proxy/player/item_buff_proxy.h"

#include <fmt/format.h>

#include <climits>

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/game_config.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/role_proxy.h"

struct ItemBuffProxy::Push {
  int rs = 0;
  int allRefresh = 0;  // 1: the list is whole, so buffs that it lacks have ended
  std::vector<ItemBuffInfo> itemBuffInfo;
  FIELDS(rs, allRefresh, itemBuffInfo)
};
struct ItemBuffProxy::EndCheck {  // a buff that should be over: the server is asked about it
  int type = 0, powerId = 0, buffType = 0;
  FIELDS(type, powerId, buffType)
};
struct ItemBuffProxy::EndAnswer {
  int remainTime = 0;  // 0: the buff has ended
  FIELDS(remainTime)
};

namespace {

struct BuffSnapshot {
  std::vector<ItemBuffInfo> itemBuffInfo;
  FIELDS(itemBuffInfo)
};

// Whether a buff comes from the skills that the lords of cities use on others.
bool isOfCitySkill(const ItemBuffInfo& info) {
  if (info.buffType != ItemBuffInfo::HONOUR) return false;
  for (Row skill : ConfigDataManager::table(ConfigData::CityBattleSkillConfig))
    if (std::ranges::count(skill.cells<int>("buff"), info.itemId) > 0) return true;
  return false;
}

std::string key(BuffSlot slot) { return fmt::format("key_buff_{}_{}", slot.type, slot.powerId); }

}  // namespace

Row ItemBuffInfo::honour() const {
  return buffType == HONOUR ? ConfigDataManager::find(ConfigData::BuffShowConfig, itemId) : Row();
}

ItemBuffProxy::ItemBuffProxy() {
  onMessage<ASK_WHETHER_ENDED>(&ItemBuffProxy::onEndAnswer);
  onGranted<BUFFS_CHANGED>(&ItemBuffProxy::onPush);
  onMessage<HONOUR_BUFFS_CHANGED>([] { MsgCenter::sendNotification(AppEvent::BUFF_SHOW_UPDATE); });
}

void ItemBuffProxy::initSyncData(const Message& snapshot) {
  forgetAll();
  auto login = fromSnapshot<BuffSnapshot>(snapshot);
  for (const ItemBuffInfo& info : login.itemBuffInfo)
    if (info.remainTime != 0) set(info);
}

void ItemBuffProxy::resetAttr() { buffs_.clear(); }

int ItemBuffProxy::getBuffRemainTime(BuffSlot slot) const { return int(getRemainTime(key(slot))); }

// ---- changes

void ItemBuffProxy::set(const ItemBuffInfo& info) {
  buffs_[info.slot()] = info;
  pushRemainTime(key(info.slot()), info.remainTime, ASK_WHETHER_ENDED, {info.type, info.powerId, info.buffType},
                 &ItemBuffProxy::confirmEnds);
}

void ItemBuffProxy::remove(BuffSlot slot) {
  buffs_.erase(slot);
  removeRemainTime(key(slot));
}

template <class F>
void ItemBuffProxy::removeIf(F&& isGone) {
  std::vector<BuffSlot> gone;
  for (const auto& [slot, info] : buffs_)
    if (isGone(info)) gone.push_back(slot);
  for (BuffSlot slot : gone) remove(slot);
}

void ItemBuffProxy::onPush(const Push& push) {
  if (push.allRefresh == 1) {
    removeIf([](const ItemBuffInfo&) { return true; });
  } else if (!push.itemBuffInfo.empty() && proxy<RoleProxy>().getLegionName().empty()) {
    removeAllCityBuff();  // a player without a legion is free of the lords' skills
  }

  for (const ItemBuffInfo& info : push.itemBuffInfo) {
    if (info.remainTime == 0) {
      remove(info.slot());
      continue;
    }
    // The city has one look at a time.
    if (info.type == ItemBuffInfo::APPEARANCE)
      removeIf([](const ItemBuffInfo& buff) { return buff.type == ItemBuffInfo::APPEARANCE; });
    set(info);
  }

  MsgCenter::sendNotification(AppEvent::ITEM_BUFF_UPDATE);
}

bool ItemBuffProxy::isHaveCitySkillBuff() const {
  return std::ranges::any_of(buffs_, [this](const auto& entry) {
    const auto& [slot, buff] = entry;
    return getBuffRemainTime(slot) > 0 && isOfCitySkill(buff);
  });
}

void ItemBuffProxy::removeAllCityBuff() { removeIf(isOfCitySkill); }

// ---- ends

void ItemBuffProxy::confirmEnds(const std::vector<EndCheck>& ended) {
  for (const EndCheck& buff : ended) query<ASK_WHETHER_ENDED>(buff);
}

// Whatever the answer says, the countdown is set anew or removed: if it went on asking, the client would in the end drop
// the link.
void ItemBuffProxy::onEndAnswer(const EndAnswer& answer, const EndCheck& asked) {
  BuffSlot slot{asked.type, asked.powerId};
  const ItemBuffInfo* buff = lookUp(buffs_, slot);
  if (!buff || getBuffRemainTime(slot) > 0) return;  // it was removed or boosted again since the server was asked

  if (answer.remainTime > 0) {
    ItemBuffInfo prolonged = *buff;
    prolonged.remainTime = answer.remainTime;
    set(prolonged);
  } else {
    remove(slot);
  }

  MsgCenter::sendNotification(AppEvent::ITEM_BUFF_UPDATE);
}

// ---- the protection of new players

int ItemBuffProxy::getNewRoleTime() {
  return ConfigDataManager::find(ConfigData::MiscellanyConfig, 1).num("protectTime");
}

int64_t ItemBuffProxy::newRoleTimeLeft() const {
  const RunState& run = GameConfig::run();
  const int64_t ageOfRole = int64_t(run.serverTime) - run.roleCreateTime;
  return getNewRoleTime() - ageOfRole;
}

bool ItemBuffProxy::isHaveNewRoleBuff() const {
  int endLevel = ConfigDataManager::find(ConfigData::MiscellanyConfig, 1).num("protectLevel");
  return newRoleTimeLeft() >= 0 && proxy<BuildingProxy>().getCommandLv() < endLevel &&
         proxy<MarchProxy>().getAttackPlayerTimes() == 0;
}

int ItemBuffProxy::getNewRoleRemainTime() const {
  return isHaveNewRoleBuff() ? int(std::clamp<int64_t>(newRoleTimeLeft(), 0, INT_MAX)) : 0;
}
