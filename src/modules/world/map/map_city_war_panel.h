// A town: who holds it, what it gives, and the war over it, which legions declare. The panel follows the news.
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
  void onOpenTownReportModule(WorldTile tile);  // the report that was asked for has come
  void onOpenTownTradeModule(int townId);
  Row config() const;
  bool isInWarOnLegion() const;  // the player's legion has declared war
  bool isHeldByOwnLegion() const;
  void showState();
  void showPeace(const TownState& town);
  void showWar(const TownState& town);
  void setBtnShow(int status);
  void showTimes();
  void onWarOn();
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
