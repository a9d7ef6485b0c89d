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
  fs::path patch = fs::path(testing::TempDir()) / "patched_tables";
  fs::create_directories(patch / "excelConfig");
  auto ship = [&](const char* name) {
    std::ofstream(patch / "excelConfig/BlankConfig.json")
        << "{\"columns\": {\"ID\": \"number\", \"name\": \"text\"}, \"rows\": [\n[1, \"" << name << "\"]\n]}";
  };
  auto name = [] { return ConfigDataManager::find(ConfigData::BlankConfig, 1).text("name"); };

  Files::searchFirst(patch.string());
  ship("old");
  EXPECT_EQ(name(), "old");
  ship("new");
  EXPECT_EQ(name(), "old");
  resetServices();
  Files::searchFirst(patch.string());
  EXPECT_EQ(name(), "new");

  EXPECT_EQ(&ConfigDataManager::table("BlankConfig"), &ConfigDataManager::table(ConfigData::BlankConfig));
  EXPECT_EQ(ConfigDataManager::table("Blank").size(), 0u);
  EXPECT_EQ(takeFaults().size(), 1u);
  fs::remove_all(patch);
  resetServices();
}

}  // namespace
