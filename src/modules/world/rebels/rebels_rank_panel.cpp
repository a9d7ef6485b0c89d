#include "modules/world/rebels/rebels_rank_panel.h"

#include "component/widget/component_utils.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_tip.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

RebelsRankPanel::RebelsRankPanel(const PanelPlace& place) : BasicPanel(place) {
  tabs_.add(TextWords::get(Words::lord));
  tabs_.add(TextWords::get(Words::legion));
  tabs_.onSelected = handler(this, &RebelsRankPanel::updateUI);
  tabs_.select(PLAYERS);
  onTap(find("own/btnTip"), &RebelsRankPanel::onTip);
  listen(AppEvent::PROXY_REBELS_RANK_UPDATE, &RebelsRankPanel::updateUI);
}

void RebelsRankPanel::onShowHandler() {
  proxy<RebelsProxy>().askRanks();
  updateUI();
}

void RebelsRankPanel::update() {
  news_.everyTenSeconds([] { proxy<RebelsProxy>().askRanks(); });
}

void RebelsRankPanel::updateUI() {
  const auto& role = proxy<RoleProxy>();
  const RebelsProxy::Ranking& ranking = proxy<RebelsProxy>().getRanksData(shownRanking());
  bool isOfLegions = shownRanking() == RebelsRank::LEGION;

  std::string legion = role.getLegionName().empty() ? TextWords::get(401204) : role.getLegionName();  // 暂无同盟
  setText("own/nameTxt", isOfLegions ? legion : role.getRoleName());
  setText("own/rankTxt", ComponentUtils::placeText(ranking.own));
  setText("own/scoreTxt", std::to_string(RebelsProxy::getKillScoreByKillInfo(ranking.kills)));
  RichLabel::on(find("own/killTxt")).setString({RebelsProxy::getRichTextInfoByKillInfo(ranking.kills)});

  for (const char* fact : {"own/rankTxt", "own/scoreTxt", "own/killTxt"})
    find(fact)->setVisible(ranking.ranks.has_value());

  const std::string ranked = TextWords::get(isOfLegions ? Words::legion : Words::lord);
  setText("nameCaption", ranked);
  setText("emptyTxt", "还没有" + ranked + "上榜");
  fillRows(svRank_, ranking.ranks, &RebelsRankPanel::drawRank);
}

void RebelsRankPanel::drawRank(RankRow& row, const RebelsRankInfo& info) {
  ComponentUtils::renderPlace(row.medal, row.rank, info.rank);
  row.root.find("own")->setVisible(info.rank == proxy<RebelsProxy>().getRanksData(shownRanking()).own);
  row.name.setText(info.name);
  RichLabel::on(row.kills).setString({RebelsProxy::getRichTextInfoByKillInfo(info.killInfos)});
  row.score.setText(std::to_string(RebelsProxy::getKillScoreByKillInfo(info.killInfos)));
}

// 剿灭叛军获得积分，积分越高排名越靠前
void RebelsRankPanel::onTip() { UITip::showTexts(401410, 401410, Words::notice); }
