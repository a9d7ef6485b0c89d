#include "modules/war/warlords_field/warlords_field_module.h"

#include "component/widget/rich_label.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

// "… 的 … 战败，其同盟止步第…名"
RichLine sentenceOf(const LegionWarEliminateInfo& info) {
  return {{info.legionName, ColorUtils::commonColor::Crimson},          {TextWords::get(380004)},  // 的
          {info.playerName, ColorUtils::commonColor::BabyBlue},         {TextWords::get(380005)},  // 战败，其同盟止步第
          {std::to_string(info.rank), ColorUtils::commonColor::BiaoTi}, {TextWords::get(380003)}};  // 名
}

// "恭贺 … 力压群雄，荣获第1名"
RichLine sentenceOf(const LegionWarWinnerInfo& info) {
  return {{TextWords::get(380001)},  // 恭贺
          {info.legionName, ColorUtils::commonColor::Crimson},
          {TextWords::get(380002)},  // 力压群雄，荣获第
          {"1", ColorUtils::commonColor::BiaoTi},
          {TextWords::get(380003)}};  // 名
}

// A fight's mark stands beside the player or, if he wasn't in the fight, beside the member of his legion.
bool isDefenderMarked(const LegionWarFightInfo& fight) {
  const auto& role = proxy<RoleProxy>();
  if (fight.defendTeam.playerId == role.getPlayerId()) return true;
  if (fight.attackTeam.playerId == role.getPlayerId()) return false;
  return fight.attackTeam.legionName != role.getLegionName();
}

}  // namespace

WarlordsFieldPanel::WarlordsFieldPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("fightGround");
  frame().setHelpHandle(handler(this, &WarlordsFieldPanel::onHelp));
  tabs_.add<WarlordsFieldAllPanel>(TextWords::get(330023));  // 全 服
  tabs_.add<WarlordsFieldLegionPanel>(TextWords::get(Words::legion));
  tabs_.add<WarlordsFieldPerPanel>(TextWords::get(330024));  // 个 人
}

void WarlordsFieldPanel::onHelp() {
  constexpr int firstRule = 280152, lastRule = 280169;
  constexpr int fightsHeading = firstRule, reportsHeading = 280159, rewardsHeading = 280162;
  UITip::showTexts(firstRule, lastRule, Words::notice, {fightsHeading, reportsHeading, rewardsHeading});
}

// ---- a list of reports

UIFightInfosPanel::UIFightInfosPanel(const PanelPlace& place, Reports whose)
    : BasicPanel(place, "UIFightInfosPanel"), whose_(whose) {
  listen(AppEvent::PROXY_FIGHTREPORTS_CHANGE, &UIFightInfosPanel::redraw);
  setText("down/btn", TextWords::get(whose == Reports::OWN ? 330025 : 330026));  // 战斗回放 / 报名情况
  onTap(find("down/btn"), &UIFightInfosPanel::openReplaysOrMembers);
}

void UIFightInfosPanel::onShowHandler() {
  redraw();
  update();
}

// New reports are added above the others. While the player reads older ones, the list isn't drawn anew, or what he
// reads would move away.
void UIFightInfosPanel::redraw() {
  constexpr float halfRow = 50;  // if he has scrolled by less, he still looks at the newest report
  isRedrawDelayed_ = list_.scrolledLength() > halfRow;
  if (isRedrawDelayed_) return;
  auto lines = proxy<LegionWarProxy>().onGetFightReports(whose_);
  if (whose_ == Reports::OWN)  // who has won the war stands in the list of all fights
    std::erase_if(lines, [](const auto& line) { return std::holds_alternative<LegionWarWinnerInfo>(line.fightInfo); });
  fillRows(list_, std::move(lines), &UIFightInfosPanel::drawEntry);
}

void UIFightInfosPanel::update() {
  if (isRedrawDelayed_) redraw();
  const auto& war = proxy<LegionWarProxy>();
  const LegionWarCombatProgress& progress = war.onGetCombatProgress();

  std::string text;
  if (progress.showState == LegionWarCombatProgress::ROUNDS) {
    const int current = progress.totalRound, last = progress.allRound;
    text = fmt::format("{}{}/{}", TextWords::get(330000), current, last);  // 当前轮次：
  }
  if (progress.showState == LegionWarCombatProgress::COUNTDOWN)
    text = TextWords::get(330001) + TimeUtils::getStandardFormatTimeString(war.getRoundTime());  // 距下一轮：
  setText("down/progressTxt", whose_ == Reports::ALL ? text : "");
}

