#include "framework/profile_utils.h"

#include <optional>

#include <fmt/core.h>

#include "platform/core/clock.h"
#include "platform/core/until_restart.h"

namespace {

struct State {
  std::optional<double> start;  // while it runs
  double previous = 0;
  std::vector<std::string> lines;
};
UntilRestart<State> state;

}  // namespace

void ProfileUtils::startTotal() {
  fmt::print("\nProfile===============================> start:\n");
  state->start = state->previous = Clock::seconds();
  state->lines.clear();
}

void ProfileUtils::PrintTime(int tag) {
  if (!state->start) return;
  double now = Clock::seconds();
  double passed = now - state->previous;
  state->previous = now;
  state->lines.push_back(fmt::format("Profile============>tag:{:2}, timeSpan:{:.3f}", tag, passed * 1000));
}

double ProfileUtils::endTotal() {
  if (!state->start) return 0;
  double total = (Clock::seconds() - *state->start) * 1000;
  state->start.reset();
  for (const std::string& line : state->lines) fmt::print("{}\n", line);
  fmt::print("Profile============> timeAll:{:.3f}\nProfile================================>end\n\n\n", total);
  return total;
}
