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

float BossFigure::edge() const {
  const Node& scene = *getPanelRoot().parent();
  return scene.width() / 2 * (1 + 1 / scene.scaleX());
}

void BossFigure::run(float part) {
  constexpr float longestWay = 200, reach = 0.7f;  // of his width: horns and all, he stays in sight
  float way = std::clamp(edge() - home_.x - reach * size().width, 0.f, longestWay);
  getPanelRoot().setX(home_.x + way * std::clamp(part, 0.f, 1.f));
}

void BossFigure::setTalking(bool on) {
  constexpr double pause = 6000;  // ms
  if (on) return TimerManager::add(pause, handler(this, &BossFigure::talk));
  TimerManager::remove(handler(this, &BossFigure::talk));
  talkImg_.stopActions();
  talkImg_.setVisible(false);
}

void BossFigure::talk() {
  constexpr int firstText = 280170, texts = 3;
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
  constexpr float line = 50, margin = 14;
  constexpr int drift = 50;
  constexpr float rise = 180, time = 0.7f;
  if (!model_ || !getPanelRoot().isVisible()) return;

  auto& number =
      getPanelRoot().add<DigitLabel>(Pictures::find("ui/images/fonts/num_attack_2"), digit, std::to_string(damage));
  number.setZ(1);  // behind what he shouts

  // The number begins low, so that most of its way is below the header, and below the last one while that is near.
  auto before = damage_.lock();
  float start = size().height * 0.6f;
  // A long one keeps its distance from the edge, towards which the boss runs.
  const float farthest = edge() - margin - getPanelRoot().x() - number.width() / 2;
  number.setPosition(std::min(0.f, farthest), before ? std::min(start, before->y() - line) : start);
  damage_ = number.weak_from_this();

  const float aside = std::min(float(Chance::pick(-drift, drift)), farthest);
  number.run(act::sequence(act::moveBy(time, {aside - number.x(), rise}), act::removeSelf()));
}

void BossFigure::die(const Handler<void()>& done) {
  setTalking(false);
  if (!model_) return done();
  model_->play("die");
  model_->onEvent(handler(this, [done](const SkeletonEvent& event) {
    if (event.name == "complete") done();
  }));
}
