// The attacks on the world boss: small armies that run at him, the player's own in a lane that nobody else uses, and
// the damage that they do. There are more attacks than a screen can show, so of most only the damage is seen.
#pragma once
#include <array>
#include <memory>

#include "framework/frame_queue.h"
#include "modules/war/world_boss/boss_figure.h"
#include "modules/war/world_boss/soldiers_factory.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class BossAttacks : public BasicComponent {
 public:
  BossAttacks(Node& scene, BossFigure& boss);

  // Shows everybody's attacks. `showsOwn`: the player's army marches among them, as his team attacks by itself. An
  // attack that he orders is shown by showOwnAttack() instead. In either case his damage may be seen among the others'.
  void startAction(std::vector<BossHitInfo> infos, bool showsOwn);

  // The player's army runs at the boss. The battle follows when it has arrived, or is stopped on its way.
  void showOwnAttack(const BossHitInfo& own);
  bool isAttacking() const { return ownLane_.isTaken || battleWaits_; }  // if so, the next attack has to wait
  // The next attack may follow after a short rest, or at once if this one was refused.
  void onAnswer(bool granted);

  void reset();  // takes all armies off the field
  void stop();   // does the same, and drops the attacks that have yet to be shown

 private:
  struct Lane {
    Node& root;
    Node& team = root.find("teamImg");
    Node& plate = root.find("nameBgImg");
    Text& name = root.find("nameBgImg/teamNameLab");
    Sprite& state = root.find("stateImg");
    Vec2 home = root.position();
    // The player's own lane stays taken after his army has arrived, until onAnswer() frees it.
    bool isTaken = false;
    std::unique_ptr<SoldiersFactory> model = {};
  };
  // The army ends its way above the boss's feet, by `rise` times his height.
  void march(Lane& lane, const BossHitInfo& hit, float rise);
  void onArrived(Lane* lane, int64_t damage);
  void resetLane(Lane& lane);
  void commonShowAction(const BossHitInfo& hit);  // shows one of everybody's attacks, if a lane is free
  void freeOwnLane() { ownLane_.isTaken = false; }
  void showBattle();

  BossFigure& boss_;
  std::vector<Lane> lanes_ = findNumbered<Lane>("Panel_", 3);
  Lane ownLane_{find("Panel_My")};
  bool showsOwn_ = false;
  bool battleWaits_ = false;                 // for the player's army to arrive
  static constexpr size_t mostWaiting = 10;  // with more, attacks would be shown long after they have happened
  FrameQueue numbers_{0.3, mostWaiting}, marches_{0.2, mostWaiting};
};
