// The developer's desktop: keys that open the game-master panel, and a first state that runs one developer test.
#pragma once
#include <optional>

#include "app/developer_tools.h"

class DebugTools final : public DeveloperTools {
 public:
  // The test to begin with: "" is the usual one, none the game itself.
  explicit DebugTools(std::optional<std::string> test = {}) : test_(std::move(test)) {}
  std::unique_ptr<GameBaseState> firstState() override;
  void onKey(const std::string& key) override;

 private:
  std::optional<std::string> test_;
};
