#include "modules/war/lord_city_rank/lord_city_rank_module.h"

#include "component/widget/events/ui_rank_panel.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/text_words.h"

LordCityRankPanel::LordCityRankPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("lordCityRank");
  tabs_.add<LordCityRankSinglePanel>(TextWords::get(371003));  // 个人排行
  tabs_.add<LordCityRankLegionPanel>(TextWords::get(371004));  // 同盟排行
}

LordCityRankList::LordCityRankList(const PanelPlace& place, RankOf ranked)
    : BasicPanel(place, "LordCityRankList"), ranked_(ranked) {
  listen(AppEvent::PROXY_LORDCITYRANK_UPDATE, &LordCityRankList::draw);
  setText("heading5", TextWords::get(371005));  // 战绩
  tabs_.add(TextWords::get(371007));            // 本盟
  tabs_.add(TextWords::get(499));               // 全部
  tabs_.onSelected = handler(this, &LordCityRankList::onTab);
  tabs_.select(OWN_LEGION);
  find("sides")->setVisible(ranked == RankOf::PLAYERS);
  find("rewards")->setVisible(ranked == RankOf::LEGIONS);
  onTap(find("rewards/rewardBtn"), &LordCityRankList::onReward);
}

void LordCityRankList::onShowHandler() {
  askRanking();
  draw();
}

void LordCityRankList::update() {
  news_.everyTenSeconds([this] { askRanking(); });
}

void LordCityRankList::onTab() {
  if (isVisible()) onShowHandler();
}

LordCityAffairsProxy::Rank LordCityRankList::shownRanking() const {
  if (ranked_ == RankOf::LEGIONS) return Rank::LEGIONS;
  return tabs_.selected() == OWN_LEGION ? Rank::MEMBERS : Rank::PLAYERS;
}

void LordCityRankList::draw() {
  const auto* ranks = proxy<LordCityAffairsProxy>().getRankMap(shownRanking(), cityId());
  if (!ranks) return list_.showWaiting();
  fillRows(list_, valuesOf(*ranks), &LordCityRankList::drawRow);
}

void LordCityRankList::drawRow(WarRankRow& row, const LordCityRankEntry& entry) {
  row.show({.place = entry.rank,
            .name = entry.name,
            .of = ranked_,
            .columns = {std::to_string(entry.level), std::to_string(entry.times), std::to_string(entry.score)}});
}

void LordCityRankList::onReward() {
  Row city = ConfigDataManager::find(ConfigData::CityBattleConfig, cityId());
  Row ranking = ConfigDataManager::find(ConfigData::CurrentRankingConfig, city.num("rankingID"));
  module().show<UIRankReward>(ranking.num("rankingreward"));
}
