// What the legion gives its members: the welfare of each day, resources that its activity yields, and spoils of war that
// its officers hand out.
#pragma once
#include <array>

#include "game/global_config.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/legion/legion_progress.h"

struct WelfarePanelInfo {
  static constexpr int RESOURCES = 5, MISSIONS = 5;
  int welfarelv = 0;
  int64_t buildNeed = 0, allBuild = 0, myContribute = 0;
  int canGetId = 0;  // the day's welfare: WelfareRewardConfig
  int activityLv = 0;
  int64_t activityValue = 0;
  // For the next three lines see waiting(), taken() and missions().
  int64_t cangettael = 0, cangetiron = 0, cangetstone = 0, cangetwood = 0, cangetfood = 0;
  int64_t hasgettael = 0, hasgetiron = 0, hasgetstone = 0, hasgetwood = 0, hasgetfood = 0;
  int type1 = 0, type2 = 0, type3 = 0, type4 = 0, type5 = 0;
  FIELDS(welfarelv, buildNeed, allBuild, myContribute, canGetId, activityLv, activityValue, cangettael, cangetiron,
         cangetstone, cangetwood, cangetfood, hasgettael, hasgetiron, hasgetstone, hasgetwood, hasgetfood, type1, type2,
         type3, type4, type5)

  LegionProgress progress() const { return {welfarelv, GlobalConfig::LegionWelfareMaxLV, allBuild, buildNeed}; }
  // Resources that the player can take, and those that he has taken: silver, iron, stone, wood and food.
  std::array<int64_t, RESOURCES> waiting() const {
    return {cangettael, cangetiron, cangetstone, cangetwood, cangetfood};
  }
  std::array<int64_t, RESOURCES> taken() const { return {hasgettael, hasgetiron, hasgetstone, hasgetwood, hasgetfood}; }
  // How far the legion has come today with each mission of LegActMissionConfig.
  std::array<int, MISSIONS> missions() const { return {type1, type2, type3, type4, type5}; }
};

struct MemberActivityInfo {
  int activityrank = 0;
  std::string name = {};
  int job = 0;
  int64_t activityvalue = 0;
  FIELDS(activityrank, name, job, activityvalue)
};

struct WelfareItemInfo {
  int type = 0, power = 0, number = 0;  // type: ItemConfig
  FIELDS(type, power, number)
};

namespace AppEvent {
inline constexpr Event<> PROXY_LEGION_UPDATE_WELFARE_TIP;  // the welfare has changed, and with it what waits
inline constexpr Event<> PROXY_LEGION_ALLOT_UPDATE;        // the spoils have changed
struct Allotted {
  int type = 0;  // ItemConfig
  std::vector<Id> members = {};
};
inline constexpr Event<Allotted> PROXY_LEGION_ALLOTTED;
}  // namespace AppEvent

class LegionWelfareProxy final : public BasicProxy {
 public:
  LegionWelfareProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  void askWelfare() const { query<GET_WELFARE>(); }
  // Both are empty until the server has sent them.
  const std::optional<WelfarePanelInfo>& getPanelInfo() const { return panel_; }
  const std::optional<std::vector<MemberActivityInfo>>& getMemberActivity() const { return activities_; }  // by rank
  int getLegionActivityLevel() const { return panel_ ? panel_->activityLv : 0; }
  bool isDailyRewardLeft() const { return dailyState_ == 0; }
  bool canGetDailyReward() const;     // it is left, and the player has the contribution that it asks for
  int64_t canGetResourceNum() const;  // the amounts of all resources together that he can take
  bool checkGetResourceState() const { return canGetResourceNum() > 0; }
  // How many gifts the player can take: that of the day, and the resources.
  int countGifts() const { return int(canGetDailyReward()) + int(checkGetResourceState()); }
  // The mark on the legion's building in the city: for these gifts, and for boxes from the legion's own campaign.
  bool checkLegionBuildTip() const;

  bool raise();      // the legion's welfare to its next level
  bool takeDaily();  // the day's welfare
  bool takeResources() { return requestFree<TAKE_RESOURCES>(); }

  void askSpoils() const { query<GET_SPOILS>(); }
  const std::optional<std::vector<WelfareItemInfo>>& getWelfareLists() const { return spoils_; }
  int getLimitTimes() const;                                                  // how many pieces a member can receive
  bool allot(const WelfareItemInfo& spoils, const std::vector<Id>& members);  // each member receives these

  // What the server is asked.
  enum Command {
    GET_WELFARE = 220012,
    RAISE_OR_TAKE = 220013,
    TAKE_RESOURCES = 220015,
    GET_SPOILS = 220016,
    ALLOT_SPOILS = 220017
  };

 private:
  struct WelfareChange;
  void onRefused() override {  // another officer may have handed them out
    askWelfare();
    askSpoils();
  }
  void onWelfare(const WelfareChange& answer);
  void onResourcesTaken();

  std::optional<WelfarePanelInfo> panel_;
  std::optional<int> dailyState_;  // 0: the day's welfare waits
  std::optional<std::vector<MemberActivityInfo>> activities_;
  std::optional<std::vector<WelfareItemInfo>> spoils_;  // none until the server has sent them
};
