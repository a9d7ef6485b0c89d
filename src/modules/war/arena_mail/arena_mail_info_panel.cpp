#include "modules/war/arena_mail/arena_mail_info_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/army/soldier_slot.h"
#include "component/widget/army/ui_war_book_fight.h"
#include "component/widget/component_utils.h"
#include "component/widget/social/ui_share_panel.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/text_words.h"

ArenaMailInfoPanel::ArenaMailInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  constexpr int aboveLists = 1;  // also one that is built later
  getPanelRoot().setZ(aboveLists);
  frame().setTitleImg("yanwuchangReport");
  onTap(find("down/againBtn"), &ArenaMailInfoPanel::onAgain);
  onTap(find("down/deleteBtn"), &ArenaMailInfoPanel::onDelete);
  onTap(find("down/shareBtn"), &ArenaMailInfoPanel::onShare);
}

void ArenaMailInfoPanel::onShow(const ArenaReportDetail& report, From from) {
  report_ = report;
  from_ = from;
  for (const char* own : {"down/deleteBtn", "down/shareBtn"}) find(own)->setVisible(from != From::ALL);
  drawHead();
  drawSide(find("leftFacts"), find("leftTeamImg"), report.attack, report.first == 0);
  drawSide(find("rightFacts"), find("rightTeamImg"), report.protect, report.first != 0);
  bool pays = report.type != ArenaReportDetail::OF_OTHERS && !report.reward.empty();
  find("panelRew")->setVisible(pays);
  if (pays) ComponentUtils::renderRewards(find("panelRew"), report.reward, 6);
}

void ArenaMailInfoPanel::drawHead() {
  const std::string &attacker = report_.attack.name, &defender = report_.protect.name;
  bool isDefence = report_.type == ArenaReportDetail::DEFENCE, hasAttackerWon = report_.result == ArenaReportInfo::WON;
  setText("head/name", isDefence ? TextWords::get(200006) + attacker + TextWords::get(200007)
                       : report_.type == ArenaReportDetail::ATTACK ? TextWords::get(200005) + defender
                                                                   : attacker + " vs " + defender);
  TextureManager::updateImageView(
      find("head/result"), hasAttackerWon != isDefence ? "images/component/win.png" : "images/component/fail.png");
  setText("head/timeTxt", TimeUtils::setTimestampToString6(report_.time));
}

void ArenaMailInfoPanel::drawSide(Node& facts, Node& team, const ArenaReportSide& side, bool isFirst) {
  auto write = [](Node& place, const std::string& text) { static_cast<Text&>(place).setText(text); };
  write(facts.find("name"), side.name);
  write(facts.find("legionTxt"), side.team.empty() ? "" : "[" + side.team + "]");
  write(facts.find("powerTxt"), StringUtils::formatNumberByK3(double(side.teamCapacit)));
  facts.find("imgFirst")->setVisible(isFirst);

  Node& book = team.find("panelWarBook");
  book.setVisible(side.warBookFight.has_value());
  if (const auto& warBook = side.warBookFight)
    UIWarBookFight::on(book).updateUI(
        {.warBookFightId = warBook->warBookFightId, .skillLevel = {warBook->skillLevel1, warBook->skillLevel2}});
  for (int post = 1; post <= Team::POSTS; ++post) {
    auto found = std::ranges::find(side.lostInfo, post, &ArenaReportSide::Post::post);
    drawPost(team.find("posImg" + std::to_string(post)), post,
             found == side.lostInfo.end() ? ArenaReportSide::Post{.post = post} : *found);
  }
  AdviserSlot& adviser = AdviserSlot::on(team.find("posImg7"));
  Row kind = ConsigliereProxy::getDataById(side.typeid_);
  if (!kind) return adviser.showEmpty();
  adviser.showAdviser({kind.num("head"), std::string(kind.text("name")), kind.num("quality"), side.level});
}

void ArenaMailInfoPanel::drawPost(Node& place, int number, const ArenaReportSide::Post& post) {
  constexpr int firstMonster = 1000;
  bool isEmpty = post.allNum == 0;
  Text& hero = place.find("nameTxt");
  place.find("showEmpty")->setVisible(isEmpty);
  TextureManager::updateImageView(place.find("showEmpty"), "images/fontsIcon/" + std::to_string(number) + ".png");
  place.find("icon")->setVisible(!isEmpty);
  hero.setVisible(!isEmpty && post.heroTypeId != 0);
  if (isEmpty) return;
  int kind = post.typeId < firstMonster ? post.typeId
                                        : ConfigDataManager::find(ConfigData::MonsterConfig, post.typeId).num("model");
  UIIcon::on(place.find("icon"))
      .updateData({GamePowerConfig::Soldier, kind, post.allNum},
                  {.num = {{"-" + std::to_string(post.lostNum), 14, ColorUtils::wordColorDark04},
                           {"/" + std::to_string(post.allNum), 14, ColorUtils::wordWhiteColor}},
                   .isTouchable = false});
  auto [name, color] = proxy<HeroProxy>().getHeroName(post.heroTypeId);
  hero.setText(name);
  hero.setColor(color);
}

// ---- what can be done with it

void ArenaMailInfoPanel::onAgain() { proxy<BattleProxy>().watchStored(report_.battleId); }
void ArenaMailInfoPanel::onDelete() {
  proxy<ArenaProxy>().deleteReports({report_.id});
  onClosePanelHandler();
}
void ArenaMailInfoPanel::onShare() {
  UISharePanel::show(find("down/shareBtn"), {.type = ChatShareType::ARENA_TYPE, .id = {uint64_t(report_.id)}});
}

// It was read when the player has put it away.
void ArenaMailInfoPanel::onHideHandler() {
  if (proxy<ArenaProxy>().onSetMailIsRead(report_)) module().call(&ArenaMailPanel::refresh);
}
void ArenaMailInfoPanel::onClosePanelHandler() {
  hide();
  if (from_ == From::CHAT) module().hideSelf();
}
