#include "framework/html_utils.h"

#include <gtest/gtest.h>

namespace {

// The element and all below it on one line: "(p color=red 'text'(b'bold'))".
std::string outlineOf(const HtmlElement& element) {
  std::string outline = "(" + element.tag;
  for (auto& [name, value] : element.attr) outline += " " + name + "=" + value;
  for (auto& child : element.children) {
    auto* below = std::get_if<HtmlElement>(&child);
    outline += below ? outlineOf(*below) : "'" + std::get<std::string>(child) + "'";
  }
  return outline + ")";
}

TEST(HtmlUtils, readsWhatPeopleWrite) {
  const std::pair<const char*, const char*> textsAndOutlines[] = {
      {"", ""},
      {"a<b>c</b>d", "'a'(b'c')'d'"},
      {"<ul><li>1<li>2<ul><li>3</ul></ul>4", "(ul(li'1')(li'2'(ul(li'3'))))'4'"},
      {"<p>a<br>b<p>c<div>d</div>", "(p'a'(br)'b')(p'c')(div'd')"},
      {"<table><tr><td>1<td>2<tr><td>3</table>", "(table(tr(td'1')(td'2'))(tr(td'3')))"},
      {"<font color = '#fff' size=\"&lt;2&gt;\" bold>a</font>", "(font color=#fff size=<2>'a')"},
      {"&amp;lt;&nbsp;&#65;&quot;&", "'&lt; &#65;\"&'"},
      {"a</b><!DOCTYPE html><i>b</i", "'a'(i'b')"},
      {"<a x='1><b", "(a(b))"},
      {"<a y=1 z='2'", "(a z=2)"},
  };
  for (auto [text, outline] : textsAndOutlines)
    EXPECT_EQ(outlineOf(HtmlUtils::parsestr(text)), "(#document" + std::string(outline) + ")");
}

TEST(HtmlUtils, survivesDeepNesting) {
  std::string text;
  for (int i = 0; i < 100'000; ++i) text += "<b>";
  EXPECT_EQ(HtmlUtils::parsestr(text).children.size(), 1u);
}

TEST(HtmlUtils, marksUpAParagraph) {
  EXPECT_EQ(HtmlUtils::getP("a"), "<p color='255,255,255' size='20'>a</p>");
  EXPECT_EQ(HtmlUtils::getP("a", "1,2,3", 9), "<p color='1,2,3' size='9'>a</p>");
}

}  // namespace
