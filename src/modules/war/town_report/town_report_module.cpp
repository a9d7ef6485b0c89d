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
  addPanels<TownReportPanel, TownAllReportPanel, TownLegionReportPanel, TownMyTeamPanel>();
}

// The map opens the screen for a report. Opened by its name alone, the screen has none to show and stays closed.
bool TownReportModule::mayOpenOrSay(const ExtraMsg& extraMsg) {
  const WorldTile* tile = extraMsg.get(Modules::TownReportModule);
  return tile && proxy<CityWarProxy>().getBattleReportInfo(*tile);
}

void TownReportModule::onOpenModule(const ExtraMsg& extraMsg) {
  report_ = *proxy<CityWarProxy>().getBattleReportInfo(*extraMsg.get(Modules::TownReportModule));
  findOwn();
}

// Finds the player's own fights once for all that is shown of them: a battle may have hundreds.
void TownReportModule::findOwn() {
  const std::string& own = proxy<RoleProxy>().getRoleName();
  std::set<int64_t> teams;
  ownFights_.clear();

  for (const TownFightInfo& fight : report_.townFightInfoList) {
    for (const TownFightTeam* team : {&fight.attackTeam, &fight.defendTeam}) {
      if (team->playerName == own) {
        ownFights_.push_back(fight);
        teams.insert(team->teamId);
        break;
      }
    }
  }

  ownTeams_ = int(teams.size());
  for (const auto* idle : {&report_.attackIdleTeamList, &report_.defendIdleTeamList})
    ownTeams_ += int(std::ranges::count(*idle, own, &TownIdleTeam::playerName));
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
  onHarmlessTap(find("down/ownBtn"), &TownLegionReportPanel::onOwn);
}

void TownLegionReportPanel::onShowHandler() {
  const auto& fights = module<TownReportModule>().report().townFightInfoList;
  setText("down/numTxt", std::to_string(module<TownReportModule>().ownTeams()));
  fillRows(find("list"), fights, &TownLegionReportPanel::draw);
}

void TownLegionReportPanel::draw(Fight& row, const TownFightInfo& fight) {
  row.left.show(fight.attackTeam.playerName, fight.attackTeam.legionName, fight.attackTeam.percent);
  row.right.show(fight.defendTeam.playerName, fight.defendTeam.legionName, fight.defendTeam.percent);
  TextureManager::updateImageView(
      row.result, fight.wins == kAttackerWon ? "images/newGui2/font_victory.png" : "images/newGui2/font_fail.png");
}

void TownLegionReportPanel::onOwn() { module().show<TownMyTeamPanel>(); }

TownMyTeamPanel::TownMyTeamPanel(const PanelPlace& place) : BasicPanel(place, "OwnFights") {
  setTitle(TextWords::get(Words::ownReports));
}

void TownMyTeamPanel::onShowHandler() {
  const auto& fights = module<TownReportModule>().ownFights();
  setText("numTxt", std::to_string(fights.size()));
  fillRows(find("list"), fights, &TownMyTeamPanel::draw);
}

void TownMyTeamPanel::draw(FightRow& row, const TownFightInfo& fight) {
  bool isAttacker = fight.attackTeam.playerName == proxy<RoleProxy>().getRoleName();
  row.show({.attacker = fight.attackTeam.playerName,
            .attackerLegion = fight.attackTeam.legionName,
            .defender = fight.defendTeam.playerName,
            .defenderLegion = fight.defendTeam.legionName,
            .hasWon = (fight.wins == kAttackerWon) == isAttacker});
  onHarmlessTap(row.watch, &TownMyTeamPanel::onWatch, fight.battleId);
}

void TownMyTeamPanel::onWatch(int battleId) {
  proxy<BattleProxy>().watchStored(battleId);
  hide();
}
