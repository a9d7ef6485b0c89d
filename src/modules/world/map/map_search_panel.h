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
  struct Line {
    Node &head, &picture, &boom;
    Text &name, &level, &time;
    Button& watch;
    explicit Line(Node& row)
        : head(row.find("head")),
          picture(row.find("picture")),
          boom(row.find("boom")),
          name(row.find("nameTxt")),
          level(row.find("lvTxt")),
          time(row.find("timeTxt")),
          watch(row.find("watchBtn")) {}
  };
  void updateTileInfos(const std::vector<WorldSearchInfo>& found);
  void onShowHandler() override;
  void showList();
  void draw(Line& line, const WorldSearchInfo& info);
  void onChange();
  void onWatch(WorldTile tile);

  WorldTile around_;
  std::optional<std::vector<WorldSearchInfo>> found_;  // none before the server's answer
  ListView& list = find("list");
  TabStrip& tabs = TabStrip::on(find("tabs"));
};
