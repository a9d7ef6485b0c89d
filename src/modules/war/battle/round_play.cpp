#include "modules/war/battle/round_play.h"

#include "game/audio_manager.h"
#include "game/proxy/army/team.h"
#include "platform/scene/action.h"
#include "platform/scene/skeleton.h"
#include "platform/scene/sprite.h"

using namespace BattleConst;

namespace {

constexpr float kRest = 0.1f, kLatestLaunch = 1, kRecoverTime = 0.2f;  // s

// Whether the blow of a high-grade troop strikes `post` when it is aimed at another one.
bool isStruck(int area, int post, int aimed) {
  enum { ROW = 1, ONE, FILE, ALL };  // as ShowStep::area() tells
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
      show_(striker_ ? striker_->shownSkill(round.skillId) : round.skillId) {}

void RoundPlay::restBefore(Phase phase) { battle_.after(kRest, handler(this, phase)); }

void RoundPlay::start() {
  showBuffs(round_.startRoleBuffs);
  if (round_.skillId == 0) return end();
  if (striker_ && striker_->isStanding()) return makeReady();
  striker_ = nullptr;  // whoever strikes is gone, but his blows are seen all the same
  pendingParts_ = 1;   // stands for the launch itself, until all blows are counted
  launchBlows();
  onPartDone();
}

void RoundPlay::makeReady() {
  const auto& steps = show_.steps("readyaction");
  bool changesFormation = std::ranges::find(steps, "formationtab", &ShowStep::kind) != steps.end();
  playSteps("readyaction", *striker_, handler(this, &RoundPlay::restBefore, Phase(&RoundPlay::charge)));
  if (!changesFormation) restBefore(&RoundPlay::charge);
}

void RoundPlay::charge() {
  restBefore(&RoundPlay::strike);
  playSteps("preattackaction", *striker_);
}

void RoundPlay::strike() {
  pendingParts_ = 1;  // the striker's movement
  battle_.after(kLatestLaunch, handler(this, &RoundPlay::launchBlows));

  for (const Value& sound : show_.row.cells<Value>("animationSound")) {
    if (sound.at(0).text() != "attack") continue;
    // Behind the animation's name stands the step that is played with it.
    playStep({.kind = sound.at(1).text(), .a = sound.at(2), .b = sound.at(3)}, *striker_, {});
    break;
  }

  if (Puppet* adviser = battle_.puppet(adviserSlot(striker_->camp())); adviser && adviser != striker_)
    adviser->play("attack", handler(adviser, [adviser] { adviser->loop("wait"); }));

  const Handler<void()> onHit = handler(this, &RoundPlay::launchBlows);
  const Handler<void()> onDone = handler(this, [this] {
    striker_->loop("wait");
    onPartDone();
  });
  striker_->play("attack", onDone, onHit);
}

void RoundPlay::launchBlows() {
  if (isLaunched_) return;
  isLaunched_ = true;
  showBuffs(round_.hitRoleBuffs);

  pendingParts_ += round_.targets.size();
  for (const BattleTarget& blow : round_.targets) {
    Puppet* target = battle_.puppet(blow.index);
    if (striker_ && target) {
      shootAt(*target, blow);
    } else {
      landBlow(blow);
    }
  }

  if (!striker_) return;
  playSteps("attackaction", *striker_);
  // The number of a soldier's model ends in his grade. Models above 500 are war oxen and advisers.
  constexpr int usualGrades = 5, lastSoldier = 500;
  const bool isHighGrade = striker_->model() % 100 > usualGrades || striker_->model() > lastSoldier;
  if (isHighGrade) playHighGradeBlow();
}

void RoundPlay::shootAt(Puppet& target, const BattleTarget& blow) {
  Node& map = battle_.field().map();
  Vec2 from = striker_->centre();
  Vec2 path = target.centre() - from;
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
  shot->setScale(path.x > 0 ? -1.f : 1.f, 1);  // the picture is drawn flying to the left
  const float slope = path.x == 0 ? 0 : path.y / path.x;
  shot->setRotation(-std::atan(slope) * degreesPerRadian);
  const Handler<void()> onArrived = handler(this, [this, &blow] { landBlow(blow); });
  shot->run(act::sequence(act::moveBy(path.length() / bullet.speed, path), act::call(onArrived), act::removeSelf()));
  map.addChild(shot, 1000);
}

void RoundPlay::landBlow(const BattleTarget& blow) {
  Puppet* target = battle_.puppet(blow.index);
  if (!target) return onPartDone();
  const bool isHeard = !hasLanded_;  // of several blows, only the first is heard
  hasLanded_ = true;
  playSteps("hurtaction", *target, {}, isHeard);
  target->beHurt(blow.bloods, blow.num, show_.bullet.timing, handler(this, &RoundPlay::onPartDone));
}

void RoundPlay::onPartDone() {
  --pendingParts_;
  if (pendingParts_ == 0) restBefore(&RoundPlay::recover);
}

void RoundPlay::recover() {
  if (!striker_) return end();
  striker_->restoreZhenfa(kRecoverTime, handler(this, &RoundPlay::restBefore, Phase(&RoundPlay::end)));
}

void RoundPlay::end() {
  showBuffs(round_.endRoleBuffs);
  battle_.after(kRest, handler(&battle_, &Battle::onRoundOver));
}

void RoundPlay::showBuffs(const std::vector<RoleBuffs>& buffsOfRoles) {
  for (const RoleBuffs& role : buffsOfRoles) {
    Puppet* puppet = battle_.puppet(role.index);
    if (!puppet) continue;
    puppet->updateBuffs(role.buffs);
    for (const RoleBuffs::Change& change : role.attrMaps)
      if (change.key == RoleBuffs::Change::HP) puppet->changeHealth(change.delta, change.num);
  }
}

// ---- what is seen and heard

void RoundPlay::playSteps(std::string_view column, Puppet& puppet, const Handler<void()>& onFormed, bool withSounds) {
  for (const ShowStep& step : show_.steps(column))
    if (withSounds || step.kind != "sound") playStep(step, puppet, onFormed);
}

void RoundPlay::playStep(const ShowStep& step, Puppet& puppet, const Handler<void()>& onFormed) {
  auto afterDelay = [this, &step](const Handler<void()>& call) {
    if (step.delay() > 0) {
      battle_.after(step.delay(), call);
    } else {
      call();
    }
  };

  if (step.kind == "effect") {
    afterDelay(handler(&puppet, [&puppet, name = step.name(), offset = step.offset()] {
      puppet.playEffect(name, offset.x, offset.y);
    }));
  } else if (step.kind == "sound") {
    afterDelay(handler(this, [name = step.name()] { AudioManager::playEffect(name); }));
  } else if (step.kind == "characterColor") {
    puppet.characterColor(step.color());
  } else if (step.kind == "backgroundColor") {
    tintField(step);
  } else if (step.kind == "formationtab") {
    puppet.changeZhenfa(step.formation(), step.formationTime(), onFormed);
  }
}

void RoundPlay::tintField(const ShowStep& step) {
  Node& root = battle_.field().getPanelRoot();
  const float seconds = step.tintTime();
  root.run(act::sequence(act::together(act::tintTo(seconds, step.color()), act::fadeTo(seconds, step.opacity())),
                         act::together(act::tintTo(seconds, {}), act::fadeTo(seconds, 255))));
}

// The blow of a high-grade troop is shown once, in the middle of all posts that it strikes.
void RoundPlay::playHighGradeBlow() {
  if (round_.targets.empty()) return;
  int targetSlot = round_.targets[0].index;
  int aimedPost = targetSlot % 10;
  BattleCamp camp = campOf(targetSlot);
  if (aimedPost < 1 || aimedPost > Team::POSTS) return;

  for (const ShowStep& step : show_.steps("atkaction")) {
    if (step.kind != "effect") {
      playStep(step, *striker_, {});
      continue;
    }

    Vec2 sum;  // of the struck places' positions
    int struckPosts = 0;
    for (int post = 1; post <= Team::POSTS; ++post) {
      if (isStruck(step.area(), post, aimedPost)) {
        sum = sum + battle_.field().place(camp * 10 + post)->home;
        ++struckPosts;
      }
    }
    if (struckPosts == 0) continue;

    Vec2 middle = sum * (1 / float(struckPosts));
    Vec2 position = middle + (effectPlace + step.offset());
    battle_.after(step.delay(), handler(this, [this, position, camp, &step] {
                    playBlow(battle_.field().map(), step.name(), position, facingOf(camp));
                  }));
  }
}
