#include "monkey/older_tables.h"

#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

#include "framework/config_data_manager.h"
#include "game/reward_manager.h"
#include "platform/core/files.h"
#include "support/folders.h"

namespace fs = std::filesystem;

namespace {

// What updates bring, and the server then names by its id.
constexpr std::string_view kGrowingTables[] = {"AdventureConfig",
                                               "ArenaShopConfig",
                                               "ArmKindsConfig",
                                               "BroadSealConfig",
                                               "BuffShowConfig",
                                               "ChapterConfig",
                                               "ChargeGoodsConfig",
                                               "CookingWineConfig",
                                               "CoronaConfig",
                                               "CounsellorConfig",
                                               "CourteousConfig",
                                               "DayActiveConfig",
                                               "DayRechargeConfig",
                                               "EmperorEnfeoffsConfig",
                                               "FortuneConfig",
                                               "HeadFrameConfig",
                                               "HeadPortraitConfig",
                                               "HeroConfig",
                                               "ItemConfig",
                                               "LegionFixShopConfig",
                                               "LegionRandShopConfig",
                                               "LegionTaskConfig",
                                               "LionCoronaConfig",
                                               "LuckyCoronaConfig",
                                               "MainMissionConfig",
                                               "MartialManageConfig",
                                               "OrdnanceConfig",
                                               "OrdnanceForgingConfig",
                                               "PanditMonsterConfig",
                                               "PendantConfig",
                                               "RechargeRebateConfig",
                                               "RedBagConfig",
                                               "RichManorConfig",
                                               "ShopConfig",
                                               "ShopLimiteActiveConfig",
                                               "ShopRewardConfig",
                                               "TheleagueConfig",
                                               "TitleConfig",
                                               "TombCityConfig",
                                               "TreasureBaseConfig",
                                               "VipBoxConfig",
                                               "VipDataConfig",
                                               "WarriorsConfig"};

// An update may also raise the highest levels. These tables have a row for each level, which this column counts. Levels
// whose highest another table names, too, such as those of heroes, aren't here: an update would change both tables.
constexpr std::pair<std::string_view, std::string_view> kLevels[] = {
    {"ActiveExpConfig", "level"},       {"ActiveResConfig", "level"},       {"AdvanceRemouldConfig", "remouldLv"},
    {"BoomLevelConfig", "boomlv"},      {"BuildFunctionConfig", "lv"},      {"BuildResourceConfig", "lv"},
    {"CommandLvConfig", "commandlv"},   {"CommanderConfig", "leve"},        {"CounsellorLvupConfig", "lv"},
    {"DetectPriceConfig", "level"},     {"LegionConfig", "level"},          {"LegionLevelConfig", "level"},
    {"MilitaryRankConfig", "ID"},       {"OrdnanceRemConfig", "remouldLv"}, {"OrdnanceStrConfig", "level"},
    {"PrestigeLvConfig", "prestigelv"}, {"ResourcePointConfig", "level"},   {"ScienceLvConfig", "level"},
    {"SkillLevelConfig", "skilllevel"}, {"TreasureClassConfig", "rank"},    {"WarriorProConfig", "lv"},
    {"WelfareLvConfig", "level"}};

// A row goes by its place, "excelConfig/HeroConfig.json:57". Rows that name a missing one are missing, too.
class OlderTables {
 public:
  OlderTables() {
    for (const auto& file : fs::directory_iterator(inSource("res/excelConfig"))) read(file.path().stem().string());
  }

  // Leaves out the row and all that name it, unless these are too many: no update brings half of the game.
  void leaveOut(const Row& row) {
    constexpr size_t most = 25;
    std::set<std::string> all = missing_;
    std::vector<std::string> next{row.place()};
    while (!next.empty() && all.size() <= missing_.size() + most) {
      const std::string place = next.back();
      next.pop_back();
      if (all.insert(place).second) next.insert(next.end(), namedBy_[place].begin(), namedBy_[place].end());
    }
    if (next.empty()) missing_ = std::move(all);
  }

