#include "modules/war/campaign/stage_award.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "game/audio_manager.h"
#include "game/effect_queue_manager.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "modules/war/campaign/stage_map.h"
#include "platform/scene/action.h"

namespace {
constexpr int kTag = 31;  // marks the award's actions, so that they can be stopped
}

int StageAward::findNewVictory(const DungeonDetailInfo& dungeon, int shownStages) {
  int& nextStage = nextStage_[dungeon.dungeoId];
  const int lastNextStage = nextStage;
  nextStage = 0;
  for (int place = 1; place <= shownStages; ++place) {
    const auto& [id, star] = dungeon.eventInfo[size_t(place - 1)];
    if (star == 0) nextStage = id;
    if (star > 0 && id == lastNextStage) award_ = Award{dungeon.dungeoId, id, place, star};
  }
  return award_ ? award_->place : 0;
}

// The next stage opens after the stars, so these are shown before all other effects that wait for their turn. Only a
// guide or a battle, which would cover them, comes first.
void StageAward::playInTurn() {
  map_.city(award_->place).find("stars")->setVisible(false);
  const GameUi& ui = GameUi::current();
  if (ui.isStartGuide() || ui.isModuleShow(Modules::BattleModule)) {
    award_->turn = EffectQueueManager::addEffect(EffectQueueType::DUNGEON_STAR, handler(this, &StageAward::play));
  } else {
    award_->turn = EffectQueueManager::keepEffectsBack();
    play();
  }
}

void StageAward::play() {
  award_->isPlaying = true;
  Node& city = map_.city(award_->place);
  city.find("stars")->setVisible(true);
  for (int star = 1; star <= award_->star; ++star) playStar(city, star);
  city.run(act::sequence(act::delay(1.7f), act::call(handler(this, &StageAward::notifyStamped)), act::delay(1.2f),
                         act::call(handler(this, &StageAward::end))),
           kTag);
}

void StageAward::playStar(Node& city, int star) {
  Node& stamped = city.find("stars/star" + std::to_string(star));
  Node& counter = strip_.find("starIcon");
  stamped.setOpacity(0);
  auto stamp = handler(this, [&stamped] {
    AudioManager::playEffect("yx_PutStar");
    Effects::playInMiddle("rgb-gk-xingdrop", stamped, {.once = true});
  });
  float start = 0.35f + 0.15f * float(star);
  stamped.run(act::sequence(act::delay(start), act::call(stamp), act::fadeIn(0.05f)), kTag);

  auto flying = TextureManager::createImageView("images/newGui1/IconStar.png");
  Vec2 from = strip_.toLocal(stamped.worldPosition());
  Vec2 to = counter.position();
  flying->setPosition(from);
  flying->setOpacity(0);
  const Vec2 firstBend = from + Vec2{90, 130};
  const Vec2 secondBend{(from.x + to.x) / 2, from.y + 60};
  auto flight = act::ease(act::Curve::SineInOut, act::bezierTo(0.8f, firstBend, secondBend, to));
  flying->run(act::sequence(act::delay(start + 0.2f), act::fadeIn(0.2f), std::move(flight),
                            act::call(handler(this, &StageAward::landStar)), act::removeSelf()));
  strip_.addChild(std::move(flying), 10);
}

void StageAward::landStar() {
  Node& counter = strip_.find("starIcon");
  Effects::playInMiddle("rgb-gk-xing", counter, {.once = true});
}

void StageAward::notifyStamped() {
  if (award_->isStamped) return;
  award_->isStamped = true;
  onStamped();
}

void StageAward::end() {
  if (!award_) return;
  notifyStamped();
  Award award = *award_;
  award_.reset();

  Node& city = map_.city(award.place);
  city.stopActions(kTag);
  city.find("stars")->setVisible(true);
  for (int star = 1; star <= DungeonDetailInfo::STARS; ++star) {
    Node& stamped = city.find("stars/star" + std::to_string(star));
    stamped.stopActions(kTag);
    stamped.setOpacity(255);
  }

  award.turn.end();
  if (!award.isPlaying) nextStage_[award.dungeon] = award.stage;  // so that it is found again
}
