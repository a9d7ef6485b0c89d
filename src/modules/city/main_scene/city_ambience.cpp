#include "modules/city/main_scene/city_ambience.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/building_config.h"
#include "game/modules/city.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/action.h"
#include "platform/scene/frame_clip.h"
#include "platform/scene/pictures.h"

using namespace HomeCityConfig;

namespace {

constexpr std::string_view kOwner = Modules::MainSceneModule.name;
constexpr int kLowZ = 1, kWaterZ = 100, kHarvestZ = 2500, kBirdZ = 3100, kCloudZ = 80000;

}  // namespace

bool CityAmbience::isRich() { return PhoneBridge::current().phone() != Phone::ANDROID; }

CityAmbience::CityAmbience(Node& ground, Node& places)
    : ground_(ground), places_(places), harvest_(ground.add<Node>()), yield_(harvest_.add<Sprite>()) {
  harvest_.setZ(kHarvestZ);
  harvest_.setVisible(false);
  moving_ = {&harvest_, &yield_};

  waiting_.push_back([this] { addBird(); });
  if (isRich()) {
    for (const MarkerEffect& top : MainSceneTopEffect) {
      waiting_.push_back(
          [this, &top] { addEffect(top.effectName, fmt::format("topeffect/pos{}", top.number), kCloudZ); });
    }
    for (const MarkerEffect& water : MainSceneWaterPos) {
      waiting_.push_back(
          [this, &water] { addEffect(water.effectName, fmt::format("water/pos{}", water.number), kWaterZ); });
    }
    waiting_.push_back([this] {
      const MarkerEffect& low = MainSceneLowEffect;
      addEffect(low.effectName, fmt::format("loweffect/pos{}", low.number), kLowZ);
    });
  }
  for (int number : MainSceneEffectPos) waiting_.push_back([this, number] { addWater(number); });
  for (const Patrol& patrol : MainSceneSoldierEff)
    for (bool toRight : {false, true}) waiting_.push_back([this, &patrol, toRight] { addPatrol(patrol, toRight); });
}

void CityAmbience::play() {
  for (Node* node : moving_) node->resume();
  // If the timer still runs, this one takes its place.
  if (!waiting_.empty()) TimerManager::add(effectStart, handler(this, &CityAmbience::startNext), int(waiting_.size()));
}

void CityAmbience::rest() {
  TimerManager::remove(handler(this, &CityAmbience::startNext));
  for (Node* node : moving_) node->pause();
}

void CityAmbience::startNext() {
  auto start = std::move(waiting_.back());
  waiting_.pop_back();
  start();
}

// Two patrols share each road: one marches while the other has gone home unseen.
void CityAmbience::addPatrol(const Patrol& patrol, bool toRight) {
  const std::string road(patrol.pos);
  Vec2 left = places_.find(road + "/pos1")->position();
  Vec2 right = places_.find(road + "/pos6")->position();
  Vec2 from = toRight ? left : right;
  Vec2 to = toRight ? right : left;

  Sprite& men = Effects::playClip(toRight ? patrol.right : patrol.left, ground_, kOwner);
  men.setAnchor(0.5f, 0);
  men.setScale(patrol.standScale);
  men.setPosition(from);
  men.setZ(depthOf(from));

  float away = patrol.moveDelay + patrol.standDelay;
  auto march = act::sequence(act::place(from), act::show(), act::moveTo(patrol.moveDelay, to),
                             act::delay(patrol.standDelay), act::hide());
  if (!toRight) men.setVisible(false);
  men.run(act::forever(toRight ? act::sequence(std::move(march), act::delay(away))
                               : act::sequence(act::delay(away), std::move(march))));
  moving_.push_back(&men);
}

void CityAmbience::addWater(int number) {
  Sprite& ripples = Effects::playClip(rippleEffect, ground_, kOwner);
  ripples.setPosition(places_.find(fmt::format("water/pos{}", number))->position());
  ripples.setScale(rippleScale);
  ripples.setZ(kWaterZ);
  moving_.push_back(&ripples);
}