void UIFightInfosPanel::drawEntry(Line& line, const WarlordsReportEntry& entry) {
  constexpr float beforeName = 30;
  const auto* fight = std::get_if<LegionWarFightInfo>(&entry.fightInfo);
  line.fight.setVisible(fight != nullptr);
  line.news.setVisible(!fight);

  line.mark.setVisible(entry.actorType != LegionWarActor::OTHERS);
  if (entry.actorType != LegionWarActor::OTHERS) {
    const bool isSelf = entry.actorType == LegionWarActor::SELF;
    const char* picture = isSelf ? "images/common/iconMark_self.png" : "images/common/iconMark_legion.png";
    TextureManager::updateImageView(line.mark, picture);
  }
  const WarSide& marked = fight && isDefenderMarked(*fight) ? line.right : line.left;
  line.mark.setX(marked.root.x() - beforeName);

  if (fight) return drawFight(line, *fight);
  auto showNews = [&line](const auto& news) {
    RichLine sentence = sentenceOf(news);
    sentence.push_back({"    " + TimeUtils::setTimestampToString5(news.time), ColorUtils::commonColor::Green});
    RichLabel::on(line.text).setString({sentence});
  };
  if (const auto* loser = std::get_if<LegionWarEliminateInfo>(&entry.fightInfo)) showNews(*loser);
  if (const auto* winner = std::get_if<LegionWarWinnerInfo>(&entry.fightInfo)) showNews(*winner);
}

// `wins` are those of the side that is marked, or the attacker's if none is.
void UIFightInfosPanel::drawFight(Line& line, const LegionWarFightInfo& fight) {
  const bool isStreak = fight.wins > 1;
  line.left.show(fight.attackTeam.playerName, fight.attackTeam.legionName, fight.attackTeam.percent);
  line.right.show(fight.defendTeam.playerName, fight.defendTeam.legionName, fight.defendTeam.percent);
  line.time.setText(TimeUtils::setTimestampToString5(fight.time));
  line.result.setVisible(!isStreak);
  const char* picture = fight.wins > 0 ? "images/newGui2/font_victory.png" : "images/newGui2/font_fail.png";
  TextureManager::updateImageView(line.result, picture);
  line.wins.setText(isStreak ? TextWords::get(330027, fight.wins) : "");  // {}连胜
}

void UIFightInfosPanel::openReplaysOrMembers() {
  if (whose_ == Reports::OWN) {
    module().show<WarlordsFieldPerFightPanel>();
  } else {
    proxy<LegionWarProxy>().openMembers();
  }
}

// ---- the player's fights

WarlordsFieldPerFightPanel::WarlordsFieldPerFightPanel(const PanelPlace& place) : BasicPanel(place, "OwnFights") {
  setTitle(TextWords::get(330028));  // 个人战况
  listen(AppEvent::PROXY_FIGHTREPORTS_CHANGE, &WarlordsFieldPerFightPanel::onShowHandler);
}

void WarlordsFieldPerFightPanel::onShowHandler() {
  std::vector<LegionWarFightInfo> fights;
  for (const WarlordsReportEntry& line : proxy<LegionWarProxy>().onGetFightReports(LegionWarProxy::Reports::OWN))
    if (const auto* fight = std::get_if<LegionWarFightInfo>(&line.fightInfo)) fights.push_back(*fight);
  setText("numTxt", std::to_string(fights.size()));
  fillRows(find("list"), std::move(fights), &WarlordsFieldPerFightPanel::drawFight);
}

void WarlordsFieldPerFightPanel::drawFight(FightRow& row, const LegionWarFightInfo& fight) {
  auto nameAndPercent = [](const LegionWarTeam& team) { return fmt::format("{}({}%)", team.playerName, team.percent); };
  row.show({.attacker = nameAndPercent(fight.attackTeam),
            .attackerLegion = fight.attackTeam.legionName,
            .defender = nameAndPercent(fight.defendTeam),
            .defenderLegion = fight.defendTeam.legionName,
            .time = fight.time,
            .hasWon = fight.wins > 0});  // the player's wins, on whichever side he fought
  onTap(row.watch, &WarlordsFieldPerFightPanel::onWatch, fight.battleId);
}
