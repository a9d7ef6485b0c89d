#include "debug/test_state.h"

#include "component/screen/basic_module.h"
#include "debug/tests.h"
#include "framework/nth.h"
#include "platform/core/log.h"
#include "platform/scene/keyboard.h"

namespace {

constexpr ModuleName<> DeveloperTestModule{"DeveloperTestModule"};
constexpr const char* kUsualTest = "playCCB";

class TestModule : public BasicModule {
 public:
  TestModule() {
    blocksTouches_ = false;  // some tests show a map that has to get them
    addPanels<TestPanel, TestListPanel>();
  }
};

}  // namespace

TestState::TestState(std::string test)
    : GameBaseState(GameStates::Test), testName_(test.empty() ? kUsualTest : std::move(test)) {}

const std::vector<DeveloperTest>& TestState::catalogue() {
  static const std::vector<DeveloperTest> allTests = [] {
    std::vector<DeveloperTest> tests;
    for (auto group : {effectTests, figureTests, widgetTests, listTests, mapTests, toolTests, dataTests, textTests})
      for (DeveloperTest& test : group()) tests.push_back(std::move(test));
    return tests;
  }();
  return allTests;
}

void TestState::registerModules(ModuleRegistry& modules) { modules.add<TestModule>(DeveloperTestModule); }

void TestState::initialize() {
  Keyboard::onReleased(handler(this, &TestState::onKey));
  auto test = std::ranges::find(catalogue(), testName_, &DeveloperTest::name);
  const bool isKnown = test != catalogue().end();
  openAtOnce(DeveloperTestModule, {.panelName = isKnown ? TestPanel::NAME : TestListPanel::NAME});
  if (isKnown) return getModule(DeveloperTestModule.name)->getPanel<TestPanel>().runTest(*test);
  for (const DeveloperTest& listed : catalogue()) logger::info("{}：{}", listed.name, listed.shows);
}

void TestState::showTest(const std::string& name) {
  testName_ = name;
  TimerManager::addOnce(0, handler(this, &TestState::restart));
}

void TestState::restart() {
  exit();
  enter();
}

void TestState::showNeighbour(int step) {
  const int count = int(catalogue().size());
  const auto test = std::ranges::find(catalogue(), testName_, &DeveloperTest::name);
  int index = int(test - catalogue().begin());
  if (index == count && step > 0) index = -1;  // the list is shown: the first test is next
  const int neighbour = wrapped(index + step, count);
  showTest(catalogue()[size_t(neighbour)].name);
}

void TestState::onKey(const std::string& key) {
  if (key == "Left") showNeighbour(-1);
  if (key == "Right") showNeighbour(1);
  if (key == "Space") showNeighbour(0);
}
