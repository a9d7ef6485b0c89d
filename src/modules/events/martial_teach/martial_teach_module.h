// The martial teaching: three teachers, what their lessons bring, and the ranking of those who learn most.
#pragma once
#include "game/proxy/events/martial_teach_proxy.h"
#include "modules/events/activity_rank_tab.h"

class MartialTeachModule : public ActivityModule {
 public:
  MartialTeachModule();
  std::optional<int64_t> points() const override {
    return proxy<MartialTeachProxy>().recordOf(activityId()).learnTimes;
  }
};

class MartialTeachPanel : public RankedActivityPanel {
 public:
  static constexpr auto NAME = "MartialTeachPanel";
  explicit MartialTeachPanel(const PanelPlace& place);
};

class MartialMainPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "MartialMainPanel";
  explicit MartialMainPanel(const PanelPlace& place);

 private:
  static constexpr int TEACHERS = 3, LESSONS = 3, REWARDS = 4;
  struct Teacher {
    Node& root;
    Button& btn = root.find("btn");
    Sprite& word = root.find("btn/word");
  };
  struct Lesson {
    Node& root;
    Button& btn = root.find("btn");
    Node& price = root.find("price");
  };
  WinningsShown afterMartiallearn(const MartialLesson& lesson);
  void updateMartialView();
  void updateRankData(int rankedId);
  void startAnew() override;
  void onShowHandler() override { updateMartialView(); }
  Row teacher(int index) const;  // his row of MartialTeachConfig
  int priceOf(int lesson) const;
  void updateTypeReward();  // draws what depends on the chosen teacher
  void fadeInRewards();
  void chooseTypeHandler(int index);  // the player chooses a teacher
  std::optional<Offer> takeLessonsOffer(int lesson) const;
  void flyRewardsToBag(const MartialLesson& lesson);
  void onLearned();

  int teacherIndex_ = 0;  // of the chosen teacher
  Sprite& portrait_ = find("portrait");
  Text& learnTip_ = find("learnTip");
  Node& rewards_ = find("rewards");
  Node& light_ = find("light");
  std::vector<Teacher> teachers_ = findNumbered<Teacher>("teacher", TEACHERS);
  std::vector<Lesson> lessons_ = findNumbered<Lesson>("lesson", LESSONS);
};

using MartialRankPanel = PageOf<ActivityRankTab, "MartialRankPanel">;
