// The towns that the player's legion holds or fights for, and how often it may still declare war. A tap on one shows it
// on the map.
#pragma once
#include "component/widget/tip_popup.h"
#include "game/proxy/war/city_war_proxy.h"
#include "platform/scene/list_view.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class MapMyTownPanel : public TipPopup {
 public:
  static void show() { open<MapMyTownPanel>("MapMyTownPanel"); }
  explicit MapMyTownPanel(Node& layout);

 private:
  struct TownRow {
    Node& root;
    Text& nameTxt = root.find("nameTxt");
    Text& posTxt = root.find("posTxt");
    Sprite& townImg = root.find("townImg");
    Sprite& stateImg = root.find("stateImg");
  };
  void onWarsChanged();
  void showBadge();
  void onUpdateMyTownPanel();
  void drawTown(TownRow& row, const TownInfo& town);
  void onItemImg(WorldTile tile);

  ListView& listView_ = find("listView");
};
