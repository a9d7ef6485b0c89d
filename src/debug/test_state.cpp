#include "debug/test_state.h"

#include "component/screen/basic_module.h"
#include "debug/tests.h"
#include "platform/core/log.h"
#include "platform/scene/keyboard.h"

namespace {

constexpr ModuleName<> DeveloperTestModule{"DeveloperTestModule"};
constexpr const char* kUsualTest = "playCCB";

class TestModule : public BasicModule {
 public:
  TestModule() {
    blocksTouches_ = false;  // some tests show a map, which wants them
    addPanels<TestPanel, TestListPanel>();
  }
};

}  // namespace

TestState::TestState(std::string test)
    : GameBaseState(GameStates::Test), test_(test.empty() ? kUsualTest : std::move(test)) {}

const std::vector<DeveloperTest>& TestState::catalogue() {
  static const std::vector<DeveloperTest> all = [] {
    std::vector<DeveloperTest> tests;
    for (auto some : {effectTests, figureTests, widgetTests, listTests, mapTests, toolTests, dataTests, textTests})
      for (DeveloperTest& test : some()) tests.push_back(std::move(test));
    return tests;
  }();
  return all;
}

void TestState::registerModules(ModuleRegistry& modules) { modules.add<TestModule>(DeveloperTestModule); }

void TestState::initialize() {
  Keyboard::onReleased(handler(this, &TestState::onKey));
  auto test = std::ranges::find(catalogue(), test_, &DeveloperTest::name);
  const bool isKnown = test != catalogue().end();
  openAtOnce(DeveloperTestModule, {.panelName = isKnown ? TestPanel::NAME : TestListPanel::NAME});
  if (isKnown) return getModule(DeveloperTestModule.name)->getPanel<TestPanel>().start(*test);
  for (const DeveloperTest& one : catalogue()) logger::info("{}：{}", one.name, one.shows);
}

void TestState::start(const std::string& test) {
  test_ = test;
  TimerManager::addOnce(0, handler(this, &TestState::begin));
}

void TestState::begin() {
  exit();
  enter();
}

void TestState::turn(int by) {
  const int count = int(catalogue().size());
  int shown = int(std::ranges::find(catalogue(), test_, &DeveloperTest::name) - catalogue().begin());
  if (shown == count && by > 0) shown = -1;  // from the list to its first
  start(catalogue()[size_t((shown + by + count) % count)].name);
}

void TestState::onKey(const std::string& key) {
  if (key == "Left") turn(-1);
  if (key == "Right") turn(1);
  if (key == "Space") turn(0);
}
