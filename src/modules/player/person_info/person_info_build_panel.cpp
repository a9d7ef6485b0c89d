#include "modules/player/person_info/person_info_build_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/widget/city/requirement.h"
#include "component/widget/city/speed_up.h"
#include "component/widget/city/ui_acceleration.h"
#include "component/widget/city/ui_building_tip.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/time_utils.h"
#include "game/game_ui.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/modules/player.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/start/timer_mirror.h"
#include "game/text_words.h"
#include "game/way_home.h"
#include "game/words.h"

namespace {

using PayType = BuildingProxy::PayType;

// Whether the conditions for the next level are met. A free queue is none of them: without one, the player is offered
// another queue.
bool canUpgrade(const Building& building) {
  Row level = BuildingConfig::level(building->buildingType, building->level);
  return std::ranges::all_of(Requirement::forPlayer(level), &Requirement::isMet);
}

std::string fieldName(int slot) {
  constexpr int farm = 6;
  const auto& types = BuildingConfig::typesFor(slot);
  if (types == std::vector<int>{BuildingTypeConfig::MINT}) return TextWords::get(8609);  // 铸币所空地
  if (types == std::vector<int>{farm}) return TextWords::get(8608);                      // 空农田
  return TextWords::get(820);                                                            // 空地
}

}  // namespace

PersonInfoBuildPanel::PersonInfoBuildPanel(const PanelPlace& place) : BasicPanel(place) {
  keepsPlace_ = true;  // when the player comes back from the city, the list is where he left it

  setText("foot/titleTxt", TextWords::get(5053));  // 自动升级
  setText("foot/buyBtn/price/numTxt", std::to_string(GlobalConfig::autoBuildPrice));
  onGuardedTap(switchBtn_, &PersonInfoBuildPanel::switchAutoBuild);

  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PersonInfoBuildPanel::refresh);
  listen(AppEvent::PROXY_BUILDING_MULT_UPDATE, &PersonInfoBuildPanel::refresh);
  // The legion's help saves time, and may end an upgrade.
  listen(AppEvent::PROXY_BUILDING_UPDATE, &PersonInfoBuildPanel::update);
  listen(AppEvent::BUILDING_LEVEL_UP, &PersonInfoBuildPanel::refresh);
  listen(AppEvent::BUILDING_SUCCESS_UPDATE, &PersonInfoBuildPanel::refresh);
  listen(AppEvent::BUILDING_AUTO_UPGRATE, &PersonInfoBuildPanel::showAutoBuild);
  listen(AppEvent::TIME_AUTO_UPGRATE, &PersonInfoBuildPanel::showAutoBuild);
  showAutoBuild();  // so that the foot isn't empty while the screen slides in
}

void PersonInfoBuildPanel::onShowHandler() {
  if (module().isModuleRunAction()) return;  // the list is long, so it waits until the screen has slid in
  refresh();
}

void PersonInfoBuildPanel::refresh() {
  const auto& city = proxy<BuildingProxy>();
  std::vector<Building> buildings = city.getPersonBuildingDetailInfos();
  for (const Building& field : city.getBlankInfo()) buildings.push_back(field);
  fillRows(list_, buildings, &PersonInfoBuildPanel::drawBuilding);

  // 建造队列
  queueTxt_.setText(TextWords::get(50200) + fmt::format("{}/{}", city.buildingLvNum().running, city.getBuildQueues()));
  vipTxt_.setText(fmt::format("VIP{}", proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_vipLevel)));
  showAutoBuild();
}

void PersonInfoBuildPanel::drawBuilding(Line& line, const Building& building) {
  line.building = building;
  int type = building->buildingType;
  int level = building->level;
  UIIcon::on(line.icon).updateData({GamePowerConfig::Building, type}, {.showNum = false, .isTouchable = false});
  if (type == BuildingTypeConfig::EMPTY) return drawField(line);

  bool isUpgrading = building->levelTime > 0;
  line.name.setText(BuildingConfig::name(type));
  line.level.setText(TextWords::get(Words::level, level));
  line.level.setX(line.name.x() + line.name.width() + 12);
  line.info.setText("");
  line.upgradeTime.setText(
      TimeUtils::getStandardFormatTimeString6(proxy<BuildingProxy>().getBuildingUpLevelTime(type, level)));

  for (Node* idle : std::initializer_list<Node*>{&line.clock, &line.upgradeTime, &line.up})
    idle->setVisible(!isUpgrading);
  for (Node* busy : std::initializer_list<Node*>{&line.timeBar, &line.cancel, &line.quick})
    busy->setVisible(isUpgrading);
  line.up.setText(TextWords::get(Words::upgrade));
  NodeUtils::setEnable(line.up, canUpgrade(building));
  drawProgress(line);

  onTap(line.root, &PersonInfoBuildPanel::showBuildingTip, building);
  offerOn(line.up, this, &PersonInfoBuildPanel::upgradeOffer, building->pos());
  offerOn(line.cancel, this, &PersonInfoBuildPanel::cancelOffer, RunningUpgrade{building->pos(), level});
  onTap(line.quick, &PersonInfoBuildPanel::speedUp, building);
}

