#include "framework/html_utils.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "framework/string_utils.h"

namespace {

// At most this many elements lie inside each other. All that lie deeper become children of the last one.
constexpr size_t kMostOpen = 200;
constexpr std::string_view kSpaces = " \t\r\n\v\f";

struct Grammar {
  using Tags = std::set<std::string, std::less<>>;
  Tags voids = tags("area base basefont br col frame hr img input isindex link meta param");
  // Elements that need no end tag: they end before the first tag that isn't one of these.
  std::map<std::string, Tags, std::less<>> mayHold;

  Grammar() {
    const std::string inlines =
        "a abbr acronym applet b basefont bdo big br button cite code dfn em font i iframe img input kbd label map "
        "object q s samp select small span strike strong sub sup textarea tt u var del ins noscript script";
    const std::string all = inlines +
                            " address blockquote center dir div dl fieldset form h1 h2 h3 h4 h5 h6 hr isindex menu "
                            "noframes ol p pre table ul";

    for (const char* tag : {"dt", "p"}) mayHold[tag] = tags(inlines);
    for (const char* tag : {"li", "td", "th"}) mayHold[tag] = tags(all);
    for (const char* tag : {"tfoot", "thead"}) mayHold[tag] = tags("tr");
    mayHold["tr"] = tags("td th");
    mayHold["colgroup"] = tags("col");
    mayHold["option"] = {};
  }

  static Tags tags(const std::string& words) {
    auto all = StringUtils::splitString(words, " ");
    return {all.begin(), all.end()};
  }
};

bool isWord(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

std::string withoutEntities(std::string_view text) {
  constexpr std::pair<std::string_view, char> entities[] = {
      {"&amp;", '&'}, {"&gt;", '>'}, {"&lt;", '<'}, {"&nbsp;", ' '}, {"&quot;", '"'}};
  std::string plain;
  while (!text.empty()) {
    auto entity = std::ranges::find_if(entities, [&](auto& e) { return text.starts_with(e.first); });
    bool isEntity = entity != std::end(entities);
    plain += isEntity ? entity->second : text[0];
    text.remove_prefix(isEntity ? entity->first.size() : 1);
  }
  return plain;
}

std::string tagName(std::string_view tag) {
  size_t begin = std::min(tag.find_first_not_of(kSpaces, tag.starts_with("</") ? 2 : 1), tag.size());
  auto end = std::find_if_not(tag.begin() + ptrdiff_t(begin), tag.end(), isWord);
  return {tag.begin() + ptrdiff_t(begin), end};
}

// An attribute stands around an "=": a word before it, a quoted value behind it.
std::map<std::string, std::string> attributes(std::string_view tag) {
  std::map<std::string, std::string> all;
  for (size_t at = tag.find('='); at != tag.npos; at = tag.find('=', at)) {
    size_t nameEnd = tag.find_last_not_of(kSpaces, at - 1) + 1;
    size_t nameBegin = nameEnd;
    while (isWord(tag[nameBegin - 1])) --nameBegin;  // ends at the tag's < at the latest

    ++at;
    size_t quote = tag.find_first_not_of(kSpaces, at);
    if (quote == tag.npos || (tag[quote] != '"' && tag[quote] != '\'')) continue;
    size_t end = tag.find(tag[quote], quote + 1);
    if (end == tag.npos) break;

    at = end + 1;
    const std::string_view name = tag.substr(nameBegin, nameEnd - nameBegin);
    const std::string_view value = tag.substr(quote + 1, end - quote - 1);
    if (!name.empty()) all.emplace(name, withoutEntities(value));
  }
  return all;
}

}  // namespace

std::string HtmlUtils::getP(const std::string& text, const std::string& color, int size) {
  return fmt::format("<p color='{}' size='{}'>{}</p>", color, size, text);
}

HtmlElement HtmlUtils::parsestr(std::string_view text) {
  static const Grammar grammar;
  HtmlElement root{"#document"};
  std::vector<HtmlElement*> open{&root};

  auto beginElement = [&](std::string_view tag) {
    std::string name = tagName(tag);
    if (name.empty()) return;  // a comment, a document type
    for (; open.size() > 1; open.pop_back()) {
      auto rule = grammar.mayHold.find(open.back()->tag);
      if (rule == grammar.mayHold.end() || rule->second.contains(name)) break;
    }
    auto& added = open.back()->children.emplace_back(HtmlElement{name, attributes(tag)});
    if (!grammar.voids.contains(name) && open.size() < kMostOpen) open.push_back(&std::get<HtmlElement>(added));
  };

  auto endElement = [&](const std::string& name) {
    const auto rootElement = open.rend() - 1;  // stays open
    auto nearest = std::find_if(open.rbegin(), rootElement, [&](HtmlElement* e) { return e->tag == name; });
    if (nearest != rootElement) open.erase(nearest.base() - 1, open.end());
  };

  while (!text.empty()) {
    const bool isTag = text[0] == '<';
    const size_t mark = text.find(isTag ? '>' : '<');
    const bool isWholeTag = isTag && mark != text.npos;
    std::string_view token = text.substr(0, isWholeTag ? mark + 1 : mark);
    text.remove_prefix(token.size());

    if (!isTag) {
      open.back()->children.emplace_back(withoutEntities(token));
    } else if (token.starts_with("</")) {
      endElement(tagName(token));
    } else {
      beginElement(token);
    }
  }
  return root;
}
