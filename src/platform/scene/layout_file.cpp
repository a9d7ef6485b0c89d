#include "platform/scene/layout_file.h"

#include "platform/core/fault.h"

namespace {

constexpr int deepest = 24;

// Takes the next word of a line; quotes hold spaces and "\n" a line break.
std::string word(std::string_view& line) {
  std::string word;
  bool quoted = false;
  size_t i = 0;
  for (; i < line.size(); ++i) {
    char c = line[i];
    if (c == '"') {
      quoted = !quoted;
    } else if (c == '\\' && i + 1 < line.size() && (line[i + 1] == 'n' || line[i + 1] == '"')) {
      word += line[++i] == 'n' ? '\n' : '"';
    } else if (c == ' ' && !quoted) {
      break;
    } else {
      word += c;
    }
  }
  line.remove_prefix(i);
  line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
  return word;
}

// A "#" starts a comment where a word could start; colours are values.
std::string_view withoutComment(std::string_view line) {
  bool quoted = false;
  for (size_t i = 0; i < line.size(); ++i) {
    if (line[i] == '"') quoted = !quoted;
    if (line[i] == '#' && !quoted && (i == 0 || line[i - 1] == ' ')) return line.substr(0, i);
  }
  return line;
}

}  // namespace

void LayoutFile::fault(int line, const std::string& what) const {
  reportFault(path + ":" + std::to_string(line) + ": " + what);
}

LayoutFile LayoutFile::parse(std::string path, std::string_view text) {
  LayoutFile file{std::move(path), {}};
  std::vector<std::pair<size_t, LayoutElement*>> open;  // indentation and element, outermost first
  for (int number = 1; !text.empty(); ++number) {
    std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(text.size(), line.size() + 1));
    line = withoutComment(line);
    while (!line.empty() && (line.back() == ' ' || line.back() == '\r')) line.remove_suffix(1);
    size_t indent = line.find_first_not_of(' ');
    if (indent == line.npos) continue;
    if (line[indent] == '\t') {
      file.fault(number, "a tab instead of spaces");
      continue;
    }
    line.remove_prefix(indent);
    while (!open.empty() && open.back().first >= indent) open.pop_back();
    if (open.size() >= deepest) {
      file.fault(number, "too deep");
      continue;
    }
    LayoutElement element{word(line), {}, {}, {}, number};
    if (!line.empty() && line.find('=') > line.find(' '))
      element.name = word(line);
    else if (!line.empty() && line.find('=') == line.npos)
      element.name = word(line);
    while (!line.empty()) {
      std::string one = word(line);
      size_t equals = one.find('=');
      element.properties.push_back({one.substr(0, equals), equals == one.npos ? "" : one.substr(equals + 1)});
    }
    auto& siblings = open.empty() ? file.elements : open.back().second->children;
    siblings.push_back(std::move(element));
    open.emplace_back(indent, &siblings.back());
  }
  return file;
}
