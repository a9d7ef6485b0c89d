// Golden eggs, a limited activity: gold that the player spends brings hammers, and each breaks one egg. There is only a
// certain number of eggs a day.
#pragma once
#include "game/proxy/events/activity_records.h"

struct SmashedEggs {
  int rs = 0;
  std::vector<RewardItem> rewardList;  // one for each egg
  FIELDS(rs, rewardList)

  int activityId = 0;  // the activity that was asked about
};

namespace AppEvent {
inline constexpr Event<SmashedEggs> PROXY_SMASH_EGG_REWARDS;
inline constexpr Event<> PROXY_UPDATE_ACTVIEW_SMASHEGG;  // after every change
}  // namespace AppEvent

struct SmashEggRecord {
  int activityId = 0;
  int spendTimes = 0;       // eggs broken today
  int remainTimes = 0;      // hammers, when the server told them
  int64_t spentBefore = 0;  // gold that the player had spent by then, today
};

class SmashEggProxy final : public ActivityRecords<&SmashEggRecord::activityId> {
 public:
  struct Numbers {
    int hammers = 0;  // how many can be used now
    int eggs = 0;     // how many are left today
  };

  SmashEggProxy();
  void initSyncData(const Message& snapshot) override;

  Numbers getSmashEggNumber(int activityId) const;
  bool smash(int activityId, int times);

  // What the server is asked.
  enum Command { SMASH = 230030 };

 private:
  void onNewRecord(SmashEggRecord& record, const LimitActivityInfo&) const override { copyServerCounts(record); }
  void onNewDay(SmashEggRecord& record) const override;
  int badge(const SmashEggRecord& record) const override { return getSmashEggNumber(record.activityId).hammers; }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ACTVIEW_SMASHEGG); }
  void copyServerCounts(SmashEggRecord& record) const;

  // The counts that the server has sent last. It doesn't say for which activity, so every record gets them.
  int serverSpendTimes_ = 0, serverRemainTimes_ = 0;
};
