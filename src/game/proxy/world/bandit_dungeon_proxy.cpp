#include "game/proxy/world/bandit_dungeon_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "platform/core/log.h"

namespace {

// What the server is asked, and what it tells by itself. A camp is asked for when its rest should be over.
enum Command { GET_CAMP = 340000, ATTACK = 340001, CAMPS_CHANGED = 340002 };

enum { GONE = -1, STILL_RESTS = -2 };  // results of GET_CAMP

struct List {
  std::vector<BanditDungeonInfo> infos;
  FIELDS(infos)
};
struct Snapshot {
  std::vector<BanditDungeonInfo> banditDungeonInfos;
  FIELDS(banditDungeonInfos)
};
struct Attack {
  int id = 0;
  std::vector<TeamSlot> infos;
  int saveTraffic = 0;
  FIELDS(id, infos, saveTraffic)
};

}  // namespace

struct BanditDungeonProxy::RestAnswer {
  int rs = 0, id = 0, remainRestTime = 0;
  BanditDungeonInfo banditInfo;
  FIELDS(rs, id, remainRestTime, banditInfo)
};
struct BanditDungeonProxy::FightAnswer {
  int rs = 0;
  BanditDungeonInfo banditInfo;
  int isAllKill = 0;
  FIELDS(rs, banditInfo, isAllKill)
};

BanditDungeonProxy::BanditDungeonProxy() {
  onMessage<GET_CAMP>(&BanditDungeonProxy::onRest);
  onGranted<ATTACK>(&BanditDungeonProxy::onFight);
  onMessage<CAMPS_CHANGED>([this](const List& push) {
    for (const BanditDungeonInfo& info : push.infos) store(info);
    MsgCenter::sendNotification(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE);
  });
}

void BanditDungeonProxy::initSyncData(const Message& snapshot) {
  dungeons_.clear();  // some may have gone while there was no link
  for (const BanditDungeonInfo& info : fromSnapshot<Snapshot>(snapshot).banditDungeonInfos) store(info);
}

void BanditDungeonProxy::resetAttr() {
  dungeons_.clear();
  hasToProclaim_ = false;
}

void BanditDungeonProxy::store(const BanditDungeonInfo& info) {
  std::erase_if(dungeons_, [&](const auto& known) { return known.second.id == info.id; });
  BanditDungeonInfo& camp = dungeons_[{info.x, info.y}] = info;
  // Bandits that only a newer client knows would look the weakest of all.
  if (info.eventId > 0 && !ConfigDataManager::find(ConfigData::PanditMonsterConfig, info.eventId)) {
    logger::error("please check banditDungeon.eventId {}", info.eventId);
    camp.eventId = 0;
  }
  if (info.remainRestTime >= 0) rest(info.id, info.remainRestTime);
}

void BanditDungeonProxy::rest(int id, int seconds) {
  pushRemainTime(key(id), seconds, GET_CAMP, id, &BanditDungeonProxy::askForThem);
}

void BanditDungeonProxy::askForThem(const std::vector<int>& ids) {
  for (int id : ids) query<GET_CAMP>(IdRequest{id});
}

void BanditDungeonProxy::onRefused() {
  for (const auto& [tile, camp] : dungeons_) query<GET_CAMP>(IdRequest{camp.id});
}

void BanditDungeonProxy::onRest(const RestAnswer& answer, const IdRequest& asked) {
  if (answer.rs == 0) {
    rest(answer.banditInfo.id, 0);  // over, unless the record says otherwise
    store(answer.banditInfo);
  } else {
    rest(int(asked.id), answer.rs == STILL_RESTS ? std::max(1, answer.remainRestTime) : 0);
    if (answer.rs == GONE) std::erase_if(dungeons_, [&](const auto& known) { return known.second.id == asked.id; });
  }
  MsgCenter::sendNotification(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE);
}

void BanditDungeonProxy::onFight(const FightAnswer& answer) {
  store(answer.banditInfo);
  if (answer.isAllKill != 0) {
    dungeons_.clear();
    hasToProclaim_ = true;
    quietSeconds_ = 0;
  }
  MsgCenter::sendNotification(AppEvent::PROXY_BANDIT_DUNGEON_BATTLE, answer.banditInfo.id);
  MsgCenter::sendNotification(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE);
}

// The victory over the last camp is proclaimed when the player has seen the battle, which opens after the answer.
void BanditDungeonProxy::update() {
  constexpr int pause = 2;  // s without a battle
  if (!hasToProclaim_) return;
  quietSeconds_ = GameUi::current().isModuleShow(Modules::BattleModule) ? 0 : quietSeconds_ + 1;
  if (quietSeconds_ < pause) return;
  hasToProclaim_ = false;
  GameUi::current().openModule(Modules::TellTheWorldModule);
}

const BanditDungeonInfo* BanditDungeonProxy::getBanditDungeon(int x, int y) const {
  const BanditDungeonInfo* found = lookUp(dungeons_, {x, y});
  return found && found->eventId > 0 ? found : nullptr;
}

std::optional<WorldTile> BanditDungeonProxy::getOneBanditPosition(int level) const {
  std::optional<WorldTile> weaker;
  for (const auto& [tile, camp] : dungeons_) {
    if (camp.eventId <= 0 || getRemainRestTime(camp.id) != 0) continue;
    if (ConfigDataManager::find(ConfigData::PanditMonsterConfig, camp.eventId).num("lv") >= level) return tile;
    if (!weaker) weaker = tile;
  }
  return weaker;
}

bool BanditDungeonProxy::isAnyThere() const {
  return std::ranges::any_of(dungeons_, [](const auto& camp) { return camp.second.eventId > 0; });
}

bool BanditDungeonProxy::attack(int id, const std::vector<TeamSlot>& team, bool skipsReplay) {
  return request<ATTACK>(Attack{id, team, skipsReplay ? 1 : 0});
}
