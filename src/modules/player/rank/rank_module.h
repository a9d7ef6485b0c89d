// The rankings of the whole server, and who holds its resource points.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/tab_strip.h"
#include "game/proxy/player/rank_proxy.h"

class RankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "RankPanel";
  explicit RankPanel(const PanelPlace& place);
  void update() override;

 private:
  struct PlayerLine {
    Node& root;
    Sprite& medal = root.find("medal");
    Text& rank = root.find("rankTxt");
    Text& name = root.find("nameTxt");
    Text& third = root.find("thirdTxt");  // the player's level or legion
    Text& value = root.find("valueTxt");
    Node& own = root.find("own");
  };
  struct PointLine {  // a resource point with its holders
    Node& root;
    Sprite& picture = root.find("picture");
    Text& name = root.find("nameTxt");
    Text& holder1 = root.find("holder1");
    Text& holder2 = root.find("holder2");
    Text& holder3 = root.find("holder3");
  };
  void onShowHandler() override;
  void onHideHandler() override { tabs_.select(0); }
  void onAfterActionHandler() override { refresh(); }
  void refresh();
  void showOwnPlace(const RankListInfo* ranks);
  PowerRankInfo withCurrentValues(PowerRankInfo own) const;
  void drawPlayer(PlayerLine& line, const PowerRankInfo& ranked);
  void drawPoint(PointLine& line, const WorldResRankInfo& point);
  void onPlayer(Id playerId);
  std::string valueText(int64_t value) const;
  int chosenType() const;  // the type of the ranking that the chosen tab shows

  TabStrip& tabs_ = TabStrip::on(find("tabs"));
  Text& placeTxt_ = find("own/rankTxt");
  Text& captionTxt_ = find("own/rankCaption");
  Text& factsTxt_ = find("own/factsTxt");
  ListView& list_ = find("list");
  ListView& points_ = find("points");
  int openSeconds_ = 0;  // since the rankings were opened
};

using RankModule = ScreenOf<ModuleShowType::LEFT, RankPanel>;
