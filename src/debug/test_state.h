// In place of the game: one developer test of the catalogue. The arrows beside its name, and those of the keyboard,
// lead on to the next one and back, the space bar shows it again; a tap on the name shows them all.
#pragma once
#include "component/screen/game_base_state.h"

struct DeveloperTest;

class TestState final : public GameBaseState {
 public:
  // By the test's name. Without a name the usual test begins, with an unknown one the list.
  explicit TestState(std::string test);

  static const std::vector<DeveloperTest>& catalogue();

  // Shows the test from the next frame on, in a state as if the client had just begun.
  void start(const std::string& test);
  void showList() { start("list"); }  // no test has this name
  void turn(int by);

 private:
  void registerModules(ModuleRegistry& modules) override;
  void initialize() override;
  void onKey(const std::string& key);
  void begin();

  std::string test_;
};
