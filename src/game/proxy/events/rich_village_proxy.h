// The dice manor, a limited activity: six dice, of which those without a six may be thrown again; the sixes win
// pearls. An exchange, a row of RichManorChangeConfig, gives goods for pearls.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct RichPowerVillageInfo {
  struct Exchange {
    int id = 0, times = 0;  // times: how often the player has made it
    FIELDS(id, times)
  };
  int activityId = 0;
  int state = 0;  // 0: the dice of this turn were not thrown yet
  std::vector<int> diceInfo = {};
  int changeTimes = 0;  // throws that are left
  std::vector<Exchange> itemInfo = {};
  FIELDS(activityId, state, diceInfo, changeTimes, itemInfo)

  bool isThrown() const { return state != 0; }
  int sixes() const { return isThrown() ? int(std::ranges::count(diceInfo, 6)) : 0; }
};

namespace AppEvent {
inline constexpr Event<> PROXY_RICH_POWERFUL_UPDATE;        // after every change, and after refusals
inline constexpr Event<> PROXY_RICH_POWERFUL_COMFIRM_RESP;  // the prize was taken
}  // namespace AppEvent

class RichManorProxy final : public ActivityRecords<&RichPowerVillageInfo::activityId> {
 public:
  RichManorProxy();

  // Prices and prizes; a RewardItem of kind 0 if the tables name none.
  RewardItem getPriceOfNextThrow(int activityId) const;
  RewardItem getPriceOfFirstThrow(int activityId) const;  // the price to begin a turn
  RewardItem getPrize(int activityId, int sixes) const;
  int getExchanged(int activityId, int exchange) const;  // how often the player has made this exchange

  bool roll(int activityId);
  bool take(int activityId);  // takes the prize and ends the turn
  bool exchange(int activityId, int exchange);

  // What the server is asked.
  enum Command { ROLL = 570000, TAKE_PRIZE = 570001, EXCHANGE = 570002 };

 private:
  RewardItem priceAfter(int throws, int activityId) const;
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_RICH_POWERFUL_UPDATE); }
};
