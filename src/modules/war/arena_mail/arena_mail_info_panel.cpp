#include "modules/war/arena_mail/arena_mail_info_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/army/report_team.h"
#include "component/widget/component_utils.h"
#include "component/widget/social/ui_share_panel.h"
#include "framework/time_utils.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/text_words.h"

ArenaMailInfoPanel::ArenaMailInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("yanwuchangReport");
  onTap(find("down/againBtn"), &ArenaMailInfoPanel::onReplay);
  onGuardedTap(find("down/deleteBtn"), &ArenaMailInfoPanel::onDelete);
  onTap(find("down/shareBtn"), &ArenaMailInfoPanel::onShare);
}

void ArenaMailInfoPanel::setSubject(const ArenaReportDetail& report, From from) {
  report_ = report;
  openedFrom_ = from;
  // A report that was shared in a chat may be the player's own, so it has these buttons, too. Deleting somebody else's
  // report only closes the panel.
  for (const char* button : {"down/deleteBtn", "down/shareBtn"}) find(button)->setVisible(from != From::ALL);
  drawHead();

  const bool hasAttackerBegun = report.first == 0;
  drawSide("left", report.attack, hasAttackerBegun);
  drawSide("right", report.protect, !hasAttackerBegun);

  bool hasRewards = report.type != ArenaReportDetail::OF_OTHERS && !report.reward.empty();
  find("panelRew")->setVisible(hasRewards);
  if (hasRewards) ComponentUtils::renderRewards(find("panelRew"), report.reward);
  const float rewardsHeight = hasRewards ? find("panelRew")->height() : 0;
  for (const char* team : {"field/left", "field/right"}) ReportTeam::on(find(team)).scaleMen(rewardsHeight);
}

void ArenaMailInfoPanel::drawHead() {
  const std::string& attacker = report_.attack.name;
  const std::string& defender = report_.protect.name;
  bool isDefence = report_.type == ArenaReportDetail::DEFENCE;
  bool hasAttackerWon = report_.result == ArenaReportInfo::WON;
  bool isVictory = isDefence ? !hasAttackerWon : hasAttackerWon;

  std::string title = attacker + " vs " + defender;
  if (report_.type == ArenaReportDetail::ATTACK) title = TextWords::get(200005) + defender;  // 挑战
  if (isDefence) title = TextWords::get(200006) + attacker + TextWords::get(200007);         // 遭到 / 的挑战

  setText("head/name", title);
  const char* picture = isVictory ? "images/component/win.png" : "images/component/fail.png";
  TextureManager::updateImageView(find("head/result"), picture);
  setText("head/timeTxt", TimeUtils::setTimestampToString6(report_.time));
}

void ArenaMailInfoPanel::drawSide(const std::string& place, const ArenaReportSide& side, bool isFirst) {
  ReportTeam::showFacts(find(place + "Facts"),
                        {.name = side.name, .legion = side.team, .power = side.teamCapacit, .struckFirst = isFirst});
  ReportTeam::on(find("field/" + place))
      .show({.posts = side.lostInfo, .adviser = {side.typeid_, side.level}, .warBook = side.warBookFight});
}

// ---- what can be done with it

void ArenaMailInfoPanel::onReplay() { proxy<BattleProxy>().watchStored(report_.battleId); }

void ArenaMailInfoPanel::onDelete() {
  if (proxy<ArenaProxy>().deleteReports({report_.id})) onClosePanelHandler();
}

void ArenaMailInfoPanel::onShare() {
  UISharePanel::show(find("down/shareBtn"), {.type = ChatShareType::ARENA_TYPE, .id = {uint64_t(report_.id)}});
}

void ArenaMailInfoPanel::onClosePanelHandler() {
  hide();
  if (openedFrom_ == From::CHAT) module().hideSelf();
}
