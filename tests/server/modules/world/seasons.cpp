// The seasons follow each other, and the world's level rises, each when its time in the snapshot is over.
#include "server/world.h"

void addSeasonRules(World& world) {
  constexpr int seasonLasts = 86'400, levelLasts = 604'800, seasons = 4, step = 10;
  struct Times {
    int64_t season = 0, level = 0;  // when the next one begins
  };
  Json& state = world.player.part("worldGlobalInfo");
  if (!state.is_object()) return;
  auto next = std::make_shared<Times>(Times{world.now() + state.value("remainTimeOfCurSeason", seasonLasts),
                                            world.now() + state.value("remainTimeOfOpenNextWorld", levelLasts)});
  auto settle = [&world, &state, next] {
    for (; next->season <= world.now(); next->season += seasonLasts)
      state["season"] = state["season"].get<int>() % seasons + 1;
    for (; next->level <= world.now(); next->level += levelLasts)
      for (const char* level : {"worldLevel", "playerLevelLimit", "nextPlayerLevelLimit"})
        state[level] = state[level].get<int>() + step;
    state["remainTimeOfCurSeason"] = next->season - world.now();
    state["remainTimeOfOpenNextWorld"] = next->level - world.now();
  };
  world.atLogin["worldGlobalInfo"] = [&state, settle] {
    settle();
    return state;
  };
  auto answer = [&world, &state, settle](int command, std::initializer_list<const char*> fields) {
    world.on(command, [&state, settle, names = std::vector<const char*>(fields)](const Json&) {
      settle();
      Json all{{"rs", 0}};
      for (const char* name : names) all[name] = state[name];
      return all;
    });
  };
  answer(480000, {"worldLevel", "playerLevelLimit", "nextPlayerLevelLimit", "remainTimeOfOpenNextWorld"});
  answer(480002, {"season", "remainTimeOfCurSeason"});
}
