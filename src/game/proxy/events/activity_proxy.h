// The activities that the server runs now and then. Regular ones are listed, limited ones have screens of their own.
#pragma once
#include "framework/config_data.h"
#include "framework/table.h"
#include "game/game_power_config.h"
#include "game/module_name.h"
#include "game/proxy/basic_proxy.h"

// What a reward of an activity costs.
struct ActivityPrice {
  int power = 0, typeId = 0;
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
    enum State { NONE, REWARD, OFFER, AHEAD, TAKEN };
    enum Condition { ONLINE = 102, ONLINE_TODAY = 129 };  // so many seconds
    int sort = 0, effectId = 0;
    int iscanget = NONE;
    int limit = 0, totalLimit = 0;  // bought, and how often that is allowed
    int conditiontype = 0, condition1 = 0, condition2 = 0;
    int rewardState = 0;  // 1: the reward of the player's rank
    int effecttype = 0;   // what it changes while the activity runs, and how
    int effect = 0;
    std::vector<RewardItem> rewards;
    std::string conditionName, info, icon;
    std::vector<ActivityPrice> originalprice, disprice;
    std::string jumpbutton, jumpmodule;  // a module and its panel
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
  int type = 0;  // the group that it is listed in
  int bgIcon = 0, titleIcon = 0, artIcon = 0;
  int64_t startTime = 0, endTime = 0;
  int uitype = 0, sort = 0;
  int reveal = 0;  // 0: the hall lists it
  int conditiontype = 0;
  int resettime = 0;               // 1: each day begins anew
  int endjudge = 0;                // when it may be over for this player
  int lestime = 0;                 // seconds until it is withdrawn
  int64_t already = 0, total = 0;  // a rank, or gold that was recharged and must be
  std::vector<Effect> effectInfos;
  std::vector<Button> buttons;
  FIELDS(activityId, name, info, text, type, bgIcon, titleIcon, artIcon, startTime, endTime, uitype, sort, reveal,
         conditiontype, resettime, endjudge, lestime, already, total, effectInfos, buttons)
};
// A request about a limited activity.
struct WhichActivity {
  int activityId = 0;
  FIELDS(activityId)
};
struct LimitActivityInfo {
  int activityId = 0, uitype = 0;
  std::string name, info;
  int bgIcon = 0;
  int effectId = 0, rankId = 0;  // what it goes by, in the tables of its kind and of rankings; rankId 0: none
  int64_t startTime = 0, endTime = 0;
  int lestime = 0;       // seconds until it is withdrawn
  int ordnanceTime = 0;  // free forgings used today
  FIELDS(activityId, uitype, name, info, bgIcon, effectId, rankId, startTime, endTime, lestime, ordnanceTime)
};
// For which limited activity its screen is opened.
struct ActivityOpen {
  int activityId = 0;
};

// At which activity the hall opens.
struct GameActivityOpen {
  static constexpr int GIFT_CODE = 99999, WEEK_CARD = 99998, FREE_SUPPLIES = 39;
  int jumpToId = 0;
};
inline constexpr ModuleName<GameActivityOpen> activityHall{"GameActivityModule"};

// Kinds of activities: the conditiontype of regular ones, the uitype of limited ones.
struct ActivityDefine {
  static constexpr int FIRST_RECHARGE_CONDITION = 101;
  static constexpr int LEGION_JOIN_CONDITION = 130;  // a gift for who joins a legion
  // Of limited ones.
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
  static constexpr int LIMIT_LIONTURNTABLE_ID = 120;
  static constexpr int LIMIT_JINGJUECITY_ID = 119;
  static constexpr int LIMIT_RECHARGEREBATE_ID = 121;
  static constexpr int LIMIT_LEGIONRICH_ID = 122;
  static constexpr int LIMIT_LUCKTURNTABLE_ID = 123;
  static constexpr int LIMIT_CHANGELUCK_ID = 124;
  static constexpr int LIMIT_RICH_POWERFUL_VILLAGE_ID = 125;
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_ACTIVITY_INFO{
    "proxy_activity_info"};                                              // of regular activities, whatever has changed
inline constexpr ProxyEvent<> PROXY_UPDATE_LIMIT{"proxy_update_limit"};  // limited activities have begun or ended
}  // namespace AppEvent

class ActivityProxy final : public BasicProxy {
 public:
  ActivityProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message&) override;
  void resetCountSyncData() override;
  void resetAttr() override;

  // Regular activities.
  const std::vector<ActivityInfo>& getActivityInfo() const { return activities_; }  // by `sort`
  const ActivityInfo* getDataById(int activityId) const;
  const ActivityInfo* getDataByCondition(int conditiontype) const;
  static bool isActivityHide(const ActivityInfo& activity);  // nothing is left to take
  static int getRedPoint(const ActivityInfo& activity);      // rewards that wait
  bool isFirstCharge() const;                                // the gift for the first recharge is still ahead
  std::optional<int> getEffectValue(int effecttype) const;   // of a running activity

  // Takes or buys a row, or what a large button stands for, which count from 0. False while a request has no answer.
  bool claim(const ActivityInfo& activity, const ActivityInfo::Effect& row, bool isBuy = false);
  bool claimButton(const ActivityInfo& activity, size_t button);
  bool redeem(const std::string& cdkey);  // a gift code
  void askRanks();                        // the player's, in regular activities
  // The server withdraws those of them that are over for the player.
  void checkEnd(const std::vector<int>& activityIds);

  // Limited activities.
  const std::vector<LimitActivityInfo>& getLimitActivityInfo() const { return limited_; }
  const LimitActivityInfo* getLimitActivityDataByUitype(int uitype) const;  // none while no such activity runs
  const LimitActivityInfo* getLimitActivityInfoById(int activityId) const;
  bool isLimitActivityOpen(int activityId) const;
  // How it goes: the row of its kind's table that it names. None once it is withdrawn.
  Row getRules(TableName table, int activityId, std::string_view column = "effectID") const;
  static void onOpenActivityModule(const LimitActivityInfo& activity, const std::string& panelName = {});

 private:
  enum Opening { REGULAR, LIMITED };
  int activityRedPoint() const;
  ActivityInfo* find(int activityId);
  template <class A>
  void take(std::vector<A>& list, const std::vector<A>& news);
  template <class A>
  void replace(std::vector<A>& list, const std::vector<A>& news);
  void tell();
  void tellLimited();

  void listenToClaims();
  void listenToOpenings();
  void listenToOnlineTime();
  void awaitOpening(Opening which, int id, int seconds);
  void askOpening();
  void askLimitedOpening();
  void awaitRemoval();
  void askRemoval();
  void awaitEnd();
  void onEnd() { tellLimited(); }
  void onOnlineTime(int which, bool isKnown, int64_t seconds);
  void awaitOnlineTime();
  void askOnlineTime();

  std::vector<ActivityInfo> activities_;
  std::vector<LimitActivityInfo> limited_;
  std::map<int, int64_t> removals_;     // when each is withdrawn, by the device's clock
  int opening_[2] = {};                 // what begins next
  std::map<int, int64_t> onlineSince_;  // whence the player's time counts, of an activity or (0) of all
  int onlineNext_ = 0;                  // whose time brings a reward next
  int64_t ranksAt_ = 0;
};