  void write(const fs::path& folder) const {
    fs::create_directories(folder / "excelConfig");
    std::map<std::string, std::set<int>> lines;
    for (const std::string& place : missing_) {
      const size_t colon = place.find(':');
      lines[place.substr(0, colon)].insert(std::atoi(place.c_str() + colon + 1));
    }
    for (const auto& [file, missing] : lines) {
      std::istringstream whole(Files::read(file));
      std::ofstream part(folder / file);
      bool isMissing = false;
      int number = 0;
      for (std::string line; std::getline(whole, line);) {
        ++number;
        if (line.starts_with('[') || line.starts_with(']')) isMissing = missing.contains(number);
        if (!isMissing) part << line << '\n';
      }
    }
  }
  const std::set<std::string>& missing() const { return missing_; }

 private:
  // Some columns hold things, as [kind, id, count]. Others name rows of another table, by their id ("[HeroConfig]") or by
  // another column ("ShopConfig.itemID").
  void read(const std::string& name) {
    static const std::regex things("\\b(reward|price)\\b");
    static const std::regex rows("([A-Z]\\w+)(\\.(\\w+))?");
    const Table& table = ConfigDataManager::table(name);
    for (const Table::Column& column : table.columns()) {
      std::smatch named;
      if (std::regex_search(column.holds, things)) {
        for (Row row : table)
          if (row.has(column.name)) addThings(row, std::string(row.text(column.name)));
      } else if (std::regex_search(column.holds, named, rows)) {
        const bool isList = column.holds.starts_with('[');
        for (Row row : table) {
          if (!row.has(column.name)) continue;
          const std::string cell = isList ? std::string(row.text(column.name)) : std::to_string(row.num(column.name));
          addRows(row, cell, named[1], named[3]);
        }
      }
    }
  }
  void addThings(Row by, const std::string& cell) {
    static const std::regex kindAndId("\\[([0-9]+),([0-9]+),");
    for (std::sregex_iterator at(cell.begin(), cell.end(), kindAndId), end; at != end; ++at)
      add(RewardManager::getConfigByPowerAndID(std::stoi((*at)[1]), std::stoi((*at)[2])).row, by);
  }
  void addRows(Row by, const std::string& cell, const std::string& table, const std::string& column) {
    static const std::regex number("[0-9]+");
    for (std::sregex_iterator at(cell.begin(), cell.end(), number), end; at != end; ++at) {
      const int value = std::stoi(at->str());
      if (column.empty()) {
        add(ConfigDataManager::find(table, value), by);
      } else {
        for (Row one : ConfigDataManager::filter(table, {{column, value}})) add(one, by);
      }
    }
  }
  void add(Row named, Row by) {
    if (named) namedBy_[named.place()].push_back(by.place());
  }

  std::map<std::string, std::vector<std::string>> namedBy_;
  std::set<std::string> missing_;
};

}  // namespace

std::string writeOlderTables(const std::string& folder, Nonsense& random) {
  // Percent of a table's rows that are new. At 50, even the activities that run now are often among them.
  static const std::vector<int> percents{0, 5, 50};
  OlderTables older;
  for (TableName name : kGrowingTables) {
    const int percent = random.oneOf(percents);
    for (Row row : ConfigDataManager::table(name))
      if (random.chance(percent)) older.leaveOut(row);
  }
  if (random.chance(50)) {
    const size_t known = 50 + random.below(50);  // percent of the levels
    for (const auto& [name, column] : kLevels) {
      const Table& table = ConfigDataManager::table(name);
      int highest = 0;
      for (Row row : table) highest = std::max(highest, row.num(column));
      for (Row row : table)
        if (row.num(column) * 100 > highest * int(known)) older.leaveOut(row);
    }
  }
  older.write(folder);
  std::string told;
  for (const std::string& place : older.missing()) told += " " + place.substr(place.find('/') + 1);
  return told;
}
