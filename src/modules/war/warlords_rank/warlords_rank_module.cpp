#include "modules/war/warlords_rank/warlords_rank_module.h"

#include "component/widget/component_utils.h"
#include "component/widget/events/ui_rank_panel.h"
#include "framework/string_utils.h"
#include "game/text_words.h"

WarlordsRankPanel::WarlordsRankPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("rank");
  tabs_.add<WarlordsRankPerPanel>(TextWords::get(280177));     // 个人排行
  tabs_.add<WarlordsRankLegionPanel>(TextWords::get(280178));  // 同盟排行
}

WarlordsRankList::WarlordsRankList(const PanelPlace& place, RankOf whose)
    : BasicPanel(place, "WarlordsRankList"), whose_(whose) {
  const bool ofLegions = whose == RankOf::LEGIONS;
  listen(ofLegions ? AppEvent::PROXY_WINSRANKLEGIONS : AppEvent::PROXY_WINSRANKMEMBERS, &WarlordsRankList::draw);
  setText("own/rankCaption", TextWords::get(ofLegions ? 330029 : 18006));  // 本盟排名 / 我的排名
  for (const char* caption : {"heading3", "own/valueCaption"})
    setText(caption, TextWords::get(ofLegions ? 370089 : 330030));  // 参战人数 / 胜场
  onTap(find("own/rewardBtn"), &WarlordsRankList::onReward);
}

void WarlordsRankList::onShowHandler() {
  askRanking();
  draw();
}

void WarlordsRankList::update() {
  news_.everyTenSeconds([this] { askRanking(); });
}

void WarlordsRankList::askRanking() const {
  if (whose_ == RankOf::LEGIONS) {
    proxy<LegionWarProxy>().askLegionRanks();
  } else {
    proxy<LegionWarProxy>().askMemberRanks();
  }
}

const std::optional<LegionWarRanks>& WarlordsRankList::ranking() const {
  const auto& war = proxy<LegionWarProxy>();
  return whose_ == RankOf::LEGIONS ? war.getLegionRanks() : war.getMemberRanks();
}

void WarlordsRankList::draw() {
  const auto& ranks = ranking();
  ListView& list = find("list");
  for (const char* fact : {"own/rankTxt", "own/valueTxt", "own/fightTxt"}) find(fact)->setVisible(ranks.has_value());
  if (!ranks) return list.showWaiting();

  const LegionWarRankInfo& own = ranks->myInfos;
  setText("own/rankTxt", ComponentUtils::placeText(own.rank));
  setText("own/valueTxt", std::to_string(valueOf(own)));
  setText("own/fightTxt", StringUtils::formatNumberByK(double(own.capacity)));
  fillRows(list, ranks->memberInfos, &WarlordsRankList::drawRow);
}

void WarlordsRankList::drawRow(WarRankRow& row, const LegionWarRankInfo& info) {
  row.show({.place = info.rank,
            .name = info.name,
            .of = whose_,
            .columns = {"", std::to_string(valueOf(info)), StringUtils::formatNumberByK(double(info.capacity))}});
}

void WarlordsRankList::onReward() {
  if (const auto& ranks = ranking()) module().show<UIRankReward>(ranks->rankingreward);
}
