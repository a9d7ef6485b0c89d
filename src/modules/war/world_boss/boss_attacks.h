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

  // Shows everybody's attacks. `showsOwn`: the player's army marches here, too, since his team attacks by itself. The
  // attacks that he orders march in attack(). In either case his damage may be seen among the others'.
  void startAction(std::vector<BossHitInfo> infos, bool showsOwn);

  // Shows the player's attack: the battle follows when his army has arrived, or is stopped on its way.
  void attack(const BossHitInfo& own);
  bool isAttacking() const { return own_.isTaken || battleWaits_; }  // if so, the next attack has to wait
  // The next attack may follow after a short rest, or at once if this one was refused.
  void onAnswer(bool granted);

  void reset();  // takes all armies off the field
  void stop();   // forgets the attacks that have yet to be shown, too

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
  // The army ends its way above the boss's place, by `rise` of his height.
  void march(Lane& lane, const BossHitInfo& by, float rise);
  void arrive(Lane* lane, int64_t damage);
  void reset(Lane& lane);
  void commonShowAction(const BossHitInfo& by);
  void freeOwn() { own_.isTaken = false; }
  void showBattle();

  BossFigure& boss_;
  std::vector<Lane> lanes_ = findNumbered<Lane>("Panel_", 3);
  Lane own_{find("Panel_My")};
  bool showsOwn_ = false, battleWaits_ = false;
  static constexpr size_t mostWaiting = 10;  // more would tell of attacks long past
  FrameQueue numbers_{0.3, mostWaiting}, marches_{0.2, mostWaiting};
};
