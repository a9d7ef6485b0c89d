#include "game/global_config.h"

#include "platform/core/per_run.h"

namespace {
struct State {
  int chatMinLv = 10;
};
PerRun<State> state;
}  // namespace

int& GlobalConfig::chatMinLv() { return state->chatMinLv; }
