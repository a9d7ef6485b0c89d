#include "framework/config_data_manager.h"

#include "framework/config_reload.h"
#include "framework/string_utils.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/per_run.h"

namespace {

struct State {
  const std::vector<std::string> names = StringUtils::split(configDataNames, ", ");
  std::vector<std::unique_ptr<Table>> tables{names.size()}, replaced;
  const Table none;
};
PerRun<State> state;

}  // namespace

void readTableAgain(ConfigData name) { state->replaced.push_back(std::move(state->tables[size_t(name)])); }

const Table& ConfigDataManager::table(ConfigData name) {
  std::unique_ptr<Table>& table = state->tables[size_t(name)];
  if (table) return *table;
  std::string file = "excelConfig/" + state->names[size_t(name)] + ".json";
  if (Files::find(file).empty()) {
    reportFault("no table " + file);
    return state->none;  // a package that arrives later may bring it
  }
  table = std::make_unique<Table>(file, Files::read(file));
  return *table;
}

const Table& ConfigDataManager::table(std::string_view name) {
  auto found = std::ranges::find(state->names, name);
  if (found != state->names.end()) return table(ConfigData(found - state->names.begin()));
  reportFault("no table is named " + std::string(name));
  return state->none;
}
