#include "component/widget/level_bar.h"

#include <utility>

#include <fmt/core.h>

#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/whole.h"
#include "platform/scene/action.h"
#include "platform/scene/text.h"

namespace {

constexpr float full = 100;

float percentOf(int exp, int need) { return need > 0 ? std::min(full, full * float(exp) / float(need)) : full; }

}  // namespace

void LevelBar::show(const LevelProgress& progress) {
  bar_.stopActions();
  shown_ = progress;
  int need = need_(progress.level);
  bar_.setPercent(percentOf(progress.exp, need));
  write(progress.exp, need);
}

void LevelBar::runTo(const LevelProgress& progress) {
  constexpr float shortest = 0.5f;  // s; a full bar takes one
  int levels = progress.level - shown_.level;
  if (levels < 0 || progress == shown_ || need_(progress.level) == 0) {
    show(progress);
    return;
  }
  from_ = std::exchange(shown_, progress);
  to_ = progress;
  passed_ = 0;
  float start = percentOf(from_.exp, need_(from_.level));
  float end = full * float(levels) + percentOf(to_.exp, need_(to_.level));
  bar_.stopActions();
  bar_.run(act::sequence(act::ease(act::Curve::SineOut, act::change(std::max(shortest, std::abs(end - start) / full),
                                                                    start, end, handler(this, &LevelBar::onMoved))),
                         act::call(handler(this, [this] { show(to_); }))));
}

void LevelBar::onMoved(float way) {
  for (int levels = to_.level - from_.level; passed_ < levels && way >= full * float(passed_ + 1);)
    onLevel(from_.level + ++passed_);
  float percent = way - full * float(passed_);
  bar_.setPercent(percent);
  int need = need_(from_.level + passed_);
  write(toWhole(percent * float(need) / full), need);
}

void LevelBar::write(int exp, int need) {
  num_.setText(need > 0 ? fmt::format("{}/{}", exp, need) : TextWords::get(Words::topLevel));
}
