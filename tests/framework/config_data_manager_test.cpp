#include "framework/config_data_manager.h"

#include <gtest/gtest.h>

#include "platform/core/fault.h"
#include "support/data_folder.h"

namespace {

TEST(ConfigDataManager, patchesReplaceTablesAtTheNextRun) {
  const DataFolder patch;
  auto shipTableWithName = [&patch](const std::string& name) {
    Files::writeFile(patch / "excelConfig/BlankConfig.json",
                     "{\"columns\": {\"ID\": \"number\", \"name\": \"text\"}, \"rows\": [\n[1, \"" + name + "\"]\n]}");
  };
  auto nameInTable = [] { return ConfigDataManager::find(ConfigData::BlankConfig, 1).text("name"); };

  Files::searchFirst(patch / "");
  shipTableWithName("old");
  EXPECT_EQ(nameInTable(), "old");

  shipTableWithName("new");
  EXPECT_EQ(nameInTable(), "old");
  resetServices();
  Files::searchFirst(patch / "");
  EXPECT_EQ(nameInTable(), "new");

  EXPECT_EQ(&ConfigDataManager::table("BlankConfig"), &ConfigDataManager::table(ConfigData::BlankConfig));

  EXPECT_EQ(ConfigDataManager::table("Blank").size(), 0u);
  EXPECT_EQ(takeFaults().size(), 1u) << "there is no such table";
}

}  // namespace
