#include "modules/main_scene/city_building.h"

#include <fmt/format.h>

#include "component/home_city_config.h"
#include "game/proxy/role_proxy.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/pictures.h"

namespace {

constexpr float swing = 16, swingTime = 0.4f;  // of the hammer
constexpr int unbuiltOpacity = 178;

bool hasName(int type, const auto& list) { return std::find(list.begin(), list.end(), type) != list.end(); }

// Fields have a level alone for a name.
bool isNumbered(int type) { return BuildingConfig::isField(type) && type != BuildingTypeConfig::MINT; }

}  // namespace

CityBuilding::CityBuilding(Node& ground, const Node& place, BuildingPos pos)
    : pos_(pos), root_(Layout::make("cityBuilding")) {
  root_->setName(place.name());
  root_->setPosition(place.position());
  // Those lower on the screen cover those above them.
  ground.addChild(root_, 2000 - int(place.y()));
  for (const auto& at : HomeCityConfig::buildingInfoPos)
    if (at.type == pos.buildingType && at.index == pos.index && at.icon) {
      upgrade_.root.setPosition(*at.icon);
      production_.root.setPosition(*at.icon);
    }
}

void CityBuilding::Ring::show(float percent) {
  bar.setPercent(percent);
  if (root.isVisible()) return;
  root.setVisible(true);
  Vec2 home = root.position();
  root.run(act::forever(act::sequence(act::moveBy(0.5f, {0, 5}), act::moveTo(0.5f, home))));
}
void CityBuilding::Ring::hide() {
  root.setVisible(false);
  root.stopActions();
}

void CityBuilding::show(const BuildingInfo& info) {
  pos_ = {info.buildingType, info.index};
  if (std::exchange(shownType_, info.buildingType) != info.buildingType) {
    std::string name = fmt::format("images/mainScene/building_{}.png", info.buildingType);
    image_.setFrame(Pictures::find(name));
    seal_.setVisible(!isNumbered(info.buildingType));
    if (seal_.isVisible()) seal_.setFrame(Pictures::find(fmt::format("images/mainScene/seal_{}.png", info.buildingType)));
  }
  bool isEmptySlot = info.buildingType == BuildingTypeConfig::EMPTY;
  isBuilt_ = info.level > 0;
  bool isOpen = BuildingConfig::isField(info.buildingType) || proxy<BuildingProxy>().isBuildingOpen(info.buildingType, info.index, true);
  bool canBeBuilt = !isBuilt_ && info.levelTime <= 0 && info.buildingType >= 7 && info.buildingType <= 11;
  image_.setOpacity(canBeBuilt ? unbuiltOpacity : 255);
  swingHammer(isEmptySlot || (canBeBuilt && isOpen));

  Row row = BuildingConfig::level(info.buildingType, info.level);
  std::string title(row.text("name", ""));
  if (isNumbered(info.buildingType))
    title = std::to_string(info.level);
  else if (!hasName(info.buildingType, HomeCityConfig::hideLevelList))
    title = fmt::format("{}  {}", info.level, title);
  name_.setText(title);
  float forSeal = seal_.isVisible() ? 12 : 0;
  namePanel_.setSize(std::max(44.f, name_.width() + 30 + forSeal), 30);
  name_.setPosition((namePanel_.width() + forSeal) / 2, namePanel_.height() / 2 + 1);
  update();
}

void CityBuilding::update() {
  Building info = proxy<BuildingProxy>().getBuildingInfo(pos_.buildingType, pos_.index);
  if (!info) return;
  showUpgrade(*info);
  showProduction(*info);
  showName();
}

void CityBuilding::showUpgrade(const BuildingInfo& info) {
  int left = proxy<BuildingProxy>().getBuildingUpReTime(info.buildingType, info.index);
  freeFinish_ = info.levelTime > 0 && left <= proxy<RoleProxy>().getFreeTime();
  if (info.levelTime <= 0 || info.buildingType == BuildingTypeConfig::LEGIONHALL) return upgrade_.hide();
  int whole = std::max(info.levelTime, left);
  upgrade_.show(std::clamp(100.f * float(whole - left) / float(whole), 0.f, 100.f));
  upgrade_.icon.setFrame(Pictures::find(freeFinish_ ? "images/mainScene/buildFreeIcon.png" : "images/mainScene/buildIcon.png"));
  if (freeFinish_) Taps::wire(upgrade_.root.find("under"), handler(this, &CityBuilding::onRing));
  Node& under = upgrade_.root.find("under");
  under.setTouchEnabled(freeFinish_);
}
void CityBuilding::onRing() { proxy<BuildingProxy>().speedUpUpgrade(pos_, {}); }

void CityBuilding::showProduction(const BuildingInfo& info) {
  auto running = std::find_if(info.productionInfos.begin(), info.productionInfos.end(),
                              [](const ProductionInfo& p) { return p.state == ProductionInfo::RUNNING; });
  if (running == info.productionInfos.end() || info.levelTime > 0) return production_.hide();
  auto& city = proxy<BuildingProxy>();
  int64_t whole = city.getBuildingProductionTime(info.buildingType, info.index, running->typeid_, running->num);
  int left = city.getBuildingProLineReTime(info.index, running->order);
  production_.show(whole > 0 ? std::clamp(100.f * float(whole - left) / float(whole), 0.f, 100.f) : 0);
}

// Fields show their level only while a finger is on the city; nothing lies over a ring.
void CityBuilding::setNameVisible(bool touched) {
  touched_ = touched;
  showName();
}
void CityBuilding::showName() {
  bool covered = upgrade_.root.isVisible() || production_.root.isVisible() || mark_.isVisible();
  namePanel_.setVisible(isBuilt_ && !covered && (touched_ || !isNumbered(pos_.buildingType)));
}

void CityBuilding::swingHammer(bool on) {
  if (on == hammer_.isVisible()) return;
  hammer_.setVisible(on);
  hammer_.stopActions();
  hammer_.setRotation(0);
  if (on) hammer_.run(act::forever(act::sequence(act::rotateTo(swingTime, swing), act::rotateTo(swingTime, -swing))));
}

void CityBuilding::setOverlayScale(float scale) {
  for (Node* overlay : {&upgrade_.root, &production_.root, static_cast<Node*>(&hammer_)}) overlay->setScale(scale * 1.2f);
  namePanel_.setScale(scale * 1.25f);
}

void CityBuilding::flash() {
  image_.run(act::sequence(act::scaleTo(0.12f, 1.12f), act::scaleTo(0.2f, 1)));
}
