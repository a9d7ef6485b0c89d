// A layout file as written: lines by indentation.
#pragma once
#include <string>
#include <string_view>
#include <vector>

struct LayoutPropertyKind;

struct LayoutProperty {
  std::string widget;  // whose property it is: "title" in "title.text=..."; empty for the element itself
  const LayoutPropertyKind* kind;
  std::string value;
};

struct LayoutElement {
  std::string kind, name;
  std::vector<LayoutProperty> properties;  // those of a known kind, in the order in which they are set
  std::vector<LayoutElement> children;
  int line = 0;
};

struct LayoutFile {
  std::string path;
  std::vector<LayoutElement> elements;  // the lines that are not indented

  // Each file is read once. Null when there is no such file.
  static const LayoutFile* ofLayout(std::string_view name);  // in whichever folder below ui/ it lies
  static const LayoutFile* at(const std::string& path);
  static std::vector<const LayoutFile*> ofStyles();  // the styles.layout in ui/ and in each folder below it
  static void forgetAll();
  static LayoutFile parse(std::string path, std::string_view text);
  const LayoutElement* style(std::string_view name) const;  // null when this file has none of that name
  void fault(int line, const std::string& what) const;
};
