// A layout file as written: lines by indentation.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct LayoutProperty {
  std::string key, value;
};

struct LayoutElement {
  std::string kind, name;
  std::vector<LayoutProperty> properties;
  std::vector<LayoutElement> children;
  int line = 0;
};

struct LayoutFile {
  std::string path;
  std::vector<LayoutElement> elements;  // the lines that are not indented

  static LayoutFile parse(std::string path, std::string_view text);
  void fault(int line, const std::string& what) const;
};
