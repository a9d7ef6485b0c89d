#include "game/proxy/war/team_detail_proxy.h"

#include "game/battle_type.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"

namespace {

struct FightCheck {
  int battleType = 0;
  int64_t evendId = 0;
  FIELDS(battleType, evendId)
};
struct SweepRun {
  int type = 0;
  int64_t id = 0;
  std::vector<TeamSlot> infos;
  FIELDS(type, id, infos)
};

}  // namespace

TeamDetailProxy::TeamDetailProxy() {
  onNet<60002>(&TeamDetailProxy::onApproved);
  onNet<270001>(&TeamDetailProxy::onApproved);
  onNet<60005>(&TeamDetailProxy::onSwept);
}

void TeamDetailProxy::askToFight(const FightRequest& request, const SortieHost& host) {
  bool isSent = request.type == BattleType::legion ? ask<270001>(WhichOne{request.id})
                                                   : ask<60002>(FightCheck{request.type, request.id});
  if (isSent) request_ = request, host_ = host;
}

void TeamDetailProxy::onApproved(const ResultAnswer& answer) {
  if (answer.rs != 0 || !host_.isVisible()) return;
  SortieHost host = std::exchange(host_, {});  // one approval, one fight
  if (host.onFightCallback)
    host.onFightCallback(handler(this, &TeamDetailProxy::start));
  else
    start();
  host.onCloseCallback();
}

bool TeamDetailProxy::sweep(const FightRequest& run) { return ask<60005>(SweepRun{run.type, run.id, run.infos}); }

void TeamDetailProxy::onSwept(const SweepResult& result) {
  if (result.rs != 0) return sweeper_(nullptr);
  proxy<SoldierProxy>().updateSoldiersList(result.soldierInfo);
  auto [type, id] = proxy<DungeonProxy>().getCurrType();
  bool isChapter = type == DungeonTarget::CHAPTER;
  MsgCenter::sendNotification(AppEvent::PROXY_TILI_UPDATE,
                              isChapter ? int(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_energy))
                                        : proxy<DungeonProxy>().getTimesById(id));
  sweeper_(&result);
}

void TeamDetailProxy::buyChallengeTimes(int type) const {
  proxy<DungeonProxy>().buyTimes({type, proxy<DungeonProxy>().getCurrType().id});
}
