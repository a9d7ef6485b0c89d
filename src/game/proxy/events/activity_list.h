// A list of activities that the server opens and withdraws one by one. The list asks the server for the next one when
// its time has come, and asks it to withdraw those that should be over.
#pragma once
#include <map>

#include "framework/look_up.h"
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"
#include "platform/core/clock.h"

// A request about one activity.
struct WhichActivity {
  int activityId = 0;
  FIELDS(activityId)
};

// What both the list of regular activities and that of limited ones ask the server.
struct ListedActivities {
  enum Command { CHECK_END = 230008 };  // withdraws what is over
};

// Kinds of activities: the conditiontype of regular ones, the uitype of limited ones.
struct ActivityDefine {
  static constexpr int FIRST_RECHARGE_CONDITION = 101;
  static constexpr int LEGION_JOIN_CONDITION = 130;  // a gift for joining a legion
  // Limited activities (limited_activity_proxy.cpp names the screen of each):
  static constexpr int LIMIT_ACTION_LABA_ID = 101;
  static constexpr int LIMIT_ACTION_LEGIONSHARE_ID = 102;
  static constexpr int LIMIT_ACTION_GIFTGOLD_ID = 103;
  static constexpr int LIMIT_ACTION_VIPBOX_ID = 104;
  static constexpr int LIMIT_ACTION_ORDNANCEFORGING_ID = 105;
  static constexpr int ACTIVITY_CONDITION_VIP_GO_TYPE = 106;
  static constexpr int LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID = 107;
  static constexpr int LIMIT_ACTION_EMPEROR_AWARD_ID = 108;
  static constexpr int LIMIT_JIANG_BING_ID = 109;
  static constexpr int LIMIT_SPRING_SQUIB_ID = 110;
  static constexpr int LIMIT_SMASHEGG_ID = 111;
  static constexpr int LIMIT_COLLECTBLESS_ID = 112;
  static constexpr int LIMIT_ACTIVITY_SHOP_ID = 113;
  static constexpr int LIMIT_MARTIALTEACH_ID = 114;
  static constexpr int LIMIT_COOKINGWINE_ID = 115;
  static constexpr int LIMIT_DAYRECHARGE_ID = 116;
  static constexpr int LIMIT_BROADSEAL_ID = 117;
  static constexpr int LIMIT_CONSORT_ID = 118;
  static constexpr int LIMIT_JINGJUECITY_ID = 119;
  static constexpr int LIMIT_LIONTURNTABLE_ID = 120;
  static constexpr int LIMIT_RECHARGEREBATE_ID = 121;
  static constexpr int LIMIT_LEGIONRICH_ID = 122;
  static constexpr int LIMIT_LUCKTURNTABLE_ID = 123;
  static constexpr int LIMIT_CHANGELUCK_ID = 124;
  static constexpr int LIMIT_RICH_POWERFUL_VILLAGE_ID = 125;
};

// A is the record of an activity. `All` is the message with all activities, `GetBegun` the one that asks for those whose
// time has come.
template <class A, int All, int GetBegun>
class ActivityList : public BasicProxy {
 public:
  // Asks the server to withdraw those of the activities that are over for the player.
  void checkEnd(const std::vector<int>& activityIds) const {
    if (!activityIds.empty()) send<ListedActivities::CHECK_END>(EndCheck{activityIds});
  }
  void resetAttr() override {
    activities_.clear();
    endTimes_.clear();
  }

