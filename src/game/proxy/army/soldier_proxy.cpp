#include "game/proxy/army/soldier_proxy.h"

#include "game/proxy/player/red_point_proxy.h"

namespace {

struct ArmySnapshot {
  std::vector<SoldierInfo> soldierList;
  std::vector<WoundedSoldierInfo> soldiers;
  std::vector<TaskTeamInfo> list;
  int attackPlayerTimes = 0;
  FIELDS(soldierList, soldiers, list, attackPlayerTimes)
};
struct AttackTimes {
  int rs = 0, times = 0;
  FIELDS(rs, times)
};

}  // namespace

SoldierProxy::SoldierProxy() {
  proxy<RedPointProxy>().count(RedPointType::TEAM, handler(this, &SoldierProxy::teamRedPoint));
  onNet<80018>([this](const AttackTimes& push) {
    if (push.rs == 0) attackPlayerTimes_ = push.times;
  });
}

void SoldierProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  auto army = fromSnapshot<ArmySnapshot>(snapshot);
  soldiers_.clear();
  soldiers_.update(army.soldierList);
  wounded_ = std::move(army.soldiers);
  teams_ = std::move(army.list);
  attackPlayerTimes_ = army.attackPlayerTimes;
}

void SoldierProxy::resetAttr() {
  BasicProxy::resetAttr();
  soldiers_.clear();
  wounded_.clear();
  teams_.clear();
  attackPlayerTimes_ = 0;
}

void SoldierProxy::updateSoldiersList(const std::vector<SoldierInfo>& infos) {
  soldiers_.update(infos);
  MsgCenter::delaySendNotification(AppEvent::PROXY_SOLIDER_MOFIDY);
}

int SoldierProxy::teamRedPoint() const {
  auto isOwn = [](const TaskTeamInfo& team) { return team.type != TaskTeamInfo::STATIONED; };
  return int(std::ranges::count_if(teams_, isOwn)) + int(wounded_.size());
}
