// The widgets that lists show most, made and drawn for another record: icons, heads, lines of a chat.
#include <benchmark/benchmark.h>

#include "component/widget/rich_label.h"
#include "component/widget/ui_head_img.h"
#include "component/widget/ui_icon.h"
#include "game/chat_text.h"
#include "platform/scene/action.h"
#include "platform/scene/director.h"

namespace {

void openWindow() {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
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
    UIIcon::on(*place).updateData({GamePowerConfig::Item, 1035 + int(count & 1), count + 1});
    Actions::frame(0);
    ++count;
  }
}
BENCHMARK(showOtherItem)->Unit(benchmark::kMicrosecond);

// A row of the chat that is used again: another player's head, and a wrapped text with faces.
void showOtherChatLine(benchmark::State& state) {
  openWindow();
  auto row = std::make_shared<Node>();
  auto& text = row->add<Text>();
  text.setSize(440, 0);
  const char* lines[] = {"明日午时，东门集合#赞#赞 谁不来谁请客#干杯，粮草已尽，援兵未至，是战是和，请主公定夺",
                         "#大笑敌军压境，三十万大军分三路而来，先出兵断其粮道，再以奇兵袭其后#PK"};
  int count = 0;
  for (auto _ : state) {
    ++count;
    UIHeadImg::on(*row).updateData({.icon = 101 + count % 8, .pendant = 101 + count % 3});
    RichLabel::on(text).setString({ChatText::getChatItem(lines[count & 1], 0.6f)});
  }
}
BENCHMARK(showOtherChatLine)->Unit(benchmark::kMicrosecond);

}  // namespace
