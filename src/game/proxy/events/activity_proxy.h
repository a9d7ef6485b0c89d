// The regular activities, which the activity hall lists.
#pragma once
#include "game/proxy/events/activity_list.h"

// What a reward of an activity costs.
struct ActivityPrice {
  int power = 0, typeId = 0;  // power: the kind, as in GamePowerConfig
  int64_t num = 0;
  FIELDS(power, typeId, num)
};
struct ActivityInfo {
  // The kinds that the activity hall has a page for.
  enum Layout {
    FIRST_RECHARGE = 1,
    INVESTMENT,
    REWARDS,
    RECHARGE,
    RANKING,
    TEXT,
    OFFERS = 8,
    GIFT_CODE = 10,
    OFFERS_AND_BUFF = 13,
    WEEK_CARD = 20
  };
  // A row of rewards. Rows are told apart by `sort`, which counts from 1.
  struct Effect {
    enum State { NONE, REWARD, OFFER, AHEAD, TAKEN };  // a REWARD can be taken, an OFFER bought
    // Values of conditiontype: the player has to be online for condition2 seconds, in all or today. With ONLINE_TODAY,
    // condition1 tells how many of them have passed.
    enum Condition { ONLINE = 102, ONLINE_TODAY = 129 };
    int sort = 0, effectId = 0;
    int iscanget = NONE;  // a State
    int limit = 0;        // how often the player has bought it
    int totalLimit = 0;   // how often he may buy it; in rows about recharges, the gold that he has to recharge
    int conditiontype = 0, condition1 = 0, condition2 = 0;
    int rewardState = 0;  // 1: the reward of the player's rank
    int effecttype = 0;   // the kind of a bonus while the activity runs, such as a discount
    int effect = 0;       // how much the bonus is
    std::vector<RewardItem> rewards;
    std::string conditionName, info, icon;
    std::vector<ActivityPrice> originalprice, disprice;
    // Where the row's button leads. Despite the names, jumpbutton is the module, and jumpmodule its panel.
    std::string jumpbutton, jumpmodule;
    FIELDS(sort, effectId, iscanget, limit, totalLimit, conditiontype, condition1, condition2, rewardState, effecttype,
           effect, rewards, conditionName, info, icon, originalprice, disprice, jumpbutton, jumpmodule)
  };
  struct Button {
    enum Type { GONE, GO, REWARD, TAKEN, BUY };
    int type = GONE;
    std::string name, jump, jumpPanel;
    FIELDS(type, name, jump, jumpPanel)
  };
  int activityId = 0;
  std::string name, info, text;
  int type = 0;  // the group in which the hall lists it
  int bgIcon = 0, titleIcon = 0, artIcon = 0;
  int64_t startTime = 0, endTime = 0;
  int uitype = 0;  // a Layout
  int sort = 0;    // its place in the hall's list
  int reveal = 0;  // 0: the hall lists it
  int conditiontype = 0;
  int resettime = 0;    // 1: each day begins anew
  int endjudge = 0;     // above 0: it ends for a player who has all that it gives
  int lestime = 0;      // seconds until it is withdrawn
  int64_t already = 0;  // the gold that the player has recharged; in a RANKING, his rank
  int64_t total = 0;    // the gold that he has to recharge
  std::vector<Effect> effectInfos;
  std::vector<Button> buttons;
  FIELDS(activityId, name, info, text, type, bgIcon, titleIcon, artIcon, startTime, endTime, uitype, sort, reveal,
         conditiontype, resettime, endjudge, lestime, already, total, effectInfos, buttons)
};

// The activity at which the hall opens.
struct GameActivityOpen {
  static constexpr int GIFT_CODE = 99999, WEEK_CARD = 99998, FREE_SUPPLIES = 39;
  int jumpToId = 0;
};

namespace AppEvent {
inline constexpr Event<> PROXY_ACTIVITY_INFO;  // after every change
}

// Two of ActivityProxy's messages. They stand outside of the class, since its base class takes them as template
// arguments. The class lists the others.
struct RegularActivities {
  enum Command { REGULAR_LIST = 230000, BEGUN = 230010 };
};

class ActivityProxy final
    : public ActivityList<ActivityInfo, RegularActivities::REGULAR_LIST, RegularActivities::BEGUN> {
 public:
  ActivityProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message&) override { onActivitiesChanged(); }
  void resetCountSyncData() override;

  const std::vector<ActivityInfo>& getActivityInfo() const { return activities_; }  // by `sort`
  const ActivityInfo* getDataById(int activityId) const { return findActivity(activityId); }
  const ActivityInfo* getDataByCondition(int conditiontype) const;
  static bool isActivityHide(const ActivityInfo& activity);  // nothing is left to take, or it has no rows
  static bool isListed(const ActivityInfo& activity);        // the activity hall lists it
  static int getRedPoint(const ActivityInfo& activity);      // how many rewards wait
  bool isFirstCharge() const;                                // the player has yet to earn the gift for a first recharge
  std::optional<int> getEffectValue(int effecttype) const;   // how much the bonus of this kind is; none: none runs

  bool claim(const ActivityInfo& activity, const ActivityInfo::Effect& row);
  bool buy(const ActivityInfo& activity, const ActivityInfo::Effect& row);
  bool claimButton(const ActivityInfo& activity, size_t button);  // takes what this one of its `buttons` offers
  bool redeem(const std::string& cdkey);                          // exchanges a gift code
  void askRanks();                                                // asks for the player's places in the rankings

  // What the server is asked, and what it tells by itself.
  enum Command {
    CLAIM = 230001,  // takes or buys a reward
    PROGRESS_MADE = 230007,
    GET_ONLINE_TIME = 230012,
    GET_RANKS = 230013,
    GET_ONLINE_TIME_TODAY = 230036,  // what counts for one activity
    REDEEM_CODE = 240000
  };

 private:
  ActivityInfo* findToChange(int activityId) { return lookUp(activities_, activityId, &ActivityInfo::activityId); }
  void onActivitiesChanged() override;
  void onStored(const std::vector<ActivityInfo>& activities) override;
  int countListedRewards() const;

  void listenToClaims();
  void listenToOnlineTime();
  void onOnlineTime(int timeKey, bool isGranted, int64_t seconds);
  void awaitOnlineReward();
  void askOnlineTime();

  // When the player's time online began to count. The key is the activity that it counts for, or 0 for the time that
  // counts for all activities.
  std::map<int, int64_t> onlineSince_;
  int nextTimeKey_ = 0;       // the key in onlineSince_ of the time that brings the next reward
  int64_t ranksAskedAt_ = 0;  // in Unix seconds
};
