#include "modules/social/mail/report_pages.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/army/report_team.h"
#include "component/widget/component_utils.h"
#include "component/widget/image_paths.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/module_jump_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/social/mail/mail_text.h"
#include "platform/scene/action.h"
#include "platform/scene/sprite.h"

namespace {

constexpr auto kDefaultCity = "images/common/building54.png";  // for a city whose picture is missing

Color bySign(int64_t number) {
  if (number < 0) return ColorUtils::wordRedColor;
  return number > 0 ? ColorUtils::wordGreenColor : ColorUtils::wordYellowColor;
}

void writeStock(Text& place, int64_t number) {
  place.setText(StringUtils::formatNumberByK(double(number)));
  place.setColor(place.ownColor());
}

void writeChange(Text& place, int64_t number) {
  place.setText((number > 0 ? "+" : "") + StringUtils::formatNumberByK(double(number)));
  place.setColor(bySign(number));
}

// Fills the style "mailAmounts" with the resources that a spy has seen, or that a fight has changed.
void showAmounts(Node& place, const MailReportInfos& infos, int honour = 0) {
  constexpr size_t resourceKinds = 5;
  const bool isSpy = infos.mailType == MailReportInfos::SPY;
  const auto write = isSpy ? writeStock : writeChange;
  const std::vector<int64_t>& amounts = infos.resourcePanel->info.posCount;
  place.find<Text>("captionTxt").setText(TextWords::get(isSpy ? 1258 : 1257));  // 拥有资源 / 资源变化

  int64_t sum = 0;
  for (size_t i = 0; i < resourceKinds; ++i) {
    int64_t amount = i < amounts.size() ? amounts[i] : 0;
    sum += amount;
    write(place.find("item" + std::to_string(i + 1) + "/count"), amount);
  }
  write(place.find("totalTxt"), sum);

  place.find("honnerTxt")->setVisible(honour != 0);
  place.find("honnerNumTxt")->setVisible(honour != 0);
  writeChange(place.find("honnerNumTxt"), honour);
}

void showStamp(Sprite& stamp, bool isWon) {
  constexpr float fallDelay = 0.35f, fallTime = 0.14f;
  TextureManager::updateImageView(stamp, isWon ? "images/mail/stampWon.png" : "images/mail/stampLost.png");
  stamp.stopActions();
  stamp.setScale(2.6f);
  stamp.setOpacity(0);
  stamp.run(act::sequence(act::delay(fallDelay), act::together(act::fadeIn(fallTime), act::scaleTo(fallTime, 0.92f)),
                          act::scaleTo(0.1f, 1)));
}

// The height that the other parts of a report leave for this one.
float roomBeside(const ListView& list, const Node& part) {
  float room = list.height();
  for (int i = 0; i < list.count(); ++i) {
    const Node& row = *list.item(i);
    if (&row != &part && row.isVisible()) room -= row.height() + list.margin();
  }
  return room;
}

// Stretches one part of a report, and the scene in it, over the height that the others leave.
void fillRemainingRoom(ListView& list, Node& part, float leastHeight) {
  part.setSize(part.width(), std::max(leastHeight, roomBeside(list, part)));
  part.find<Sprite>("scene").coverParent();
  list.layOutLater();
}

// The picture of a city, a resource point or a camp of rebels.
std::string pictureOf(const MailReportInfos& infos, int icon) {
  if (infos.isPerson == MailReportInfos::REBELS) return fmt::format("images/map/rebels{}.png", infos.rebelArmyIcon);
  if (icon >= ReportCities::firstCity) return ImagePaths::getWorldBuildingUrl(icon);
  int point = infos.resourcePanel ? infos.resourcePanel->resourceId : 0;
  return ImagePaths::getWorldResourceUrl(
      ConfigDataManager::find(ConfigData::ResourcePointConfig, point).num("icon", icon));
}

}  // namespace