void CityAmbience::addEffect(std::string_view name, const std::string& place, int z) {
  Effect& effect = Effects::play(name, ground_, {}, kOwner);  // rests with the module
  effect.setPosition(places_.find(place)->position());
  effect.setZ(z);
}

// ---- the eagle

void CityAmbience::addBird() {
  bird_ = &ground_.add<Sprite>();
  bird_->setZ(kBirdZ);
  bird_->setScale(birdScale);
  bird_->setVisible(false);
  bird_->run(act::after(birdWaitDelay / 1000.f, handler(this, &CityAmbience::fly)));
  moving_.push_back(bird_);
}

// The eagle crosses the land on another way each time, with a cry on every flight but the first. `onBeat` moves it 20
// times a second, not in every frame, which spares the phone.
void CityAmbience::fly() {
  if (std::exchange(hasFlown_, true)) AudioManager::playEffect(std::string(birdAudio));
  Vec2 to{float(pick(birdEndPosX)), float(pick(birdEndPosY))};
  float pause = float(pick(birdBeginRandomWait)) / 1000;

  bird_->stopActions();
  bird_->setPosition(float(birdBeginX), float(pick(birdBeginRandomY)));
  bird_->setVisible(true);
  bird_->run(act::forever(act::sequence(act::repeat(pick(birdFlyCount1), act::frames(clipFrames(birdEffect1))),
                                        act::repeat(pick(birdFlyCount2), act::frames(clipFrames(birdEffect2))))));
  bird_->run(act::onBeat(act::sequence(act::bezierTo(float(pick(birdFlyDelay)), bezierPos1, to - bezierPos2, to),
                                       act::hide(), act::delay(pause), act::call(handler(this, &CityAmbience::fly)))));
}

// ---- what the fields yield

// The game never shows what the mint yields, nor the same field twice in a row if there are others.
void CityAmbience::updateHarvest(const std::vector<Field>& built) {
  if (harvest_.isVisible()) return;
  std::vector<Field> others;
  for (const Field& field : built)
    if (field.type != BuildingTypeConfig::MINT) others.push_back(field);
  if (others.empty()) return;

  if (others.size() > 1) std::erase_if(others, [this](const Field& field) { return field.index == lastField_; });
  const Field& field = others[size_t(pick({0, int(others.size()) - 1}))];
  lastField_ = field.index;

  harvest_.setPosition(field.at + fieldEffPos);
  harvest_.setVisible(true);
  harvest_.run(act::sequence(act::delay(fieldEffDelay + fieldEffEndDelay), act::hide()));

  Sprite& dust = Effects::playClip("rpg-the-particle", harvest_, kOwner);
  dust.stopActions();
  dust.run(act::onBeat(act::sequence(act::frames(clipFrames("rpg-the-particle")), act::removeSelf())));

  yield_.setFrame(Pictures::find(fmt::format("images/mainScene/res{}.png", field.type)));
  yield_.stopActions();
  yield_.setPosition(0, fieldEffMov[0]);
  yield_.setScale(fieldEffSca[0]);
  yield_.setRotation(0);
  yield_.setVisible(true);

  auto rise = [](int step) {
    return act::ease(act::Curve::PowerOut,
                     act::moveTo(fieldEffMovDelay[size_t(step) - 1], {0, fieldEffMov[size_t(step)]}), fieldEffMovRate);
  };
  yield_.run(act::onBeat(act::sequence(
      act::together(act::scaleTo(fieldEffDelay, fieldEffSca[1]), act::sequence(rise(1), rise(2))), act::hide())));
  yield_.run(act::onBeat(act::repeat(int(fieldEffDelay / fieldEffRotateDelay / 2),
                                     act::sequence(act::rotateTo(fieldEffRotateDelay, fieldEffRotateAncle),
                                                   act::rotateTo(fieldEffRotateDelay, -fieldEffRotateAncle)))));
}
