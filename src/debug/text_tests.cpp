// Texts, lists and figures that the shared helpers work out.
#include "debug/tests.h"
#include "framework/frame_queue.h"
#include "framework/sort_list.h"
#include "framework/string_utils.h"

namespace {

struct Character {
  std::string_view c;
  bool isChinese;  // or of another script that needs several bytes
};

std::vector<Character> checkChinese(std::string_view text) {
  std::vector<Character> all;
  for (std::string_view c : StringUtils::separate(text)) all.push_back({c, c.size() > 1});
  return all;
}

void characters(TestPanel& page) {
  for (const char* text : {"Hello，世界！こんにちは", "a中文ユb+"}) {
    std::string found;
    for (auto [c, isChinese] : checkChinese(text)) found += fmt::format("{}{} ", c, isChinese ? "√" : "");
    page.print("{} 个字符：{}", StringUtils::utfstrlen(text), found);
  }
}

void patterns(TestPanel& page) {
  const std::string text = "hero = {name = 'a'} city = {lv = 3}";
  constexpr std::string_view equals = " = ";
  for (size_t open = text.find('{'); open != std::string::npos; open = text.find('{', open + 1)) {
    const std::string before = text.substr(0, open - equals.size());
    const std::string name = before.substr(before.rfind(' ') + 1);  // the whole, if there is no blank: npos + 1 is 0
    page.print("{}：{}", name, text.substr(open, text.find('}', open) + 1 - open));
  }
}

void withoutOne(TestPanel& page) {
  std::string text = "我尔萨等待", left;
  for (std::string_view c : StringUtils::separate(text))
    if (c != "我") left += c;
  page.print("{}", left);
}

void sizes(TestPanel& page) {
  const auto all = checkChinese("我的");
  const auto wide = std::ranges::count(all, true, &Character::isChinese);
  page.print("{} {}", wide, std::ssize(all) - wide);
}

void moduleSuffix(TestPanel& page) {
  const std::string name = "BarrackModule9", word = "Module";
  const auto parts = StringUtils::splitString(name.substr(name.find(word) + word.size()), "_");
  page.print("类型 {}，序号 {}", parts[0], parts.size() > 1 ? parts[1] : "无");
}

struct Entry {
  int a;
};

void sortedList(TestPanel& page) {
  SortList<Entry, int> best(6, &Entry::a);
  for (int a : {1, 11, 21, 13, 12, 41, 15, 43, 10}) best.add({a});
  std::string all;
  for (const Entry& entry : best.getList()) all += (all.empty() ? "" : "#") + std::to_string(entry.a);
  page.print("{}", all);
}

// Timers know a call by its function and its owner.
void sameFunction(TestPanel& page) {
  FrameQueue one, two;
  const AnyHandler first = handler(&one, &FrameQueue::clear);
  const AnyHandler second = handler(&two, &FrameQueue::clear);
  page.print("同一个函数：{}，同一个对象：{}", first.function() == second.function(), first.sameOwner(second));
}

void vectors(TestPanel& page) {
  const Vec2 sum = Vec2{10, 20} + Vec2{10, 30};
  const Vec2 third = sum * (1 / 3.f);
  page.print("{} {}", sum.x, sum.y);
  page.print("{:.2f} {:.2f}", third.x, third.y);
}

void angle(TestPanel& page) {
  constexpr double halfTurn = 180;
  const double radians = std::atan2(1, 1);
  page.print("{:.4f} {:.0f}°", radians, radians * halfTurn / M_PI);
}

}  // namespace

std::vector<DeveloperTest> textTests() {
  return {
      {"testGmatch", "拆分字符，√为多字节", characters},
      {"testPattern", "查找名字和括号", patterns},
      {"testGsub", "去掉一个字", withoutOne},
      {"testutf8strlen", "字符个数", [](TestPanel& page) { page.print("{}", StringUtils::utfstrlen("我在x这儿")); }},
      {"testGetStringSize", "中文和英文的个数", sizes},
      {"testFullName", "不超过宽度的名字",
       [](TestPanel& page) { page.print("{}", StringUtils::formatShortContent("s999.我的名字", 8)); }},
      {"testSplite", "模块名里的建筑编号", moduleSuffix},
      {"testSortList", "只留最大的六个", sortedList},
      {"testTimerManger", "函数与对象", sameFunction},
      {"testVector2", "向量", vectors},
      {"testRadian", "角度", angle},
      {"testIsOverlap", "矩形是否相交",
       [](TestPanel& page) { page.print("{}", Rect{425, 419, 160, 91}.overlaps({406, 287, 160, 91})); }},
      emptyTest("extractChinese"),
  };
}
