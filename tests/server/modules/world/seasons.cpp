// The seasons follow each other, and the world's level rises, each when its time in the snapshot is over.
#include "server/modules/world/seasons.h"

#include <numeric>

#include "framework/config_data_manager.h"
#include "game/proxy/world/seasons_proxy.h"
#include "server/world.h"

namespace {

using Power = PlayerPowerDefine;
using Own = UntoldPower;

// A season gives what its lines in WorldSeasonConfig promise.
void addSeason(Player::Bonuses& sum, int season) {
  static const std::map<int, Player::Bonuses> gives = {
      {SeasonInfo::SPRING,
       {{Power::NOR_POWER_foodyield, 10}, {Power::NOR_POWER_woodyield, 10}, {Power::NOR_POWER_armremouldrate, 10}}},
      {SeasonInfo::SUMMER,
       {{Power::NOR_POWER_stonesyield, 10}, {Power::NOR_POWER_ironyield, 10}, {Power::NOR_POWER_speedRate, 500}}},
      {SeasonInfo::AUTUMN,
       {{Own::GATHERING, 15}, {Power::POWER_warehouse_Yield_Per, 10}, {Power::NOR_POWER_taelyield, 10}}},
      {SeasonInfo::WINTER, {{Own::HOME_TAKES_LESS, 500}}}};

  for (auto [attribute, value] : lookUpOrEmpty(gives, season)) sum[attribute] += value;
  Row row = ConfigDataManager::find(ConfigData::WorldSeasonConfig, {{"type", season}});
  sum[Own::MAP_LOSSES] += row.num("worldLose");
  sum[Own::MARCH_FOOD] += row.num("marchFood", 0);
}

// The world's level helps players who are behind it, and holds back those who are ahead.
void addWorldLevel(Player::Bonuses& sum, const Json& state, int64_t level) {
  int world = state["worldLevel"];
  Row row = ConfigDataManager::findInRange(ConfigData::WorldLevelConfig, "worldLevel", world);
  sum[Own::REBEL_MARCH] += row.num("goSpeed");
  sum[Own::MAP_LOSSES] -= row.num("worldLose");  // fewer; the column of this name in the seasons' table means more
  const auto& more =
      ConfigDataManager::findInRange(ConfigData::WorldExpConfig, "levelValue", int(level) - world).cells<int>("expAdd");
  if (more.size() == 3) sum[Own::BATTLE_EXPERIENCE] += more[2];  // kind, attribute, percent
  sum[Own::MOST_LEVEL] += state["playerLevelLimit"].get<int>();
}

// By how much the world's level rises next: no further than the average level of the highest lords.
int nextRise(const World& world, int level) {
  constexpr int most = 10;
  std::vector<int> levels;
  for (const Cast::Person* lord : world.cast.all()) levels.push_back(lord->level);
  std::ranges::sort(levels, std::greater());
  const int counted = ConfigDataManager::find(ConfigData::WorldLevelOpen, 1).num("levelNumLimited");
  levels.resize(std::min(levels.size(), size_t(std::max(1, counted))));
  const int average = std::accumulate(levels.begin(), levels.end(), 0) / int(levels.size());
  return std::clamp(average - level, 0, most);
}

}  // namespace

void addSeasonRules(World& world) {
  constexpr int seasonLasts = 86'400, levelLasts = 604'800;  // a day, a week
  constexpr int seasons = 4;
  struct Times {
    int64_t season = 0, level = 0;  // when the next season and the next level begin
  };

  Json& state = world.player.part(WORLD_AGE);
  if (!state.is_object()) return;
  auto next = std::make_shared<Times>(Times{world.now() + state.value("remainTimeOfCurSeason", seasonLasts),
                                            world.now() + state.value("remainTimeOfOpenNextWorld", levelLasts)});

  auto settle = [&world, &state, next] {
    for (; next->season <= world.now(); next->season += seasonLasts)
      state["season"] = state["season"].get<int>() % seasons + 1;
    for (; next->level <= world.now(); next->level += levelLasts) {
      const int by = nextRise(world, state["worldLevel"]);
      for (const char* level : {"worldLevel", "playerLevelLimit"}) state[level] = state[level].get<int>() + by;
    }

    const int more = nextRise(world, state["worldLevel"]);
    state["nextPlayerLevelLimit"] = state["playerLevelLimit"].get<int>() + more;
    state["remainTimeOfCurSeason"] = next->season - world.now();
    state["remainTimeOfOpenNextWorld"] = more > 0 ? next->level - world.now() : 0;
  };

  world.player.sources.push_back([&world, &state, settle](Player::Bonuses& sum) {
    constexpr int opensAt = 20;
    int64_t level = world.player.attr(Power::POWER_level);
    if (level < opensAt) return;
    settle();
    if (state.value("worldSeasonOpen", 0) == 1) addSeason(sum, state["season"]);
    if (state.value("worldLevelOpen", 0) == 1) addWorldLevel(sum, state, level);
  });

  world.atLogin[WORLD_AGE] = [&state, settle] {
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

  answer(SeasonsProxy::GET_WORLD_LEVEL,
         {"worldLevel", "playerLevelLimit", "nextPlayerLevelLimit", "remainTimeOfOpenNextWorld"});
  answer(SeasonsProxy::GET_SEASON, {"season", "remainTimeOfCurSeason"});
}
