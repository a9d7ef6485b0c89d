// Pictures of the developer tests, side by side:
//   developer_tests OUT.png [PATTERN [SECONDS [WIDTHxHEIGHT [TESTS_IN_A_ROW]]]]
//   developer_tests maps.png 'test.*Map' 2
// The pattern is a regular expression on their names.
#include <fmt/format.h>

#include <cstdio>
#include <regex>

#include "app/game.h"
#include "debug/developer_tools.h"
#include "debug/test_panel.h"
#include "debug/test_state.h"
#include "platform/core/fault.h"
#include "platform/scene/image_file.h"
#include "support/pass_time.h"

namespace {

void copyOnto(Image& sheet, int left, int top, const Image& picture) {
  for (int y = 0; y < picture.height; ++y) std::copy_n(picture.row(y), picture.width, sheet.row(top + y) + left);
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    fmt::print(stderr, "developer_tests OUT.png [PATTERN [SECONDS [WIDTHxHEIGHT [TESTS_IN_A_ROW]]]]\n");
    return 2;
  }
  const std::regex pattern(count > 2 ? arguments[2] : ".*");
  const double seconds = count > 3 ? std::atof(arguments[3]) : 1;
  int width = 320, height = 480;
  if (count > 4) std::sscanf(arguments[4], "%dx%d", &width, &height);
  const int perRow = count > 5 ? std::atoi(arguments[5]) : 6;

  Clock::stepByHand(1'772'589'600);  // 4 March 2026
  const std::string whyNot = Director::open("tests", width, height);
  if (!whyNot.empty()) {
    fmt::print(stderr, "{}\n", whyNot);
    return 1;
  }

  std::vector<std::string> names;
  for (const DeveloperTest& test : TestState::catalogue())
    if (std::regex_match(test.name, pattern)) names.push_back(test.name);
  if (names.empty()) names.emplace_back();  // shows the list of all

  const int total = int(names.size());
  const int rows = (total + perRow - 1) / perRow;
  Image sheet(width * perRow, height * rows);
  {
    DebugTools tools("");
    Game game(&tools);
    for (int i = 0; i < total; ++i) {
      static_cast<TestState&>(GameBaseState::current()).showTest(names[size_t(i)]);
      passTime(seconds);
      copyOnto(sheet, i % perRow * width, i / perRow * height, Director::shot());
    }
  }

  Game::endServices();
  Director::close();
  return writePng(arguments[1], sheet) && takeFaults().empty() ? 0 : 1;
}
