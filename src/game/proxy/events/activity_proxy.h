// The activities that the server runs now and then. Regular ones are listed, limited ones have screens of their own.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/request_order.h"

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
  int activityId = 0, uitype = 0, reveal = 0, conditiontype = 0;
  std::vector<Effect> effectInfos;
  std::vector<Button> buttons;
  FIELDS(activityId, uitype, reveal, conditiontype, effectInfos, buttons)
};
struct LimitActivityInfo {
  int activityId = 0, uitype = 0;
  int effectId = 0, rankId = 0;  // what it goes by, in the tables of its kind and of rankings; rankId 0: none
  int64_t startTime = 0, endTime = 0;
  int ordnanceTime = 0;  // free forgings used today
  FIELDS(activityId, uitype, effectId, rankId, startTime, endTime, ordnanceTime)
};
// For which limited activity its screen is opened.
struct ActivityOpen {
  int activityId = 0;
};

// Kinds of activities: the conditiontype of regular ones, the uitype of limited ones.
struct ActivityDefine {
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

// Cards that are paid for once and give something every day.
struct ChargeCardInfo {
  int id = 0, remainTimes = 0, isGet = 0;
  FIELDS(id, remainTimes, isGet)
};
struct ChargeCardOpenInfo {
  std::vector<int> id;                         // for sale
  std::vector<ChargeCardInfo> chargeCardInfo;  // the player's own
  FIELDS(id, chargeCardInfo)
};

// A place in the ranking of an activity or a battle.
struct ActivityRankInfo {
  int rank = 0;  // 0: none
  std::string name = {};
  int level = 0;
  int64_t rankValue = 0;
  FIELDS(rank, name, level, rankValue)
};
struct ActivityRanking {
  std::vector<ActivityRankInfo> activityRankInfos;
  ActivityRankInfo myRankInfo;
  FIELDS(activityRankInfos, myRankInfo)
};

// Who has got something from a red packet that the server announced in the chat, and what the player has.
struct RedPackageView {
  struct Grab {
    std::string name;
    int64_t num = 0;
    FIELDS(name, num)
  };
  std::vector<Grab> rbrInfo;
  std::string name;     // who gave it
  int64_t showNum = 0;  // 0: nothing
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_ACTIVITY_WEEKCARD_UPDATE{"proxy_activity_weekcard_update"};
inline constexpr ProxyEvent<> PROXY_UPDATE_LIMIT{"proxy_update_limit"};  // limited activities have begun or ended
inline constexpr ProxyEvent<int> PROXY_UPDATE_ACTIVITY_RANK{"proxy_update_activity_rank"};  // of which activity
inline constexpr ProxyEvent<RedPackageView> PROXY_SHOW_REDPKGVIEW{"proxy_show_redpkgview"};
}  // namespace AppEvent

class ActivityProxy final : public BasicProxy {
 public:
  ActivityProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::vector<ActivityInfo>& getActivityInfo() const { return activities_; }
  const ActivityInfo* getDataByCondition(int conditiontype) const;
  bool isWeekCardOpen() const;                    // for sale
  const ChargeCardInfo* getWeekCardInfo() const;  // the player's
  const std::vector<LimitActivityInfo>& getLimitActivityInfo() const { return limited_; }
  const LimitActivityInfo* getLimitActivityDataByUitype(int uitype) const;  // none while no such activity runs
  const LimitActivityInfo* getLimitActivityInfoById(int activityId) const;
  bool isLimitActivityOpen(int activityId) const;
  // The screen of a kind of limited activities; empty for none.
  static std::string_view getLimitActivityModuleNameByUiType(int uitype);
  static void onOpenActivityModule(const LimitActivityInfo& activity, const std::string& panelName = {});
  std::optional<int> getEffectValue(int effecttype) const;  // of a running activity

  void askRanking(int activityId);
  const ActivityRanking& getRankInfoById(int activityId) const;  // as last heard

  // A share of such a packet, answered by PROXY_SHOW_REDPKGVIEW.
  void grabPackage(int64_t id, const std::string& from) { askAbout<230018>(from, WhichPackage{id}); }

 private:
  struct WhichPackage {
    int64_t Id = 0;
    FIELDS(Id)
  };
  int activityRedPoint() const;
  void forgetRequests() override;

  std::vector<ActivityInfo> activities_;
  std::vector<LimitActivityInfo> limited_;
  ChargeCardOpenInfo cards_;
  std::map<int, ActivityRanking> rankings_;
  RequestOrder<int> rankingsAsked_;
};