std::optional<WorldTile> ReportView::place() const {
  const MailReportInfos& report = infos();
  const auto& town = report.townBattleReport;  // a report on a town has no head
  WorldTile tile = town ? WorldTile{town->x, town->y} : WorldTile{report.InfoPanel.posX, report.InfoPanel.posY};
  bool isPoint = report.resourcePanel && report.resourcePanel->cityIcon < ReportCities::firstCity;
  bool isDefence = report.mailType == MailReportInfos::DEFENCE;
  // A report that is shared with the world shows no place. One that is shared with the legion shows no resource point,
  // unless the player has defended it.
  bool isShown = !sharedIn || (*sharedIn != ChatChannel::WORLD && (isDefence || !isPoint));
  if (!isShown || (tile.x < 0 && tile.y < 0)) return {};
  return tile;
}

// ---- a fight

void FightReportPage::show(const ReportView& report) {
  const MailReportInfos& infos = report.infos();
  showHead(report);

  find("amounts")->setVisible(infos.resourcePanel.has_value());
  if (infos.resourcePanel) showAmounts(find("amounts"), infos, infos.InfoPanel.honner);
  find("cities")->setVisible(infos.cityPanel.has_value());
  if (infos.cityPanel) showCities(report);
  find("teams")->setVisible(infos.lostSerPanel.has_value());
  if (infos.lostSerPanel) showTeams(*infos.lostSerPanel);
  showRewards(infos);

  constexpr float leastHeight = 530;
  fillRemainingRoom(list_, find("teams"), leastHeight);
  for (const char* side : {"teams/left", "teams/right"}) ReportTeam::on(find(side)).scaleMen();
  list_.jumpToTop();
}

void FightReportPage::showHead(const ReportView& report) {
  const ReportHead& head = report.infos().InfoPanel;
  showStamp(find("head/stamp"), head.result == ReportHead::WON);
  RichLabel::on(find("head/titleTxt")).setString({MailText::title(report.infos())});
  setText("head/posTxt", MailText::position(report.place()));
  setText("head/timeTxt", TimeUtils::setTimestampToString6(head.time));
}

void FightReportPage::showCities(const ReportView& report) {
  const MailReportInfos& infos = report.infos();
  const ReportCities& cities = *infos.cityPanel;
  constexpr int nobody = -1, attacker = 0, defender = 1;            // ReportTeams::firstHand
  const bool isAttack = infos.mailType == MailReportInfos::ATTACK;  // the player is the attacker, on the left
  const ReportTeams teams = infos.lostSerPanel.value_or(ReportTeams{.firstHand = nobody});
  auto leader = [&](const ReportSide& side, bool isOwn, int attackerOrDefender) {
    return ReportLeader{.name = isOwn ? cities.myName : cities.oName,
                        .legion = side.ftTeam,
                        .power = side.teamCapacity,
                        .struckFirst = teams.firstHand == attackerOrDefender};
  };
  ReportTeam::showFacts(find("cities/left/facts"), leader(teams.attackItem, isAttack, attacker));
  ReportTeam::showFacts(find("cities/right/facts"), leader(teams.defentItem, !isAttack, defender));

  bool isCity = cities.defentIcon >= ReportCities::firstCity;
  showCity("left", {.picture = ImagePaths::getWorldBuildingUrl(cities.attackIcon),
                    .prosperity = cities.attackCurrBoom,
                    .prosperityChange = cities.attackAddBoom,
                    .mostProsperity = cities.attackTotalBoom,
                    .tile = tileOf(report, isAttack)});
  showCity("right", {.picture = pictureOf(infos, cities.defentIcon),
                     .prosperity = isCity ? cities.defentCurrBoom : std::nullopt,
                     .prosperityChange = cities.defentAddBoom,
                     .mostProsperity = cities.defentTotalBoom,
                     .tile = tileOf(report, !isAttack)});
}

// The player's own side leads to his city or point. The other one leads to the report's place, even if it is the
// attacker: the report doesn't say where his city is. In a shared report only the other side leads anywhere.
std::optional<WorldTile> FightReportPage::tileOf(const ReportView& report, bool isOwn) const {
  const MailReportInfos& infos = report.infos();
  const ReportCities& cities = *infos.cityPanel;
  bool isAttack = infos.mailType == MailReportInfos::ATTACK;
  if (!isOwn) return report.place();
  if (report.sharedIn) return {};
  if (!isAttack && cities.defentIcon < ReportCities::firstCity) return WorldTile{cities.defenPox, cities.defenPoy};
  return proxy<RoleProxy>().getWorldTilePos();
}

