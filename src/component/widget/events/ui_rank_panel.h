// The ranking of an activity: the player's own place, everyone's, and what there is to win.
//
//   UITabRankPanel rank_{*this, find("rank")};              // on a page's own "rankList"
//   rank_.updateData({.activityRankInfos = infos, .myRankInfo = mine, .rankID = group});
//   module().show<UIRankPanel>(data);                       // a screen of its own
#pragma once
#include "component/screen/basic_panel.h"
#include "framework/table.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"

struct RankPanelData {
  std::optional<std::vector<ActivityRankInfo>> activityRankInfos = {};  // none: the server hasn't sent them yet
  ActivityRankInfo myRankInfo = {};
  // Shown in place of myRankInfo's score, which may be older.
  std::optional<int64_t> ownScore = {};
  std::string tipText = {};
  // The rewards: rankingreward of CRankingRewardConfig. An activity's rankId is something else.
  int rankID = 0;
  std::string titleText = {};  // what the scores are called, if not 积分
  std::string levelText = {};  // the heading above the levels, if they show something else
  bool isShort = false;        // large scores are shortened, as in 1.25M
};

class UITabRankPanel : public BasicComponent {
 public:
  UITabRankPanel(BasicPanel& owner, Node& place);
  void updateData(const RankPanelData& data);
  // Shows an activity's ranking as the server last sent it. `points`: the player's own score, if that is newer.
  void show(const LimitActivityInfo& activity, std::optional<int64_t> points = {});

 private:
  struct Place {
    Node& root;
    Sprite& medal = root.find("medal");
    Text& rank = root.find("rankTxt");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Text& value = root.find("valueTxt");
    Node& own = root.find("own");
  };
  void showOwnLevel();
  void drawPlace(Place& place, const ActivityRankInfo& info);
  std::string scoreText(int64_t score) const;
  void onReward();
  void onTip();

  BasicPanel& owner_;
  int rankID_ = 0;
  std::string tipText_;
  bool isShort_ = false;
  ListView& list_ = find("list");
};

class UIRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UIRankPanel";
  explicit UIRankPanel(const PanelPlace& place);
  void setSubject(const RankPanelData& data) { rank_.updateData(data); }

 private:
  UITabRankPanel rank_{*this, find("rank")};
};

// What some places win: a row of CRankingRewardConfig on a "rewardTier" of a list.
struct RewardTier {
  Node& root;
  void show(const Row& places);
};

// What the places of a ranking win.
class UIRankReward : public BasicPanel {
 public:
  static constexpr auto NAME = "UIRankReward";
  explicit UIRankReward(const PanelPlace& place);
  void setSubject(int rankID);  // rankingreward of CRankingRewardConfig
};
