// The activities that the server runs now and then. Regular ones are listed, limited ones have screens of their own.
#pragma once
#include "game/proxy/basic_proxy.h"

struct ActivityInfo {
  struct Effect {
    int iscanget = 0;    // 1: a reward waits
    int effecttype = 0;  // what it changes while the activity runs, and how
    int effect = 0;
    FIELDS(iscanget, effecttype, effect)
  };
  struct Button {
    static constexpr int REWARD = 2;  // one waits
    int type = 0;
    FIELDS(type)
  };
  int activityId = 0, uitype = 0, reveal = 0;
  std::vector<Effect> effectInfos;
  std::vector<Button> buttons;
  FIELDS(activityId, uitype, reveal, effectInfos, buttons)
};
struct LimitActivityInfo {
  int activityId = 0, uitype = 0;
  int64_t endTime = 0;
  FIELDS(activityId, uitype, endTime)
};

// A place in the ranking of an activity or a battle.
struct ActivityRankInfo {
  int rank = 0;  // 0: none
  std::string name;
  int level = 0;
  int64_t rankValue = 0;
  FIELDS(rank, name, level, rankValue)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_ACTIVITY_WEEKCARD_UPDATE{"proxy_activity_weekcard_update"};
}

class ActivityProxy final : public BasicProxy {
 public:
  ActivityProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::vector<ActivityInfo>& getActivityInfo() const { return activities_; }
  const std::vector<LimitActivityInfo>& getLimitActivityInfo() const { return limited_; }
  const LimitActivityInfo* getLimitActivityDataByUitype(int uitype) const;  // none while no such activity runs
  bool isLimitActivityOpen(int activityId) const;
  std::optional<int> getEffectValue(int effecttype) const;  // of a running activity

 private:
  int activityRedPoint() const;

  std::vector<ActivityInfo> activities_;
  std::vector<LimitActivityInfo> limited_;
};
