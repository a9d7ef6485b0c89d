// Reads every file under res/ with the client's own readers. What a reader has to say about a file, with its line,
// fails the test. So does a file that no reader knows.
#include <gtest/gtest.h>

#include <filesystem>

#include "debug/tmx_map.h"
#include "framework/config_data_manager.h"
#include "framework/schemas.h"
#include "game/game_config.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"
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
#include "support/data_folder.h"
#include "support/folders.h"
#include "support/text_check.h"

namespace fs = std::filesystem;

namespace {

// ---- readers that have to do more than to load a file

// Reads a layout with its timelines, at the two shapes of screen.
void readLayout(const std::string& path) {
  const std::string name = fs::path(path).stem();
  const LayoutFile* file = LayoutFile::at(path);
  for (Size window : {Size{640, 960}, Size{1080, 2400}}) {
    Screen::setWindowAndShape(window);
    for (const LayoutElement& element : file->elements) {
      const bool isStyle = element.kind.ends_with(':');
      if (isStyle && name != "styles") continue;  // read where its layout uses it
      const std::string style = element.kind.substr(0, element.kind.size() - 1);
      const auto root = isStyle ? Layout::make(style) : Layout::load(name);
      if (element.kind == "timeline") Layout::play(*root, element.name);
      for (const std::string& text : textsOutside(*root)) reportFault(path + ": " + text);
    }
  }
  Screen::setWindowAndShape(Screen::canvas);
}

void readStyles(const std::string& path) {
  std::vector<std::string> faults;
  const paint::StyleSheet styles(Files::read(path), &faults);
  for (const std::string& fault : faults) reportFault(fault);
}

// The first type of a schema stands for the file, which loads whole or not at all.
void readSchema(const std::string& path) {
  constexpr std::string_view beforeType = "\nmessage ";
  const std::string text = Files::read(path);
  const size_t start = text.find(beforeType) + beforeType.size();
  const std::string type = text.substr(start, text.find(' ', start) - start);
  const std::string module = fs::path(path).stem();
  if (!Schemas::find(module + "." + type)) logger::error("no types");
}

// Plays the effect, which has to call the marks that screens wait for, in this order.
void checkMarksOf(const std::string& name, const std::vector<std::string>& marks) {
  std::string called;
  const auto effect = std::make_shared<Effect>(name);
  for (const std::string& mark : marks) effect->onMark(mark, handler([&called, mark] { called += mark + ' '; }));

  effect->beginScene();
  for (int frame = 0; frame < 200 && !called.ends_with("complete "); ++frame) Actions::frame(0.05f);
  effect->endScene();

  std::string needed;
  for (const std::string& mark : marks) needed += mark + ' ';
  if (called != needed) reportFault(name + " calls " + called + "instead of " + needed);
}

void readMarks(const std::string& path) {
  std::istringstream lines(Files::read(path));
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line.substr(0, line.find('#')));
    std::string effect;
    words >> effect;
    if (effect.empty() || !Effect::file(effect)) continue;

    std::vector<std::string> marks;
    for (std::string mark; words >> mark;) marks.push_back(mark);
    marks.emplace_back("complete");
    checkMarksOf(effect, marks);
  }
}

// Loads a figure for each line: one without a picture of its own stands in for others.
void readStandIns(const std::string& path) {
  std::istringstream lines(Files::read(path));
  for (std::string line; std::getline(lines, line);) {
    std::string folder = line.substr(0, line.find(' '));
    if (folder.empty() || folder[0] == '#') continue;
    std::replace(folder.begin(), folder.end(), '?', '1');
    std::erase(folder, '*');
    SkeletonData::load(folder);
  }
}

void readSkeleton(const std::string& path) {
  const std::string folder = fs::path(path).parent_path();
  const bool standsIn = Files::read("model/standIns.txt").find(' ' + folder + ' ') != std::string::npos;
  if (!standsIn) SkeletonData::load(folder);  // readStandIns() loads the others, which have no picture of their own
}

