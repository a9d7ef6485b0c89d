#include "modules/city/main_scene/city_ambience.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/building_config.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/action.h"
#include "platform/scene/frame_clip.h"
#include "platform/scene/pictures.h"

using namespace HomeCityConfig;

namespace {

constexpr int kLowZ = 1, kWaterZ = 100, kHarvestZ = 2500, kBirdZ = 3100, kCloudZ = 80000;

}  // namespace

bool CityAmbience::hasFullEffects() { return !runsOn(Phone::ANDROID); }

CityAmbience::CityAmbience(Node& ground, Node& places)
    : ground_(ground), places_(places), harvest_(ground.add<Node>()), yield_(harvest_.add<Sprite>()) {
  harvest_.setZ(kHarvestZ);
  harvest_.setVisible(false);
  moving_ = {&harvest_, &yield_};

  effectStarts_.push_back([this] { addBird(); });
  if (hasFullEffects()) {
    for (const MarkerEffect& top : MainSceneTopEffect)
      effectStarts_.push_back([this, &top] { addEffect(top, "topeffect", kCloudZ); });
    for (const MarkerEffect& water : MainSceneWaterPos)
      effectStarts_.push_back([this, &water] { addEffect(water, "water", kWaterZ); });
    effectStarts_.push_back([this] { addEffect(MainSceneLowEffect, "loweffect", kLowZ); });
  }
  for (int number : MainSceneEffectPos) effectStarts_.push_back([this, number] { addRipples(number); });
  for (const Patrol& patrol : MainSceneSoldierEff)
    for (bool toRight : {false, true})
      effectStarts_.push_back([this, &patrol, toRight] { addPatrol(patrol, toRight); });
}

void CityAmbience::play() {
  for (Node* node : moving_) node->resume();
  // If the timer still runs, this one takes its place.
  if (!effectStarts_.empty())
    TimerManager::add(effectStart, handler(this, &CityAmbience::startNextEffect), int(effectStarts_.size()));
}

void CityAmbience::pause() {
  TimerManager::remove(handler(this, &CityAmbience::startNextEffect));
  for (Node* node : moving_) node->pause();
}

void CityAmbience::startNextEffect() {
  auto start = std::move(effectStarts_.back());
  effectStarts_.pop_back();
  start();
}

// Two patrols share each road: while one marches, the other is hidden.
void CityAmbience::addPatrol(const Patrol& patrol, bool toRight) {
  const std::string road(patrol.pos);
  Vec2 left = places_.find(road + "/pos1")->position();
  Vec2 right = places_.find(road + "/pos6")->position();
  Vec2 from = toRight ? left : right;
  Vec2 to = toRight ? right : left;

  Sprite& men = Effects::playClip(toRight ? patrol.right : patrol.left, ground_);
  men.setAnchor(0.5f, 0);
  men.setScale(patrol.standScale);
  men.setPosition(from);
  men.setZ(depthOf(from));

  float hiddenTime = patrol.moveDelay + patrol.standDelay;
  auto march = act::sequence(act::place(from), act::show(), act::moveTo(patrol.moveDelay, to),
                             act::delay(patrol.standDelay), act::hide());
  if (!toRight) men.setVisible(false);
  men.run(act::forever(toRight ? act::sequence(std::move(march), act::delay(hiddenTime))
                               : act::sequence(act::delay(hiddenTime), std::move(march))));
  moving_.push_back(&men);
}

void CityAmbience::addRipples(int number) {
  Sprite& ripples = Effects::playClip(rippleEffect, ground_);
  ripples.setPosition(places_.find(fmt::format("water/pos{}", number))->position());
  ripples.setScale(rippleScale);
  ripples.setZ(kWaterZ);
  moving_.push_back(&ripples);
}

// These effects aren't in moving_, since MainScenePanel pauses them with all others of the city.
void CityAmbience::addEffect(const MarkerEffect& config, std::string_view markerGroup, int z) {
  Effect& effect = Effects::play(config.effectName, ground_);
  effect.setPosition(places_.find(fmt::format("{}/pos{}", markerGroup, config.number))->position());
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

// The eagle crosses the land on another path each time, and cries on every flight but the first. `onBeat` moves it 20
// times a second instead of in every frame, which saves the phone's battery.
void CityAmbience::fly() {
  if (hasFlown_) AudioManager::playEffect(std::string(birdAudio));
  hasFlown_ = true;
  Vec2 to{float(pick(birdEndPosX)), float(pick(birdEndPosY))};
  float pause = float(pick(birdBeginRandomWait)) / 1000;

  bird_->stopActions();
  bird_->setPosition(float(birdBeginX), float(pick(birdBeginRandomY)));
  bird_->setVisible(true);
  auto flapping = act::sequence(act::repeat(pick(birdFlyCount1), act::frames(clipFrames(birdEffect1))),
                                act::repeat(pick(birdFlyCount2), act::frames(clipFrames(birdEffect2))));
  bird_->run(act::forever(std::move(flapping)));
  auto flight = act::bezierTo(float(pick(birdFlyDelay)), bezierPos1, to - bezierPos2, to);
  bird_->run(act::onBeat(
      act::sequence(std::move(flight), act::hide(), act::delay(pause), act::call(handler(this, &CityAmbience::fly)))));
}

// ---- what the fields yield

// The game never shows what the mint yields, nor the same field twice in a row if there are others.
void CityAmbience::updateHarvest(const std::vector<Field>& fields) {
  if (harvest_.isVisible()) return;
  std::vector<Field> candidates;
  for (const Field& field : fields)
    if (field.type != BuildingTypeConfig::MINT) candidates.push_back(field);
  if (candidates.empty()) return;

  if (candidates.size() > 1)
    std::erase_if(candidates, [this](const Field& field) { return field.index == lastField_; });
  const Field& field = candidates[size_t(pick({0, int(candidates.size()) - 1}))];
  lastField_ = field.index;

  harvest_.setPosition(field.position + fieldEffPos);
  harvest_.setVisible(true);
  harvest_.run(act::sequence(act::delay(fieldEffDelay + fieldEffEndDelay), act::hide()));

  Sprite& dust = Effects::playClip("rpg-the-particle", harvest_);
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
  auto growAndRise = act::together(act::scaleTo(fieldEffDelay, fieldEffSca[1]), act::sequence(rise(1), rise(2)));
  yield_.run(act::onBeat(act::sequence(std::move(growAndRise), act::hide())));

  const int swings = int(fieldEffDelay / fieldEffRotateDelay / 2);
  auto swing = act::sequence(act::rotateTo(fieldEffRotateDelay, fieldEffRotateAncle),
                             act::rotateTo(fieldEffRotateDelay, -fieldEffRotateAncle));
  yield_.run(act::onBeat(act::repeat(swings, std::move(swing))));
}
