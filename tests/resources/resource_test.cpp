// Reads every file under res/ with the client's own readers. What a reader has to say about a file, with its line,
// fails the test. So does a file that no reader knows.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "game/game_config.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/per_run.h"
#include "platform/scene/audio.h"
#include "platform/scene/director.h"
#include "platform/scene/font.h"
#include "platform/scene/layout.h"
#include "platform/scene/layout_file.h"
#include "platform/scene/paint/style_sheet.h"
#include "platform/scene/pictures.h"
#include "platform/scene/screen.h"
#include "support/text_check.h"

namespace fs = std::filesystem;

namespace {

void readPicture(const std::string& name) { Pictures::find(name); }
// A layout with its timelines, at the two shapes of screen.
void readLayout(const std::string& path) {
  std::string name = fs::path(path).stem();
  const LayoutFile* file = LayoutFile::read(name);
  for (Size frame : {Size{640, 960}, Size{1080, 2400}}) {
    Screen::setFrame(frame);
    for (auto& element : file->elements) {
      bool style = element.kind.ends_with(':'), timeline = element.kind == "timeline";
      auto root = style ? Layout::make(element.kind.substr(0, element.kind.size() - 1)) : Layout::load(name);
      if (timeline) Layout::play(*root, element.name);
      for (auto& text : textsOutside(*root)) reportFault(path + ": " + text);
    }
  }
  Screen::setFrame(Screen::canvas);
}
void readStyleSheet(const std::string& name) {
  std::vector<std::string> faults;
  paint::StyleSheet(Files::read(name), &faults);
  for (auto& fault : faults) reportFault(fault);
}

// By the start and the end of the name; the first that fits counts.
const struct {
  std::string_view start, end;
  void (*read)(const std::string& name);
} readers[] = {
    {"settings.txt", "", [](const std::string& name) { GameConfig::parse(Files::read(name), name); }},
    {"proto/", ".proto", [](const std::string&) {}},  // the build has compiled them
    {"ui/fonts/", "", [](const std::string& name) { Font::named(name).draw(U'字', 20); }},
    {"ui/styles.txt", "", readStyleSheet},
    {"ui/", ".layout", readLayout},
    {"sounds/", "", Audio::preloadEffect},
    {"", ".plist", [](const std::string& name) { SpriteFrames::addFile(name); }},
    {"", ".png", readPicture},
    {"", ".jpg", readPicture},
    {"", ".webp", readPicture},
};

// What is wrong below a folder, which has to be on the search path.
std::string faultsBelow(const fs::path& folder) {
  std::string faults;
  for (const auto& file : fs::recursive_directory_iterator(folder)) {
    if (!file.is_regular_file()) continue;
    std::string name = fs::relative(file.path(), folder).string();
    auto reader = std::find_if(std::begin(readers), std::end(readers),
                               [&](auto& r) { return name.starts_with(r.start) && name.ends_with(r.end); });
    if (reader == std::end(readers)) {
      faults += name + ": nothing in the client reads such a file\n";
      continue;
    }
    testing::internal::CaptureStderr();
    reader->read(name);
    std::stringstream log(testing::internal::GetCapturedStderr());
    for (std::string line; std::getline(log, line);)
      if (!line.starts_with("DEBUG") && !line.starts_with("INFO")) faults += name + ": " + line + '\n';
  }
  takeFaults();
  return faults;
}

class Resources : public testing::Test {
 protected:
  void SetUp() override { ASSERT_EQ(Director::open("resources", 640, 960), ""); }
  void TearDown() override {
    Director::close();
    endRun();
  }
};

TEST_F(Resources, areReadWithoutComplaint) { EXPECT_EQ(faultsBelow(SOURCE_DIR "/res"), ""); }

TEST_F(Resources, aDamagedFileIsNamed) {
  const std::string names[] = {"ui/fonts/damaged.ttf", "ui/Damaged.layout", "sounds/damaged.ogg", "unheard/of.xyz"};
  fs::path folder = fs::path(testing::TempDir()) / "damaged_resources";
  for (const std::string& name : names) {
    fs::create_directories((folder / name).parent_path());
    std::ofstream(folder / name) << "nonsense";
  }
  Files::searchFirst(folder.string());
  std::string faults = faultsBelow(folder);
  for (const std::string& name : names) EXPECT_NE(faults.find(name + ": "), faults.npos) << name << " in " << faults;
  fs::remove_all(folder);
}

}  // namespace
