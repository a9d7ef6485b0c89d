#include "modules/city/main_scene/building_widget.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/widget/ui_icon.h"
#include "framework/look_up.h"
#include "game/audio_manager.h"
#include "game/game_config.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/legion/legion_welfare_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/arena_proxy.h"
#include "modules/city/main_scene/home_city_config.h"
#include "platform/core/log.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/pictures.h"

namespace {

using Types = BuildingTypeConfig;
constexpr float kSwing = 16;        // degrees of the hammer to either side
constexpr float kSwingTime = 0.4f;  // s from one side to the other
constexpr int kUnbuiltOpacity = 178;

bool isIn(int type, const auto& list) { return std::find(list.begin(), list.end(), type) != list.end(); }

// A field's name plate shows nothing but its level.
bool isNumbered(int type) { return BuildingConfig::isField(type) && type != Types::MINT; }

// Buildings of these types stand in the city from the start: nobody has to build them.
bool isLandmark(int type) { return type >= 12 && type <= 22; }

// Whether something waits for the player inside.
bool isSomethingWaitingIn(int type) {
  if (type == Types::CONSIGLIERE) return proxy<ConsigliereProxy>().getFreeState();
  if (type == Types::ORDNANCE) return proxy<PartsProxy>().checkPartsBuildTip();
  if (type == Types::LEGIONHALL) return proxy<LegionWelfareProxy>().checkLegionBuildTip();
  return type == Types::ARENA && proxy<ArenaProxy>().havaTimesOrReward();
}

// The number of the picture of what an order makes; 0: there is none.
int iconOf(int type, const ProductionInfo& order) {
  Row product = type == Types::SCIENCE ? TechnologyProxy::rowOf(order.typeid_)
                                       : BuildingConfig::products(type).find(order.typeid_);
  if (!product) logger::error("productionInfo > proConfigName > info = nil 生产信息有误！");
  return type == Types::BARRACK || type == Types::REFORM ? order.typeid_ : product.num("icon", 0);
}

}  // namespace

BuildingWidget::BuildingWidget(Node& ground, const Node& place, BuildingPos pos)
    : pos_(pos), root_(Layout::make("cityBuilding")) {
  root_->setName(place.name());
  root_->setPosition(place.position());
  ground.addChild(root_, HomeCityConfig::depthOf(place.position()));
  for (const auto& ring : HomeCityConfig::buildingInfoPos) {
    if (ring.type == pos.buildingType && ring.index == pos.index) {
      upgrade_.placeAt(ring.icon);
      production_.placeAt(ring.icon);
    }
  }
  startClips(place);
}

void BuildingWidget::startClips(const Node& place) {
  for (const auto& clip : HomeCityConfig::MainSceneBuildEffectPos) {
    if (clip.type != pos_.buildingType || clip.index != pos_.index) continue;
    const Node* marker = place.child(std::string(clip.pos));
    if (!marker) continue;
    Sprite& sprite = Effects::playClip(clip.effectName, clips_);
    sprite.setPosition(marker->position());
    sprite.setScale(marker->scale());
  }

  const auto& bob = HomeCityConfig::buildAction;
  if (pos_.buildingType != bob.type) return;
  Vec2 restPosition = image_.position();
  auto bobbing = act::sequence(act::moveTo(bob.movT[0], restPosition + Vec2{0, bob.movY[0]}),
                               act::moveTo(bob.movT[1], restPosition));
  image_.run(act::forever(std::move(bobbing)));
}

void BuildingWidget::show(const BuildingInfo& info) {
  int type = info.buildingType;
  pos_ = info.pos();
  if (shownType_ != type) {
    shownType_ = type;
    bool isFarmland = type == Types::EMPTY && info.index >= 2 && info.index <= 7;  // these fields take only farms
    image_.setFrame(Pictures::find(fmt::format("images/mainScene/building_{}{}.png", isFarmland ? "0_" : "", type)));
    seal_.setVisible(!isNumbered(type));
    if (seal_.isVisible()) seal_.setFrame(Pictures::find(fmt::format("images/mainScene/seal_{}.png", type)));
  }

  Row place = BuildingConfig::place(pos_);
  bool isUnlocked = BuildingConfig::isField(type) || proxy<BuildingProxy>().isBuildingOpen(pos_);
  isBuilt_ = info.level > 0 || info.levelTime > 0 || isLandmark(type);
  const bool isNameless = type == Types::EMPTY || place.num("openfn", 0) == 1;  // openfn 1: can't be opened
  hasName_ = !isNameless && (isLandmark(type) || (info.level > 0 && isUnlocked));
  image_.setOpacity(isBuilt_ || type == Types::EMPTY ? 255 : kUnbuiltOpacity);
  setHammerVisible(!isBuilt_ && isUnlocked);

  std::string title(BuildingConfig::level(type, info.level).text("name", ""));
  if (title.empty()) title = place.text("name", "");
  if (isNumbered(type)) {
    title = std::to_string(info.level);
  } else if (!isIn(type, HomeCityConfig::hideLevelList)) {
    title = fmt::format("{}  {}", info.level, title);
  }
  name_.setText(title);

  float sealWidth = seal_.isVisible() ? 12 : 0;
  namePanel_.setSize(std::max(44.f, name_.width() + 20 + sealWidth), 30);
  namePanel_.setPosition(sealWidth, namePanel_.y());  // the seal and the plate stand in the middle together
  name_.setPosition((namePanel_.width() + sealWidth) / 2, namePanel_.height() / 2 + 1);

  update();
}