void PersonInfoBuildPanel::drawField(Line& line) {
  line.name.setText(fieldName(line.building->index));
  line.level.setText("");
  line.info.setText(TextWords::get(50201));  // 可以建造新的建筑
  for (Node* unused :
       std::initializer_list<Node*>{&line.clock, &line.upgradeTime, &line.timeBar, &line.cancel, &line.quick})
    unused->setVisible(false);

  line.up.setVisible(true);
  line.up.setText(TextWords::get(595));  // 建造
  NodeUtils::setEnable(line.up, true);
  onTap(line.root, &PersonInfoBuildPanel::chooseBuilding, line.building->index);
  onTap(line.up, &PersonInfoBuildPanel::chooseBuilding, line.building->index);
}

void PersonInfoBuildPanel::drawProgress(Line& line) {
  if (!line.building || line.building->levelTime <= 0) return;

  const auto& city = proxy<BuildingProxy>();
  int secondsLeft = city.getBuildingUpReTime(line.building->pos());
  int totalSeconds = city.getBuildingUpLevelTime(line.building->buildingType, line.building->level);
  line.timeLeft.setText(TimeUtils::getStandardFormatTimeString6(secondsLeft));
  line.bar.setProgress(totalSeconds - secondsLeft, totalSeconds);
  showSpeedUp(line.quick, nextSpeedUp(line.building->pos()));
}

void PersonInfoBuildPanel::showAutoBuild() {
  const auto& city = proxy<BuildingProxy>();
  int secondsLeft = city.getAutoBuildReTime();
  bool isOn = city.getAutoBuildState() && secondsLeft > 0;
  int64_t gold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);

  std::string state = TextWords::get(521, GlobalConfig::autoBuildTime);  // 购买后自动升级建筑{}小时
  // 自动升级进行中 / 自动升级已停止
  if (secondsLeft > 0)
    state = TextWords::get(isOn ? 556 : 557) + " " + TimeUtils::getStandardFormatTimeString8(secondsLeft);
  autoTxt_.setText(state);

  goldTxt_.setText(TextWords::get(558) + std::to_string(gold) + TextWords::get(Words::gold));  // 拥有：
  goldTxt_.setColor(gold >= GlobalConfig::autoBuildPrice ? ColorUtils::wordColorDark03 : ColorUtils::wordColorDark04);

  switchBtn_.setText(TextWords::get(isOn ? 1411 : 1410));  // 关闭 / 开启
  switchBtn_.setVisible(secondsLeft > 0);
  Node& buy = find("foot/buyBtn");
  offerOn(buy, this, &PersonInfoBuildPanel::moreTimeOffer);
  NodeUtils::setEnable(buy, !city.isComplete());  // a complete city has no use for the time
}

void PersonInfoBuildPanel::update() {
  eachShown<Line>(list_, [this](Line& line) { drawProgress(line); });
  showAutoBuild();
}

// ---- taps

void PersonInfoBuildPanel::showBuildingTip(const Building& building) { UIBuildingTip::showBuilding(building->pos()); }

std::optional<Offer> PersonInfoBuildPanel::upgradeOffer(BuildingPos pos) const {
  Building building = proxy<BuildingProxy>().getBuildingInfo(pos);
  if (!building || building->levelTime > 0) return {};
  return Offer{.key = {pos.buildingType, pos.index},
               .level = building->level,
               .costs = Requirement::priceOf(BuildingConfig::level(pos.buildingType, building->level)),
               // 官邸升到{}级后将失去新手保护，请先布置城防。
               .content = BuildingProxy::endsProtection(*building) ? TextWords::get(828, building->level + 1) : "",
               .onYes = handler([pos] { proxy<BuildingProxy>().upgrade(pos, PayType::RESOURCE); })};
}

void PersonInfoBuildPanel::speedUp(const Building& building) {
  const bool wasFree = speedUpFree(building->pos());
  if (!wasFree) module().show<UIAcceleration>(building);
}

// Leads to the city, which the map may cover. When the player has chosen a building there, this page comes back.
void PersonInfoBuildPanel::chooseBuilding(int slot) {
  goHome();
  constexpr auto choicePanel = "BuildingCreatePanel";
  GameUi::current().openModulePanel(Modules::MainSceneModule.name,
                                    {choicePanel, BuildingPos{BuildingTypeConfig::EMPTY, slot}});

  if (BasicModule* city = BasicModule::getModule(Modules::MainSceneModule.name)) {
    city->getPanel(choicePanel)->setCloseCallBack(handler([] {
      ModuleJumpManager::jump(Modules::PersonInfoModule, std::string(NAME));
    }));
  }
}

std::optional<Offer> PersonInfoBuildPanel::moreTimeOffer() const {
  constexpr int price = GlobalConfig::autoBuildPrice;
  return Offer{.key = {"time"},
               .level = proxy<BuildingProxy>().getAutoBuildBought(),
               .gold = price,
               .content = TextWords::get(545, price),  // 是否花费{}元宝购买自动升级时间？
               .onYes = handler([] { proxy<BuildingProxy>().buyAutoBuild(); })};
}

void PersonInfoBuildPanel::switchAutoBuild() {
  const bool isOn = proxy<BuildingProxy>().getAutoBuildState();
  proxy<BuildingProxy>().switchAutoBuild(!isOn);
}