 protected:
  ActivityList() {
    onGranted<All>([this](const AllActivities& answer) {
      replaceAll(answer.activitys, answer.nextOpenId, answer.nextOpenTime);
      onActivitiesChanged();
    });

    onMessage<GetBegun>([this](const BegunActivities& answer) {
      constexpr int hasOpened = 1;  // in this answer 0 is "not yet": the server's clock may be a little behind
      constexpr int pause = 3;      // seconds until it is asked again
      if (answer.rs == hasOpened) store(answer.activityInfo);

      const bool hasBegun = lookUp(answer.activityInfo, nextToOpen_, &A::activityId);
      // Asked a moment too early, the server names the same activity as the next one. It may tell less than a second
      // as 0, which would start no countdown.
      const bool beginsAtOnce = !hasBegun && answer.nextOpenId == nextToOpen_ && answer.nextOpenTime <= 0;
      if (answer.rs != hasOpened || beginsAtOnce) {
        awaitOpening(nextToOpen_, pause);
      } else {
        awaitOpening(answer.nextOpenId, answer.nextOpenTime);
      }
      onActivitiesChanged();
    });

    onMessage<ListedActivities::CHECK_END>([this](const EndedActivities& answer) {
      auto hasEnded = [&](const A& activity) {
        return std::ranges::count(answer.activityIds, activity.activityId) > 0;
      };
      std::erase_if(activities_, hasEnded);
      for (int id : answer.activityIds) endTimes_.erase(id);
      onActivitiesChanged();
    });
  }

  virtual void onActivitiesChanged() = 0;          // called after every change of the list
  virtual void onStored(const std::vector<A>&) {}  // called with activities that are new or have changed

  const A* findActivity(int activityId) const { return lookUp(activities_, activityId, &A::activityId); }
  // The times that the server tells count from now.
  void replaceAll(const std::vector<A>& activities, int nextOpenId, int nextOpenTime) {
    activities_.clear();
    endTimes_.clear();
    store(activities);
    awaitOpening(nextOpenId, nextOpenTime);
  }
  void store(const std::vector<A>& activities) {
    for (const A& activity : activities) {
      if (activity.lestime > 0) endTimes_[activity.activityId] = Clock::now() + activity.lestime;
      addOrReplace(activities_, activity, &A::activityId);
    }
    onStored(activities);
    awaitEnd();
  }

  std::vector<A> activities_;

 private:
  struct AllActivities {
    int rs = 0;
    std::vector<A> activitys;
    int nextOpenId = 0, nextOpenTime = 0;
    FIELDS(rs, activitys, nextOpenId, nextOpenTime)
  };
  struct BegunActivities {
    int rs = 0;
    std::vector<A> activityInfo;
    int nextOpenId = 0, nextOpenTime = 0;
    FIELDS(rs, activityInfo, nextOpenId, nextOpenTime)
  };
  struct OpenCheck {
    int checkActivityIds = 0;  // despite its name a single one
    FIELDS(checkActivityIds)
  };
  struct EndCheck {
    std::vector<int> checkActivityIds;
    FIELDS(checkActivityIds)
  };
  struct EndedActivities {
    std::vector<int> activityIds;
    FIELDS(activityIds)
  };

  void awaitOpening(int activityId, int seconds) {
    nextToOpen_ = activityId;
    pushRemainTime("opening", activityId > 0 ? std::max(0, seconds) : 0, GetBegun, &ActivityList::askForBegun);
  }
  void askForBegun() { send<GetBegun>(OpenCheck{nextToOpen_}); }

  void awaitEnd() {
    auto next = std::ranges::min_element(endTimes_, {}, [](const auto& entry) { return entry.second; });
    int64_t wait = next == endTimes_.end() ? 0 : std::max<int64_t>(1, next->second - Clock::now());
    pushRemainTime("removal", wait, handler(this, &ActivityList::checkDueEnds));
  }
  void checkDueEnds() {
    constexpr int pause = 30;  // seconds until the server is asked again: its clock may be behind
    std::vector<int> due;
    for (auto& [activityId, time] : endTimes_) {
      if (time <= Clock::now()) {
        due.push_back(activityId);
        time = Clock::now() + pause;
      }
    }
    checkEnd(due);
    awaitEnd();
  }

  std::map<int, int64_t> endTimes_;  // when each activity is withdrawn, by the device's clock
  int nextToOpen_ = 0;               // the activity that begins next; 0: none
};
