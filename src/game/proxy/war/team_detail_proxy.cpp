#include "game/proxy/war/team_detail_proxy.h"

#include "game/battle_type.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "game/winnings.h"

namespace {

// What the server is asked.
enum Command { CHECK_FIGHT = 60002, SWEEP = 60005, CHECK_LEGION_FIGHT = 270001 };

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

struct TeamDetailProxy::Run {
  DungeonTarget dungeon;
  int sweep = 0;
};

TeamDetailProxy::TeamDetailProxy() {
  onMessage<CHECK_FIGHT>(&TeamDetailProxy::onApproved);
  onMessage<CHECK_LEGION_FIGHT>(&TeamDetailProxy::onApproved);
  onMessage<SWEEP>(&TeamDetailProxy::onSwept);
}

void TeamDetailProxy::askToFight(const FightRequest& fight, const SortieHost& host) {
  bool isSent = fight.type == BattleType::legion ? request<CHECK_LEGION_FIGHT>(IdRequest{fight.id})
                                                 : request<CHECK_FIGHT>(FightCheck{fight.type, fight.id});
  if (isSent) {
    request_ = fight;
    host_ = host;
  }
}

// Others of the legion may have taken the stronghold.
void TeamDetailProxy::onRefused() {
  if (request_.type == BattleType::legion) proxy<DungeonXProxy>().askState();
}

void TeamDetailProxy::onApproved(const ResultAnswer& answer) {
  if (answer.rs != 0 || !host_.isOpen()) return;  // after giveUpFight() there is no host, and the empty isOpen says no

  SortieHost host = std::exchange(host_, {});  // one approval, one fight
  if (host.onFightCallback) {
    host.onFightCallback(handler(this, &TeamDetailProxy::start));
  } else {
    start();
  }
  host.onCloseCallback();
}

bool TeamDetailProxy::sweep(const FightRequest& run) {
  return requestWithContext<SWEEP>(Run{DungeonTarget::of(run.type, run.id), sweep_},
                                   RunRequest{run.type, run.id, run.infos});
}

void TeamDetailProxy::onSwept(const SweepResult& result, const Run& run) {
  if (result.rs == 0) {
    proxy<SoldierProxy>().updateSoldiersList(result.soldierInfo);
    int left = run.dungeon.isChapter() ? int(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_energy))
                                       : proxy<DungeonProxy>().getTimesById(run.dungeon.id);
    MsgCenter::sendNotification(AppEvent::PROXY_TILI_UPDATE, left);
  }
  showWinnings(AppEvent::PROXY_SWEPT, {.isEarlier = run.sweep != sweep_, .result = result}, result.rewards);
}
