#include "modules/war/warlords_rank/warlords_rank_module.h"

#include "component/widget/events/ui_rank_panel.h"
#include "framework/string_utils.h"
#include "game/text_words.h"

WarlordsRankPanel::WarlordsRankPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("rank");
  tabs.add<WarlordsRankPerPanel>(TextWords::get(280177));
  tabs.add<WarlordsRankLegionPanel>(TextWords::get(280178));
}

WarlordsRankList::WarlordsRankList(const PanelPlace& place, bool ofLegions)
    : BasicPanel(place, "WarlordsRankList"), ofLegions_(ofLegions) {
  listen(ofLegions ? AppEvent::PROXY_WINSRANKLEGIONS : AppEvent::PROXY_WINSRANKMEMBERS, &WarlordsRankList::onRanks);
  for (const char* caption : {"heading3", "own/valueCaption"}) setText(caption, ofLegions ? "参战人数" : "胜场");
  onTap(find("own/rewardBtn"), &WarlordsRankList::onReward);
}

void WarlordsRankList::onShowHandler() {
  ofLegions_ ? proxy<LegionWarProxy>().askLegionRanks() : proxy<LegionWarProxy>().askMemberRanks();
}
void WarlordsRankList::onRanks(const LegionWarRanks& ranks) {
  rewards_ = ranks.rankingreward;
  setText("own/rankTxt", ranks.myInfos.rank > 0 ? std::to_string(ranks.myInfos.rank) : "未上榜");
  setText("own/valueTxt", std::to_string(valueOf(ranks.myInfos)));
  setText("own/fightTxt", StringUtils::formatNumberByK(double(ranks.myInfos.capacity)));
  rows(find("list"), ranks.memberInfos, &WarlordsRankList::draw);
}
void WarlordsRankList::draw(WarRankRow& row, const LegionWarRankInfo& info) {
  row.show(info.rank, info.name,
           {"", std::to_string(valueOf(info)), StringUtils::formatNumberByK(double(info.capacity))});
}
void WarlordsRankList::onReward() {
  if (rewards_) module().show<UIRankReward>(*rewards_);
}