void FightReportPage::showCity(std::string_view side, const City& city) {
  Node& place = find("cities/" + std::string(side));
  Sprite& picture = place.find("targetBtn/picture");
  TextureManager::updateImageView(picture, city.picture, kDefaultCity);
  Node& button = place.find("targetBtn");
  button.find("goTxt")->setVisible(city.tile.has_value());
  button.setTouchEnabled(city.tile.has_value());
  if (city.tile) onTap(button, &FightReportPage::onCity, *city.tile);

  const bool hasProsperity = city.prosperity.has_value() && city.mostProsperity > 0;
  for (const char* part : {"boomCaption", "changeTxt", "boom"}) place.find(part)->setVisible(hasProsperity);
  if (!hasProsperity) return;

  const int mostGain = std::max(0, city.mostProsperity - *city.prosperity);
  const int change = std::clamp(city.prosperityChange, -city.mostProsperity, mostGain);
  const int prosperityAfter = std::clamp(*city.prosperity + change, 0, city.mostProsperity);

  Text& changed = place.find("changeTxt");
  Text& figures = place.find("boom/num");
  changed.setText((change >= 0 ? "+" : "") + std::to_string(change));
  changed.setColor(change >= 0 ? ColorUtils::wordColorDark03 : ColorUtils::wordRedColor);
  figures.setText(fmt::format("{}/{}", prosperityAfter, city.mostProsperity));
  ProgressBar& bar = place.find("boom/bar");
  bar.setProgress(prosperityAfter, city.mostProsperity);
}

void FightReportPage::onCity(WorldTile tile) { ModuleJumpManager::showTile(tile); }

void FightReportPage::showTeams(const ReportTeams& teams) {
  auto armyOf = [](const ReportSide& side) {
    return ReportArmy{.posts = side.lostInfo, .adviser = side.fightSr, .warBook = side.warBookFight};
  };
  ReportTeam::on(find("teams/left")).show(armyOf(teams.attackItem));
  ReportTeam::on(find("teams/right")).show(armyOf(teams.defentItem));
}

void FightReportPage::showRewards(const MailReportInfos& infos) {
  bool areRebels = infos.isPerson == MailReportInfos::REBELS;
  find("rewards")->setVisible(!infos.reward.empty() || areRebels);
  // Only a few victories over rebels are rewarded. After them the player can still fight, to help others.
  const bool isWon = infos.InfoPanel.result == ReportHead::WON;
  int noRewardText = isWon ? 1265 : 1264;  // 叛军已击溃，这次没有奖励 / 未能击溃叛军，没有获得奖励
  setText("rewards/labRebelsTip", infos.reward.empty() ? TextWords::get(noRewardText) : "");
  ComponentUtils::renderRewards(find("rewards"), infos.reward);
}

// ---- troops that met nobody, and spies

void ScoutReportPage::showHead(const ReportView& report) {
  const MailReportInfos& infos = report.infos();
  const ReportHead& head = infos.InfoPanel;
  RichLine goal = MailText::goal(infos);
  if (report.place()) goal.push_back({" " + MailText::position(report.place())});
  RichLabel::on(find("head/titleTxt")).setString({goal});
  setText("head/timeTxt", TimeUtils::setTimestampToString6(head.time));

  std::string legion;
  RichLine troops;
  if (infos.mailType == MailReportInfos::SPY) {
    const std::string none = TextWords::get(Words::none);
    legion = TextWords::get(1253) + (head.legionName.empty() ? none : head.legionName);  // 所属同盟：
    troops.push_back({TextWords::get(1254)});                                            // 驻守部队：
    troops.push_back(head.posSoldier.empty() ? RichText(none) : RichText(head.posSoldier, ColorUtils::wordRedColor));
  }
  setText("head/legionTxt", legion);
  RichLabel::on(find("head/troopsTxt")).setString({troops});
}

