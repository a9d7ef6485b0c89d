// A town: who holds it, what it gives, and the war that legions declare on it. The panel shows each change at once.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/war/city_war_proxy.h"

class MapCityWarPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapCityWarPanel";
  explicit MapCityWarPanel(const PanelPlace& place);
  void updateCityWarInfo();
  void update() override { showState(); }

 private:
  void onShowHandler() override;
  void onHideHandler() override;
  // The battle report or the trade that the player has asked for has come.
  void onOpenTownReportModule(WorldTile tile);
  void onOpenTownTradeModule(int townId);

  // The town is CityWarProxy::getTown(), which is known before the panel opens.
  Row config() const;            // the town's row in TownWarConfig
  bool isInWarOnLegion() const;  // whether the player's legion has declared war on it
  bool isHeldByOwnLegion() const;

  void showState();
  void showPeace(const TownState& town);
  void showWar(const TownState& town);
  void setBtnShow(int status);  // shows the buttons that fit the town's status
  void showDeclarationsLeft();  // how often the legion may still declare war today

  void onWarOn();  // declares war
  void onAttack();
  void onDefend();
  void prepareTeam(int marchTime);
  void onTrade();
  void onReport();

  Button& warOnBtn_ = find("warOnBtn");
  Button& attackBtn_ = find("attackBtn");
  Button& defenseBtn_ = find("defenseBtn");
  Button& tradeBtn_ = find("tradeBtn");
};
