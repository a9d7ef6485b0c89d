// The battle for a lord city: what still stands of its boss and its wall, how long it lasts, who holds the city, and
// what the player can do about it.
#pragma once
#include <set>

#include "game/proxy/war/lord_city_proxy.h"
#include "modules/war/lord_city/lord_city_module.h"
#include "platform/scene/button.h"
#include "platform/scene/effect.h"

class LordCityBattlePanel : public LordCityScreen {
 public:
  static constexpr auto NAME = "LordCityBattlePanel";
  explicit LordCityBattlePanel(const PanelPlace& place);
  void update() override;

 private:
  enum class Phase { TRUCE, READY, BATTLE };
  void onCityInfoUpdate(int cityId);
  void onDefTeamDie(int cityId);
  void onShowHandler() override;
  void onHideHandler() override;
  void drawState();
  void showHealth();
  void updateSituation();  // the time left, the player's side, and a hint at what he can do now
  void updateNews();
  void playVictoryEffect();
  std::string newsText() const;
  Phase phase() const;

  void openDefenders();
  void onBuff();
  void onRecord();
  void onRank();

  int cityId_ = 0;
  bool isRedrawPlanned_ = false;  // drawState() is called before the next frame
  std::string shownNews_;
  int shownSide_ = -1;  // the player's side as sideImg_ shows it; -1: it hasn't been drawn yet
  std::weak_ptr<Node> hitEffect_;
  struct Health {
    int64_t boss = 0, wall = 0;
  };
  std::map<int, Health> shownHealth_;  // by city
  std::set<int> watchedWars_;          // the cities whose war the player has looked at and that are still at war
  Sprite& sideImg_ = find("city/sideImg");
  Effect& hint_ = find("city/hint");
  Effect& knife_ = find("city/knife");
  Effect& armies_ = find("city/armies");
  Text& nameTxt_ = find("facts/nameTxt");
  Text& hpTxt_ = find("facts/well/hpTxt");
  Text& timeTxt_ = find("facts/timeTxt");
  Text& newsTxt_ = find("news/txt");
  ProgressBar& bar_ = find("facts/well/bar");
  Node& newsPanel_ = find("news");
};