void ScoutReportPage::show(const ReportView& report) {
  const MailReportInfos& infos = report.infos();
  showHead(report);
  std::string placePicture = pictureOf(infos, infos.resourcePanel ? infos.resourcePanel->cityIcon : 0);
  for (const char* path : {"head/placeImg", "scene/placeImg"})
    TextureManager::updateImageView(find(path), placePicture, kDefaultCity);

  bool isSpy = infos.mailType == MailReportInfos::SPY;
  bool isPoint = isSpy && infos.resourcePanel && infos.resourcePanel->type == ReportResources::POINT;
  find("gather")->setVisible(isPoint);
  if (isPoint) showGathering(infos);
  bool hasAmounts = infos.resourcePanel && !isPoint;
  find("amounts")->setVisible(hasAmounts);
  if (hasAmounts) showAmounts(find("amounts"), infos);
  find("target")->setVisible(isSpy);
  if (isSpy) showTarget(report);
  bool hasTroops = isSpy && infos.watchSerPanel;
  find("troops")->setVisible(hasTroops);
  if (hasTroops) showTroops(*infos.watchSerPanel);

  constexpr float leastHeight = 320;
  Node& scene = find("scene");
  scene.setVisible(!isSpy || roomBeside(list_, scene) >= leastHeight);  // a spy's findings need the room first
  fillRemainingRoom(list_, scene, leastHeight);
  list_.jumpToTop();
}

void ScoutReportPage::showGathering(const MailReportInfos& infos) {
  constexpr int hour = 3600;
  Row point = ConfigDataManager::find(ConfigData::ResourcePointConfig, infos.resourcePanel->resourceId);
  // How fast the player himself would gather there, in an hour. If the report doesn't say it, the speed is worked out
  // from the point's riches and his VIP level.
  double factor = WorldProxy::getPlusValueByLoyalty(infos.loyaltyCount) + WorldProxy::getVipSpeedUpCollectRes();
  int64_t reportedSpeed = infos.resourcePanel->speed;
  double speed = reportedSpeed > 0 ? double(reportedSpeed) : point.num("product") * factor * hour;

  setText("gather/getTxt", StringUtils::formatNumberByK(double(infos.resourcePanel->get)));
  RichText name(std::string(point.text("name")),
                ColorUtils::getRichColorByQuality(WorldProxy::getColorByLoyalty(infos.loyaltyCount)));
  const RichLine rate{{StringUtils::formatNumberByK(speed), ColorUtils::wordGreenColor},
                      {TextWords::get(1263) + " ("},  // /小时
                      name,
                      {")"}};
  RichLabel::on(find("gather/rateTxt")).setString({rate});
}

void ScoutReportPage::showTarget(const ReportView& report) {
  const MailReportInfos& infos = report.infos();
  const ReportHead& head = infos.InfoPanel;
  bool isPlayer = infos.isPerson == MailReportInfos::PLAYER;
  Text& name = find("target/nameTxt");
  Text& legion = find("target/legionNameTxt");

  name.setText(isPlayer ? fmt::format("Lv.{} {}", head.level, head.aim) : head.name);
  name.setColor(isPlayer ? ColorUtils::wordWhiteColor : WorldProxy::getColorValueByLoyalty(infos.loyaltyCount));
  legion.setText(head.legionName.empty() ? "" : "[" + head.legionName + "]");
  NodeUtils::alignNodeL2R({&name, &legion}, 8);

  int64_t power = infos.watchSerPanel ? infos.watchSerPanel->teamCapacity : 0;
  setText("target/powerTxt", StringUtils::formatNumberByK3(double(power)));
}

void ScoutReportPage::showTroops(const SpiedTroops& troops) {
  ReportArmy army;
  int64_t soldierCount = 0;
  for (const SpiedTroops::Slot& slot : troops.info) {
    if (slot.post == TeamSlot::ADVISER) {
      if (slot.num > 0) army.adviser = {slot.typeid_, slot.lv};
      continue;
    }
    soldierCount += slot.num;
    army.posts.push_back(
        {.post = slot.post, .typeId = slot.typeid_, .allNum = slot.num, .heroTypeId = slot.heroTypeId});
  }
  setText("troops/allNumTxt", std::to_string(soldierCount));
  ReportTeam::on(find("troops/team")).show(army, ReportTeam::Count::MEN);
}

// ---- a war over a town

// The report lists teams in the order in which they have fought. The page shows the latest ones first.
void TownReportPage::show(const ReportView& report) {
  TownBattleReport town = *report.infos().townBattleReport;
  std::ranges::reverse(town.attackTeamList);
  std::ranges::reverse(town.defendTeamList);
  TownReportView::on(getPanelRoot()).show(town, report.infos().reward);
}
