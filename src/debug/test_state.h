// In place of the game: one developer test of the catalogue. The arrows beside its name, and those of the keyboard,
// lead on to the next one and back, the space bar shows it again; a tap on the name shows them all.
#pragma once
#include "component/screen/game_base_state.h"

struct DeveloperTest;

class TestState final : public GameBaseState {
 public:
  explicit TestState(std::string test);  // empty: the usual one; an unknown name: the list

  static const std::vector<DeveloperTest>& catalogue();

  void start(const std::string& test);  // with the next frame, in a state as if the client had just begun
  void showList() { start("list"); }    // no test has this name
  void turn(int by);

 private:
  void registerModules(ModuleRegistry& modules) override;
  void initialize() override;
  void onKey(const std::string& key);
  void begin();
  std::string test_;
};
