#include "modules/city/main_scene/city_soldiers.h"

#include <fmt/format.h>

#include "component/widget/army/ui_soldier_info.h"
#include "framework/config_data_manager.h"
#include "game/proxy/army/soldier_proxy.h"
#include "modules/city/main_scene/home_city_config.h"
#include "platform/scene/layout.h"
#include "platform/scene/pictures.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

namespace {
constexpr int kHidden = 2;  // in the column `show`: soldiers that don't stand in the city
constexpr float kNarrowPlate = 30, kPlatePadding = 14;
}  // namespace

CitySoldiers::CitySoldiers(SceneMap& map, Node& places) : map_(map), places_(places) {
  for (Row kind : ConfigDataManager::table(ConfigData::ArmKindsConfig)) {
    int typeId = kind.num("ID");
    bool hasPlace = places.child(fmt::format("soldier{}", typeId)) != nullptr;
    if (kind.num("show") != kHidden && hasPlace) figures_.try_emplace(typeId);  // drawn once the player has some
  }
}

// Draws only the kinds of soldiers whose number has changed.
void CitySoldiers::update() {
  for (auto& [typeId, figure] : figures_) {
    int count = proxy<SoldierProxy>().getSoldierCountById(typeId);
    if (figure.shownCount == count) continue;
    figure.shownCount = count;
    drawFigure(typeId, count, figure);
  }
}

void CitySoldiers::drawFigure(int typeId, int count, Figure& figure) {
  if (!figure.root) {
    Vec2 position = places_.child(fmt::format("soldier{}", typeId))->position();
    figure.root = Layout::make("citySoldier");
    figure.root->setPosition(position);
    map_.content().addChild(figure.root, HomeCityConfig::depthOf(position));

    Sprite& image = figure.root->find("image");
    Frame picture = Pictures::find(fmt::format("images/soldierIcon/{}.png", SoldierProxy::getModelId(typeId)));
    image.setFrame(picture ? picture : Pictures::find("images/soldierIcon/101.png"));
    for (const char* part : {"image", "textBg"})
      map_.addSceneTouchEvent(figure.root->find(part), handler(this, &CitySoldiers::onSoldierTouch, typeId));
  }

  figure.root->setVisible(count > 0);
  Text& num = figure.root->find("textBg/numTxt");
  num.setText(std::to_string(count));
  Node& plate = figure.root->find("textBg");
  plate.setSize(std::max(kNarrowPlate, num.width() + kPlatePadding), plate.height());
  num.setPosition(plate.middle());
}

void CitySoldiers::onSoldierTouch(int typeId) { UISoldierInfo::show(typeId); }
