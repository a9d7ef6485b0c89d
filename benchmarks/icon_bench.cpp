// The widget that screens show most: an icon that is made, and one of a list's rows that shows another item.
#include <benchmark/benchmark.h>

#include "component/widget/ui_icon.h"
#include "platform/scene/action.h"
#include "platform/scene/director.h"

namespace {

void openWindow() {
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  if (!Director::isOpen()) Director::open("bench", 640, 960);
}

void makeIcon(benchmark::State& state) {
  openWindow();
  for (auto _ : state) {
    auto place = std::make_shared<Node>();
    UIIcon::on(*place).updateData({GamePowerConfig::Item, 1036, 1500});
    Actions::frame(0);  // forgets the gleam of the icon before
  }
}
BENCHMARK(makeIcon)->Unit(benchmark::kMicrosecond);

void showOtherItem(benchmark::State& state) {
  openWindow();
  auto place = std::make_shared<Node>();
  int64_t count = 0;
  for (auto _ : state) {
    UIIcon::on(*place).updateData({GamePowerConfig::Item, 1035 + int(count & 1), ++count});
    Actions::frame(0);
  }
}
BENCHMARK(showOtherItem)->Unit(benchmark::kMicrosecond);

}  // namespace
