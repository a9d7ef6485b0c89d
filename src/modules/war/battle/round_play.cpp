#include "modules/war/battle/round_play.h"

#include "game/audio_manager.h"
#include "platform/scene/action.h"
#include "platform/scene/skeleton.h"
#include "platform/scene/sprite.h"

using namespace BattleConst;

namespace {

constexpr float kRest = 0.1f, kLatestLaunch = 1, kRecoverTime = 0.2f;

// Whether a great blow of this kind strikes the troop at `post`; the blow is seen in the middle of all that it strikes.
bool isStruck(int showType, int post, int first) {
  enum { ROW = 1, ONE, FILE, ALL };
  switch (showType) {
    case ROW:
      return (post - 1) / 3 == (first - 1) / 3;
    case ONE:
      return post == first;
    case FILE:
      return post % 3 == first % 3;
    case ALL:
      return true;
  }
  return false;
}

Color colorOf(const ShowStep& step) { return {step.c.as<uint8_t>(), step.d.as<uint8_t>(), step.e.as<uint8_t>()}; }

}  // namespace

RoundPlay::RoundPlay(const BattleRound& round, Battle& battle)
    : round_(round),
      battle_(battle),
      by_(battle.puppet(round.index)),
      show_(by_ ? by_->skill(round.skillId) : round.skillId) {}

void RoundPlay::next(Step step) { battle_.after(kRest, handler(this, step)); }

void RoundPlay::start() {
  showBuffs(round_.startRoleBuffs);
  if (round_.skillId == 0) return end();
  if (by_ && by_->stands()) return makeReady();
  by_ = nullptr;  // the one who strikes is gone, but what he did is seen all the same
  parts_ = 1;
  launch();
  onPartDone();
}

void RoundPlay::makeReady() {
  const auto& steps = show_.steps("readyaction");
  bool forms = std::ranges::find(steps, "formationtab", &ShowStep::kind) != steps.end();
  playSteps("readyaction", *by_, handler(this, &RoundPlay::next, Step(&RoundPlay::charge)));
  if (!forms) next(&RoundPlay::charge);
}

void RoundPlay::charge() {
  next(&RoundPlay::strike);
  playSteps("preattackaction", *by_);
}

void RoundPlay::strike() {
  parts_ = 1;
  battle_.after(kLatestLaunch, handler(this, &RoundPlay::launch));
  for (const Value& sound : show_.row.cells<Value>("animationSound")) {
    if (sound.at(0).text() != "attack") continue;
    playStep({.kind = sound.at(1).text(), .a = sound.at(2), .b = sound.at(3)}, *by_, {});
    break;
  }
  if (Puppet* adviser = battle_.puppet(adviserOf(by_->camp())); adviser && adviser != by_)
    adviser->play("attack", false, handler(adviser, [adviser] { adviser->play("wait", true); }));
  by_->play("attack", false,
            handler(this,
                    [this] {
                      launch();
                      by_->play("wait", true);
                      onPartDone();
                    }),
            handler(this, &RoundPlay::launch));
}

void RoundPlay::launch() {
  if (std::exchange(isLaunched_, true)) return;
  showBuffs(round_.hitRoleBuffs);
  parts_ += round_.targets.size();
  for (const BattleTarget& blow : round_.targets) {
    Puppet* target = battle_.puppet(blow.index);
    if (by_ && target) {
      flyTo(*target, blow);
    } else {
      land(blow);
    }
  }
  if (!by_) return;
  playSteps("attackaction", *by_);
  constexpr int usualGrades = 5, lastArm = 500;  // oxen and advisers come after the arms
  if (by_->model() % 100 > usualGrades || by_->model() > lastArm) playHighGrade();
}

void RoundPlay::flyTo(Puppet& target, const BattleTarget& blow) {
  Node& map = battle_.field().map();
  Vec2 from = by_->centre();
  Vec2 way = target.centre() - from;
  const Bullet& bullet = show_.bullet;
  std::shared_ptr<Node> shot;
  if (bullet.isSkeleton) {
    auto blade = std::make_shared<Skeleton>("effect/skeleton/" + bullet.picture);
    blade->play("animation", true);
    shot = blade;
  } else {
    shot = std::make_shared<Sprite>("bg/bullet/" + bullet.picture);
  }
  constexpr float degreesPerRadian = 57.29578f;
  // The picture is drawn flying to the left.
  shot->setPosition(from);
  shot->setScale(way.x > 0 ? -1.f : 1.f, 1);
  shot->setRotation(-std::atan(way.x == 0 ? 0 : way.y / way.x) * degreesPerRadian);
  shot->run(act::sequence(act::moveBy(way.length() / bullet.speed, way),
                          act::call(handler(this, [this, &blow] { land(blow); })), act::removeSelf()));
  map.addChild(shot, 1000);
}

