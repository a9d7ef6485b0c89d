#include "platform/scene/paint/style_sheet.h"

#include <fmt/format.h>

#include <charconv>

#include "platform/core/characters.h"
#include "platform/core/files.h"
#include "platform/scene/image.h"

namespace paint {

namespace {

std::vector<std::string> wordsOf(std::string_view line) {
  std::vector<std::string> words;
  constexpr std::string_view blanks = " \t\r";
  for (size_t at = line.find_first_not_of(blanks); at < line.size();) {
    size_t end = std::min(line.find_first_of(blanks, at), line.size());
    if (line[at] == '#') break;
    words.emplace_back(line.substr(at, end - at));
    at = line.find_first_not_of(blanks, end);
  }
  return words;
}

// "130x56", or "44": the height alone. The width is 0 then.
std::optional<Size> sizeOf(std::string_view text) {
  constexpr int longestSide = 4096;
  int width = 0, height = 0;
  const char* end = text.data() + text.size();
  auto read = std::from_chars(text.data(), end, width);
  if (read.ptr == end) {
    std::swap(width, height);
  } else if (*read.ptr == 'x') {
    read = std::from_chars(read.ptr + 1, end, height);
  }

  if (read.ec != std::errc() || read.ptr != end || width < 0 || height < 1 || width > longestSide ||
      height > longestSide)
    return {};
  return Size{float(width), float(height)};
}

// Whether the name fits the pattern; what the stars stand for is added to `stars`.
bool fits(std::string_view pattern, std::string_view name, std::vector<std::string_view>& stars) {
  size_t star = pattern.find('*');
  if (star == std::string_view::npos) return pattern == name;
  if (!name.starts_with(pattern.substr(0, star))) return false;

  pattern.remove_prefix(star + 1);
  name.remove_prefix(star);

  for (size_t taken = 0; taken <= name.size(); ++taken) {
    size_t before = stars.size();
    stars.push_back(name.substr(0, taken));
    if (fits(pattern, name.substr(taken), stars)) return true;
    stars.resize(before);
  }
  return false;
}

// "images/newGui1/" and "BtnMiniGreed1", of "images/newGui1/BtnMiniGreed1.png".
std::pair<std::string_view, std::string_view> folderAndStem(std::string_view name) {
  size_t folderEnd = name.rfind('/') + 1;  // 0 if there is no folder
  std::string_view file = name.substr(folderEnd);
  constexpr std::string_view packed = ".pvr.ccz";
  if (file.ends_with(packed)) file.remove_suffix(packed.size());
  size_t dot = file.rfind('.');
  return {name.substr(0, folderEnd), file.substr(0, dot)};
}

// Whether a look understands a word. What isn't letters alone is a number, a text or a star, which any may be told.
bool understands(const Look& look, std::string_view word) {
  if (!std::ranges::all_of(word, [](char c) { return std::isalpha(uint8_t(c)); })) return true;
  auto isMeant = [word](const std::string& known) {
    if (known == "COLOUR") return isColour(word);
    if (known == "THING") return isThing(word);
    if (known == "MOOD") return isMood(word);
    if (known == "LOOK") return lookNamed(word) != nullptr;
    return known == word;
  };
  return std::ranges::any_of(wordsOf(look.words), isMeant);
}

// Every other look shows something, whatever it is told.
bool showsNothing(const Style& style) {
  return style.look->name == "thing" && std::ranges::none_of(style.options.words, isThing);
}

}  // namespace

StyleSheet::StyleSheet(std::string_view text, std::vector<std::string>* faults) {
  std::vector<std::string> folders;  // those that the lines below belong to
  for (int lineNumber = 1; !text.empty(); ++lineNumber) {
    std::string_view line = takeUntil(text, '\n');
    std::vector<std::string> words = wordsOf(line);
    if (words.empty()) continue;
    auto addFault = [&](const std::string& fault) {
      if (faults) faults->push_back(fmt::format("{}: {}", lineNumber, fault));
    };

    if (line[0] != ' ' && line[0] != '\t') {
      for (const std::string& folder : words)
        if (!folder.ends_with('/')) addFault("not a folder: " + folder);
      folders = std::move(words);
      continue;
    }

    words.resize(std::max<size_t>(words.size(), 3));  // name, size, look, and what the look is told
    std::optional<Size> size = sizeOf(words[1]);
    const Look* look = lookNamed(words[2]);
    if (folders.empty()) addFault("a picture outside of a folder");
    if (!size) addFault("no size: " + words[0]);
    if (!look) addFault(fmt::format("no such look: {} {}", words[0], words[2]));
    if (folders.empty() || !size || !look) continue;

    std::string name = std::move(words[0]);
    words.erase(words.begin(), words.begin() + 3);
    for (const std::string& word : words)
      if (!understands(*look, word)) addFault(fmt::format("no such word: {} {}", name, word));

    const Style style{look, {*size, words}};
    for (const std::string& folder : folders) {
      names_.push_back(folder + name);
      folders_[folder].push_back({name, style});
    }
  }
}

std::optional<Style> StyleSheet::find(std::string_view name) const {
  const auto [folder, stem] = folderAndStem(name);
  std::vector<std::string_view> folderStars;  // what the stars in the folder's name stand for

  auto known = folders_.find(folder);
  if (known == folders_.end()) {
    known = std::ranges::find_if(folders_, [&](auto& entry) {
      const std::string& pattern = entry.first;
      return pattern.find('*') != std::string::npos && fits(pattern, folder, folderStars);
    });
  }
  if (known == folders_.end()) return {};

  for (const Line& line : known->second) {
    std::vector<std::string_view> stars = folderStars;
    if (!fits(line.name, stem, stars)) continue;

    Style style = line.style;
    size_t next = 0;
    for (std::string& word : style.options.words) {
      for (size_t at = word.find('*'); at != word.npos && next < stars.size(); at = word.find('*')) {
        word.replace(at, 1, stars[next]);
        ++next;
      }
    }

    if (showsNothing(style)) return {};
    Size& size = style.options.size;
    if (size.width == 0) {
      const Lettering lettering{size.height * wordSize};
      size.width = std::ceil(lettering.width(style.options.text())) + size.height * 0.2f;
    }
    return style;
  }
  return {};
}

std::vector<std::string> StyleSheet::names() const { return names_; }

Image paintPicture(const Style& style, float pixelsPerUnit) {
  Canvas canvas(style.options.size, pixelsPerUnit, style.look->margin);
  style.look->paint(canvas, style.options);
  return canvas.picture();
}

std::set<std::string, std::less<>> prepaintedNames() {
  std::set<std::string, std::less<>> names;
  const std::string text = Files::read("ui/painted.txt");
  std::string_view left = text;
  while (!left.empty()) {
    const std::string_view line = takeUntil(left, '\n');
    for (std::string& name : wordsOf(line)) names.insert(std::move(name));
  }
  return names;
}

std::string prepaintedFile(const Style& style) {
  const Size& size = style.options.size;
  std::string name = fmt::format("painted/{}x{} {}", size.width, size.height, style.look->name);
  for (const std::string& word : style.options.words) name += ' ' + word;
  return name;
}

std::pair<int, int> pixelsOf(const Style& style, float pixelsPerUnit) {
  return Canvas::pixelsOf(style.options.size, pixelsPerUnit, style.look->margin);
}

}  // namespace paint
