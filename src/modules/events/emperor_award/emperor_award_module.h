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
  void onChoose(int award);
  void onTake(const Row& award);

  std::vector<Line> lines_ = findNumbered<Line>("line", AWARDS);
};

// What can be chosen of an award, and what the player lacks a level for.
class EmperorAwardPopPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "EmperorAwardPopPanel";
  explicit EmperorAwardPopPanel(const PanelPlace& place);
  void setSubject(int award);

 private:
  void onNews();
  void onRole(const RoleInfoChange& change);
  void arrange();

  struct Line {
    std::string title = {};
    std::vector<ChoiceRewardGroup::Entry> items = {};
    bool isOpen = true;
  };
  struct RowParts {
    Node& root;
    Text& title = root.find("titleTxt");
  };
  void draw();
  void drawLine(RowParts& row, const Line& line);
  void onItem(int id);
  void onSure();

  int award_ = 0;
  size_t most_ = 1;  // how many things can be chosen
  bool isTaken_ = false;
  std::vector<Line> lines_;
  std::vector<int> chosen_;  // rows of ChoiceContentConfig
  ListView& list_ = find("list");
};

using EmperorAwardModule =
    ActivityScreenOf<ActivityDefine::LIMIT_ACTION_EMPEROR_AWARD_ID, EmperorAwardPanel, EmperorAwardPopPanel>;
