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
  enum Tab { PLAYERS, LEGIONS };
  struct RankRow {
    Node& root;
    Sprite& medal = root.find("medal");
    Text& rank = root.find("rankTxt");
    Text& name = root.find("nameTxt");
    Text& kills = root.find("killTxt");
    Text& score = root.find("scoreTxt");
  };
  void updateUI();
  RebelsRank shownRanking() const { return tabs_.selected() == PLAYERS ? RebelsRank::PLAYER : RebelsRank::LEGION; }
  void onShowHandler() override;
  void onHideHandler() override { tabs_.select(PLAYERS); }
  void update() override;
  void drawRank(RankRow& row, const RebelsRankInfo& info);
  void onTip();

  TabStrip& tabs_ = TabStrip::on(find("sides"));
  ListView& svRank_ = find("svRank");
  RankingNews news_;
};
