// The war arts of a hero.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/heroes/war_art_row.h"
#include "game/proxy/player/role_proxy.h"

class HeroStrategicsPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroStrategicsPanel";
  explicit HeroStrategicsPanel(const PanelPlace& place) : BasicPanel(place) {
    listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroStrategicsPanel::onShowHandler);
    // What war arts add grows with the player's command.
    listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &HeroStrategicsPanel::onShowHandler);
  }

 private:
  void onShowHandler() override;
  void drawArt(WarArtRow& row, const WarArt& art);
  void onArt(int id);
  ListView& artList_ = find("artList");
};
