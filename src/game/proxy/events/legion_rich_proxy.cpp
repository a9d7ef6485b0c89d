#include "game/proxy/events/legion_rich_proxy.h"

#include "game/proxy/player/role_proxy.h"

namespace {

struct Lists {
  std::vector<LegionRichInfo> legionRichInfos;
  FIELDS(legionRichInfos)
};
struct WhichMission {
  int activityId = 0, id = 0;
  FIELDS(activityId, id)
};
struct Info {
  int rs = 0;
  LegionRichInfo info;
  FIELDS(rs, info)
};
struct Pushed {
  LegionRichInfo info;
  FIELDS(info)
};
struct Overview {
  int rs = 0;
  LegionRichInfo legionRichInfo;
  FIELDS(rs, legionRichInfo)
};
struct Members : LegionRichGatherInfo {
  int rs = 0;
  FIELDS(rs, id, myRank, myGather, gatherInfos)
};

}  // namespace

LegionRichProxy::LegionRichProxy() : ActivityRecords(ActivityDefine::LIMIT_LEGIONRICH_ID, &Lists::legionRichInfos) {
  onGranted<CLAIM>([this](const Info& answer) { updateRecord(answer.info); });
  onMessage<RICHES_CHANGED>([this](const Pushed& push) { updateRecord(push.info); });
  onGranted<GET_OVERVIEW>([this](const Overview& answer) { updateRecord(answer.legionRichInfo); });
  onGranted<GET_MEMBERS>([this](const Members& answer, const WhichMission& mission) {
    members_[mission.id] = answer;
    MsgCenter::sendNotification(AppEvent::PROXY_LEGIONRICH_UPDATE_MEMBERVIEW);
  });
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE,
                              handler(this, &LegionRichProxy::onLegionChanged));
}

void LegionRichProxy::resetAttr() {
  ActivityRecords::resetAttr();
  members_.clear();
}

// A player without a legion has none of its missions: only members get their rewards.
void LegionRichProxy::onLegionChanged() {
  if (!proxy<RoleProxy>().hasLegion()) {
    for (auto& [activityId, info] : records_) info.missionInfos.clear();
    members_.clear();
  }
  notifyScreens();
}

int LegionRichProxy::badge(const LegionRichInfo& info) const {
  if (!proxy<RoleProxy>().hasLegion()) return 0;
  int64_t sum = 0;
  for (const LegionRichMission& mission : info.missionInfos) sum += mission.remainTimes;
  return asCount(sum);
}

void LegionRichProxy::askOverview(int activityId) { query<GET_OVERVIEW>(WhichActivity{activityId}); }
bool LegionRichProxy::claim(int activityId, int mission) {
  return requestFree<CLAIM>(WhichMission{activityId, mission});
}
void LegionRichProxy::askMembers(int activityId, int mission) { query<GET_MEMBERS>(WhichMission{activityId, mission}); }

const LegionRichGatherInfo* LegionRichProxy::getLegionRichMemberInfoById(int mission) const {
  return lookUp(members_, mission);
}
