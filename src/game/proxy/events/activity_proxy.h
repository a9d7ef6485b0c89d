// The activities that the server runs now and then. Regular ones are listed, limited ones have screens of their own.
#pragma once
#include "game/proxy/basic_proxy.h"

struct ActivityInfo {
  struct Effect {
    int iscanget = 0;  // 1: a reward waits
    FIELDS(iscanget)
  };
  struct Button {
    static constexpr int REWARD = 2;  // one waits
    int type = 0;
    FIELDS(type)
  };
  static constexpr int LEGION_JOIN_CONDITION = 130;  // conditiontype: a gift for who joins a legion
  int activityId = 0, uitype = 0, reveal = 0, conditiontype = 0;
  std::vector<Effect> effectInfos;
  std::vector<Button> buttons;
  FIELDS(activityId, uitype, reveal, conditiontype, effectInfos, buttons)
};
struct LimitActivityInfo {
  int activityId = 0, uitype = 0;
  int64_t endTime = 0;
  FIELDS(activityId, uitype, endTime)
};

// Cards that are paid for once and give something every day.
struct ChargeCardInfo {
  int id = 0, remainTimes = 0, isGet = 0;
  FIELDS(id, remainTimes, isGet)
};
struct ChargeCardOpenInfo {
  std::vector<int> id;  // for sale
  std::vector<ChargeCardInfo> chargeCardInfo;  // the player's own
  FIELDS(id, chargeCardInfo)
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
  const ActivityInfo* getDataByCondition(int conditiontype) const;
  bool isWeekCardOpen() const;  // for sale
  const ChargeCardInfo* getWeekCardInfo() const;  // the player's
  const std::vector<LimitActivityInfo>& getLimitActivityInfo() const { return limited_; }
  const LimitActivityInfo* getLimitActivityDataByUitype(int uitype) const;  // none while no such activity runs
  bool isLimitActivityOpen(int activityId) const;

 private:
  int activityRedPoint() const;

  std::vector<ActivityInfo> activities_;
  std::vector<LimitActivityInfo> limited_;
  ChargeCardOpenInfo cards_;
};
