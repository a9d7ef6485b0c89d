// The numbers in the red dots of the toolbar and of the activity screens.
//
//   proxy<RedPointProxy>().addCounter(RedPointType::MAIL, handler(this, &MailProxy::countAllWaiting));
//   proxy<RedPointProxy>().recount(RedPointType::MAIL);  // when the number has changed
//
// The model that has the data does both. All changes of one frame are told in one event.
#pragma once
#include <climits>

#include "framework/look_up.h"
#include "game/proxy/basic_proxy.h"

enum class RedPointType {
  DUNGEON = 1,
  TEAM,
  TASK,
  MAIL,
  BAG,
  FRIEND,
  LOTTERY_EQUIP,
  HERO,
  PUB,
  ORDNANCE,
  ACTIVITY,
  OPEN_GIFT,
  LIMIT_ACTIVITY,
  LEGION_REWARD,
  MAP_MILITARY,
};

// Cuts a sum to what an int can count. It is made of the server's numbers, which may be anything.
inline int asCount(int64_t sum) { return int(std::clamp<int64_t>(sum, 0, INT_MAX)); }

namespace AppEvent {
inline constexpr Event<> PROXY_REDPOINT_UPDATE;
}

class RedPointProxy final : public BasicProxy {
 public:
  RedPointProxy();
  void resetAttr() override;

  // A badge may have several counters. It shows the sum of their numbers.
  void addCounter(RedPointType type, const Handler<int()>& number);
  void recount(RedPointType type);
  void setToolbarRedPonintInfo();  // counts all badges anew
  const std::map<RedPointType, int>& getRedPointInfos() const { return badges_; }
  int getRedPointNum(RedPointType type) const { return lookUpOrEmpty(badges_, type); }

  // Whether the page where gift codes are entered has a badge: for a new role, until the player has opened that page.
  void setGiftCodeNew(bool isNew);
  bool isGiftCodeNew() const { return isGiftCodeNew_; }

  // Badges of limited activities, by activity. One that has ended or was withdrawn counts 0.
  void setRedPoint(int activityId, int num);
  int getRedPointById(int activityId) const;
  int getAllLimitRedNum() const;

 private:
  std::map<RedPointType, int> badges_;  // the numbers of all that have a counter; 0: there is no dot
  std::multimap<RedPointType, Handler<int()>> counters_;
  std::map<int, int> activities_;  // the numbers that setRedPoint was given, by activity
  bool isGiftCodeNew_ = false;
};
