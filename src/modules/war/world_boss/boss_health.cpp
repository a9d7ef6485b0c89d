#include "modules/war/world_boss/boss_health.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "platform/core/whole.h"

namespace {

constexpr int kBars = 6;

}  // namespace

BossBars BossBars::of(int64_t nowHp, int64_t totalHp) {
  constexpr double leastShare = 0.00005;  // what counts as nothing
  double share = totalHp > 0 ? double(nowHp) / double(totalHp) : 0;
  if (share < leastShare) return {};
  int left = toWhole(std::ceil(share * kBars), 1, kBars);
  double lastBar = share * kBars - (left - 1);  // how much is left of the bar that he is losing, from 0 to 1
  return {left, std::clamp(lastBar * 100, 0., 100.)};
}

BossBars BossHealth::show(const WorldBossInfo& boss) {
  constexpr double lowPercent = 5;  // of each bar, not only of the last one
  BossBars bars = BossBars::of(boss.nowHp, boss.totalHp);

  setText("nameLab", boss.name);
  TextureManager::updateImageView(find("headBgImg/headIconImg"),
                                  "images/barrack2Icon/" + std::to_string(boss.bossIcon) + ".png");
  setText("count", "×" + std::to_string(bars.left));
  setText("HpBgImg/percentLab", bars.left ? fmt::format("{:.2f}%", bars.percent) : "0%");

  // The six bars take turns on three widgets, which lie over each other.
  const size_t topWidget = size_t(kBars - bars.left) % 3;
  const float percentBeneath = bars.left > 1 ? 100 : 0;
  for (size_t depth = 0; depth < 3; ++depth) {
    ProgressBar& bar = *bars_[(topWidget + depth) % 3];
    bar.setZ(2 - int(depth));
    bar.setPercent(depth == 0 ? float(bars.percent) : percentBeneath);
  }

  alarm_.setVisible(bars.left > 0 && bars.percent <= lowPercent);
  return bars;
}
