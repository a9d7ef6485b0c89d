// The expedition's popups: who got how far, fights to be watched again, what can be won, and what a sweep has brought.
#pragma once
#include "component/screen/basic_module.h"
#include "framework/table.h"
#include "game/proxy/war/limit_exp_proxy.h"
#include "platform/scene/text.h"

class LimitExpRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LimitExpRankPanel";
  explicit LimitExpRankPanel(const PanelPlace& place);
  void setSubject(const LimitExpInfo& info);

 private:
  struct Line {
    Node& root;
    Sprite& medal = root.find("indexImg");
    Text& index = root.find("index");
    Text& name = root.find("name");
    Text& fight = root.find("fight");
    Text& grade = root.find("grade");
  };
  void drawRank(Line& line, const LimitExpInfo::Rank& rank);
  ListView& list_ = find("list");
};

class LimitExpReplayPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LimitExpReplayPanel";
  explicit LimitExpReplayPanel(const PanelPlace& place);
  void setSubject(const LimitExpInfo& info);

 private:
  void showPass(Node& row, const LimitExpInfo::Pass& pass);
  void onReplay(int battleId);
};

class LimitExpRewardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LimitExpRewardPanel";
  explicit LimitExpRewardPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Text& title = root.find("titleTxt");
  };
  void onShowHandler() override;
  void drawLayer(Line& line, const Row& layer);
};

class LimitExpSweepRewardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LimitExpSweepRewardPanel";
  explicit LimitExpSweepRewardPanel(const PanelPlace& place);
  void setSubject(const std::vector<RewardItem>& rewards);
};
