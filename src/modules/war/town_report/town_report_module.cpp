#include "modules/war/town_report/town_report_module.h"

#include <set>

#include "component/widget/war/town_report_view.h"
#include "game/modules/war.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr int kAttackerWon = 1;

}  // namespace

TownReportModule::TownReportModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<TownReportPanel, TownMyTeamPanel>();
}

// The map opens the screen for a report. Opened by its name alone, the screen has none to show and stays closed.
bool TownReportModule::mayOpenOrSay(const ExtraMsg& extraMsg) {
  const WorldTile* tile = extraMsg.get(Modules::TownReportModule);
  return tile && proxy<CityWarProxy>().getBattleReportInfo(*tile);
}

void TownReportModule::onOpenModule(const ExtraMsg& extraMsg) {
  report_ = *proxy<CityWarProxy>().getBattleReportInfo(*extraMsg.get(Modules::TownReportModule));
  findOwnFights();
}

// The player's own fights are found once and then kept, as a battle may have hundreds of fights.
void TownReportModule::findOwnFights() {
  const std::string& ownName = proxy<RoleProxy>().getRoleName();
  std::set<int64_t> ownTeamIds;
  ownFights_.clear();

  for (const TownFightInfo& fight : report_.townFightInfoList) {
    for (const TownFightTeam* team : {&fight.attackTeam, &fight.defendTeam}) {
      if (team->playerName == ownName) {
        ownFights_.push_back(fight);
        ownTeamIds.insert(team->teamId);
        break;
      }
    }
  }

  ownTeamCount_ = int(ownTeamIds.size());
  for (const auto* idleTeams : {&report_.attackIdleTeamList, &report_.defendIdleTeamList})
    ownTeamCount_ += int(std::ranges::count(*idleTeams, ownName, &TownIdleTeam::playerName));
}

TownReportPanel::TownReportPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("report");
  tabs_.add<TownAllReportPanel>(TextWords::get(471015));     // 总战况
  tabs_.add<TownLegionReportPanel>(TextWords::get(471016));  // 交战记录
  tabs_.keepsTab = true;
}

void TownAllReportPanel::onShowHandler() {
  TownReportView::on(find("report")).show(module<TownReportModule>().report());
}

// ---- the fights

TownLegionReportPanel::TownLegionReportPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("down/ownBtn"), &TownLegionReportPanel::onOwnFights);
}

void TownLegionReportPanel::onShowHandler() {
  const auto& fights = module<TownReportModule>().report().townFightInfoList;
  setText("down/numTxt", std::to_string(module<TownReportModule>().ownTeamCount()));
  fillRows(find("list"), fights, &TownLegionReportPanel::drawFight);
}

void TownLegionReportPanel::drawFight(FightLine& row, const TownFightInfo& fight) {
  row.left.show(fight.attackTeam.playerName, fight.attackTeam.legionName, fight.attackTeam.percent);
  row.right.show(fight.defendTeam.playerName, fight.defendTeam.legionName, fight.defendTeam.percent);
  const bool hasAttackerWon = fight.wins == kAttackerWon;
  const char* picture = hasAttackerWon ? "images/newGui2/font_victory.png" : "images/newGui2/font_fail.png";
  TextureManager::updateImageView(row.result, picture);
}

void TownLegionReportPanel::onOwnFights() { module().show<TownMyTeamPanel>(); }

TownMyTeamPanel::TownMyTeamPanel(const PanelPlace& place) : BasicPanel(place, "OwnFights") {
  setTitle(TextWords::get(Words::ownReports));
}

void TownMyTeamPanel::onShowHandler() {
  const auto& fights = module<TownReportModule>().ownFights();
  setText("numTxt", std::to_string(fights.size()));
  fillRows(find("list"), fights, &TownMyTeamPanel::drawFight);
}

void TownMyTeamPanel::drawFight(FightRow& row, const TownFightInfo& fight) {
  bool isAttacker = fight.attackTeam.playerName == proxy<RoleProxy>().getRoleName();
  row.show({.attacker = fight.attackTeam.playerName,
            .attackerLegion = fight.attackTeam.legionName,
            .defender = fight.defendTeam.playerName,
            .defenderLegion = fight.defendTeam.legionName,
            .hasWon = (fight.wins == kAttackerWon) == isAttacker});
  onTap(row.watch, &TownMyTeamPanel::onWatch, fight.battleId);
}

void TownMyTeamPanel::onWatch(int battleId) {
  proxy<BattleProxy>().watchStored(battleId);
  hide();
}
