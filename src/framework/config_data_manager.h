// The design tables by name. Each is loaded at its first use and kept for this run of the client.
//
//   Row item = ConfigDataManager::find(ConfigData::ItemConfig, typeId);
//   Row level = ConfigDataManager::find(ConfigData::BuildResourceConfig, {{"type", type}, {"lv", lv}});
//   for (Row slot : ConfigDataManager::table(ConfigData::BuildBlankConfig)) ...
#pragma once
#include "framework/config_data.h"
#include "framework/table.h"

class ConfigDataManager {
 public:
  static const Table& table(TableName name);

  static Row find(TableName name, int key) { return table(name).find(key); }
  static Row find(TableName name, Table::Wants wants) { return table(name).find(wants); }
  static Row findInRange(TableName name, std::string_view column, int64_t value) {
    return table(name).findInRange(column, value);
  }
  static std::vector<Row> filter(TableName name, Table::Wants wants) { return table(name).filter(wants); }
};
