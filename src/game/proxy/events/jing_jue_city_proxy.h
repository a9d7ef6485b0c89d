// The treasure hunt in an old city, a limited activity: nine doors with something behind each. What is found on the way
// can be exchanged in a market.
#pragma once
#include "game/proxy/events/activity_records.h"

struct JingJueInfo {
  struct Item {
    int pos = 0;  // the door from 1; 0: not found yet
    RewardItem rewardInfo;
    FIELDS(pos, rewardInfo)
  };
  struct Merge {  // how often something was exchanged in the market
    int typeId = 0, times = 0;
    FIELDS(typeId, times)
  };
  int activityId = 0;
  int freeTimes = 0;  // how many free tries the player has used today
  std::vector<Item> itemList;
  int num = 0;       // how much the player has of what the market takes
  int buy = 0;       // 1: the player has taken a try and may open a door
  int integral = 0;  // points
  std::vector<Merge> mergeList;
  FIELDS(activityId, freeTimes, itemList, num, buy, integral, mergeList)

  int opened() const {  // how many doors are open
    return int(std::ranges::count_if(itemList, [](const Item& item) { return item.pos > 0; }));
  }
};
struct JingJueOpened {
  int activityId = 0;
  std::vector<JingJueInfo::Item> itemList;
  std::vector<int> doors = {};       // those that were opened now
  std::vector<RewardItem> won = {};  // what lay behind them
};

namespace AppEvent {
inline constexpr Event<> PROXY_JINGJUECITY_UPDATE;
// Sent before PROXY_JINGJUECITY_UPDATE, so that the screen can open the doors one by one.
inline constexpr Event<JingJueOpened> PROXY_JINGJUECITY_OPEN;
}  // namespace AppEvent

class JingJueCityProxy final : public ActivityRecords<&JingJueInfo::activityId> {
 public:
  static constexpr int DOORS = 9;
  JingJueCityProxy();

  int getJingJueFreeTime(int activityId) const;  // the free tries that are left today
  // How often the player has made this exchange in the market.
  int getJingJueMergeByActIdAndID(int activityId, int typeId) const;
  bool takeTry(int activityId);  // after it, one door can be opened
  bool openDoor(int activityId, int pos);
  bool openAllDoors(int activityId);
  bool resetDoors(int activityId);  // closes all doors, with new things behind them
  bool exchange(int activityId, int typeId);

  // What the server is asked.
  enum Command {
    TAKE_TRY = 230046,
    OPEN_DOORS = 230047,
    RESET = 230048,
    EXCHANGE = 230049,
  };

 private:
  void onNewDay(JingJueInfo& info) const override { info.freeTimes = 0; }
  int badge(const JingJueInfo& info) const override { return getJingJueFreeTime(info.activityId); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_JINGJUECITY_UPDATE); }
};