void readPicture(const std::string& path) {
  std::string fault;
  readImage(Files::find(path), fault);
  if (!fault.empty()) logger::error("{}", fault);
}

void readWithAnother(const std::string&) {}

std::string withoutFolderAndEnding(std::string_view folder, const std::string& path) {
  return path.substr(folder.size(), path.rfind('.') - folder.size());
}

// ---- all files

// What reads a file, by its folder and ending; the first that fits counts.
const struct {
  std::string_view folder, ending;
  void (*read)(const std::string& path);
} readers[] = {
    {"ui/", ".layout", readLayout},
    {"ui/fonts/", "", [](const std::string& path) { Font::named(path).draw(U'字', 20); }},
    {"sounds/", "", [](const std::string& path) { Audio().preloadEffect(path); }},
    {"ui/styles.txt", "", readStyles},
    {"ui/folders.txt", "", readWithAnother},  // with the layouts
    {"ui/painted.txt", "", readWithAnother},  // by the build, which fails at a name without a style
    {"effect/", ".effect", [](const std::string& path) { Effect effect(withoutFolderAndEnding("effect/", path)); }},
    {"effect/marks.txt", "", readMarks},
    {"particle/", ".plist",
     [](const std::string& path) { ParticleStyle::named(withoutFolderAndEnding("particle/", path)); }},
    {"model/standIns.txt", "", readStandIns},
    {"", "/skeleton.json", readSkeleton},
    {"", "/skeleton.atlas", readWithAnother},  // with its skeleton
    {"", ".plist", [](const std::string& path) { SpriteFrames::addFile(path); }},
    {"", ".png", readPicture},
    {"", ".jpg", readPicture},
    {"", ".webp", readPicture},
    {"", ".tmx", [](const std::string& path) { TmxMap::load(path); }},
    {"excelConfig/", ".json",
     [](const std::string& path) { ConfigDataManager::table(fs::path(path).stem().string()); }},
    {"proto/", ".proto", readSchema},
    {"settings.txt", "", [](const std::string& path) { GameConfig::parse(Files::read(path), path); }},
};

// What is wrong below a folder, which has to be on the search path.
std::string faultsBelow(const fs::path& folder) {
  std::string faults;
  for (const auto& file : fs::recursive_directory_iterator(folder)) {
    if (!file.is_regular_file()) continue;
    const std::string path = fs::relative(file.path(), folder).string();
    const auto reader = std::ranges::find_if(readers, [&path](const auto& candidate) {
      return path.starts_with(candidate.folder) && path.ends_with(candidate.ending);
    });
    if (reader == std::end(readers)) {
      faults += path + ": nothing in the client reads such a file\n";
      continue;
    }

    testing::internal::CaptureStderr();
    reader->read(path);
    std::stringstream log(testing::internal::GetCapturedStderr());
    for (std::string line; std::getline(log, line);)
      if (!line.starts_with("DEBUG") && !line.starts_with("INFO")) faults += path + ": " + line + '\n';
  }
  takeFaults();
  return faults;
}

TEST(Resources, allFilesAreReadWithoutComplaint) { EXPECT_EQ(faultsBelow(inSource("res")), ""); }

TEST(Resources, aDamagedFileIsNamed) {
  const std::string files[] = {"ui/Damaged.layout",    "effect/damaged.effect", "particle/damaged.plist",
                               "ui/fonts/damaged.ttf", "sounds/damaged.ogg",    "images/damaged.png",
                               "unheard/of.xyz"};
  const DataFolder folder;
  for (const std::string& file : files) Files::writeFile(folder / file, "nonsense");
  Files::searchFirst(folder / "");

  const std::string faults = faultsBelow(folder / "");
  for (const std::string& file : files) EXPECT_NE(faults.find(file + ": "), faults.npos) << faults;
}

}  // namespace
