// Who has killed most in this raid, players and legions.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/tab_strip.h"
#include "component/widget/war/ranking_news.h"
#include "game/proxy/world/rebels_proxy.h"
#include "platform/scene/text.h"

class RebelsRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "RebelsRankPanel";
  explicit RebelsRankPanel(const PanelPlace& place);

 private:
  enum Side { PLAYERS, LEGIONS };  // the tabs
  struct Place {
    Node& root;
    Sprite& medal = root.find("medal");
    Text& rank = root.find("rankTxt");
    Text& name = root.find("nameTxt");
    Text& kills = root.find("killTxt");
    Text& score = root.find("scoreTxt");
  };
  void updateUI();
  void onShowHandler() override;
  void onHideHandler() override { sides_.select(PLAYERS); }
  void update() override;
  void onSide();
  void drawPlace(Place& row, const RebelsRankInfo& info);
  void onTip();

  TabStrip& sides_ = TabStrip::on(find("sides"));
  ListView& svRank_ = find("svRank");
  RebelsRank side_ = RebelsRank::PLAYER;
  RankingNews news_;
};
