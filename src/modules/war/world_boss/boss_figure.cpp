#include "modules/war/world_boss/boss_figure.h"

#include "framework/timer_manager.h"
#include "game/text_words.h"
#include "platform/core/chance.h"
#include "platform/scene/action.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/pictures.h"
#include "platform/scene/skeleton.h"

namespace {

constexpr float kModelScale = 1.1f;

}  // namespace

BossFigure::BossFigure(Node& place) : BasicComponent(place) { hide(); }

void BossFigure::show(const WorldBossInfo& boss) {
  if (model_) model_->removeFromParent();
  model_ = &teamImg_.add<Skeleton>("model/" + std::to_string(boss.bossIcon));
  model_->setScale(-kModelScale, kModelScale);  // the boss flees from those who come from the left
  model_->play("run", true);

  setText("nameBgImg/teamNameLab", boss.name);
  nameBgImg_.setY(size().height + 8);
  talkImg_.setY(size().height + 26);
  smoke_.setY(size().height / 2);
  talkImg_.setVisible(false);
  getPanelRoot().setVisible(true);
}

void BossFigure::hide() {
  if (model_) model_->removeFromParent();
  model_ = nullptr;
  setTalking(false);
  setSmoking(false);
  getPanelRoot().setVisible(false);
}

Size BossFigure::size() const {
  return model_ ? Size{model_->width() * kModelScale, model_->height() * kModelScale} : Size{};
}

float BossFigure::rightEdge() const {
  const Node& scene = *getPanelRoot().parent();
  return scene.width() / 2 * (1 + 1 / scene.scaleX());
}

void BossFigure::setProgress(float progress) {
  constexpr float longestWay = 200;
  constexpr float reach = 0.7f;  // how far his figure reaches before his feet, in widths; his horns stay in sight, too
  const float spaceAhead = rightEdge() - home_.x - reach * size().width;
  const float wayLength = std::clamp(spaceAhead, 0.f, longestWay);
  getPanelRoot().setX(home_.x + wayLength * std::clamp(progress, 0.f, 1.f));
}

void BossFigure::setTalking(bool on) {
  constexpr double pause = 6000;  // ms
  if (on) return TimerManager::add(pause, handler(this, &BossFigure::talk));
  TimerManager::remove(handler(this, &BossFigure::talk));
  talkImg_.stopActions();
  talkImg_.setVisible(false);
}

void BossFigure::talk() {
  constexpr int firstText = 280170, texts = 3;  // what he shouts
  constexpr float talkTime = 2;
  setText("talkImg/textLab", TextWords::get(firstText + Chance::pick(0, texts - 1)));
  talkImg_.stopActions();
  talkImg_.run(act::sequence(act::show(), act::delay(talkTime), act::hide()));
}

void BossFigure::beHit() {
  constexpr Color red{219, 76, 76};
  if (!model_) return;
  model_->stopActions();
  model_->setTint(red);
  model_->run(act::sequence(act::delay(0.25f), act::tintTo(0, {})));
}

void BossFigure::showDamage(int64_t damage) {
  constexpr Size digit{34, 46};
  constexpr float lineHeight = 50, margin = 14;
  constexpr int mostDrift = 50;  // to either side
  constexpr float rise = 180, time = 0.7f;
  if (!model_ || !getPanelRoot().isVisible()) return;

  auto& number =
      getPanelRoot().add<DigitLabel>(Pictures::find("ui/images/fonts/num_attack_2"), digit, std::to_string(damage));
  number.setZ(1);  // behind what he shouts

  // The number begins low, so that most of its way is below the header. While the last number is near, the new one
  // begins below it.
  float startY = size().height * 0.6f;
  if (auto lastNumber = lastNumber_.lock()) startY = std::min(startY, lastNumber->y() - lineHeight);
  // The boss runs towards the screen's right edge, from which a long number keeps its distance.
  const float farthestX = rightEdge() - margin - getPanelRoot().x() - number.width() / 2;
  number.setPosition(std::min(0.f, farthestX), startY);
  lastNumber_ = number.weak_from_this();

  const float endX = std::min(float(Chance::pick(-mostDrift, mostDrift)), farthestX);
  number.run(act::sequence(act::moveBy(time, {endX - number.x(), rise}), act::removeSelf()));
}

void BossFigure::die(const Handler<void()>& onDone) {
  setTalking(false);
  if (!model_) return onDone();
  model_->play("die");
  model_->onEvent(handler(this, [onDone](const SkeletonEvent& event) {
    if (event.name == "complete") onDone();
  }));
}
