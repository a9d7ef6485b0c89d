#include "framework/config_data_manager.h"

#include "framework/config_reload.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"

namespace {

struct Hash : std::hash<std::string_view> {
  using is_transparent = void;
};
using Tables = std::unordered_map<std::string, std::unique_ptr<Table>, Hash, std::equal_to<>>;
struct State {
  Tables tables;
  std::vector<std::unique_ptr<Table>> replaced;  // somebody may still hold rows of them
  const Table none;
};
UntilRestart<State> state;

}  // namespace

void readTableAgain(TableName name) {
  auto old = state->tables.find(name);
  if (old == state->tables.end()) return;
  state->replaced.push_back(std::move(old->second));
  state->tables.erase(old);
}

// The tables of a game server in this process take the place of the client's while the server is at work.
struct OtherTables::Kept {
  Tables tables;
};
OtherTables::OtherTables() : kept_(std::make_unique<Kept>()) {}
OtherTables::~OtherTables() = default;
void OtherTables::swapWithUsed() { state->tables.swap(kept_->tables); }

const Table& ConfigDataManager::table(TableName name) {
  auto known = state->tables.find(name);
  if (known != state->tables.end()) return *known->second;
  std::string file = "excelConfig/" + std::string(name) + ".json";
  if (Files::find(file).empty()) {
    reportFault("no table " + file);
    return state->none;  // not remembered: a package that arrives later may bring the table
  }
  auto loaded = std::make_unique<Table>(file, Files::read(file));
  const auto [entry, isNew] = state->tables.emplace(name, std::move(loaded));
  return *entry->second;
}
