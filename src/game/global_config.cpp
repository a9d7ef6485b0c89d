#include "game/global_config.h"

#include "platform/core/until_restart.h"

namespace {
struct State {
  int chatMinLv = 10;
};
UntilRestart<State> state;
}  // namespace

int& GlobalConfig::chatMinLv() { return state->chatMinLv; }
