// Legion riches: what the legion gathers, who has gathered it, and the ranking of legions.
#pragma once
#include "component/widget/badge.h"
#include "component/widget/claim_button.h"
#include "game/proxy/events/legion_rich_proxy.h"
#include "modules/events/activity_rank_tab.h"

class LegionRichPanel : public RankedActivityPanel {
 public:
  static constexpr auto NAME = "LegionRichPanel";
  explicit LegionRichPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void updateTips();
};

class LegionRichGatherPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "LegionRichGatherPanel";
  explicit LegionRichGatherPanel(const PanelPlace& place);

 private:
  struct Mission {
    Node& root;
    Node& icon = root.find("icon");
    Badge badge{root.find("btn/badge")};
    Text& name = root.find("nameTxt");
    Text& amount = root.find("bar/num");
    ProgressBar& bar = root.find("bar/bar");
    Button& btn = root.find("btn");
  };
  void draw();
  void onShowHandler() override;
  void drawMission(Mission& row, const LegionRichMission& mission);
  void onMembers(int missionId);
  void onReward(int missionId);
  void claim(int missionId) { proxy<LegionRichProxy>().claim(activityId(), missionId); }
  void onGo();
  ListView& list_ = find("list");
};

using LegionRichRankPanel = PageOf<ActivityRankTab, "LegionRichRankPanel">;

// What each member has gathered for a mission.
class LegionRichDetailPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "LegionRichDetailPanel";
  explicit LegionRichDetailPanel(const PanelPlace& place);
  void setSubject(int missionId);

 private:
  struct Member {
    Node& root;
    Sprite& medal = root.find("medal");
    Text& rank = root.find("rankTxt");
    Text& name = root.find("nameTxt");
    Text& gather = root.find("gatherTxt");
  };
  void draw();
  void drawMember(Member& row, const LegionRichGatherInfo::Member& member);
  int missionId_ = 0;
  ListView& list_ = find("list");
};

using LegionRichModule = ActivityScreenOf<ActivityDefine::LIMIT_LEGIONRICH_ID, LegionRichPanel, LegionRichDetailPanel>;
