// What the player does in the battle for a lord city: the list of its defenders, whom he attacks one by one or joins,
// the team for that, skills bought for the time of the war, and who may take part at all.
#pragma once
#include "component/widget/army/ui_team_mi_panel.h"
#include "component/widget/question.h"
#include "component/widget/war/inspire_row.h"
#include "component/widget/war/rank_row.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "modules/war/lord_city/lord_city_module.h"

// The defenders: attackers fight them, and members of the legion that holds the city join them.
class LordCityDefeatPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityDefeatPanel";
  explicit LordCityDefeatPanel(const PanelPlace& place);

 private:
  using Rest = LordCityBattleProxy::Rest;
  struct Defender {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Text& power = root.find("fightTxt");
    Node& fight = root.find("fightBtn");
  };
  void onShowHandler() override;
  void update() override;
  void onCity();
  void draw();
  void drawDefender(Defender& row, const LordCityDefender& who);
  void showWall();
  void showInfo();

  int whyNoPart() const;  // the text that says why, or 0
  std::optional<Offer> attackOffer(const LordCityDefender& whom);
  std::optional<Offer> defenceOffer();
  // Opens the panel for the team that attacks `whom` or, if there is none, defends the city.
  void setTeam(const std::optional<LordCityDefender>& whom);
  std::optional<Offer> withdrawalOffer() const;
  std::optional<Offer> endOfRestOffer(Rest rest) const;

  int cityId_ = 0;
  bool isOwn_ = false;  // the player's legion holds the city
  ListView& list_ = find("list");
};

class LordCityTeamSetPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityTeamSetPanel";
  explicit LordCityTeamSetPanel(const PanelPlace& place);
  // The team is to attack `whom` or, if there is none, to defend the city.
  void setSubject(int cityId, const std::optional<LordCityDefender>& whom);

 private:
  void onProtect(const TeamSlots& team);
  void onFight(const TeamSlots& team);
  void onDefenders();
  int cityId_ = 0;
  std::optional<LordCityDefender> whom_;
  UITeamMiPanel form_{*this, find("form")};
};

class LordCityBuffPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityBuffPanel";
  explicit LordCityBuffPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void draw(InspireRow& row, const LordCityInspireBuff& buff);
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
  void draw(WarRankRow& row, const LordCityPowerInfo& legion);
};
