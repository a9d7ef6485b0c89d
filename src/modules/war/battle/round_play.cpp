#include "modules/war/battle/round_play.h"

#include "game/audio_manager.h"
#include "platform/scene/action.h"
#include "platform/scene/skeleton.h"
#include "platform/scene/sprite.h"

using namespace BattleConst;

namespace {

constexpr float kRest = 0.1f, kLatestLaunch = 1, kRecoverTime = 0.2f;  // s

// Whether a great blow that is aimed at one post strikes `post`, too. It is seen in the middle of all that it strikes.
bool isStruck(int area, int post, int aimed) {
  enum { ROW = 1, ONE, FILE, ALL };
  switch (area) {
    case ROW:
      return (post - 1) / 3 == (aimed - 1) / 3;
    case ONE:
      return post == aimed;
    case FILE:
      return post % 3 == aimed % 3;
    case ALL:
      return true;
  }
  return false;
}

}  // namespace

RoundPlay::RoundPlay(const BattleRound& round, Battle& battle)
    : round_(round),
      battle_(battle),
      striker_(battle.puppet(round.index)),
      show_(striker_ ? striker_->skill(round.skillId) : round.skillId) {}

void RoundPlay::next(Phase phase) { battle_.after(kRest, handler(this, phase)); }

void RoundPlay::start() {
  showBuffs(round_.startRoleBuffs);
  if (round_.skillId == 0) return end();
  if (striker_ && striker_->stands()) return makeReady();
  striker_ = nullptr;  // the one who strikes is gone, but what he did is seen all the same
  parts_ = 1;          // the launch itself, until all blows are counted
  launch();
  onPartDone();
}

void RoundPlay::makeReady() {
  const auto& steps = show_.steps("readyaction");
  bool changesFormation = std::ranges::find(steps, "formationtab", &ShowStep::kind) != steps.end();
  playSteps("readyaction", *striker_, handler(this, &RoundPlay::next, Phase(&RoundPlay::charge)));
  if (!changesFormation) next(&RoundPlay::charge);
}

void RoundPlay::charge() {
  next(&RoundPlay::strike);
  playSteps("preattackaction", *striker_);
}

void RoundPlay::strike() {
  parts_ = 1;  // the striker's movement
  battle_.after(kLatestLaunch, handler(this, &RoundPlay::launch));

  for (const Value& sound : show_.row.cells<Value>("animationSound")) {
    if (sound.at(0).text() != "attack") continue;  // what follows is a step, played with that animation
    playStep({.kind = sound.at(1).text(), .a = sound.at(2), .b = sound.at(3)}, *striker_, {});
    break;
  }

  if (Puppet* adviser = battle_.puppet(adviserOf(striker_->camp())); adviser && adviser != striker_)
    adviser->play("attack", handler(adviser, [adviser] { adviser->loop("wait"); }));

  const Handler<void()> onHit = handler(this, &RoundPlay::launch);
  const Handler<void()> onDone = handler(this, [this] {
    striker_->loop("wait");
    onPartDone();
  });
  striker_->play("attack", onDone, onHit);
}

void RoundPlay::launch() {
  if (std::exchange(isLaunched_, true)) return;
  showBuffs(round_.hitRoleBuffs);

  parts_ += round_.targets.size();
  for (const BattleTarget& blow : round_.targets) {
    Puppet* target = battle_.puppet(blow.index);
    if (striker_ && target) {
      flyTo(*target, blow);
    } else {
      land(blow);
    }
  }

  if (!striker_) return;
  playSteps("attackaction", *striker_);
  // A soldier's model ends in his grade. Models above 500 are war oxen and advisers.
  constexpr int usualGrades = 5, lastSoldier = 500;
  if (striker_->model() % 100 > usualGrades || striker_->model() > lastSoldier) playHighGrade();
}

void RoundPlay::flyTo(Puppet& target, const BattleTarget& blow) {
  Node& map = battle_.field().map();
  Vec2 from = striker_->centre();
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
  shot->setPosition(from);
  shot->setScale(way.x > 0 ? -1.f : 1.f, 1);  // the picture is drawn flying to the left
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
  if (!striker_) return end();
  striker_->restoreZhenfa(kRecoverTime, handler(this, &RoundPlay::next, Phase(&RoundPlay::end)));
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
      if (change.key == RoleBuffs::Change::HP) puppet->addHealth(change.delta, change.num);
  }
}

// ---- what is seen and heard

void RoundPlay::playSteps(std::string_view list, Puppet& on, const Handler<void()>& onFormed, bool sounds) {
  for (const ShowStep& step : show_.steps(list))
    if (sounds || step.kind != "sound") playStep(step, on, onFormed);
}

void RoundPlay::playStep(const ShowStep& step, Puppet& on, const Handler<void()>& onFormed) {
  auto afterDelay = [this, &step](const Handler<void()>& call) {
    if (step.delay() > 0) {
      battle_.after(step.delay(), call);
    } else {
      call();
    }
  };

  if (step.kind == "effect") {
    afterDelay(handler(&on, [&on, name = step.name(), at = step.offset()] { on.playEffect(name, at.x, at.y); }));
  } else if (step.kind == "sound") {
    afterDelay(handler(this, [name = step.name()] { AudioManager::playEffect(name); }));
  } else if (step.kind == "characterColor") {
    on.characterColor(step.color());
  } else if (step.kind == "backgroundColor") {
    tintField(step);
  } else if (step.kind == "formationtab") {
    on.changeZhenfa(step.formation(), step.formationTime(), onFormed);
  }
}

void RoundPlay::tintField(const ShowStep& step) {
  Node& root = battle_.field().getPanelRoot();
  const float seconds = step.tintTime();
  root.run(act::sequence(act::together(act::tintTo(seconds, step.color()), act::fadeTo(seconds, step.opacity())),
                         act::together(act::tintTo(seconds, {}), act::fadeTo(seconds, 255))));
}

// The blows of high-grade troops cover the ground that they strike.
void RoundPlay::playHighGrade() {
  if (round_.targets.empty()) return;
  int slot = round_.targets[0].index;
  int aimed = slot % 10;
  BattleCamp camp = campOf(slot);
  if (aimed < 1 || aimed > troopPosts) return;

  for (const ShowStep& step : show_.steps("atkaction")) {
    if (step.kind != "effect") {
      playStep(step, *striker_, {});
      continue;
    }

    Vec2 middle;
    int struck = 0;
    for (int post = 1; post <= troopPosts; ++post) {
      if (isStruck(step.area(), post, aimed)) {
        middle = middle + battle_.field().slot(camp * 10 + post)->home;
        ++struck;
      }
    }
    if (struck == 0) continue;

    Vec2 at = middle * (1 / float(struck)) + (effectPlace + step.offset());
    battle_.after(step.delay(), handler(this, [this, at, camp, &step] {
                    playBlow(battle_.field().map(), step.name(), at, facingOf(camp));
                  }));
  }
}
