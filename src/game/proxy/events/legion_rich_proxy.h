// Legion riches, a limited activity: what a legion gathers on the world map counts towards targets, and each of them pays
// every member.
#pragma once
#include "game/proxy/events/activity_records.h"

struct LegionRichMission {
  int id = 0;           // a row of LegionRichMissionConfig
  int64_t gather = 0;   // what the legion has gathered for it
  int remainTimes = 0;  // rewards that wait
  FIELDS(id, gather, remainTimes)
};
struct LegionRichInfo {
  int activityId = 0;
  std::vector<LegionRichMission> missionInfos;
  FIELDS(activityId, missionInfos)
};
// Who has gathered how much for a target.
struct LegionRichGatherInfo {
  struct Member {
    int rank = 0;
    std::string name;
    int64_t gather = 0;
    FIELDS(rank, name, gather)
  };
  int id = 0, myRank = 0;
  int64_t myGather = 0;
  std::vector<Member> gatherInfos;
  FIELDS(id, myRank, myGather, gatherInfos)
};

namespace AppEvent {
inline constexpr Event<> PROXY_LEGIONRICH_UPDATE_VIEW;
inline constexpr Event<> PROXY_LEGIONRICH_UPDATE_MEMBERVIEW;
}  // namespace AppEvent

class LegionRichProxy final : public ActivityRecords<&LegionRichInfo::activityId> {
 public:
  LegionRichProxy();
  void resetAttr() override;

  void askOverview(int activityId);
  bool claim(int activityId, int mission);
  void askMembers(int activityId, int mission);
  // Who has gathered how much, as the server has told it last; null before it has.
  const LegionRichGatherInfo* getLegionRichMemberInfoById(int mission) const;

  // What the server is asked, and what it tells by itself.
  enum Command {
    CLAIM = 230053,
    GET_MEMBERS = 230054,
    RICHES_CHANGED = 230055,
    GET_OVERVIEW = 230056,
  };

 private:
  void onRefused() override {
    for (const auto& [activityId, info] : records_) askOverview(activityId);
  }
  int badge(const LegionRichInfo& info) const override;
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_LEGIONRICH_UPDATE_VIEW); }
  void onLegionChanged();

  std::map<int, LegionRichGatherInfo> members_;  // by mission
};
