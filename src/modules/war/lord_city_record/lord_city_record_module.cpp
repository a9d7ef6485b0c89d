#include "modules/war/lord_city_record/lord_city_record_module.h"

#include "game/proxy/war/battle_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

LordCityRecordPanel::LordCityRecordPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("lordCityRecord");
  tabs_.add<LordCityRecordSinglePanel>(TextWords::get(Words::ownReports));
  tabs_.add<LordCityRecordFullPanel>(TextWords::get(371002));  // 本城战报
}

LordCityRecords::LordCityRecords(const PanelPlace& place, LordCityAffairsProxy::Report whose)
    : BasicPanel(place, "WarRecords"), whose_(whose) {
  listen(AppEvent::PROXY_LORDCITYRECORD_UPDATE, &LordCityRecords::draw);
}

void LordCityRecords::onShowHandler() {
  proxy<LordCityAffairsProxy>().askReports(whose_, module<LordCityLists>().cityId());
  draw();
}

void LordCityRecords::draw() {
  fillRows(list_, proxy<LordCityAffairsProxy>().getReports(whose_, module<LordCityLists>().cityId()),
           &LordCityRecords::drawRow);
}

void LordCityRecords::drawRow(FightRow& row, const LordCityReport& report) {
  constexpr int lost = 1;  // in the player's own reports by him, in the others by the attacker
  row.show({.attacker = report.attackerName,
            .attackerLegion = report.attackerLegionName,
            .defender = report.defenderName,
            .defenderLegion = report.defenderLegionName,
            .time = report.time,
            .hasWon = report.result != lost});
  onTap(row.watch, &LordCityRecords::onWatch, report.battleId);
}

void LordCityRecords::onWatch(int battleId) { proxy<BattleProxy>().watchStored(battleId); }
