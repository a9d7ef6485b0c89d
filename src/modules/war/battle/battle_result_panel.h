// What came of a battle: victory with its stars and spoils, or defeat with what would make the player stronger.
#pragma once
#include "modules/war/battle/battle_result_base.h"

class BattleResultPanel final : public BattleResultBase {
 public:
  static constexpr auto NAME = "BattleResultPanel";
  explicit BattleResultPanel(const PanelPlace& place);
  void setSubject(const BattleReport& report);

 private:
  struct Advice {
    Node& root;
    Text& name = root.find("nameLab");
    Text& have = root.find("haveLab");
    Text& num = root.find("numLab");
    ProgressBar& bar = root.find("ProgressBar");
    Text& percent = root.find("perLab");
  };
  void rollStatistics(const BattleRecord& battle);  // their numbers count up from 0
  void playStars(int count);
  void playStar(int star);
  void setStarLight(int star);
  void flushNewLose();  // shows after a defeat what would make the player stronger
  // Fills one piece of advice from its row of FightvalueConfig. Returns the percentage that the player has reached.
  double fillAdvice(Advice& advice, int fightValueId);
  void openTavern();
  void openBarracks();

  Node& victory_ = find("mainPanel/vBg_bg");
  Node& defeat_ = find("mainPanel/fBg_bg");
  Node& statistics_ = find("mainPanel/statistics");
  Text& numTxt_ = find("mainPanel/statistics/numTxt");
  Text& loseTxt_ = find("mainPanel/statistics/loseTxt");
  Text& dodgeTxt_ = find("mainPanel/statistics/dodgeTxt");
  Text& critTxt_ = find("mainPanel/statistics/critTxt");
  Node& failTxt_ = find("mainPanel/failTxt");
  Node& newLostShow_ = find("mainPanel/newLostShow");
  Node& encouragement_ = find("mainPanel/newLostShow/tipTxt");
  std::vector<Advice> advices_ = findNumbered<Advice>("mainPanel/newLostShow/item", 4);
};
