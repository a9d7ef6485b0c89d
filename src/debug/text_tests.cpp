// Texts, lists and figures that the shared helpers work out.
#include "debug/tests.h"
#include "framework/frame_queue.h"
#include "framework/sort_list.h"
#include "framework/string_utils.h"

namespace {

struct Character {
  std::string_view text;
  bool isWide;  // has several bytes, as Chinese characters do
};

std::vector<Character> charactersOf(std::string_view text) {
  std::vector<Character> characters;
  for (std::string_view character : StringUtils::separate(text))
    characters.push_back({character, character.size() > 1});
  return characters;
}

void splitCharacters(TestPanel& page) {
  for (const char* text : {"Hello，世界！こんにちは", "a中文ユb+"}) {
    std::string marked;
    for (auto [character, isWide] : charactersOf(text)) marked += fmt::format("{}{} ", character, isWide ? "√" : "");
    page.print("{} 个字符：{}", StringUtils::utfstrlen(text), marked);
  }
}

void findNamesAndBrackets(TestPanel& page) {
  const std::string text = "hero = {name = 'a'} city = {lv = 3}";
  constexpr std::string_view equals = " = ";
  for (size_t open = text.find('{'); open != std::string::npos; open = text.find('{', open + 1)) {
    const std::string textBefore = text.substr(0, open - equals.size());
    // The last word; the whole text if it has no blank, as npos + 1 is 0.
    const std::string name = textBefore.substr(textBefore.rfind(' ') + 1);
    const size_t end = text.find('}', open) + 1;
    page.print("{}：{}", name, text.substr(open, end - open));
  }
}

void removeCharacter(TestPanel& page) {
  std::string text = "我尔萨等待", rest;
  for (std::string_view character : StringUtils::separate(text))
    if (character != "我") rest += character;
  page.print("{}", rest);
}

void countWideAndNarrow(TestPanel& page) {
  const auto characters = charactersOf("我的");
  const auto wideCount = std::ranges::count(characters, true, &Character::isWide);
  page.print("{} {}", wideCount, std::ssize(characters) - wideCount);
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
  std::string numbers;
  for (const Entry& entry : best.getList()) numbers += (numbers.empty() ? "" : "#") + std::to_string(entry.a);
  page.print("{}", numbers);
}

// Timers know a call by its function and its owner.
void sameFunction(TestPanel& page) {
  FrameQueue queue, otherQueue;
  const AnyHandler first = handler(&queue, &FrameQueue::clear);
  const AnyHandler second = handler(&otherQueue, &FrameQueue::clear);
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
      {"testGmatch", "拆分字符，√为多字节", splitCharacters},
      {"testPattern", "查找名字和括号", findNamesAndBrackets},
      {"testGsub", "去掉一个字", removeCharacter},
      {"testutf8strlen", "字符个数", [](TestPanel& page) { page.print("{}", StringUtils::utfstrlen("我在x这儿")); }},
      {"testGetStringSize", "中文和英文的个数", countWideAndNarrow},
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
