// HTML text: a paragraph's markup, and a reader that forgives what browsers forgive.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct HtmlElement {
  std::string tag;
  std::map<std::string, std::string> attr{};
  std::vector<std::variant<std::string, HtmlElement>> children{};
};

class HtmlUtils {
 public:
  static std::string getP(const std::string& text, const std::string& color = "255,255,255", int size = 20);
  static HtmlElement parsestr(std::string_view text);  // what the text holds, below an element named #document
};
