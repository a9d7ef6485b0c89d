#include "game/guide_manager.h"

#include "platform/core/per_run.h"

namespace {
struct State {
  int current = 0;
};
PerRun<State> state;
}  // namespace

int GuideManager::getCurGuideId() { return state->current; }
void GuideManager::setCurGuideId(int id) { state->current = id; }
