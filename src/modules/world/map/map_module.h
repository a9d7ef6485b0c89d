// The world map, which takes the home city's place on the screen. To show a place of it: ModuleJumpManager::showTile.
#pragma once
#include "component/screen/basic_module.h"
#include "modules/world/map/tile_actions.h"

class MapModule : public BasicModule {
 public:
  MapModule();
  TileActions actions{*this};

 private:
  void onPlayerInfo(const PlayerBriefInfo& info) { actions.onPlayerInfo(info); }
  void onSpyOffer(const SpyOffer& offer) { actions.onSpyOffer(offer); }
  void onSpied(const MailOpen& report) { actions.onSpied(report); }
  void onTownChanged();
  void onTownRanks();
  void onEmperorCityReceived();
  void onEmperorCityChanged(WorldTile tile);
  void readGround(const ExtraMsg&) override;
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onOpenedAgain(const ExtraMsg&) override {}  // the map has moved already, see WorldProxy::showTile
  void onHideModule() override;
  void enterScenes();  // tells the server that the player looks at the map now
  void onLinkRenewed();
  void noteFirstEntry();
};
