// The page on which a developer's test shows something. What the test puts there ends with it.
//
//   {"testIcon", "物品图标", [](TestPanel& page) { UIIcon::on(page.holder({320, 480})).updateData(item); }}
#pragma once
#include <fmt/format.h>

#include <ctime>
#include <deque>
#include <functional>

#include "component/screen/basic_panel.h"
#include "framework/timer_manager.h"

class TestPanel;

struct DeveloperTest {
  std::string name;
  std::string shows;  // says what the test shows
  std::function<void(TestPanel&)> run;
};

class TestPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "DeveloperTestPanel";
  explicit TestPanel(const PanelPlace& place);
  void runTest(const DeveloperTest& test);

  Node& stage = find("stage");  // 640 wide and as high as what is seen
  Vec2 centre() const { return stage.middle(); }
  // The size of the part of the stage below the test's name.
  Size room() const { return {stage.width(), stage.height() - find("head")->height()}; }

  Node& holder(Vec2 position, Size size = {90, 90});  // for a widget that fills its place
  Node& showLayout(std::string_view name);            // in the middle; a layout for the full screen covers all of it
  Sprite& showPicture(const std::string& picture, Vec2 position);
  Button& addButton(const std::string& caption, Vec2 position, const Handler<void()>& call);

  // Prints in the log and on the page, which keeps the latest lines.
  template <class... A>
  void print(fmt::format_string<A...> format, A&&... arguments) {
    printLine(fmt::format(format, std::forward<A>(arguments)...));
  }
  // Makes something that lives as long as the test.
  template <class T, class... A>
  T& keep(A&&... arguments) {
    auto kept = std::make_shared<T>(std::forward<A>(arguments)...);
    kept_.push_back(kept);
    return *kept;
  }
  template <class F>
  void after(double ms, F call) {
    TimerManager::addOnce(ms, handler(this, std::move(call)));
  }
  // How long the work takes, in milliseconds of processor time.
  template <class F>
  static double timed(F work) {
    const std::clock_t begin = std::clock();
    work();
    return double(std::clock() - begin) * 1000 / CLOCKS_PER_SEC;
  }

 private:
  void printLine(const std::string& line);
  void onNeighbour(int step);
  void onList();

  std::deque<std::string> lines_;
  std::vector<std::shared_ptr<void>> kept_;
  Text& output_ = find("outTxt");
};

// All tests, to choose one.
class TestListPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "DeveloperTestList";
  explicit TestListPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Text& name = root.find("nameTxt");
    Text& shows = root.find("showsTxt");
  };
  void drawLine(Line& line, const DeveloperTest& test, int index);
  void onTest(int index);
};
