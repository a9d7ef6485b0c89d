// The world map's tiles.
#include "framework/config_data_manager.h"
#include "game/proxy/world/world_proxy.h"
#include "server/world.h"

namespace {

constexpr int reach = 4;  // tiles to each side that an answer tells of

bool isNear(int x, int y, const Json& centre) {
  return std::abs(x - centre["x"].get<int>()) <= reach && std::abs(y - centre["y"].get<int>()) <= reach;
}

// The picture of a city, which grows with its command building.
int iconOf(int level) { return 1 + level / 8; }

Json ownCity(Player& player) {
  return {{"x", player.info["worldTileX"]},
          {"y", player.info["worldTileY"]},
          {"tileType", int(WorldTileType::Building)},
          {"legionName", player.info.value("legionName", "")},
          {"buildingInfo",
           {{"playerId", player.info["playerId"]},
            {"name", player.info["name"]},
            {"level", player.attr(PlayerPowerDefine::POWER_level)},
            {"buildIcon", iconOf(player.highest(BuildingTypeConfig::COMMAND))},
            {"degree", 300},
            {"degreemax", 300}}}};
}

Json cityOf(const Cast::Person& who) {
  Json building = who.as({"playerId", "name", "level"});
  building.update({{"buildIcon", iconOf(who.level)}, {"degree", 300}, {"degreemax", 300}});
  return {{"tileType", int(WorldTileType::Building)},
          {"legionName", who.legion ? who.legion->name : ""},
          {"buildingInfo", building}};
}

}  // namespace

void addMapRules(World& world) {
  Player& player = world.player;
  world.on(80000, [&world, &player](const Json& request) {
    Json tiles = Json::array();
    auto add = [&](int x, int y, Json tile) {
      if (!isNear(x, y, request)) return;
      tile["x"] = x;
      tile["y"] = y;
      tiles.push_back(std::move(tile));
    };
    add(player.info["worldTileX"], player.info["worldTileY"], ownCity(player));
    for (const Cast::Person& who : world.cast.all()) add(who.city.x, who.city.y, cityOf(who));
    for (Row town : ConfigDataManager::table(ConfigData::TownWarConfig)) {
      constexpr int open = 1, war = 2;
      std::string id = std::to_string(town.num("ID"));
      int64_t left = std::max<int64_t>(0, world.data["townWars"].value(id, int64_t{0}) - world.now());
      add(town.num("dataX"), town.num("dataY"),
          {{"tileType", int(WorldTileType::CityWar)},
           {"townInfo",
            {{"townId", town.num("ID")},
             {"stateStatus", left > 0 ? war : open},
             {"nextStateTime", left},
             {"legionName", world.data["towns"].value(id, "")}}}});
    }
    for (const auto& standing : world.tiles)
      for (const Json& tile : standing()) add(tile["x"], tile["y"], tile);
    return Json{{"rs", 0}, {"x", request["x"]}, {"y", request["y"]}, {"worldTileInfos", tiles}};
  });
}
