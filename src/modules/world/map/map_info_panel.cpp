#include "modules/world/map/map_info_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/badge.h"
#include "component/widget/player/ui_command.h"
#include "component/widget/ui_num_key_board.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/modules/social.h"
#include "game/modules/world.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "game/proxy/world/world_schedule.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/world/map/map_def.h"
#include "modules/world/map/map_my_town_panel.h"
#include "modules/world/map/map_panel.h"
#include "modules/world/map/map_search_panel.h"
#include "modules/world/map/mini_map_panel.h"
#include "platform/core/clock.h"
#include "platform/scene/action.h"
#include "platform/scene/screen.h"

MapInfoPanel::MapInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("coordinates/xBtn"), &MapInfoPanel::onCoordinate, Axis::X);
  onTap(find("coordinates/yBtn"), &MapInfoPanel::onCoordinate, Axis::Y);
  onTap(find("coordinates/goBtn"), &MapInfoPanel::onGo);
  onTap(find("doors/home/btn"), &MapInfoPanel::onHome);
  onTap(find("doors/search/btn"), &MapInfoPanel::onSearch);
  onTap(find("doors/marks/btn"), &MapInfoPanel::onMarks);
  onTap(find("doors/miniMap/btn"), &MapInfoPanel::onMiniMap);
  onTap(find("doors/btnExp/btn"), &MapInfoPanel::onHelp);
  onTap(find("top/energy"), &MapInfoPanel::onEnergy);
  onTap(find("top/warehouseBtn"), &MapInfoPanel::onWarehouse);
  onTap(find("towns/mine/btn"), &MapInfoPanel::onTownMsg);
  onTap(find("towns/ranks/btn"), &MapInfoPanel::onTownRank);
  onTap(find("emperorCityPanel/buyCommandBtn"), &MapInfoPanel::onBuyCommand);
  onTap(homeArrow_, &MapInfoPanel::onHome);

  exposeToGuide("searchBtn", find("doors/search/btn"));
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &MapInfoPanel::onRoleInfoUpdateResp);
  listen(AppEvent::PROXY_WARCITY_RED_POINT, &MapInfoPanel::updateMyTownRedPoint);
  listen(AppEvent::PROXY_EMPEROR_CITY_SHOW_STATE, &MapInfoPanel::showEmperorCityState);
}

void MapInfoPanel::onShowHandler() {
  WorldTile shown = module().getPanel<MapPanel>().getCurTilePos();
  setTileX(shown.x);
  setTileY(shown.y);
  onRoleInfoUpdateResp();
  updateMyTownRedPoint();
  update();
}

void MapInfoPanel::update() {
  std::string next = WorldSchedule::getWorldTimeConfigAll();
  find("notice")->setVisible(!next.empty());
  setText("notice/text", next);
  find("towns")->setVisible(WorldSchedule::isShowCityWarBtns());
  showEmperorCityState();
  updateHomeArrow();  // the city may have moved
}

void MapInfoPanel::updateMyTownRedPoint() {
  Badge{find("towns/mine/dot")}.show(proxy<CityWarProxy>().getMyTownRedPoint());
}

void MapInfoPanel::showEmperorCityState() {
  const auto& war = proxy<EmperorCityProxy>();
  find("emperorCityPanel")->setVisible(war.isGatheringOrAtWar());
  if (!war.isGatheringOrAtWar()) return;
  TextureManager::updateImageView(find("emperorCityPanel/stateImg"),
                                  "images/map/emperor_state" + std::to_string(war.getShowCityStatus()) + ".png");
  setText("emperorCityPanel/remianTimeTxt",
          TextWords::get(146, TimeUtils::getStandardFormatTimeString8(war.getWarRemainTime())));  // 剩余{}
}

void MapInfoPanel::onRoleInfoUpdateResp() {
  resources_.update();
  int energy = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_crusadeEnergy);
  Text& num = find("top/energy/numTxt");
  num.setText(std::to_string(energy) + "/" + std::to_string(GlobalConfig::maxCrusadeEnergy));
  num.setColor(energy > 0 ? ColorUtils::wordGreenColor : ColorUtils::wordRedColor);
  ProgressBar& bar = find("top/energy/barBg/bar");
  bar.setProgress(energy, GlobalConfig::maxCrusadeEnergy);
}

// While the map moves, the arrow is updated ten times a second, and once more after the last move.
void MapInfoPanel::onMapMoved() {
  constexpr double pause = 0.1;
  if (Clock::seconds() - arrowUpdatedAt_ < pause)
    return TimerManager::addOnce(pause * 1000, handler(this, &MapInfoPanel::updateHomeArrow));
  arrowUpdatedAt_ = Clock::seconds();
  updateHomeArrow();
}

