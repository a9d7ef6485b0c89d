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
  int need = needOf_(progress.level);
  bar_.setPercent(percentOf(progress.exp, need));
  write(progress.exp, need);
}

// If more is gained while the bar runs, it goes on from where it is.
void LevelBar::runTo(const LevelProgress& progress) {
  constexpr float leastTime = 0.5f;  // s; a full bar takes 1 s
  if (progress == to_) return;
  int levels = progress.level - shown_.level;
  if (levels < 0 || needOf_(progress.level) == 0) return show(progress);

  from_ = shown_;
  to_ = progress;
  float start = percentOf(from_.exp, needOf_(from_.level));
  float end = kFull * float(levels) + percentOf(to_.exp, needOf_(to_.level));
  float seconds = std::max(leastTime, std::abs(end - start) / kFull);

  bar_.stopActions();
  auto filling = act::change(seconds, start, end, handler(this, &LevelBar::onMoved));
  auto onEnd = handler(this, [this] { show(to_); });
  bar_.run(act::sequence(act::ease(act::Curve::SineOut, std::move(filling)), act::call(onEnd)));
}

void LevelBar::stop() {
  bar_.stopActions();
  to_ = shown_;
}

// `percentRun` counts from the beginning of the level where the run began: each full bar adds 100.
void LevelBar::onMoved(float percentRun) {
  while (shown_.level < to_.level && percentRun >= kFull * float(shown_.level + 1 - from_.level)) {
    ++shown_.level;
    onLevel(shown_.level);
  }

  float percent = percentRun - kFull * float(shown_.level - from_.level);
  bar_.setPercent(percent);
  int need = needOf_(shown_.level);
  shown_.exp = toWhole(percent * float(need) / kFull);
  write(shown_.exp, need);
}

void LevelBar::write(int exp, int need) {
  num_.setText(need > 0 ? fmt::format("{}/{}", exp, need) : TextWords::get(Words::topLevel));
}
