#include "framework/config_data_manager.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"

namespace {

namespace fs = std::filesystem;

TEST(ConfigDataManager, patchesReplaceTablesAtTheNextRun) {
  const fs::path patch = fs::path(testing::TempDir()) / "patched_tables";
  fs::create_directories(patch / "excelConfig");
  auto shipTableWithName = [&](const char* name) {
    std::ofstream(patch / "excelConfig/BlankConfig.json")
        << "{\"columns\": {\"ID\": \"number\", \"name\": \"text\"}, \"rows\": [\n[1, \"" << name << "\"]\n]}";
  };
  auto nameInTable = [] { return ConfigDataManager::find(ConfigData::BlankConfig, 1).text("name"); };

  Files::searchFirst(patch.string());
  shipTableWithName("old");
  EXPECT_EQ(nameInTable(), "old");

  shipTableWithName("new");
  EXPECT_EQ(nameInTable(), "old");
  resetServices();
  Files::searchFirst(patch.string());
  EXPECT_EQ(nameInTable(), "new");

  EXPECT_EQ(&ConfigDataManager::table("BlankConfig"), &ConfigDataManager::table(ConfigData::BlankConfig));

  EXPECT_EQ(ConfigDataManager::table("Blank").size(), 0u);
  EXPECT_EQ(takeFaults().size(), 1u) << "there is no such table";

  fs::remove_all(patch);
  resetServices();
}

}  // namespace
