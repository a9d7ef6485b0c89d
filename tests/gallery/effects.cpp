// Plays effects, figures and particles and lays pictures of several moments side by side, to look at them:
//   effects OUT.png 'rgb-dianji|Item_.*' [0.1,0.3,0.5 [CELLS_IN_A_ROW [SCALE]]]
// The pattern is a regular expression on the names of files in res/effect and res/particle.
#include <fmt/format.h>

#include <cstdlib>
#include <filesystem>
#include <regex>
#include <set>
#include <sstream>

#include "platform/core/fault.h"
#include "platform/scene/director.h"
#include "platform/scene/effect.h"
#include "platform/scene/image_file.h"
#include "platform/scene/panel.h"
#include "platform/scene/particles.h"
#include "platform/scene/skeleton.h"
#include "platform/scene/text.h"
#include "support/folders.h"

namespace fs = std::filesystem;

namespace {

constexpr float kStep = 1 / 40.f;

std::vector<std::string> namesIn(const char* folder, const char* ending, const std::regex& pattern) {
  std::set<std::string> names;
  for (auto& file : fs::directory_iterator(fs::path(inSource("res")) / folder)) {
    if (std::string name = file.path().stem(); file.path().extension() == ending && std::regex_match(name, pattern))
      names.insert(name);
  }
  return {names.begin(), names.end()};
}

struct Sheet {
  std::shared_ptr<Node> scene = std::make_shared<Node>();
  int columns;
  float scale, side;
  int count = 0;

  Sheet(int perRow, float s) : columns(perRow), scale(s), side(640.f / float(perRow)) {}
  // One half on paper, the other on dark wood: lights show on the dark, shadows on the light.
  Node& cell(const std::string& name) {
    float height = columns > 1 ? side : 960;  // one alone has the whole screen
    auto& cell = scene->add<Panel>(Size{side - 4, height - 4}, color(0x4a3428));
    cell.setClipsChildren(true);
    cell.setPosition(float(count % columns) * side + 2, 960 - float(count / columns + 1) * height + 2);
    cell.add<Panel>(Size{side / 2, height}, color(0xc9b68c));
    auto& centre = cell.add<Node>();
    centre.setPosition(side / 2, height / 2);
    centre.setScale(scale);
    auto& label = cell.add<Text>(name, 15);
    label.setPosition(4, 2);
    label.setOutline(color(0x201008), 2);
    ++count;
    return centre;
  }
};

void lay(const Image& from, Image& onto, int x) {
  for (int y = 0; y < from.height; ++y) std::copy_n(from.row(y), from.width, onto.row(y) + x);
}

}  // namespace

int main(int count, char** words) {
  if (count < 3) {
    fmt::print(stderr, "effects OUT.png PATTERN [TIMES [CELLS_IN_A_ROW [SCALE]]]\n");
    return 2;
  }
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  if (std::string reason = Director::open("effects", 640, 960); !reason.empty()) {
    fmt::print(stderr, "{}\n", reason);
    return 1;
  }

  std::vector<float> times;
  std::istringstream list(count > 3 ? words[3] : "0.1,0.3,0.6");
  for (std::string time; std::getline(list, time, ',');) times.push_back(std::stof(time));
  Sheet sheet(count > 4 ? std::atoi(words[4]) : 3, count > 5 ? std::stof(words[5]) : 1);
  std::regex pattern(words[2]);
  for (auto& name : namesIn("effect", ".effect", pattern)) sheet.cell(name).add<Effect>(name);
  for (auto& name : namesIn("particle", ".plist", pattern)) sheet.cell(name).add<Particles>(name);
  // "model/301 attack": a figure and what it does.
  if (std::string(words[2]).starts_with("model/") || std::string(words[2]).starts_with("effect/")) {
    std::istringstream figures(words[2]);
    for (std::string figure; std::getline(figures, figure, '|');) {
      size_t space = figure.find(' ');
      auto& shown = sheet.cell(figure).add<Skeleton>(figure.substr(0, space));
      shown.setY(-50);
      shown.play(space == figure.npos ? "animation" : figure.substr(space + 1), true);
    }
  }

  Director::runScene(sheet.scene);
  Image all(640 * int(times.size()), 960);
  float passed = 0;
  for (size_t i = 0; i < times.size(); ++i) {
    for (; passed < times[i]; passed += kStep) Director::undrawnFrame(kStep);
    lay(Director::shot(), all, int(i) * 640);
  }
  sheet.scene.reset();
  Director::close();
  return writePng(words[1], all) && takeFaults().empty() ? 0 : 1;
}
