// Reads every file under res/ with the client's own readers. What a reader has to say about a file, with its line,
// fails the test. So does a file that no reader knows.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "debug/tmx_map.h"
#include "framework/config_data_manager.h"
#include "framework/schemas.h"
#include "game/game_config.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"
#include "platform/scene/action.h"
#include "platform/scene/audio.h"
#include "platform/scene/effect.h"
#include "platform/scene/font.h"
#include "platform/scene/image_file.h"
#include "platform/scene/layout.h"
#include "platform/scene/layout_file.h"
#include "platform/scene/paint/style_sheet.h"
#include "platform/scene/particles.h"
#include "platform/scene/pictures.h"
#include "platform/scene/screen.h"
#include "platform/scene/skeleton_data.h"
#include "support/folders.h"
#include "support/text_check.h"

namespace fs = std::filesystem;

namespace {

// A layout with its timelines, at the two shapes of screen.
void readLayout(const std::string& path) {
  std::string name = fs::path(path).stem();
  const LayoutFile* file = LayoutFile::ofLayout(name);
  for (Size frame : {Size{640, 960}, Size{1080, 2400}}) {
    Screen::setWindowAndShape(frame);
    for (auto& element : file->elements) {
      bool style = element.kind.ends_with(':');
      bool timeline = element.kind == "timeline";
      auto root = style ? Layout::make(element.kind.substr(0, element.kind.size() - 1)) : Layout::load(name);
      if (timeline) Layout::play(*root, element.name);
      for (auto& text : textsOutside(*root)) reportFault(path + ": " + text);
    }
  }
  Screen::setWindowAndShape(Screen::canvas);
}

// The first type of a schema stands for the file, which loads whole or not at all.
void checkSchema(const std::string& name) {
  std::string text = Files::read(name);
  std::string module = fs::path(name).stem();
  std::string_view type = std::string_view(text).substr(text.find("\nmessage ") + 9);
  if (!Schemas::find(module + "." + std::string(type.substr(0, type.find(' '))))) logger::error("no types");
}

// Every effect with a file has to call the marks that screens wait for.
void checkMarks(const std::string& path) {
  std::istringstream lines(Files::read(path));
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line.substr(0, line.find('#')));
    std::string name;
    if (!(words >> name) || !Effect::file(name)) continue;
    std::string needed, heard;
    for (std::string mark; words >> mark;) needed += mark + ' ';
    needed += "complete ";
    auto effect = std::make_shared<Effect>(name);
    std::istringstream awaited(needed);
    for (std::string mark; awaited >> mark;) effect->onMark(mark, handler([&heard, mark] { heard += mark + ' '; }));
    effect->beginScene();
    for (int i = 0; i < 200 && !heard.ends_with("complete "); ++i) Actions::frame(0.05f);
    effect->endScene();
    if (heard != needed) reportFault(name + " calls " + heard + "instead of " + needed);
  }
}

// A skeleton without a picture of its own is one of those that stand in for others.
void checkStandIns(const std::string& path) {
  std::istringstream lines(Files::read(path));
  for (std::string line; std::getline(lines, line);) {
    std::string folder = line.substr(0, line.find(' '));
    if (folder.empty() || folder[0] == '#') continue;
    std::replace(folder.begin(), folder.end(), '?', '1');
    std::erase(folder, '*');
    SkeletonData::load(folder);
  }
}

std::string inside(const std::string& path, size_t folder) {  // without its first folder and its ending
  return path.substr(folder, path.rfind('.') - folder);
}

// What reads a file, by its folder and ending; the first that fits counts.
const struct {
  std::string_view folder, ending;
  void (*read)(const std::string& name);
} readers[] = {
    {"ui/", ".layout", readLayout},
    {"ui/fonts/", "", [](const std::string& name) { Font::named(name).draw(U'字', 20); }},
    {"sounds/", "", [](const std::string& name) { Audio().preloadEffect(name); }},
    {"ui/styles.txt", "",
     [](const std::string& name) {
       std::vector<std::string> faults;
       paint::StyleSheet(Files::read(name), &faults);
       for (auto& fault : faults) reportFault(fault);
     }},
    {"ui/folders.txt", "", [](const std::string&) {}},  // read with the layouts
    {"ui/painted.txt", "", [](const std::string&) {}},  // a name without a style ends the build
    {"effect/", ".effect", [](const std::string& name) { Effect effect(inside(name, 7)); }},
    {"effect/marks.txt", "", checkMarks},
    {"particle/", ".plist", [](const std::string& name) { ParticleStyle::named(inside(name, 9)); }},
    {"model/standIns.txt", "", checkStandIns},
    {"", "/skeleton.json",
     [](const std::string& name) {
       std::string folder = fs::path(name).parent_path();
       bool standsIn = Files::read("model/standIns.txt").find(' ' + folder + ' ') != std::string::npos;
       if (!standsIn) SkeletonData::load(folder);  // stand-ins have no picture of their own
     }},
    {"", "/skeleton.atlas", [](const std::string&) {}},  // read with its skeleton
    {"", ".plist", [](const std::string& name) { SpriteFrames::addFile(name); }},
    {"", ".png", [](const std::string& name) { readImage(Files::find(name)); }},
    {"", ".jpg", [](const std::string& name) { readImage(Files::find(name)); }},
    {"", ".webp", [](const std::string& name) { readImage(Files::find(name)); }},
    {"", ".tmx", [](const std::string& name) { TmxMap::load(name); }},
    {"excelConfig/", ".json",
     [](const std::string& name) { ConfigDataManager::table(fs::path(name).stem().string()); }},
    {"proto/", ".proto", checkSchema},
    {"settings.txt", "", [](const std::string& name) { GameConfig::parse(Files::read(name), name); }},
};

// What is wrong below a folder, which has to be on the search path.
std::string faultsBelow(const fs::path& folder) {
  std::string faults;
  for (const auto& file : fs::recursive_directory_iterator(folder)) {
    if (!file.is_regular_file()) continue;
    std::string name = fs::relative(file.path(), folder).string();
    auto reader = std::find_if(std::begin(readers), std::end(readers),
                               [&](auto& r) { return name.starts_with(r.folder) && name.ends_with(r.ending); });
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

TEST(Resources, areReadWithoutComplaint) { EXPECT_EQ(faultsBelow(inSource("res")), ""); }

TEST(Resources, aDamagedFileIsNamed) {
  fs::path folder = fs::path(testing::TempDir()) / "damaged_resources";
  for (const char* name : {"ui/Damaged.layout", "effect/damaged.effect", "particle/damaged.plist",
                           "ui/fonts/damaged.ttf", "sounds/damaged.ogg", "images/damaged.png", "unheard/of.xyz"}) {
    fs::create_directories((folder / name).parent_path());
    std::ofstream(folder / name) << "nonsense";
  }
  Files::searchFirst(folder.string());
  std::string faults = faultsBelow(folder);
  for (const char* name :
       {"ui/Damaged.layout: ", "effect/damaged.effect: ", "particle/damaged.plist: ", "ui/fonts/damaged.ttf: ",
        "sounds/damaged.ogg: ", "images/damaged.png: ", "unheard/of.xyz: "})
    EXPECT_NE(faults.find(name), faults.npos) << faults;
  fs::remove_all(folder);
  resetServices();
}

}  // namespace
