// The list of the pictures that the build paints for phones (res/ui/painted.txt).
#include <fnmatch.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "platform/core/files.h"
#include "platform/scene/paint/style_sheet.h"
#include "support/folders.h"

namespace fs = std::filesystem;

namespace {

// "bg/dungeon/?*/dungeon_bg?*" for "bg/dungeon/{}/dungeon_bg{}.jpg": the code may fill in anything. Where a name is put
// together from several texts, only its beginning is known.
std::string patternOf(std::string_view name) {
  std::string pattern(name.substr(0, name.find('.', name.rfind('/'))));
  for (size_t at = pattern.find('{'); at != pattern.npos; at = pattern.find('{'))
    pattern.replace(at, pattern.find('}', at) + 1 - at, "?*");
  if (pattern.ends_with('/') || pattern.ends_with('_')) pattern += '*';
  return pattern;
}

// The pictures that code, layouts and tables name.
std::set<std::string> askedFor() {
  std::set<std::string> patterns;
  for (const char* folder : {"src", "res"}) {
    for (const auto& file : fs::recursive_directory_iterator(inSource(folder))) {
      const std::string ending = file.path().extension();
      const bool hasNames = ending == ".cpp" || ending == ".layout" || ending == ".effect" || ending == ".json";
      // Before the city opens, only those pictures are loaded for which there are real files.
      if (!hasNames || file.path().filename() == "scene_preload.cpp") continue;
      const std::string text = Files::readFile(file.path());
      for (const char* start : {"\"bg/", "\"images/", "=bg/", "=images/"}) {
        for (size_t at = text.find(start); at != text.npos; at = text.find(start, at + 1))
          patterns.insert(
              patternOf(std::string_view(text).substr(at + 1, text.find_first_of("\" \n", at + 1) - at - 1)));
      }
    }
  }
  for (const char* anything : {"images/*", "images/?*/?*"}) patterns.erase(anything);
  return patterns;
}

TEST(PaintedList, hasOnlyPicturesThatAreAskedFor) {
  const std::set<std::string> asked = askedFor();
  for (const std::string& name : paint::prepaintedNames()) {
    const bool isAsked = std::ranges::any_of(
        asked, [&name](const std::string& pattern) { return fnmatch(pattern.c_str(), name.c_str(), 0) == 0; });
    EXPECT_TRUE(isAsked) << "Nothing asks for " << name << " any more: res/ui/painted.txt needn't list it.";
  }
}

}  // namespace
