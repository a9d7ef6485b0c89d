// The marked places of the world map, chosen by their tags. From here the player looks at them on the map.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/world_tile.h"

class CollectionPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "CollectionPanel";
  explicit CollectionPanel(const PanelPlace& place);
  void renderListByType();  // lists the places that have all the chosen tags

 private:
  struct Line {
    Node& root;
    Node& head = root.find("head");
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& pos = root.find("posTxt");
    Text& tags = root.find("tagTxt");
    Button& toMap = root.find("watchBtn");
    Button& details = root.find("listBtn");
  };
  void onShowHandler() override { showTags(); }
  void onHideHandler() override;
  void onTag(int tag);
  void showTags();
  void drawPlace(Line& line, const WorldCollectionInfo& info);
  void showOnMap(WorldTile tile);
  void onDetails(const WorldCollectionInfo& info);

  std::vector<int> chosenTags_;  // if empty, all places are listed
};

class CollectionDetailPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "CollectionDetailPanel";
  explicit CollectionDetailPanel(const PanelPlace& place);
  void setSubject(const WorldCollectionInfo& info);

 private:
  void onHideHandler() override;
  void showTags();
  void onTag(int tag);
  void onDelete();
  std::optional<Offer> removeMarkOffer();
  void remove();

  WorldCollectionInfo info_;
};
