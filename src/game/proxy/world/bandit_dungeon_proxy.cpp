#include "game/proxy/world/bandit_dungeon_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/war/battle_proxy.h"
#include "platform/core/log.h"

namespace {

enum { GONE = -1, STILL_RESTS = -2 };  // results of GET_CAMP

struct CampList {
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

struct BanditDungeonProxy::CampAnswer {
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
  hearAsAnswer({ATTACK}, BattleProxy::FIGHT);
  onMessage<GET_CAMP>(&BanditDungeonProxy::onCampAnswer);
  onGranted<ATTACK>(&BanditDungeonProxy::onFight);
  onMessage<CAMPS_CHANGED>([this](const CampList& push) {
    for (const BanditDungeonInfo& info : push.infos) storeCamp(info);
    MsgCenter::sendNotification(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE);
  });
}

void BanditDungeonProxy::initSyncData(const Message& snapshot) {
  dungeons_.clear();  // some may have gone while there was no link
  for (const BanditDungeonInfo& info : fromSnapshot<Snapshot>(snapshot).banditDungeonInfos) storeCamp(info);
}

void BanditDungeonProxy::resetAttr() {
  dungeons_.clear();
  hasVictoryToShow_ = false;
}

void BanditDungeonProxy::storeCamp(const BanditDungeonInfo& info) {
  std::erase_if(dungeons_, [&](const auto& known) { return known.second.id == info.id; });
  BanditDungeonInfo& camp = dungeons_[{info.x, info.y}];
  camp = info;
  // Bandits that only a newer client knows aren't shown: they would look the weakest of all.
  if (info.eventId > 0 && !ConfigDataManager::find(ConfigData::PanditMonsterConfig, info.eventId)) {
    logger::error("please check banditDungeon.eventId {}", info.eventId);
    camp.eventId = 0;
  }
  if (info.remainRestTime >= 0) startRest(info.id, info.remainRestTime);
}

void BanditDungeonProxy::startRest(int id, int seconds) {
  pushRemainTime(restKey(id), seconds, GET_CAMP, id, &BanditDungeonProxy::askCamps);
}

void BanditDungeonProxy::askCamps(const std::vector<int>& ids) {
  for (int id : ids) query<GET_CAMP>(IdRequest{id});
}

void BanditDungeonProxy::onRefused() {
  for (const auto& [tile, camp] : dungeons_) query<GET_CAMP>(IdRequest{camp.id});
}

void BanditDungeonProxy::onCampAnswer(const CampAnswer& answer, const IdRequest& asked) {
  if (answer.rs == 0) {
    startRest(answer.banditInfo.id, 0);  // the rest is over, unless the record says otherwise
    storeCamp(answer.banditInfo);
  } else {
    const int secondsLeft = answer.rs == STILL_RESTS ? std::max(1, answer.remainRestTime) : 0;
    startRest(int(asked.id), secondsLeft);
    if (answer.rs == GONE) std::erase_if(dungeons_, [&](const auto& known) { return known.second.id == asked.id; });
  }
  MsgCenter::sendNotification(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE);
}

void BanditDungeonProxy::onFight(const FightAnswer& answer) {
  storeCamp(answer.banditInfo);
  if (answer.isAllKill != 0) {
    dungeons_.clear();
    hasVictoryToShow_ = true;
    quietSeconds_ = 0;
  }
  MsgCenter::sendNotification(AppEvent::PROXY_BANDIT_DUNGEON_BATTLE, answer.banditInfo.id);
  MsgCenter::sendNotification(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE);
}

// The victory over the last camp is shown when the player has seen the battle, which opens after the answer.
void BanditDungeonProxy::update() {
  constexpr int quietNeeded = 2;  // seconds without a battle
  if (!hasVictoryToShow_) return;
  quietSeconds_ = GameUi::current().isModuleShow(Modules::BattleModule) ? 0 : quietSeconds_ + 1;
  if (quietSeconds_ < quietNeeded) return;
  hasVictoryToShow_ = false;
  GameUi::current().openModule(Modules::TellTheWorldModule);
}

const BanditDungeonInfo* BanditDungeonProxy::getBanditDungeon(int x, int y) const {
  const BanditDungeonInfo* camp = lookUp(dungeons_, {x, y});
  return camp && camp->eventId > 0 ? camp : nullptr;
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
