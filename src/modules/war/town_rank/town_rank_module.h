// The legions that hold most land, with their kings. The map opens the screen when the server has sent the ranking.
#pragma once
#include "component/screen/screen_of.h"
#include "game/proxy/war/city_war_proxy.h"
#include "platform/scene/text.h"

class TownRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TownRankPanel";
  explicit TownRankPanel(const PanelPlace& place);

 private:
  struct LegionRow {
    Node& root;
    Node& own = root.find("own");
    Text& rank = root.find("rankTxt");
    Text& king = root.find("kingTxt");
    Text& legion = root.find("legionTxt");
    Text& vices = root.find("viceTxt");
    Text& area = root.find("areaTxt");
  };
  void onShowHandler() override;
  void setVice(int number, const TownKingInfo* vice);
  void drawLegion(LegionRow& row, const TownRankInfo& info, int index);
};

using TownRankModule = ScreenOf<ModuleShowType::LEFT, TownRankPanel>;
