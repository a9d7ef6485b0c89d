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

// The names that a text in the code may stand for, as a pattern for fnmatch(): "bg/dungeon/?*/dungeon_bg?*" for
// "bg/dungeon/{}/dungeon_bg{}.jpg", since the code may fill in anything. Where a name is put together from several
// texts, only its beginning is known.
std::string patternOf(std::string_view name) {
  const size_t ending = name.find('.', name.rfind('/'));
  std::string pattern(name.substr(0, ending));
  for (size_t at = pattern.find('{'); at != pattern.npos; at = pattern.find('{'))
    pattern.replace(at, pattern.find('}', at) + 1 - at, "?*");
  if (pattern.ends_with('/') || pattern.ends_with('_')) pattern += '*';
  return pattern;
}

bool namesPictures(const fs::path& file) {
  // Before the city opens, the client loads only those of its pictures for which there are real files.
  if (file.filename() == "scene_preload.cpp") return false;
  const std::string ending = file.extension();
  return ending == ".cpp" || ending == ".layout" || ending == ".effect" || ending == ".json";
}

// The pictures that code, layouts and tables name.
std::set<std::string> askedForPatterns() {
  std::set<std::string> patterns;
  for (const char* folder : {"src", "res"}) {
    for (const auto& file : fs::recursive_directory_iterator(inSource(folder))) {
      if (!namesPictures(file.path())) continue;
      const std::string text = Files::readFile(file.path());
      for (const char* start : {"\"bg/", "\"images/", "=bg/", "=images/"}) {
        for (size_t at = text.find(start); at != text.npos; at = text.find(start, at + 1)) {
          const size_t nameStart = at + 1;
          const size_t nameEnd = text.find_first_of("\" \n", nameStart);
          patterns.insert(patternOf(std::string_view(text).substr(nameStart, nameEnd - nameStart)));
        }
      }
    }
  }
  for (const char* anything : {"images/*", "images/?*/?*"}) patterns.erase(anything);
  return patterns;
}

TEST(PaintedList, onlyPicturesThatAreAskedForAreListed) {
  const std::set<std::string> patterns = askedForPatterns();
  for (const std::string& name : paint::prepaintedNames()) {
    const bool isAskedFor = std::ranges::any_of(
        patterns, [&name](const std::string& pattern) { return fnmatch(pattern.c_str(), name.c_str(), 0) == 0; });
    EXPECT_TRUE(isAskedFor) << "Nothing asks for " << name << " any more: res/ui/painted.txt needn't list it.";
  }
}

}  // namespace
