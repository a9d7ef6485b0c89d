// Pictures of the developer tests, side by side:
//   developer_tests OUT.png [PATTERN [SECONDS [WIDTHxHEIGHT [TESTS_IN_A_ROW]]]]     developer_tests maps.png 'test.*Map' 2
// The pattern is a regular expression on their names.
#include <fmt/format.h>

#include <cstdio>
#include <regex>

#include "app/game.h"
#include "debug/developer_tools.h"
#include "debug/test_panel.h"
#include "debug/test_state.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/scene/director.h"
#include "platform/scene/image_file.h"

namespace {

constexpr double kStep = 0.025;

void passTime(double seconds) {
  for (double passed = 0; passed < seconds; passed += kStep) {
    Clock::step(kStep);
    Director::undrawnFrame(kStep);
  }
}

void lay(const Image& from, Image& onto, int x, int y) {
  for (int v = 0; v < from.height; ++v) std::copy_n(from.row(v), from.width, onto.row(y + v) + x);
}

}  // namespace

int main(int count, char** words) {
  if (count < 2) {
    fmt::print(stderr, "developer_tests OUT.png [PATTERN [SECONDS [WIDTHxHEIGHT [IN_A_ROW]]]]\n");
    return 2;
  }
  const std::regex pattern(count > 2 ? words[2] : ".*");
  const double seconds = count > 3 ? std::atof(words[3]) : 1;
  int width = 320, height = 480;
  if (count > 4) std::sscanf(words[4], "%dx%d", &width, &height);
  const int perRow = count > 5 ? std::atoi(words[5]) : 6;

  Clock::stepByHand(1'772'589'600);
  if (std::string reason = Director::open("tests", width, height); !reason.empty()) {
    fmt::print(stderr, "{}\n", reason);
    return 1;
  }
  std::vector<std::string> names;
  for (const DeveloperTest& test : TestState::catalogue())
    if (std::regex_match(test.name, pattern)) names.push_back(test.name);
  if (names.empty()) names.emplace_back();  // the list of all
  Image sheet(width * perRow, height * ((int(names.size()) + perRow - 1) / perRow));
  {
    DebugTools tools("");
    Game game(&tools);
    for (int i = 0; i < int(names.size()); ++i) {
      static_cast<TestState&>(GameBaseState::current()).showTest(names[size_t(i)]);
      passTime(seconds);
      lay(Director::shot(), sheet, i % perRow * width, i / perRow * height);
    }
  }
  Game::endServices();
  Director::close();
  return writePng(words[1], sheet) && takeFaults().empty() ? 0 : 1;
}
