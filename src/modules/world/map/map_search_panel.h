// The cities and resource points near the place that the map shows.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/tab_strip.h"
#include "game/proxy/world/scout_proxy.h"

class MapSearchPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapSearchPanel";
  explicit MapSearchPanel(const PanelPlace& place);

 private:
  struct ResultRow {
    Node& root;
    Node& head = root.find("head");
    Node& boom = root.find("boom");
    Sprite& picture = root.find("picture");
    Text& name = root.find("nameTxt");
    Text& levelOrPlace = root.find("lvTxt");  // the level of a city, or the place of a resource point
    Text& time = root.find("timeTxt");
    Button& watch = root.find("watchBtn");
  };
  void updateTileInfos(const WorldFound& found);
  void onShowHandler() override;
  void showList();
  void drawResult(ResultRow& row, const WorldSearchInfo& info);
  void onSearchOthers();
  void onWatch(WorldTile tile);

  WorldTile searchCentre_;
  std::optional<std::vector<WorldSearchInfo>> found_;  // none until the server has answered
  ListView& list_ = find("list");
  TabStrip& tabs_ = TabStrip::on(find("tabs"));
};
