#include "platform/scene/layout_file.h"

#include <algorithm>
#include <map>
#include <sstream>

#include "platform/core/characters.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "platform/scene/layout_property.h"

namespace {

UntilRestart<std::map<std::string, LayoutFile, std::less<>>> files;
UntilRestart<std::map<std::string, const LayoutFile*, std::less<>>> layouts;  // by name

// Where layouts lie: in ui/ itself, and in the folders below it that ui/folders.txt names.
struct Folders {
  std::vector<std::string> paths{"ui/"};
  Folders() {
    std::istringstream names(Files::read("ui/folders.txt"));
    for (std::string name; names >> name;) paths.push_back("ui/" + name + "/");
  }
};
UntilRestart<Folders> folders;

constexpr int kMostLevels = 24;
constexpr size_t kLongestText = 1 << 20;  // bytes of a file

// Takes the next word off a line. A part of it in quotes may have spaces; \n is a line break, and \" a quote.
std::string takeWord(std::string_view& line) {
  std::string word;
  bool isQuoted = false;
  size_t i = 0;
  for (; i < line.size(); ++i) {
    const char c = line[i];
    const char next = i + 1 < line.size() ? line[i + 1] : '\0';
    if (c == '"') {
      isQuoted = !isQuoted;
    } else if (c == '\\' && (next == 'n' || next == '"')) {
      word += next == 'n' ? '\n' : '"';
      ++i;
    } else if (c == ' ' && !isQuoted) {
      break;
    } else {
      word += c;
    }
  }

  line.remove_prefix(i);
  line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
  return word;
}

// Cuts off a comment. It starts with a "#" where a word could start: in "color=#ffffff" there is none. Returns whether
// every quote ends.
bool cutComment(std::string_view& line) {
  bool isQuoted = false;
  for (size_t i = 0; i < line.size(); ++i) {
    if (line[i] == '\\') {
      ++i;
    } else if (line[i] == '"') {
      isQuoted = !isQuoted;
    } else if (line[i] == '#' && !isQuoted && (i == 0 || line[i - 1] == ' ')) {
      line = line.substr(0, i);
    }
  }
  return !isQuoted;
}

void addProperty(const LayoutFile& file, LayoutElement& element, std::string word) {
  size_t equals = word.find('=');
  std::string key = word.substr(0, equals);
  std::string widget;
  if (size_t dot = key.rfind('.'); dot != key.npos) {
    widget = key.substr(0, dot);
    key.erase(0, dot + 1);
  }
  const LayoutPropertyKind* kind = LayoutPropertyKind::find(key);
  if (!kind) return file.fault(element.line, "unknown property " + key);
  std::string value = equals == word.npos ? "" : word.substr(equals + 1);
  element.properties.push_back({std::move(widget), kind, std::move(value)});
}

}  // namespace

const LayoutFile* LayoutFile::ofLayout(std::string_view name) {
  if (auto found = layouts->find(name); found != layouts->end()) return found->second;
  for (const std::string& folder : folders->paths) {
    if (const LayoutFile* file = at(folder + std::string(name) + ".layout"))
      return layouts->emplace(name, file).first->second;
  }
  return layouts->emplace(name, nullptr).first->second;  // a missing file is remembered: looking again would be slow
}

const LayoutFile* LayoutFile::at(const std::string& path) {
  auto found = files->find(path);
  if (found != files->end()) return &found->second;
  if (Files::find(path).empty()) return nullptr;
  return &files->emplace(path, parse(path, Files::read(path))).first->second;
}

std::vector<const LayoutFile*> LayoutFile::ofStyles() {
  std::vector<const LayoutFile*> found;
  for (const std::string& folder : folders->paths)
    if (const LayoutFile* file = at(folder + "styles.layout")) found.push_back(file);
  return found;
}

void LayoutFile::forgetAll() {
  layouts->clear();
  files->clear();
}

const LayoutElement* LayoutFile::style(std::string_view name) const {
  const auto found = std::ranges::find(elements, std::string(name) + ':', &LayoutElement::kind);
  return found == elements.end() ? nullptr : &*found;
}

void LayoutFile::fault(int line, const std::string& what) const {
  reportFault(path + ":" + std::to_string(line) + ": " + what);
}

LayoutFile LayoutFile::parse(std::string path, std::string_view text) {
  LayoutFile file{std::move(path), {}};
  if (text.size() > kLongestText) {
    file.fault(1, "too long");
    return file;
  }

  std::vector<std::pair<size_t, LayoutElement*>> open;  // indentation and element, outermost first
  for (int number = 1; !text.empty(); ++number) {
    std::string_view line = takeUntil(text, '\n');
    if (!cutComment(line)) file.fault(number, "a quote that does not end");
    while (!line.empty() && (line.back() == ' ' || line.back() == '\r')) line.remove_suffix(1);

    size_t indent = line.find_first_not_of(' ');
    if (indent == line.npos) continue;
    if (line[indent] == '\t') {
      file.fault(number, "a tab instead of spaces");
      continue;
    }

    line.remove_prefix(indent);
    while (!open.empty() && open.back().first >= indent) open.pop_back();
    if (open.size() >= kMostLevels) {
      file.fault(number, "too deep");
      continue;
    }

    LayoutElement element{takeWord(line), {}, {}, {}, number};
    // The first line of a layout has no name, for the file has one. But in styles.layout it is a style, with its name and
    // a colon in front: "green: Button ...".
    const bool isRoot = file.elements.empty() && file.path.ends_with(".layout") && !element.kind.ends_with(':');
    const std::string_view next = line.substr(0, line.find(' '));
    const bool isProperty = next.find('=') != next.npos;
    if (!isRoot && !isProperty) element.name = takeWord(line);
    while (!line.empty()) addProperty(file, element, takeWord(line));
    std::stable_sort(element.properties.begin(), element.properties.end(),
                     [](auto& a, auto& b) { return a.kind->phase < b.kind->phase; });

    auto& siblings = open.empty() ? file.elements : open.back().second->children;
    siblings.push_back(std::move(element));
    open.emplace_back(indent, &siblings.back());
  }
  return file;
}
