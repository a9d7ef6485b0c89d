// The world boss's head, name and health. He has six bars, and the one that he is losing lies over the next one.
#pragma once
#include "component/screen/basic_component.h"
#include "game/proxy/war/world_boss_proxy.h"
#include "platform/scene/button.h"

struct BossBars {
  int left = 0;        // bars that are left; 0: he is dead
  double percent = 0;  // of the bar that he is losing
  static BossBars of(int64_t nowHp, int64_t totalHp);
};

class BossHealth : public BasicComponent {
 public:
  explicit BossHealth(Node& place) : BasicComponent(place) {}
  BossBars show(const WorldBossInfo& boss);

 private:
  ProgressBar& findBar(int number) const { return find("HpBgImg/HpBar" + std::to_string(number)); }
  std::array<ProgressBar*, 3> bars_ = {&findBar(1), &findBar(2), &findBar(3)};
  Node& alarm_ = find("headBgImg/alarm");
};