// An arrow at the edge of the view shows the way to the own city while that is far away.
void MapInfoPanel::updateHomeArrow() {
  constexpr float shortWay = 500, sideMargin = 140, topMargin = 310, bottomMargin = 250;
  WorldTile home = proxy<RoleProxy>().getWorldTilePos();
  Vec2 toHome = MapDef::worldTileToScreen(home.x, home.y) - module().getPanel<MapPanel>().getMap().getCentre();
  Size viewSize = getPanelRoot().size();

  // The taller the screen, the further up and down the city is still seen.
  const float distance = std::hypot(toHome.x, toHome.y * Screen::canvas.height / viewSize.height);
  homeArrow_.setVisible(distance > shortWay);
  if (!homeArrow_.isVisible()) return;

  Vec2 middle{viewSize.width / 2, (viewSize.height - topMargin + bottomMargin) / 2};
  float toSide = middle.x - sideMargin;
  float toTop = (viewSize.height - topMargin - bottomMargin) / 2;
  // The arrow stands on the way home, where that reaches the side or the upper or lower edge.
  float partToSide = toSide / std::max(1.f, std::abs(toHome.x));
  float partToTop = toTop / std::max(1.f, std::abs(toHome.y));
  homeArrow_.setPosition(middle + toHome * std::min(partToSide, partToTop));

  constexpr float halfTurn = 180;
  find("way/arrow")->setRotation(-std::atan2(toHome.y, toHome.x) / float(M_PI) * halfTurn);
  setText("way/lenTxt", TextWords::get(316, int(toHome.length())));  // 距主城{}里
}

void MapInfoPanel::showPos(WorldTile tile) {
  constexpr float fadeTime = 2;
  setTileX(tile.x);
  setTileY(tile.y);

  Node& place = find("posBg");
  setText("posBg/posTxt", TextWords::get(Words::place, tile.x, tile.y));
  place.setVisible(true);
  place.setOpacity(255);
  place.stopActions();
  place.run(act::fadeTo(fadeTime, 0));
}

void MapInfoPanel::onCoordinate(Axis axis) {
  constexpr int largest = 999;
  auto onTyped = axis == Axis::X ? handler(this, &MapInfoPanel::setTileX) : handler(this, &MapInfoPanel::setTileY);
  UINumKeyBoard::show(largest, onTyped);
}

void MapInfoPanel::setCoordinate(Axis axis, std::optional<int> number) {
  std::optional<int>& coordinate = axis == Axis::X ? x_ : y_;
  if (coordinate == number) return;
  coordinate = number;
  setText(axis == Axis::X ? "coordinates/xBtn" : "coordinates/yBtn", number ? std::to_string(*number) : "");
  NodeUtils::setEnable(find("coordinates/goBtn"), x_ && y_);
}

void MapInfoPanel::onGo() {
  if (x_ && y_) module().getPanel<MapPanel>().showTile({*x_, *y_});
}

void MapInfoPanel::onHome() { module().getPanel<MapPanel>().showTile(proxy<RoleProxy>().getWorldTilePos()); }
void MapInfoPanel::onSearch() { module().show<MapSearchPanel>(); }
void MapInfoPanel::onMiniMap() { module().show<MiniMapPanel>(); }
void MapInfoPanel::onHelp() { GameUi::current().openModule(Modules::WorldHelpModule); }
void MapInfoPanel::onMarks() { GameUi::current().openModule(Modules::FriendModule, {}, "CollectionPanel"); }
void MapInfoPanel::onEnergy() { UIBuyEnergy::show(); }
void MapInfoPanel::onTownMsg() { MapMyTownPanel::show(); }
void MapInfoPanel::onTownRank() { proxy<CityWarProxy>().askRanks(); }

// Energy for the war over the imperial cities has a price list of its own.
void MapInfoPanel::onBuyCommand() {
  if (!proxy<EmperorCityProxy>().mayRequestOrSay()) return;  // the last purchase, still unanswered, changes the price
  std::vector<SaleStep> steps;
  for (Row step : ConfigDataManager::table(ConfigData::EmperorWarResourceConfig))
    steps.push_back({step.cell<RewardItem>("expend").num, step.cell<RewardItem>("gain").num});

  auto boughtTimes = [] {
    const auto& war = proxy<EmperorCityProxy>();
    return war.isGatheringOrAtWar() ? std::optional(war.getBoughtTimes()) : std::nullopt;
  };
  UIBuySaleCommand::show(steps, handler(this, boughtTimes), handler(this, &MapInfoPanel::buyCommandCallback));
}

bool MapInfoPanel::buyCommandCallback(const SaleChoice& choice) {
  return proxy<EmperorCityProxy>().buyEnergy(choice.count);
}

void MapInfoPanel::onWarehouse() { ModuleJumpManager::jump(Modules::WarehouseModule); }
