#include "modules/war/world_boss/boss_attacks.h"

#include "framework/timer_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "platform/core/chance.h"
#include "platform/scene/action.h"

namespace {

ActionPtr pulse() {
  constexpr float time = 0.8f;
  return act::forever(act::sequence(act::scaleTo(time, 0.6f), act::scaleTo(time, 1)));
}

}  // namespace

BossAttacks::BossAttacks(Node& scene, BossFigure& boss) : BasicComponent(scene), boss_(boss) { reset(); }

void BossAttacks::startAction(std::vector<BossHitInfo> infos, bool showsOwn) {
  constexpr size_t mostMarches = 3;
  showsOwn_ = showsOwn;
  if (infos.size() > mostMarches) Chance::shuffle(infos);
  for (size_t i = 0; i < infos.size(); ++i) {
    if (i < mostMarches) {
      marches_.push(handler(this, &BossAttacks::commonShowAction, infos[i]));
    } else {
      numbers_.push(handler(&boss_, &BossFigure::showDamage, infos[i].damage));
    }
  }
}

void BossAttacks::commonShowAction(const BossHitInfo& hit) {
  constexpr float rises[] = {0.01f, 0, -0.01f};  // by lane, so that the armies don't all end in one spot
  if (!showsOwn_ && hit.name == proxy<RoleProxy>().getRoleName()) return;
  auto freeLane = std::ranges::find(lanes_, false, &Lane::isTaken);
  if (freeLane != lanes_.end()) march(*freeLane, hit, rises[freeLane - lanes_.begin()]);
}

void BossAttacks::showOwnAttack(const BossHitInfo& own) {
  proxy<BattleProxy>().startWorldBossAttack();  // holds the battle back until showBattle()
  battleWaits_ = true;
  march(ownLane_, own, -0.01f);
}

void BossAttacks::onAnswer(bool granted) {
  constexpr double rest = 2500;  // ms
  if (!granted) return resetLane(ownLane_);
  TimerManager::addOnce(rest, handler(this, &BossAttacks::freeOwnLane));
}

void BossAttacks::march(Lane& lane, const BossHitInfo& hit, float rise) {
  constexpr float speed = 200;          // units a second
  constexpr float excitedShare = 0.4f;  // of the marches show a sign of excitement
  if (!boss_.isThere()) {
    if (&lane == &ownLane_) showBattle();
    return;
  }

  lane.root.stopActions();
  lane.root.setPosition(lane.home);
  lane.root.setVisible(true);
  lane.isTaken = true;
  lane.model = std::make_unique<SoldiersFactory>(lane.team, hit.icon);
  lane.model->runAction("run", true);
  lane.name.setText(hit.name);
  lane.plate.setPosition(lane.model->getPosX(), lane.model->getMinHeight() - lane.plate.height() * 0.6f);

  lane.state.stopActions();
  lane.state.setVisible(Chance::happens(excitedShare));
  lane.state.setPosition(lane.model->getPosX() + 0.4f * lane.model->getMaxWidth(),
                         lane.model->getMaxHeight() - lane.state.height() / 2);
  lane.state.run(pulse());

  Vec2 target = boss_.position() + Vec2{-0.9f * boss_.size().width, rise * boss_.size().height};
  Vec2 path = target - lane.home;
  float seconds = path.length() / speed;
  const Handler<void()> arrive = handler(this, [this, lane = &lane, damage = hit.damage] { onArrived(lane, damage); });
  lane.root.run(act::sequence(act::ease(act::Curve::SineIn, act::moveTo(seconds, target)), act::call(arrive)));
}

void BossAttacks::onArrived(Lane* lane, int64_t damage) {
  bool isOwn = lane == &ownLane_;
  boss_.beHit();
  lane->root.setVisible(false);
  lane->root.setPosition(lane->home);
  lane->model.reset();
  if (isOwn) return showBattle();
  lane->isTaken = false;
  boss_.showDamage(damage);
}

// Called when the player's army has arrived, but also when it is stopped, or the report would wait for ever. A refused
// attack has no report, so nothing opens.
void BossAttacks::showBattle() {
  if (!battleWaits_) return;
  battleWaits_ = false;
  proxy<BattleProxy>().getWorldBossBattle();
}

void BossAttacks::resetLane(Lane& lane) {
  lane.root.stopActions();
  lane.root.setPosition(lane.home);
  lane.root.setVisible(false);
  lane.state.stopActions();
  lane.state.setScale(1);
  lane.model.reset();
  lane.isTaken = false;
  if (&lane == &ownLane_) showBattle();
}

void BossAttacks::reset() {
  for (Lane& lane : lanes_) resetLane(lane);
  resetLane(ownLane_);
}

void BossAttacks::stop() {
  numbers_.clear();
  marches_.clear();
  reset();
}
