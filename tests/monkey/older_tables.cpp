#include "monkey/older_tables.h"

#include <fstream>
#include <regex>
#include <sstream>

#include "framework/config_data_manager.h"
#include "game/reward_manager.h"
#include "platform/core/files.h"
#include "support/folders.h"

namespace {

// Tables to which updates add rows, which the server then names by their ids.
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

// An update may also raise the highest levels. These tables have a row for each level, whose number stands in this
// column. Tables whose highest level another table names, too, such as that of heroes, aren't here: an update would
// change both.
constexpr std::pair<std::string_view, std::string_view> kLevelColumns[] = {
    {"ActiveExpConfig", "level"},       {"ActiveResConfig", "level"},       {"AdvanceRemouldConfig", "remouldLv"},
    {"BoomLevelConfig", "boomlv"},      {"BuildFunctionConfig", "lv"},      {"BuildResourceConfig", "lv"},
    {"CommandLvConfig", "commandlv"},   {"CommanderConfig", "leve"},        {"CounsellorLvupConfig", "lv"},
    {"DetectPriceConfig", "level"},     {"LegionConfig", "level"},          {"LegionLevelConfig", "level"},
    {"MilitaryRankConfig", "ID"},       {"OrdnanceRemConfig", "remouldLv"}, {"OrdnanceStrConfig", "level"},
    {"PrestigeLvConfig", "prestigelv"}, {"ResourcePointConfig", "level"},   {"ScienceLvConfig", "level"},
    {"SkillLevelConfig", "skilllevel"}, {"TreasureClassConfig", "rank"},    {"WarriorProConfig", "lv"},
    {"WelfareLvConfig", "level"}};

}  // namespace

OlderTables::OlderTables(Nonsense& random) {
  for (const auto& file : std::filesystem::directory_iterator(inSource("res/excelConfig")))
    noteReferences(file.path().stem().string());

  // Percent of a table's rows that are new. At 50, even the activities that run now are often among them.
  static const std::vector<int> percents{0, 5, 50};
  for (TableName name : kGrowingTables) {
    const int percent = random.oneOf(percents);
    for (Row row : ConfigDataManager::table(name))
      if (random.chance(percent)) leaveOut(row);
  }

  const bool hasRaisedLevels = random.chance(50);
  if (!hasRaisedLevels) return;
  const int known = int(50 + random.below(50));  // percent of the levels
  for (const auto& [name, column] : kLevelColumns) {
    const Table& table = ConfigDataManager::table(name);
    int highest = 0;
    for (Row row : table) highest = std::max(highest, row.num(column));
    for (Row row : table)
      if (row.num(column) * 100 > highest * known) leaveOut(row);
  }
}

void OlderTables::write(const std::filesystem::path& folder) const {
  std::filesystem::create_directories(folder / "excelConfig");
  std::map<std::string, std::set<int>> missingLines;  // by file
  for (const std::string& place : missing_) {
    const size_t colon = place.find(':');
    missingLines[place.substr(0, colon)].insert(std::atoi(place.c_str() + colon + 1));
  }

  for (const auto& [file, missing] : missingLines) {
    std::istringstream whole(Files::read(file));
    std::ofstream part(folder / file);
    bool isMissing = false;
    int number = 0;
    for (std::string line; std::getline(whole, line);) {
      ++number;
      const bool beginsRow = line.starts_with('[') || line.starts_with(']');  // or ends the last one
      if (beginsRow) isMissing = missing.contains(number);
      if (!isMissing) part << line << '\n';
    }
  }
}

std::string OlderTables::missingRows() const {
  std::string rows;
  for (const std::string& place : missing_) rows += " " + place.substr(place.find('/') + 1);
  return rows;
}

// Leaves out the row and all that name it, unless these are too many: no update brings half of the game.
void OlderTables::leaveOut(Row row) {
  constexpr size_t most = 25;
  std::set<std::string> missing = missing_;
  std::vector<std::string> next{row.place()};
  while (!next.empty() && missing.size() <= missing_.size() + most) {
    const std::string place = next.back();
    next.pop_back();
    const bool isNew = missing.insert(place).second;
    if (isNew) next.insert(next.end(), namedBy_[place].begin(), namedBy_[place].end());
  }

  const bool areTooMany = !next.empty();
  if (!areTooMany) missing_ = std::move(missing);
}

// Some columns hold things, as [kind, id, count]. Others name rows of another table, by their id ("[HeroConfig]") or by
// another column ("ShopConfig.itemID").
void OlderTables::noteReferences(const std::string& tableName) {
  static const std::regex things("\\b(reward|price)\\b");
  static const std::regex tableAndColumn("([A-Z]\\w+)(\\.(\\w+))?");
  const Table& table = ConfigDataManager::table(tableName);
  for (const Table::Column& column : table.columns()) {
    std::smatch named;
    if (std::regex_search(column.holds, things)) {
      for (Row row : table)
        if (row.has(column.name)) noteThingsIn(std::string(row.text(column.name)), row);
    } else if (std::regex_search(column.holds, named, tableAndColumn)) {
      const bool isList = column.holds.starts_with('[');
      for (Row row : table) {
        if (!row.has(column.name)) continue;
        const std::string cell = isList ? std::string(row.text(column.name)) : std::to_string(row.num(column.name));
        noteRowsIn(cell, row, named[1], named[3]);
      }
    }
  }
}

void OlderTables::noteThingsIn(const std::string& cell, Row row) {
  static const std::regex kindAndId("\\[([0-9]+),([0-9]+),");
  for (std::sregex_iterator thing(cell.begin(), cell.end(), kindAndId), end; thing != end; ++thing) {
    const int kind = std::stoi((*thing)[1]);
    const int id = std::stoi((*thing)[2]);
    noteReference(RewardManager::getConfigByPowerAndID(kind, id).row, row);
  }
}

void OlderTables::noteRowsIn(const std::string& cell, Row row, const std::string& table, const std::string& column) {
  static const std::regex number("[0-9]+");
  for (std::sregex_iterator found(cell.begin(), cell.end(), number), end; found != end; ++found) {
    const int value = std::stoi(found->str());
    if (column.empty()) {
      noteReference(ConfigDataManager::find(table, value), row);
    } else {
      for (Row named : ConfigDataManager::filter(table, {{column, value}})) noteReference(named, row);
    }
  }
}

void OlderTables::noteReference(Row named, Row by) {
  if (named) namedBy_[named.place()].push_back(by.place());
}
