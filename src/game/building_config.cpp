#include "game/building_config.h"

#include <set>

#include "framework/config_data_manager.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace {

struct State {
  std::set<int> loggedTypes;  // unknown ones that the log names already
};
UntilRestart<State> state;

Row sheetRow(int type) { return ConfigDataManager::find(ConfigData::BuildSheetConfig, {{"type", type}}); }

}  // namespace

std::string BuildingConfig::name(int type) {
  Row row = ConfigDataManager::find(ConfigData::BuildOpenConfig, {{"type", type}});
  if (!row) row = level(type, 1);
  if (row) return std::string(row.text("name"));

  const bool isNew = state->loggedTypes.insert(type).second;
  if (isNew) logger::warn("配置表中没有该建筑：{}", type);
  return std::to_string(type);
}

Row BuildingConfig::level(int type, int level) {
  const bool isInResourceTable =
      isField(type) || type == BuildingTypeConfig::COMMAND || type == BuildingTypeConfig::WAREHOUSE;
  TableName table = isInResourceTable ? ConfigData::BuildResourceConfig : ConfigData::BuildFunctionConfig;
  return ConfigDataManager::find(table, {{"type", type}, {"lv", level}});
}

std::vector<RewardItem> BuildingConfig::needs(Row level) {
  std::vector<RewardItem> needs;
  for (const auto& [type, lv] : level.cells<BuildingLevelCell>("commandlv")) {
    const bool isResidence = type == BuildingTypeConfig::COMMAND;
    needs.push_back({isResidence ? GamePowerConfig::Command : GamePowerConfig::Building, type, lv});
  }
  for (const auto& [id, amount] : level.cells<AttrCell>("need"))
    needs.push_back({GamePowerConfig::Resource, id, amount});
  return needs;
}

std::vector<Row> BuildingConfig::inCity() {
  std::vector<Row> places;
  for (Row row : ConfigDataManager::table(ConfigData::BuildOpenConfig)) {
    // The mint stands in the fields. Its row, which is the last one, only names it.
    if (row.num("type") == BuildingTypeConfig::MINT) break;
    places.push_back(row);
  }
  return places;
}

Row BuildingConfig::place(BuildingPos pos) {
  return ConfigDataManager::find(ConfigData::BuildOpenConfig, {{"ID", pos.index}, {"type", pos.buildingType}});
}

std::vector<Row> BuildingConfig::slots(int residenceLevel) {
  return ConfigDataManager::table(ConfigData::BuildBlankConfig).filter([=](Row row) {
    return row.num("openlv") <= residenceLevel;
  });
}

const std::vector<int>& BuildingConfig::typesFor(int slot) {
  return ConfigDataManager::find(ConfigData::BuildBlankConfig, slot).cells<int>("canbulid");
}

const Table& BuildingConfig::products(int type) {
  static const Table none;
  std::string name(sheetRow(type).text("prosheet"));
  return name.empty() ? none : ConfigDataManager::table(name + "Config");
}

int BuildingConfig::speedAttribute(int type) {
  const std::vector<int>& attributes = sheetRow(type).cells<int>("power");
  return attributes.empty() ? 0 : attributes[0];
}

const std::vector<int>& BuildingConfig::productSpeedItems(int type) {
  return sheetRow(type).cells<int>("prospeeditem");
}
