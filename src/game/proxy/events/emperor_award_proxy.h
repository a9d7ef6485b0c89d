// Awards for what was recharged today, some with a choice.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct RewardChoice {
  int id = 0;                  // the award's row of EmperorEnfeoffsConfig
  std::vector<int> choiceIds;  // rows of ChoiceContentConfig
  FIELDS(id, choiceIds)
};
struct KindReward {
  int activityId = 0;
  std::vector<int> hasgetId;             // the awards that were taken today
  std::vector<RewardChoice> choiceInfo;  // what was chosen of them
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

  static std::vector<Row> awardsOf(int activityId);  // the activity's rows of EmperorEnfeoffsConfig
  static int64_t getChargeValue();                   // gold recharged today
  bool isTaken(int activityId, int award) const;
  // What the player has taken of an award with a choice; before that, what he has chosen to take.
  std::vector<int> getChoice(int activityId, int award) const;
  void choose(int activityId, int award, const std::vector<int>& ids);
  bool take(int activityId, int award);

  // What the server is asked.
  enum Command { TAKE_AWARD = 230023 };

 private:
  void onNewDay(KindReward& record) const override;
  int badge(const KindReward& record) const override;
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_EMPERPRAWARD); }

  // What the player has chosen of awards that he has yet to take, by activity and award.
  std::map<std::pair<int, int>, std::vector<int>> chosen_;
};
