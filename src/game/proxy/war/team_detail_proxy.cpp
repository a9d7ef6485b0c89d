#include "game/proxy/war/team_detail_proxy.h"

#include "game/battle_type.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "game/won.h"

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

struct TeamDetailProxy::Run {
  DungeonTarget dungeon;
  int sweep = 0;
};

TeamDetailProxy::TeamDetailProxy() {
  onMessage<60002>(&TeamDetailProxy::onApproved);
  onMessage<270001>(&TeamDetailProxy::onApproved);
  onMessage<60005>(&TeamDetailProxy::onSwept);
}

void TeamDetailProxy::askToFight(const FightRequest& request, const SortieHost& host) {
  bool isSent = request.type == BattleType::legion ? ask<270001>(WhichOne{request.id})
                                                   : ask<60002>(FightCheck{request.type, request.id});
  if (isSent) {
    request_ = request;
    host_ = host;
  }
}

// Others of the legion may have taken the stronghold.
void TeamDetailProxy::onRefused() {
  if (request_.type == BattleType::legion) proxy<DungeonXProxy>().askState();
}

void TeamDetailProxy::onApproved(const ResultAnswer& answer) {
  if (answer.rs != 0 || !host_.isOpen()) return;
  SortieHost host = std::exchange(host_, {});  // one approval, one fight
  if (host.onFightCallback) {
    host.onFightCallback(handler(this, &TeamDetailProxy::start));
  } else {
    start();
  }
  host.onCloseCallback();
}

bool TeamDetailProxy::sweep(const FightRequest& run) {
  return askAbout<60005>(Run{DungeonTarget::of(run.type, run.id), sweep_}, RunRequest{run.type, run.id, run.infos});
}

void TeamDetailProxy::onSwept(const SweepResult& result, const Run& run) {
  if (result.rs == 0) {
    proxy<SoldierProxy>().updateSoldiersList(result.soldierInfo);
    int left = run.dungeon.isChapter() ? int(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_energy))
                                       : proxy<DungeonProxy>().getTimesById(run.dungeon.id);
    MsgCenter::sendNotification(AppEvent::PROXY_TILI_UPDATE, left);
  }
  showWon(AppEvent::PROXY_SWEPT, {.isEarlier = run.sweep != sweep_, .result = result}, result.rewards);
}
