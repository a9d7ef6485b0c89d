#include "game/proxy/war/team_detail_proxy.h"

#include "game/battle_type.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "game/winnings.h"

namespace {

struct FightCheck {
  int battleType = 0;
  int64_t evendId = 0;
  FIELDS(battleType, evendId)
};
struct RunRequest {
  int type = 0;
  int64_t id = 0;
  std::vector<TeamSlot> infos;
  FIELDS(type, id, infos)
};

}  // namespace

struct TeamDetailProxy::SentRun {
  DungeonTarget dungeon;
  int sweepNumber = 0;
};

TeamDetailProxy::TeamDetailProxy() {
  onMessage<CHECK_FIGHT>(&TeamDetailProxy::onFightChecked);
  onMessage<CHECK_LEGION_FIGHT>(&TeamDetailProxy::onFightChecked);
  onMessage<SWEEP>(&TeamDetailProxy::onSwept);
}

void TeamDetailProxy::askToFight(const FightRequest& fight, const SortieHost& host) {
  bool isSent = fight.type == BattleType::legion ? request<CHECK_LEGION_FIGHT>(IdRequest{fight.id})
                                                 : request<CHECK_FIGHT>(FightCheck{fight.type, fight.id});
  if (isSent) {
    askedFight_ = fight;
    host_ = host;
  }
}

// Other members of the legion may have taken the stronghold.
void TeamDetailProxy::onRefused() {
  if (askedFight_.type == BattleType::legion) proxy<DungeonXProxy>().askState();
}

void TeamDetailProxy::onFightChecked(const ResultAnswer& answer) {
  if (answer.rs != 0 || !host_.isOpen()) return;  // false, too, once giveUpFight() has emptied host_

  SortieHost host = std::exchange(host_, {});  // one approval, one fight
  if (host.onFightCallback) {
    host.onFightCallback(handler(this, &TeamDetailProxy::startFight));
  } else {
    startFight();
  }
  host.onCloseCallback();
}

bool TeamDetailProxy::sweepOnce(const FightRequest& run) {
  return requestWithContext<SWEEP>(SentRun{DungeonTarget::of(run.type, run.id), sweepNumber_},
                                   RunRequest{run.type, run.id, run.infos});
}

void TeamDetailProxy::onSwept(const SweepResult& result, const SentRun& run) {
  if (result.rs == 0) {
    proxy<SoldierProxy>().updateSoldiersList(result.soldierInfo);
    int runsLeft = run.dungeon.isChapter() ? int(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_energy))
                                           : proxy<DungeonProxy>().getTimesById(run.dungeon.id);
    MsgCenter::sendNotification(AppEvent::PROXY_TILI_UPDATE, runsLeft);
  }
  showWinnings(AppEvent::PROXY_SWEPT, {.isEarlier = run.sweepNumber != sweepNumber_, .result = result}, result.rewards);
}
