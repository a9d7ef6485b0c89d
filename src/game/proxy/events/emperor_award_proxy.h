// Awards for what was recharged today, some with a choice.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct RoleInfoChange;

struct RewardChoice {
  int id = 0;                  // of the award, in EmperorEnfeoffsConfig
  std::vector<int> choiceIds;  // in ChoiceContentConfig
  FIELDS(id, choiceIds)
};
struct KindReward {
  int activityId = 0;
  std::vector<int> hasgetId;             // taken today
  std::vector<RewardChoice> choiceInfo;  // today's awards with what was chosen then
  FIELDS(activityId, hasgetId, choiceInfo)
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_EMPERPRAWARD;
}

class EmperorAwardProxy final : public ActivityRecords<&KindReward::activityId> {
 public:
  EmperorAwardProxy();
  void resetCountSyncData() override;
  void resetAttr() override;

  static std::vector<Row> awardsOf(int activityId);  // in EmperorEnfeoffsConfig
  static int64_t getChargeValue();                   // gold recharged today
  bool isTaken(int activityId, int award) const;
  std::vector<int> getChoice(int activityId, int award) const;  // taken, or to be taken
  void choose(int activityId, int award, const std::vector<int>& ids);
  bool take(int activityId, int award);

 private:
  void onRole(const RoleInfoChange& change);
  void onNewDay(KindReward& record) const override;
  int badge(const KindReward& record) const override;
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_EMPERPRAWARD); }

  std::map<std::pair<int, int>, std::vector<int>> chosen_;  // of awards that are yet to be taken
};
