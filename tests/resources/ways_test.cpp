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

// The screens that a text names: "BagModule", "BarrackModule9_3". Columns begin with a small letter.
std::set<std::string> namedIn(const std::string& text) {
  constexpr std::string_view word = "Module";
  std::set<std::string> names;
  for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) {
    size_t from = text.rfind('"', at);
    size_t to = at + word.size();
    size_t end = text.find_first_not_of("0123456789_", to);
    std::string name = text.substr(from + 1, to - from - 1);
    bool isName = std::isupper(text[from + 1]) && std::ranges::all_of(name, [](char c) { return std::isalnum(c); });
    if (text[end] == '"' && isName) names.insert(name);
  }
  return names;
}

TEST(WaysTest, leadToScreensThatExist) {
  // Lists of how goods come in while a screen is shown; older clients had more of those.
  const std::set<std::string> lists = {"ItemflyConfig", "ItemshowConfig", "ModuleControlConfig", "NoFlyModuleConfig"};
  // The first one has moved, the others belong to buildings that never open.
  std::set<std::string> known = {"InstanceModule", "BoatModule", "ShipyardModule"};
  ModuleRegistry modules(GameStates::Scene);
  for (auto add : {addStartModules, addPlayerModules, addCityModules, addArmyModules, addHeroesModules, addGearModules,
                   addWorldModules, addWarModules, addSocialModules, addLegionModules, addTradeModules,
                   addEventsModules, addGuideModules})
    add(modules);
  for (const std::string& name : modules.getNames()) known.insert(name);

  std::map<std::string, std::string> texts;
  auto folder = std::filesystem::path(Files::find("excelConfig/ItemConfig.json")).parent_path();
  for (const auto& file : std::filesystem::directory_iterator(folder))
    if (!lists.contains(file.path().stem())) texts[file.path().stem()] = Files::readFile(file.path());
  Clock::stepByHand(1'700'000'000);
  {
    World world("veteran");
    texts["the server"] = world.data.all.dump();
  }
  resetServices();
  EXPECT_GT(texts.size(), 100u);
  for (const auto& [where, text] : texts)
    for (const std::string& name : namedIn(text)) EXPECT_TRUE(known.contains(name)) << where << " leads to " << name;
}

// "升级建筑2次" leads to the same page for a day, for a bounty and for the legion.
TEST(WaysTest, areTheSameForAllTasksOfAKind) {
  std::map<std::string, std::pair<std::string, std::string>> ways;
  for (auto [table, name] :
       {std::pair{"DayActiveConfig", "name"}, {"DayMissionConfig", "name"}, {"LegionTaskConfig", "describe"}}) {
    for (Row task : ConfigDataManager::table(TableName{table})) {
      std::string kind(task.text(name));
      kind.resize(std::min(kind.size(), kind.find_first_of("0123456789")));
      const std::pair<std::string, std::string> way(task.text("jumpmodule"), task.text("reaches"));
      EXPECT_EQ(ways.emplace(kind, way).first->second, way) << task.place();
    }
  }
}

}  // namespace
