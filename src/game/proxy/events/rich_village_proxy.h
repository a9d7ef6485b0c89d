// The dice manor, a limited activity: six dice, of which those without a six may be thrown again; the sixes win.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct RichPowerVillageInfo {
  struct Exchange {
    int id = 0, times = 0;
    FIELDS(id, times)
  };
  int activityId = 0;
  int state = 0;
  std::vector<int> diceInfo = {};
  int changeTimes = 0;  // throws that are left
  std::vector<Exchange> itemInfo = {};
  FIELDS(activityId, state, diceInfo, changeTimes, itemInfo)

  bool isThrown() const { return state != 0; }  // the first time
  int sixes() const { return isThrown() ? int(std::ranges::count(diceInfo, 6)) : 0; }
};

namespace AppEvent {
// Sent after every answer, refused or not, and whatever else has changed.
inline constexpr Event<> PROXY_RICH_POWERFUL_UPDATE;
inline constexpr Event<> PROXY_RICH_POWERFUL_COMFIRM_RESP;
}  // namespace AppEvent

class RichManorProxy final : public ActivityRecords<&RichPowerVillageInfo::activityId> {
 public:
  RichManorProxy();

  Row getRules(int activityId) const;
  RewardItem getPrice(int activityId) const;  // of the next throw; of kind 0 when there is none
  RewardItem getPrice(int activityId, int thrown) const;
  RewardItem getPrize(int activityId, int sixes) const;  // of kind 0 when there is none
  int getExchanged(int activityId, int exchange) const;

  bool roll(int activityId);
  bool take(int activityId);  // the prize, which ends the turn
  bool exchange(int activityId, int exchange);

 private:
  void changed() const override { MsgCenter::sendNotification(AppEvent::PROXY_RICH_POWERFUL_UPDATE); }
};
