// Shows a developer test of the catalogue in place of the game. The arrows beside its name, and those of the keyboard,
// lead to the next test and to the one before. The space bar shows the test again, and a tap on its name shows the list
// of all.
#pragma once
#include "component/screen/game_base_state.h"

struct DeveloperTest;

class TestState final : public GameBaseState {
 public:
  // By the test's name. Without a name the usual test begins, with an unknown one the list.
  explicit TestState(std::string test);

  static const std::vector<DeveloperTest>& catalogue();

  // Shows the test from the next frame on, in a state as if the client had just begun.
  void showTest(const std::string& name);
  void showList() { showTest("list"); }  // no test has this name
  void showNeighbour(int step);          // 1: the next test, -1: the one before, 0: the same again

 private:
  void registerModules(ModuleRegistry& modules) override;
  void initialize() override;
  void onKey(const std::string& key);
  void restart();

  std::string testName_;
};
