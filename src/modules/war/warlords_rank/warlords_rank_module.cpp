#include "modules/war/warlords_rank/warlords_rank_module.h"

#include "component/widget/events/ui_rank_panel.h"
#include "framework/string_utils.h"
#include "game/text_words.h"
#include "game/words.h"

WarlordsRankPanel::WarlordsRankPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("rank");
  tabs_.add<WarlordsRankPerPanel>(TextWords::get(280177));     // 个人排行
  tabs_.add<WarlordsRankLegionPanel>(TextWords::get(280178));  // 同盟排行
}

WarlordsRankList::WarlordsRankList(const PanelPlace& place, RankOf ranked)
    : BasicPanel(place, "WarlordsRankList"), ranked_(ranked) {
  const bool ofLegions = ranked == RankOf::LEGIONS;
  listen(ofLegions ? AppEvent::PROXY_WINSRANKLEGIONS : AppEvent::PROXY_WINSRANKMEMBERS, &WarlordsRankList::draw);
  setText("own/rankCaption", ofLegions ? "本盟排名" : TextWords::get(18006));  // 我的排名
  for (const char* caption : {"heading3", "own/valueCaption"})
    setText(caption, ofLegions ? TextWords::get(370089) : "胜场");  // 参战人数
  onHarmlessTap(find("own/rewardBtn"), &WarlordsRankList::onReward);
}

void WarlordsRankList::onShowHandler() {
  ask();
  draw();
}

void WarlordsRankList::update() {
  news_.everyTenSeconds([this] { ask(); });
}

void WarlordsRankList::ask() const {
  if (ranked_ == RankOf::LEGIONS) {
    proxy<LegionWarProxy>().askLegionRanks();
  } else {
    proxy<LegionWarProxy>().askMemberRanks();
  }
}

const std::optional<LegionWarRanks>& WarlordsRankList::ranks() const {
  const auto& war = proxy<LegionWarProxy>();
  return ranked_ == RankOf::LEGIONS ? war.getLegionRanks() : war.getMemberRanks();
}

void WarlordsRankList::draw() {
  const auto& told = ranks();
  ListView& list = find("list");
  for (const char* fact : {"own/rankTxt", "own/valueTxt", "own/fightTxt"}) find(fact)->setVisible(told.has_value());
  if (!told) return list.showWaiting();

  setText("own/rankTxt",
          told->myInfos.rank > 0 ? std::to_string(told->myInfos.rank) : TextWords::get(Words::notRanked));
  setText("own/valueTxt", std::to_string(valueOf(told->myInfos)));
  setText("own/fightTxt", StringUtils::formatNumberByK(double(told->myInfos.capacity)));
  fillRows(list, told->memberInfos, &WarlordsRankList::drawRow);
}

void WarlordsRankList::drawRow(WarRankRow& row, const LegionWarRankInfo& info) {
  // This ranking has two figures: the first column stays empty.
  row.show({.place = info.rank,
            .name = info.name,
            .of = ranked_,
            .columns = {"", std::to_string(valueOf(info)), StringUtils::formatNumberByK(double(info.capacity))}});
}

void WarlordsRankList::onReward() {
  if (const auto& told = ranks()) module().show<UIRankReward>(told->rankingreward);
}
