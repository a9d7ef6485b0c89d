// Five awards for what was recharged today. Some let the player choose a part of them.
#pragma once
#include "game/reward_manager.h"
#include "modules/events/activity_module.h"

struct RoleInfoChange;

class EmperorAwardPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "EmperorAwardPanel";
  explicit EmperorAwardPanel(const PanelPlace& place);

 private:
  static constexpr int AWARDS = 5;
  struct Line {
    Node& root;
    Sprite& ground = root.find("ground");
    Text& need = root.find("needTxt");
    Node& taken = root.find("taken");
    Node& choice = root.find("choice");
    Sprite& choiceImg = root.find("choice/img");
    Button& takeBtn = root.find("takeBtn");
  };
  void draw();
  void onShowHandler() override { draw(); }
  void drawAward(Line& line, const Row& award);
  void drawChoice(Line& line, const Row& award);
  void onHelp();
  void onChoose(int awardId);
  void onTake(const Row& award);

  std::vector<Line> lines_ = findNumbered<Line>("line", AWARDS);
};

// The items of an award among which the player chooses, and those for which his level is too low.
class EmperorAwardPopPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "EmperorAwardPopPanel";
  explicit EmperorAwardPopPanel(const PanelPlace& place);
  void setSubject(int awardId);

 private:
  void onAwardsChanged();
  void onRole(const RoleInfoChange& change);
  void arrangeRows();

  struct ItemRow {  // as many items as the list shows side by side
    std::string title = {};
    std::vector<ChoiceRewardGroup::Entry> items = {};
    bool isOpen = true;  // whether the player's level allows him to choose them
  };
  struct RowWidgets {
    Node& root;
    Text& title = root.find("titleTxt");
  };
  void draw();
  void drawRow(RowWidgets& widgets, const ItemRow& row);
  void onItem(int id);
  void onSure();

  int awardId_ = 0;
  size_t choiceCount_ = 1;  // how many items the player has to choose
  bool isTaken_ = false;
  std::vector<ItemRow> rows_;
  std::vector<int> chosen_;  // rows of ChoiceContentConfig
  ListView& list_ = find("list");
};

using EmperorAwardModule =
    ActivityScreenOf<ActivityDefine::LIMIT_ACTION_EMPEROR_AWARD_ID, EmperorAwardPanel, EmperorAwardPopPanel>;
