// Plays effects, figures and particles and lays pictures of several moments side by side, to look at them:
//   effects OUT.png 'rgb-dianji|Item_.*' [0.1,0.3,0.5 [CELLS_IN_A_ROW [SCALE]]]
//   effects OUT.png 'model/203 run|model/303 attack'
// The first pattern is a regular expression on the names of files in res/effect and res/particle, the second one names
// figures in res and what each does.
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

constexpr float kFrame = 1 / 40.f;  // s
constexpr int kWidth = 640, kHeight = 960;

std::vector<std::string> namesIn(const char* folder, const char* ending, const std::regex& pattern) {
  std::set<std::string> names;
  for (auto& file : fs::directory_iterator(fs::path(inSource("res")) / folder)) {
    const std::string name = file.path().stem();
    if (file.path().extension() == ending && std::regex_match(name, pattern)) names.insert(name);
  }
  return {names.begin(), names.end()};
}

// A screen in cells, each with the name of what plays there.
class Cells {
 public:
  Cells(int perRow, float scale) : perRow_(perRow), scale_(scale), width_(float(kWidth) / float(perRow)) {}

  const std::shared_ptr<Node>& scene() const { return scene_; }

  // Returns the middle of the next cell, where the effect belongs.
  Node& add(const std::string& name) {
    const float height = perRow_ > 1 ? width_ : kHeight;  // one alone has the whole screen
    const int column = count_ % perRow_;
    const int row = count_ / perRow_;
    ++count_;

    // One half is paper, the other dark wood: lights show on the dark, shadows on the light.
    auto& cell = scene_->add<Panel>(Size{width_ - 4, height - 4}, color(0x4a3428));
    cell.setClipsChildren(true);
    cell.setPosition(float(column) * width_ + 2, kHeight - float(row + 1) * height + 2);
    cell.add<Panel>(Size{width_ / 2, height}, color(0xc9b68c));

    auto& middle = cell.add<Node>();
    middle.setPosition(width_ / 2, height / 2);
    middle.setScale(scale_);

    auto& label = cell.add<Text>(name, 15);
    label.setPosition(4, 2);
    label.setOutline(color(0x201008), 2);
    return middle;
  }

 private:
  std::shared_ptr<Node> scene_ = std::make_shared<Node>();
  int perRow_;
  float scale_, width_;
  int count_ = 0;
};

// `figures` are paths with what each does, such as "model/203 run|model/303 attack".
void addFigures(Cells& cells, const std::string& figures) {
  std::istringstream all(figures);
  for (std::string figure; std::getline(all, figure, '|');) {
    const size_t space = figure.find(' ');
    auto& shown = cells.add(figure).add<Skeleton>(figure.substr(0, space));
    shown.setY(-50);
    shown.play(space == figure.npos ? "animation" : figure.substr(space + 1), true);
  }
}

void copyOnto(Image& sheet, int left, const Image& picture) {
  for (int y = 0; y < picture.height; ++y) std::copy_n(picture.row(y), picture.width, sheet.row(y) + left);
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 3) {
    fmt::print(stderr, "effects OUT.png PATTERN [TIMES [CELLS_IN_A_ROW [SCALE]]]\n");
    return 2;
  }
  const std::string wanted = arguments[2];
  std::vector<float> times;
  std::istringstream list(count > 3 ? arguments[3] : "0.1,0.3,0.6");
  for (std::string time; std::getline(list, time, ',');) times.push_back(std::stof(time));

  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  const std::string whyNot = Director::open("effects", kWidth, kHeight);
  if (!whyNot.empty()) {
    fmt::print(stderr, "{}\n", whyNot);
    return 1;
  }

  Image sheet(kWidth * int(times.size()), kHeight);
  {
    Cells cells(count > 4 ? std::atoi(arguments[4]) : 3, count > 5 ? std::stof(arguments[5]) : 1);
    const std::regex pattern(wanted);
    for (const std::string& name : namesIn("effect", ".effect", pattern)) cells.add(name).add<Effect>(name);
    for (const std::string& name : namesIn("particle", ".plist", pattern)) cells.add(name).add<Particles>(name);
    if (wanted.starts_with("model/") || wanted.starts_with("effect/")) addFigures(cells, wanted);

    Director::runScene(cells.scene());
    float passed = 0;
    for (size_t i = 0; i < times.size(); ++i) {
      for (; passed < times[i]; passed += kFrame) Director::undrawnFrame(kFrame);
      copyOnto(sheet, int(i) * kWidth, Director::shot());
    }
  }

  Director::close();
  return writePng(arguments[1], sheet) && takeFaults().empty() ? 0 : 1;
}
