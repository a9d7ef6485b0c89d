// Where the tables and the server's data lead the player to.
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "framework/config_data_manager.h"
#include "modules/subjects.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "server/world.h"

namespace {

// The screens that a text names: "BagModule", "BarrackModule9_3". Columns, too, may be called so, but begin with a small
// letter.
std::set<std::string> screensIn(const std::string& text) {
  constexpr std::string_view word = "Module";
  std::set<std::string> screens;
  for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) {
    const size_t nameStart = text.rfind('"', at) + 1;
    const size_t nameEnd = at + word.size();
    const size_t numberEnd = text.find_first_not_of("0123456789_", nameEnd);
    const std::string name = text.substr(nameStart, nameEnd - nameStart);
    const bool isName = std::isupper(name[0]) && std::ranges::all_of(name, [](char c) { return std::isalnum(c); });
    if (isName && text[numberEnd] == '"') screens.insert(name);
  }
  return screens;
}

TEST(WaysTest, waysLeadToScreensThatExist) {
  // The first one has moved, the others belong to buildings that never open.
  std::set<std::string> known = {"InstanceModule", "BoatModule", "ShipyardModule"};
  ModuleRegistry modules(GameStates::Scene);
  addAllModules(modules);
  for (const std::string& name : modules.getNames()) known.insert(name);

  // Lists of how goods come in while a screen is shown; older clients had more of those.
  const std::set<std::string> listsOfOldScreens = {"ItemflyConfig", "ItemshowConfig", "ModuleControlConfig",
                                                   "NoFlyModuleConfig"};
  std::map<std::string, std::string> texts;  // by the place from which they come
  const auto tables = std::filesystem::path(Files::find("excelConfig/ItemConfig.json")).parent_path();
  for (const auto& file : std::filesystem::directory_iterator(tables)) {
    const std::string name = file.path().stem();
    if (!listsOfOldScreens.contains(name)) texts[name] = Files::readFile(file.path());
  }

  Clock::stepByHand(1'700'000'000);
  {
    World world("veteran");
    texts["the server"] = world.data.all.dump();
  }
  resetServices();

  EXPECT_GT(texts.size(), 100u);
  for (const auto& [where, text] : texts)
    for (const std::string& name : screensIn(text)) EXPECT_TRUE(known.contains(name)) << where << " leads to " << name;
}

// "升级建筑2次" leads to the same page for a day, for a bounty and for the legion.
TEST(WaysTest, waysAreTheSameForAllTasksOfAKind) {
  const struct {
    std::string_view table, nameColumn;
  } kindsOfTasks[] = {{"DayActiveConfig", "name"}, {"DayMissionConfig", "name"}, {"LegionTaskConfig", "describe"}};

  std::map<std::string, std::pair<std::string, std::string>> firstWays;  // by the tasks' names up to their numbers
  for (auto [table, nameColumn] : kindsOfTasks) {
    for (Row task : ConfigDataManager::table(TableName{table})) {
      const std::string name(task.text(nameColumn));
      const std::string kind = name.substr(0, name.find_first_of("0123456789"));
      const std::pair<std::string, std::string> way(task.text("jumpmodule"), task.text("reaches"));
      const auto& firstWay = firstWays.try_emplace(kind, way).first->second;
      EXPECT_EQ(firstWay, way) << task.place();
    }
  }
}

}  // namespace
