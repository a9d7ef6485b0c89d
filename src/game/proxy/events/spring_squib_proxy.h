// Firecrackers, a limited activity: what the player recharges in a day lets him light up to six, and each brings the next
// reward.
#pragma once
#include "game/proxy/events/activity_records.h"

struct SquibInfo {
  int activityId = 0;
  std::vector<int> pos = {};  // the firecrackers that were lit today, in that order; they count from 1
  FIELDS(activityId, pos)
};
struct SquibKindled {
  int activityId = 0, pos = 0;
  std::vector<RewardItem> rewards;
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_SQUIBINFO;  // after every change
inline constexpr Event<SquibKindled> PROXY_SQUIB_AFTER_KINDLE;
}  // namespace AppEvent

class SquibProxy final : public ActivityRecords<&SquibInfo::activityId> {
 public:
  static constexpr int ALL = 6;

  SquibProxy();
  static int64_t getCharge();                          // the gold that the player has recharged today
  static int getEarned();                              // how many firecrackers he has for it
  int getSquibCanTouchTime(int activityId) const;      // how many of these he has yet to light
  static std::vector<RewardItem> getRewards(int nth);  // of the nth firecracker that is lit in a day, from 1
  bool kindle(int activityId, int pos);

  // What the server is asked.
  enum Command { KINDLE = 230026 };

 private:
  void onNewDay(SquibInfo& info) const override { info.pos.clear(); }
  int badge(const SquibInfo& info) const override { return getSquibCanTouchTime(info.activityId); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_SQUIBINFO); }
};