void BuildingWidget::update() {
  Building info = proxy<BuildingProxy>().getBuildingInfo(pos_);
  if (!info) return;

  isUpgrading_ = info->levelTime > 0;
  showUpgrade(*info);
  showProduction(*info);
  updateMark();
  updateNameVisible();

  bool isInFirstGuide = GameConfig::run().isNewPlayer || proxy<RoleProxy>().getRoleName().empty();
  clips_.setVisible(isBuilt_ && !isInFirstGuide);  // nothing moves on buildings during the first guide
}

// ---- rings

void BuildingWidget::Ring::placeAt(Vec2 position) {
  restPosition = position;
  root.setPosition(position);
}

void BuildingWidget::Ring::show(int totalSeconds, int secondsLeft) {
  bar.setPercent(totalSeconds > 0 ? 100 * float(totalSeconds - secondsLeft) / float(totalSeconds) : 100);
  if (root.isVisible()) return;
  root.setVisible(true);
  root.setPosition(restPosition);
  root.run(act::forever(act::sequence(act::moveTo(0.5f, restPosition + Vec2{0, 5}), act::moveTo(0.5f, restPosition))));
}

void BuildingWidget::Ring::hide() {
  root.setVisible(false);
  root.stopActions();
}

void BuildingWidget::showUpgrade(const BuildingInfo& info) {
  const auto& city = proxy<BuildingProxy>();
  int secondsLeft = city.getBuildingUpReTime(info.pos());
  speedUpWay_ = SpeedUpWay::PAID;
  const bool hasRing = info.buildingType != Types::LEGIONHALL;  // the only building without one
  if (secondsLeft == 0 || !hasRing) return upgrade_.hide();

  upgrade_.show(city.getBuildingUpLevelTime(info.buildingType, info.level), secondsLeft);
  speedUpWay_ = nextSpeedUp(pos_);
  if (shownSpeedUpWay_ == speedUpWay_) return;
  shownSpeedUpWay_ = speedUpWay_;

  static constexpr const char* pictures[] = {"buildFreeIcon", "needHelp", "buildIcon"};  // by SpeedUpWay
  Sprite& icon = upgrade_.root.find("proIcon");
  icon.setFrame(Pictures::find(fmt::format("images/mainScene/{}.png", pictures[int(speedUpWay_)])));

  Node& under = upgrade_.root.find("under");
  Node& gleam = upgrade_.root.find("gleam");
  if (speedUpWay_ != SpeedUpWay::PAID && !Taps::isWired(under)) {
    Taps::wire(under, handler(this, &BuildingWidget::onRingTapped), {.isHarmless = true});
    Effects::play("rpg-jianzhutishi", gleam);
  }
  under.setTouchEnabled(speedUpWay_ != SpeedUpWay::PAID);
  gleam.setVisible(speedUpWay_ != SpeedUpWay::PAID);
}

void BuildingWidget::onRingTapped() {
  if (speedUpWay_ != SpeedUpWay::PAID) speedUpFree(pos_);
}

void BuildingWidget::showProduction(const BuildingInfo& info) {
  auto* running = lookUp(info.productionInfos, ProductionInfo::RUNNING, &ProductionInfo::state);
  if (!running || isUpgrading_) return production_.hide();

  const auto& city = proxy<BuildingProxy>();
  const int totalSeconds = city.getBuildingProductionTime(info.pos(), running->typeid_, running->num);
  production_.show(totalSeconds, city.getBuildingProLineReTime(info.pos(), running->order));
  if (int icon = iconOf(info.buildingType, *running)) {
    UIIcon::on(production_.icon)
        .updateData({GamePowerConfig::Product, icon, 1}, {.showNum = false, .showFrame = false, .isTouchable = false});
  }
}

// ---- signs

void BuildingWidget::updateMark() {
  tip_.setVisible(isSomethingWaitingIn(pos_.buildingType));
  if (!tip_.isVisible() || !tip_.children().empty()) return;

  const auto& xy = BuildingConfig::place(pos_).cells<int>("tipsIconXY");
  if (xy.size() == 2) tip_.setPosition(float(xy[0]), float(xy[1]));
  Effects::play("rgb-gantanhao", tip_);
}

void BuildingWidget::setCityTouched(bool isTouched) {
  isCityTouched_ = isTouched;
  updateNameVisible();
}

// The name plate gives way to a ring or a mark.
void BuildingWidget::updateNameVisible() {
  bool isCovered = isUpgrading_ || production_.root.isVisible() || tip_.isVisible();
  namePanel_.setVisible(hasName_ && !isCovered && (isCityTouched_ || !isNumbered(pos_.buildingType)));
}

void BuildingWidget::setHammerVisible(bool isVisible) {
  if (isVisible == hammer_.isVisible()) return;
  hammer_.setVisible(isVisible);
  hammer_.stopActions();
  hammer_.setRotation(0);
  if (!isVisible) return;
  auto swing = act::sequence(act::rotateTo(kSwingTime, kSwing), act::rotateTo(kSwingTime, -kSwing));
  hammer_.run(act::forever(std::move(swing)));
}

void BuildingWidget::setOverlayScale(float scale) {
  for (Node* overlay : {&upgrade_.root, &production_.root, static_cast<Node*>(&hammer_)})
    overlay->setScale(scale * 1.2f);
  namePanel_.setScale(scale * 1.25f);
}

void BuildingWidget::playLevelUp() {
  AudioManager::playEffect("zhuchengshengji");
  Effect& effect = Effects::play("rpg-upgrade", *root_, {.once = true});
  const bool isResidence = pos_.buildingType == Types::COMMAND;  // messages float by there, so the effect plays lower
  effect.setPosition(-10, isResidence ? -75 : -25);
  effect.setScale(isResidence ? 3.f : 1.f);
  effect.setZ(10);
}
