#include "game/proxy/world/road_proxy.h"

#include <functional>

#include "framework/look_up.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/clock.h"

namespace {

constexpr size_t kMaxMarches = 50;

struct MarchList {
  int rs = 0;
  std::vector<MarchLineInfo> teamInfoList;
  FIELDS(rs, teamInfoList)
};
struct Change {
  enum { SET = 1, REMOVE };
  int type = 0;
  MarchLineInfo teamInfo;
  FIELDS(type, teamInfo)
};

}  // namespace

bool MarchLineInfo::hasArrived() const { return Clock::preciseNow() >= arrivalTime; }

RoadProxy::RoadProxy() {
  onGranted<GET_MARCHES>([this](const MarchList& answer) {
    std::erase_if(marches_, [&](const MarchLineInfo& march) {
      return std::ranges::count(answer.teamInfoList, march.teamId, &MarchLineInfo::teamId) == 0;
    });
    for (const MarchLineInfo& march : answer.teamInfoList) storeMarch(march);
    MsgCenter::sendNotification(AppEvent::PROXY_ROADS_UPDATE);
  });

  onMessage<MARCH_CHANGED>([this](const Change& push) {
    if (push.type == Change::SET) storeMarch(push.teamInfo);
    if (push.type == Change::REMOVE)
      std::erase_if(marches_, [&](const MarchLineInfo& march) { return march.teamId == push.teamInfo.teamId; });
    MsgCenter::sendNotification(AppEvent::PROXY_ROADS_UPDATE);
  });
}

void RoadProxy::resetAttr() { marches_.clear(); }

void RoadProxy::storeMarch(MarchLineInfo march) {
  march.arrivalTime = Clock::preciseNow() + march.totalTime - march.alreadyTime;
  if (MarchLineInfo* known = lookUp(marches_, march.teamId, &MarchLineInfo::teamId)) {
    *known = march;
    return;
  }

  std::erase_if(marches_, std::mem_fn(&MarchLineInfo::hasArrived));
  if (marches_.size() >= kMaxMarches) makeRoom();
  marches_.push_back(march);
}

// Removes the oldest team of a stranger. If there is none, it removes the legion's oldest; the player's own teams stay.
void RoadProxy::makeRoom() {
  const RoleProxy& role = proxy<RoleProxy>();
  auto isOther = [&](const MarchLineInfo& march) { return march.playerId != role.getPlayerId(); };
  auto isStranger = [&](const MarchLineInfo& march) {
    return isOther(march) && (role.getLegionId().isZero() || march.legionId != role.getLegionId());
  };
  auto removed = std::ranges::find_if(marches_, isStranger);
  if (removed == marches_.end()) removed = std::ranges::find_if(marches_, isOther);
  if (removed != marches_.end()) marches_.erase(removed);
}
