// What the player does in the battle for a lord city: the list of its defenders, whom he attacks one by one or joins,
// the team that he sends, skills bought for the time of the war, and the list of those who may take part at all.
#pragma once
#include "component/widget/army/ui_team_mi_panel.h"
#include "component/widget/question.h"
#include "component/widget/war/inspire_row.h"
#include "component/widget/war/rank_row.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "modules/war/lord_city/lord_city_module.h"

// The list of the city's defenders: attackers fight them, and members of the legion that holds the city join them.
class LordCityDefeatPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityDefeatPanel";
  explicit LordCityDefeatPanel(const PanelPlace& place);

 private:
  using Rest = LordCityBattleProxy::Rest;
  struct DefenderRow {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Text& power = root.find("fightTxt");
    Node& fight = root.find("fightBtn");
  };
  void onShowHandler() override;
  void update() override;
  void onCityUpdate();
  void draw();
  void drawDefender(DefenderRow& row, const LordCityDefender& defender);
  void showWall();
  void showInfo();

  int whyNoPart() const;  // the text that says why the player can't take part, or 0
  std::optional<Offer> attackOffer(const LordCityDefender& target);
  std::optional<Offer> defenceOffer();
  // Opens the panel for the team that attacks `target` or, if there is none, defends the city.
  void openTeamPanel(const std::optional<LordCityDefender>& target);
  std::optional<Offer> withdrawTeamOffer() const;
  std::optional<Offer> endRestOffer(Rest rest) const;

  int cityId_ = 0;
  bool isOwn_ = false;  // the player's legion holds the city
  ListView& list_ = find("list");
};

class LordCityTeamSetPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityTeamSetPanel";
  explicit LordCityTeamSetPanel(const PanelPlace& place);
  // The team is to attack `target` or, if there is none, to defend the city.
  void setSubject(int cityId, const std::optional<LordCityDefender>& target);

 private:
  void sendDefenceTeam(const TeamSlots& team);
  void sendAttackTeam(const TeamSlots& team);
  void onDefenders() { whenSeen(handler(this, &LordCityTeamSetPanel::closeIfTargetGone)); }
  void closeIfTargetGone();
  int cityId_ = 0;
  std::optional<LordCityDefender> target_;
  UITeamMiPanel form_{*this, find("form")};
};

class LordCityBuffPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityBuffPanel";
  explicit LordCityBuffPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void drawBuff(InspireRow& row, const LordCityInspireBuff& buff);
  std::optional<Offer> nextLevelOffer(int inspireId) const;
  int cityId_ = 0;
};

class LordCityPowerPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityPowerPanel";
  explicit LordCityPowerPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void refresh();
  void drawLegion(WarRankRow& row, const LordCityPowerInfo& legion);
};
