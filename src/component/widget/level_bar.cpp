#include "component/widget/level_bar.h"

#include <fmt/core.h>

#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/whole.h"
#include "platform/scene/action.h"
#include "platform/scene/text.h"

namespace {

constexpr float kFull = 100;

float percentOf(int exp, int need) { return need > 0 ? std::min(kFull, kFull * float(exp) / float(need)) : kFull; }

}  // namespace

void LevelBar::show(const LevelProgress& progress) {
  bar_.stopActions();
  shown_ = to_ = progress;
  int need = need_(progress.level);
  bar_.setPercent(percentOf(progress.exp, need));
  write(progress.exp, need);
}

// If more is gained while the bar runs, it goes on from where it is.
void LevelBar::runTo(const LevelProgress& progress) {
  constexpr float leastTime = 0.5f;  // s; a full bar takes one
  if (progress == to_) return;
  int levels = progress.level - shown_.level;
  if (levels < 0 || need_(progress.level) == 0) return show(progress);

  from_ = shown_;
  to_ = progress;
  float start = percentOf(from_.exp, need_(from_.level));
  float end = kFull * float(levels) + percentOf(to_.exp, need_(to_.level));
  float seconds = std::max(leastTime, std::abs(end - start) / kFull);

  bar_.stopActions();
  bar_.run(
      act::sequence(act::ease(act::Curve::SineOut, act::change(seconds, start, end, handler(this, &LevelBar::onMoved))),
                    act::call(handler(this, [this] { show(to_); }))));
}

void LevelBar::stop() {
  bar_.stopActions();
  to_ = shown_;
}

void LevelBar::onMoved(float way) {
  while (shown_.level < to_.level && way >= kFull * float(shown_.level + 1 - from_.level)) {
    ++shown_.level;
    onLevel(shown_.level);
  }

  float percent = way - kFull * float(shown_.level - from_.level);
  bar_.setPercent(percent);
  int need = need_(shown_.level);
  shown_.exp = toWhole(percent * float(need) / kFull);
  write(shown_.exp, need);
}

void LevelBar::write(int exp, int need) {
  num_.setText(need > 0 ? fmt::format("{}/{}", exp, need) : TextWords::get(Words::topLevel));
}
