#include "debug/developer_tools.h"

#include "debug/test_state.h"

std::unique_ptr<GameBaseState> DebugTools::firstState() {
  if (!test_) return nullptr;
  return std::make_unique<TestState>(*test_);
}
void DebugTools::onKey(const std::string&) {}
