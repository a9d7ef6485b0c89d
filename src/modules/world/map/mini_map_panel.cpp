#include "modules/world/map/mini_map_panel.h"

#include <fmt/format.h>

#include <cmath>

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "game/world_layout.h"
#include "modules/world/map/map_panel.h"
#include "platform/scene/touch_area.h"

MiniMapPanel::MiniMapPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(313));  // 天下舆图
  view_.setDirection(ScrollView::Horizontal);
  view_.setInnerSize(map_.size());

  std::vector<Row> rows = ConfigDataManager::filter(ConfigData::MiniMapShowConfig, {{"hide", 0}});
  std::ranges::sort(rows, std::greater(), [](Row row) { return row.num("dataX") + row.num("dataY"); });
  for (Row row : rows) addCity(row);  // from the rear, since the nearer ones cover what is behind them

  map_.onTouch(handler(this, &MiniMapPanel::onMapTouch));
  onTap(find("enterBtn"), &MiniMapPanel::goToPicked);
  listen(AppEvent::PROXY_BUILDING_MOVE, &MiniMapPanel::setSelfPosition);
  listen(AppEvent::PROXY_WARCITY_MINI_FLAG, &MiniMapPanel::onUpdateMyTownFlag);
}

Vec2 MiniMapPanel::placeOf(WorldTile tile, Size picture) {
  float x = picture.width / 2 + float(tile.x - tile.y) * picture.width / WorldLayout::size / 2;
  float y = float(tile.x + tile.y + 1) * picture.height / WorldLayout::size / 2;
  return {std::clamp(x, 0.f, picture.width), std::clamp(y, 0.f, picture.height)};
}

WorldTile MiniMapPanel::tileAt(Vec2 point, Size picture) {
  double across = (point.x - picture.width / 2) / (picture.width / WorldLayout::size);
  double x = across + point.y / (picture.height / WorldLayout::size) - 0.5;
  double y = x - 2 * across;
  constexpr double rounding = 1e-3;  // so that tileAt(placeOf(tile)) is the tile again
  auto roundUp = [](double coordinate) {
    return int(std::ceil(std::clamp(coordinate, 0., WorldLayout::size - 1.) - rounding));
  };
  return {roundUp(x), roundUp(y)};
}

void MiniMapPanel::addCity(Row row) {
  Vec2 position = placeOf({row.num("dataX"), row.num("dataY")}, map_.size());
  Button& icon = map_.add<Button>();
  icon.setPosition(position);
  int index = int(cities_.size());
  cities_.push_back({&icon, row});
  drawIcon(index);
  onTap(icon, &MiniMapPanel::onCity, index);

  if (int plate = row.num("nameIcon")) {
    auto name = TextureManager::createImageView("images/miniMapIcon/spCityName" + std::to_string(plate) + ".png");
    constexpr float gap = 8;
    name->setPosition(position - Vec2{0, icon.height() / 2 + gap});
    map_.addChild(name);
  }
}

void MiniMapPanel::drawIcon(int index) const {
  const City& city = cities_[size_t(index)];
  const char* picture = index == selected_ ? "btnCityDown" : "btnCityNormal";
  TextureManager::updateButtonNormal(*city.icon,
                                     fmt::format("images/miniMapIcon/{}{}.png", picture, city.row.num("icon")));
}

void MiniMapPanel::onShowHandler() {
  proxy<CityWarProxy>().askTownStates();
  const int before = selected_;
  selected_ = NO_CITY;
  if (before != NO_CITY) drawIcon(before);
  pickedMark_.setVisible(false);

  const Vec2 shown = placeOf(module().getPanel<MapPanel>().getCurTilePos(), map_.size());
  shownMark_.setPosition(shown);
  view_.jumpPast(shown.x - view_.width() / 2);

  setSelfPosition();
  onUpdateMyTownFlag();
}

void MiniMapPanel::setSelfPosition() {
  ownCityMark_.setPosition(placeOf(proxy<RoleProxy>().getWorldTilePos(), map_.size()));
}

void MiniMapPanel::onUpdateMyTownFlag() {
  constexpr int town = 1;
  for (City& city : cities_) {
    if (city.flag) city.flag->setVisible(false);
    if (city.row.num("cityType") != town) continue;

    TownSide side = proxy<CityWarProxy>().getTownSide(city.row.num("ID"));
    if (side == TownSide::NONE) continue;

    if (!city.flag) {
      city.flag = &city.icon->add<Sprite>();
      city.flag->setAnchor(0.25f, 0.2f);  // the foot of its pole
      constexpr float aboveRoof = 8;
      city.flag->setPosition({city.icon->width() / 2, city.icon->height() - aboveRoof});
    }
    TextureManager::updateImageView(*city.flag, side == TownSide::OWN ? "images/miniMapIcon/spFlagLegion.png"
                                                                      : "images/miniMapIcon/spFlagEnemy.png");
    city.flag->setVisible(true);
  }
}

void MiniMapPanel::onCity(int index) {
  const Row& row = cities_[size_t(index)].row;
  pick({row.num("dataX"), row.num("dataY")}, index);
}

void MiniMapPanel::onMapTouch(const TouchEvent& event) {
  if (event.kind == TouchEvent::Release && event.aim != TouchEvent::Missed)
    pick(tileAt(map_.toLocal(event.at), map_.size()), NO_CITY);
}

void MiniMapPanel::pick(WorldTile tile, int city) {
  const int before = selected_;
  selected_ = city;
  for (int changed : {before, city})
    if (changed != NO_CITY) drawIcon(changed);

  picked_ = tile;
  setText("posTxt", TextWords::get(Words::place, tile.x, tile.y));
  pickedMark_.setPosition(placeOf(tile, map_.size()));
  pickedMark_.setVisible(true);
}

void MiniMapPanel::goToPicked() {
  if (picked_) module().getPanel<MapPanel>().showTile(*picked_);
  hide();
}
