#include "component/widget/war/town_report_view.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/rich_label.h"
#include "component/widget/war/ui_idle_teams.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/text_words.h"
#include "platform/scene/button.h"

void TownReportView::show(const TownBattleReport& report, const std::vector<RewardItem>& rewards) {
  constexpr int attackersWon = 1;
  constexpr float gap = 8;
  attackersIdle_ = report.attackIdleTeamList;
  defendersIdle_ = report.defendIdleTeamList;

  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, report.townId);
  setText("head/nameTxt", town.text("stateName", ""));
  setText("head/posTxt", fmt::format("({}，{})", report.x, report.y));
  setText("head/timeTxt", TimeUtils::setTimestampToString6(report.endTime));

  bool isTaken = report.result == attackersWon;
  // The winner has no name if players without a legion have taken the town.
  const bool isGarrison = report.winLegionName.empty() && !isTaken;
  const std::string gapBefore = report.winLegionName.empty() && isTaken ? "" : " ";
  RichText winner(isGarrison ? TextWords::get(1266) : report.winLegionName, ColorUtils::wordOrangeColor);  // 守军
  RichText result(gapBefore + TextWords::get(isTaken ? 1215 : 1213),
                  ColorUtils::wordGreenColor);  // 进攻胜利 / 防守成功
  RichLabel::on(find("head/resultTxt")).setString({{winner, result}});

  TextureManager::updateImageView(find("head/stamp"),
                                  isTaken ? "images/mail/townTaken.png" : "images/mail/townHeld.png");

  // teams that fought, of how many
  setText("leftPanel/numTxt", fmt::format("{}/{}", report.attackTeamNum, report.attackTotalNum));
  setText("rightPanel/numTxt", fmt::format("{}/{}", report.defendTeamNum, report.defendTotalNum));
  NodeUtils::setEnable(find("rightPanel/spareTeamBtn"), report.defendIsMonster != 1);
  onTap(find("leftPanel/spareTeamBtn"), &TownReportView::onIdleTeams, Side::ATTACKERS);
  onTap(find("rightPanel/spareTeamBtn"), &TownReportView::onIdleTeams, Side::DEFENDERS);

  Node& rewardsPanel = find("rewards");
  rewardsPanel.setVisible(!rewards.empty());
  ComponentUtils::renderRewards(rewardsPanel, rewards);
  const float rewardsHeight = rewards.empty() ? 0 : rewardsPanel.height() + gap;
  list_.setSize(list_.width(), fullHeight_ - rewardsHeight);

  std::vector<Pair> pairs(std::max(report.attackTeamList.size(), report.defendTeamList.size()));
  for (size_t i = 0; i < report.attackTeamList.size(); ++i) pairs[i].attacker = report.attackTeamList[i];
  for (size_t i = 0; i < report.defendTeamList.size(); ++i) pairs[i].defender = report.defendTeamList[i];

  fillRows(list_, pairs, &TownReportView::draw);
  list_.jumpToTop();
}

void TownReportView::draw(Line& line, const Pair& pair, int index) {
  auto showTeam = [index](Sprite& half, const char* colour, const std::optional<TownFightTeam>& team) {
    half.setVisible(team.has_value());
    if (!team) return;

    TextureManager::updateImageView(half, fmt::format("images/newGui9Scale/S9Report{}0{}", colour, index % 2 + 1));
    Text& name = half.find("nameTxt01");
    Text& legion = half.find("nameTxt02");
    Text& percent = half.find("loadBar/num");
    name.setText(team->playerName);
    legion.setText(team->legionName);
    percent.setText(std::to_string(team->percent) + "%");  // of its men who still stand

    ProgressBar& bar = half.find("loadBar/bar");
    bar.setPercent(float(std::clamp(team->percent, 0, 100)));
  };
  showTeam(line.attacker, "Redd", pair.attacker);  // the pictures are spelt like that
  showTeam(line.defender, "Blue", pair.defender);
}

void TownReportView::onIdleTeams(Side side) {
  if (BasicModule* module = BasicModule::of(getPanelRoot()))
    module->show<UIIdleTeams>(side == Side::ATTACKERS ? attackersIdle_ : defendersIdle_);
}