void RoundPlay::land(const BattleTarget& blow) {
  Puppet* target = battle_.puppet(blow.index);
  if (!target) return onPartDone();
  const bool isHeard = !hasLanded_;  // only the first of several blows
  hasLanded_ = true;
  playSteps("hurtaction", *target, {}, isHeard);
  target->beHurt(blow.bloods, blow.num, show_.bullet.timing, handler(this, &RoundPlay::onPartDone));
}

void RoundPlay::onPartDone() {
  if (--parts_ == 0) next(&RoundPlay::recover);
}

void RoundPlay::recover() {
  if (!by_) return end();
  by_->restoreZhenfa(kRecoverTime, handler(this, &RoundPlay::next, Step(&RoundPlay::end)));
}

void RoundPlay::end() {
  showBuffs(round_.endRoleBuffs);
  battle_.after(kRest, handler(&battle_, &Battle::onRoundOver));
}

void RoundPlay::showBuffs(const std::vector<RoleBuffs>& all) {
  for (const RoleBuffs& role : all) {
    Puppet* puppet = battle_.puppet(role.index);
    if (!puppet) continue;
    puppet->updateBuffs(role.buffs);
    for (const RoleBuffs::Change& change : role.attrMaps)
      if (change.key == RoleBuffs::Change::HP) puppet->changeHealth(change.delta, change.num);
  }
}

// ---- what is seen and heard

void RoundPlay::playSteps(std::string_view list, Puppet& on, const Handler<void()>& onFormed, bool sounds) {
  for (const ShowStep& step : show_.steps(list))
    if (sounds || step.kind != "sound") playStep(step, on, onFormed);
}

void RoundPlay::playStep(const ShowStep& step, Puppet& on, const Handler<void()>& onFormed) {
  auto in = [this](const Value& ms, const Handler<void()>& call) {
    if (ms.num() > 0) {
      battle_.after(float(ms.num()) / 1000, call);
    } else {
      call();
    }
  };
  if (step.kind == "effect") {
    in(step.d, handler(&on, [&on, &step] { on.playEffect(step.a.text(), float(step.b.num()), float(step.c.num())); }));
  } else if (step.kind == "sound") {
    in(step.b, handler(this, [name = step.a.text()] { AudioManager::playEffect(name); }));
  } else if (step.kind == "characterColor") {
    on.characterColor(colorOf(step));
  } else if (step.kind == "backgroundColor") {
    tintField(step);
  } else if (step.kind == "formationtab") {
    on.changeZhenfa(step.a.as<int>(), float(step.b.num()) / 1000, onFormed);
  }
}

void RoundPlay::tintField(const ShowStep& step) {
  Node& root = battle_.field().getPanelRoot();
  auto seconds = float(step.b.num() - step.a.num()) / 100;
  root.run(act::sequence(act::together(act::tintTo(seconds, colorOf(step)), act::fadeTo(seconds, step.f.as<int>())),
                         act::together(act::tintTo(seconds, {}), act::fadeTo(seconds, 255))));
}

// The blows of high-grade troops cover the ground that they strike.
void RoundPlay::playHighGrade() {
  if (round_.targets.empty()) return;
  int slot = round_.targets[0].index;
  int first = slot % 10;
  BattleCamp camp = campOf(slot);
  if (first < 1 || first > 6) return;
  for (const ShowStep& step : show_.steps("atkaction")) {
    if (step.kind != "effect") {
      playStep(step, *by_, {});
      continue;
    }
    Vec2 middle;
    int struck = 0;
    for (int post = 1; post <= 6; ++post) {
      if (isStruck(step.e.as<int>(), post, first)) {
        middle = middle + battle_.field().slot(camp * 10 + post)->home;
        ++struck;
      }
    }
    if (struck == 0) continue;
    Vec2 at = middle * (1 / float(struck)) + Vec2{float(step.b.num()) + 50, float(step.c.num()) + 50};
    battle_.after(float(step.d.num()) / 1000, handler(this, [this, at, camp, &step] {
                    playBlow(battle_.field().map(), step.a.text(), at, facingOf(camp));
                  }));
  }
}
