// The ordnance forging, a limited activity: free forgings, those for gold, and the points that they bring.
#pragma once
#include "game/proxy/events/activity_records.h"

struct ForgedItem {
  int power = 0, typeId = 0, num = 0;
  int integral = 0;  // points that it brought
  FIELDS(power, typeId, num, integral)

  RewardItem reward() const { return {power, typeId, num}; }
};
struct Forged {
  int rs = 0, type = 0;
  std::vector<ForgedItem> ordnanceInfo;
  int jifen = 0;  // all points of the player
  FIELDS(rs, type, ordnanceInfo, jifen)

  int activityId = 0;  // the activity that the request was for
  std::vector<RewardItem> rewards() const {
    std::vector<RewardItem> all;
    for (const ForgedItem& item : ordnanceInfo) all.push_back(item.reward());
    return all;
  }
};

namespace AppEvent {
inline constexpr Event<Forged> PROXY_ACTIVITY_PARTSGOD_GETREWARD;
inline constexpr Event<> PROXY_ACTIVITY_PARTSGOD_SETFREE;  // after every change
}  // namespace AppEvent

struct ForgingRecord {
  int activityId = 0;
  int used = 0;  // free forgings used today
  // The player's points. Only the answer to a forging tells them, so none are known before the first one after a login.
  std::optional<int64_t> score = {};
};

class ForgingProxy final : public ActivityRecords<&ForgingRecord::activityId> {
 public:
  enum Type { FREE = 0, ONE = 1, TEN = 10 };

  ForgingProxy();

  int getPartsGodFreeTime(int activityId) const;  // the free forgings that are left today
  std::optional<int64_t> getScore(int activityId) const { return recordOf(activityId).score; }
  bool forge(int activityId, Type type);

  // What the server is asked.
  enum Command { FORGE = 230017 };

 private:
  // The list of activities tells how many free forgings were used.
  void onNewRecord(ForgingRecord& record, const LimitActivityInfo& info) const override {
    record.used = info.ordnanceTime;
  }
  void onNewDay(ForgingRecord& record) const override { record.used = 0; }
  int badge(const ForgingRecord& record) const override { return getPartsGodFreeTime(record.activityId); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_PARTSGOD_SETFREE); }
};
