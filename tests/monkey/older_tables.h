// The design tables as they were before an update that the game server already has.
#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "framework/table.h"
#include "monkey/nonsense.h"

class OlderTables {
 public:
  explicit OlderTables(Nonsense& random);                 // which decides what the update has brought
  void write(const std::filesystem::path& folder) const;  // only the tables that differ, as excelConfig/...
  std::string missingRows() const;  // each by its file and line, behind a space: " HeroConfig.json:57"

 private:
  void noteReferences(const std::string& tableName);
  void noteThingsIn(const std::string& cell, Row row);
  void noteRowsIn(const std::string& cell, Row row, const std::string& table, const std::string& column);
  void noteReference(Row named, Row by);
  void leaveOut(Row row);

  // Rows go by their place, "excelConfig/HeroConfig.json:57".
  std::map<std::string, std::vector<std::string>> namedBy_;  // the rows that name a row
  std::set<std::string> missing_;
};
