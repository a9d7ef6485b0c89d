// The shipped tables and texts: every row is read, every cell holds what its column says, and every id that a cell
// names has its row.
#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#include "framework/config_data_manager.h"
#include "framework/value.h"
#include "game/building_config.h"
#include "game/proxy/city/military_proxy.h"
#include "game/reward_manager.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "support/folders.h"

namespace fs = std::filesystem;

namespace {

// Walks through a value along with the words that tell what it holds.
class CellCheck {
 public:
  explicit CellCheck(std::string_view holds) : words_(holds) {}

  std::string problem(const Value& value) {
    if (take('[')) return listProblem(value);
    std::string_view word = words_.substr(0, words_.find_first_of(",]"));
    words_.remove_prefix(word.size());
    if (word == "any") return "";  // lists whose elements differ
    if (word == "text") return value.is<std::string>() ? "" : "no text";
    if (word == "reward" || word == "price") return rewardProblem(value.as<RewardItem>());
    if (!value.is<double>()) return "no number";
    if (word == "number") return "";
    size_t dot = word.find('.');
    const Table& table = ConfigDataManager::table(word.substr(0, dot));
    auto id = int(value.num());
    Row row = dot == word.npos ? table.find(id) : table.find({{word.substr(dot + 1), id}});
    return row ? "" : std::string(word) + " has no " + std::to_string(id);
  }

 private:
  // [x]: any number of x. [x, y]: these two.
  std::string listProblem(const Value& value) {
    if (!value.is<Value::List>()) return "no list";
    std::string_view start = words_;
    std::string found;
    size_t i = 0;
    auto check = [&] {
      std::string problem = CellCheck::problem(i < value.list().size() ? value.at(i) : Value());
      if (found.empty()) found = problem;
      ++i;
    };
    if (value.list().empty()) return skipList();
    check();
    bool isTuple = words_.starts_with(',');
    while (take(',')) {
      take(' ');
      check();
    }
    std::string_view end = words_;
    while (!isTuple && i < value.list().size()) {
      words_ = start;
      check();
    }
    words_ = end;
    take(']');
    if (found.empty() && i != value.list().size()) found = "a list of the wrong length";
    return found;
  }
  std::string skipList() {
    for (int depth = 1; depth > 0; words_.remove_prefix(1)) depth += words_[0] == '[' ? 1 : words_[0] == ']' ? -1 : 0;
    return "";
  }
  static std::string rewardProblem(const RewardItem& reward) {
    const KindIconInfo info = RewardManager::getConfigByPowerAndID(reward.power, reward.typeid_);
    bool isKind = reward.power == GamePowerConfig::Item || info.iconFolder != "itemIcon";  // others look like items
    return info.row && isKind && reward.num > 0 ? "" : "no such reward: " + jsonEncode(Value::of(reward));
  }
  bool take(char c) {
    if (!words_.starts_with(c)) return false;
    words_.remove_prefix(1);
    return true;
  }

  std::string_view words_;
};

std::string problemsOf(const std::string& file) {
  std::string problems;
  testing::internal::CaptureStderr();
  try {
    static_cast<void>(nlohmann::json::parse(Files::read(file)));
  } catch (const nlohmann::json::parse_error& error) {
    problems += file + ": other programs can't read it: " + error.what() + '\n';
  }
  Table table(file, Files::read(file));
  std::stringstream log(testing::internal::GetCapturedStderr());
  for (std::string line; std::getline(log, line);) problems += line + '\n';
  for (const Table::Column& column : table.columns()) {
    for (Row row : table) {
      if (!row.has(column.name)) continue;
      bool isText = column.holds == "text";
      bool isList = column.holds.starts_with('[') || column.holds == "reward" || column.holds == "price";
      Value value = isText   ? Value(std::string(row.text(column.name)))
                    : isList ? jsonDecode(row.text(column.name))
                             : Value(row.num(column.name));
      if (std::string problem = CellCheck(column.holds).problem(value); !problem.empty())
        problems += row.place() + ": " + column.name + ": " + problem + '\n';
    }
  }
  for (const std::string& fault : takeFaults()) problems += file + ": " + fault + '\n';
  return problems;
}

TEST(Tables, holdTogether) {
  std::string problems;
  for (const auto& file : fs::directory_iterator(inSource("res/excelConfig")))
    problems += problemsOf("excelConfig/" + file.path().filename().string());
  EXPECT_EQ(problems, "");
}

TEST(Tables, whatIsWrongIsNamedWithItsPlace) {
  fs::path folder = fs::path(testing::TempDir()) / "wrong_tables";
  fs::create_directories(folder / "excelConfig");
  const struct {
    const char *holds, *cell, *problem;
  } cases[] = {
      {"ItemConfig", "999999", "ItemConfig has no 999999"},
      {"BuildOpenConfig.type", "99", "BuildOpenConfig.type has no 99"},
      {"Itemconfig", "4013", "no table excelConfig/Itemconfig.json"},
      {"[ItemConfig]", "[4013, 4013, 7]", "ItemConfig has no 7"},
      {"[[ResourceConfig, number]]", "[[201, 5], [201]]", "no number"},
      {"[[ResourceConfig, number]]", "[[201, 5], [201, 5, 5]]", "a list of the wrong length"},
      {"[[ResourceConfig, number]]", "[[201, 5], 201]", "no list"},
      {"[reward]", "[[401, 4013, 1], [401, 7, 1]]", "no such reward"},
      {"[reward]", "[[401, 4013, 1], [401, 4013]]", "no such reward"},
      {"[[[text, number]], text]", "[[], 5]", "no text"},
      {"text", "[5]", "x is no text"},
      {"number", "5, 6", "more values than columns"},
  };
  for (const auto& wrong : cases) {
    std::ofstream(folder / "excelConfig/Wrong.json") << "{\"columns\": {\"ID\": \"number\", \"x\": \"" << wrong.holds
                                                     << "\"}, \"rows\": [\n[1, " << wrong.cell << "]\n]}";
    Files::searchFirst(folder.string());
    std::string problems = problemsOf("excelConfig/Wrong.json");
    EXPECT_NE(problems.find(wrong.problem), problems.npos) << wrong.cell << '\n' << problems;
    EXPECT_NE(problems.find("excelConfig/Wrong.json"), problems.npos) << problems;
    resetServices();
  }
  fs::remove_all(folder);
}

// A building ends at a level that is left out, and a hero gets past it for nothing.
TEST(Tables, noLevelIsLeftOut) {
  const struct {
    TableName table;
    const char *kind, *level;  // no kind: the table has one row a level
  } ladders[] = {
      {ConfigData::BuildResourceConfig, "type", "lv"},        {ConfigData::BuildFunctionConfig, "type", "lv"},
      {ConfigData::ScienceLvConfig, "scienceType", "level"},  {ConfigData::FormationLvConfig, "FormationID", "lv"},
      {ConfigData::StrategicsLvConfig, "StrategicsID", "lv"}, {ConfigData::HeroLevelConfig, nullptr, "ID"},
      {ConfigData::CommanderConfig, nullptr, "ID"},           {ConfigData::VipDataConfig, nullptr, "level"}};
  for (const auto& [table, kind, level] : ladders) {
    std::map<int, int> last;  // by kind
    for (Row row : ConfigDataManager::table(table)) {
      const int now = row.num(level);
      auto [before, isFirst] = last.try_emplace(kind ? row.num(kind) : 0, now);
      EXPECT_TRUE(isFirst || now == before->second + 1)
          << row.place() << ": " << level << ' ' << now << " follows " << before->second;
      before->second = now;
    }
  }
  // A building's level that needs nothing is its highest one, whatever follows.
  for (TableName table : {ConfigData::BuildResourceConfig, ConfigData::BuildFunctionConfig}) {
    for (Row row : ConfigDataManager::table(table)) {
      const int now = row.num("lv");
      const bool isLast = !BuildingConfig::level(row.num("type"), now + 1);
      EXPECT_TRUE(now == 0 || isLast || row.text("need") != "[]") << row.place() << ": nothing in need";
    }
  }
}

// A hero without these rows isn't in the encyclopedia, gets no star, or leaves nothing when he is sent away.
TEST(Tables, everyHeroHasAllHisRows) {
  for (Row hero : ConfigDataManager::table(ConfigData::HeroConfig)) {
    if (hero.num("type") != 0) continue;  // experience
    const int id = hero.num("ID");
    auto has = [id](TableName table, int star) {
      return bool(ConfigDataManager::find(table, {{"heroID", id}, {"star", star}}));
    };
    EXPECT_TRUE(ConfigDataManager::find(ConfigData::HeroShowConfig, id)) << hero.place() << ": no HeroShowConfig";
    for (int star = 0; star <= hero.num("starmax"); ++star) {
      EXPECT_TRUE(star == 0 || has(ConfigData::HeroStarConfig, star)) << hero.place() << ": no HeroStarConfig " << star;
      EXPECT_TRUE(has(ConfigData::DecomposeConfig, star)) << hero.place() << ": no DecomposeConfig " << star;
    }
  }
}

TEST(Tables, nothingIsSoldForNothing) {
  for (const auto& file : fs::directory_iterator(inSource("res/excelConfig"))) {
    const std::string name = file.path().stem();
    if (name == "CommandLvConfig") continue;  // nothing follows its last level
    const Table& table = ConfigDataManager::table(std::string_view(name));
    for (const Table::Column& column : table.columns()) {
      if (column.holds.starts_with("number") && column.name.ends_with("rice"))
        for (Row row : table) EXPECT_GT(row.num(column.name), 0) << row.place() << ": " << column.name;
    }
  }
}

// [kind, id, count], wherever it stands.
void collect(const nlohmann::json& value, std::set<std::pair<int, int>>& all) {
  constexpr int firstKind = GamePowerConfig::Item, lastKind = GamePowerConfig::HeroFragment;
  bool isOne = value.is_array() && value.size() == 3 &&
               std::ranges::all_of(value, [](const auto& part) { return part.is_number_integer(); });
  if (isOne && value[0] >= firstKind && value[0] <= lastKind) return void(all.emplace(value[0], value[1]));
  if (value.is_structured())
    for (const auto& part : value) collect(part, all);
}

std::string contentsOf(const fs::path& file) {
  std::stringstream in;
  in << std::ifstream(file).rdbuf();
  return in.str();
}

// The sources of the stand-in server's rules, and of the models that these ask.
const std::vector<std::string>& rules() {
  static const std::vector<std::string> all = [] {
    std::vector<std::string> sources;
    for (const std::string& folder : {inSource("tests/server"), inSource("src/game/proxy")}) {
      for (const auto& file : fs::recursive_directory_iterator(folder)) {
        if (file.path().extension() == ".cpp" || file.path().extension() == ".h") {
          sources.push_back(contentsOf(file.path()));
        }
      }
    }
    return sources;
  }();
  return all;
}

// A rule pays a reward when it names the table and the column: "rewardId" stands for all three of them.
bool isPaid(const std::string& table, std::string_view column) {
  std::string quoted = '"' + std::string(column.substr(0, column.find_last_not_of("0123456789") + 1));
  return std::ranges::any_of(rules(), [&](const std::string& source) {
    return source.find(table) != source.npos && source.find(quoted) != source.npos;
  });
}

// All things that can be had: from rewards that some rule pays, from shops and workshops, and in the stand-in server's
// world. What somebody gets back for a thing doesn't count.
class Sources {
 public:
  using Kind = GamePowerConfig;
  using Thing = std::pair<int, int>;  // kind and id

  Sources() {
    for (const auto& file : fs::directory_iterator(inSource("res/excelConfig"))) read(file.path().stem());
    for (Row row : ConfigDataManager::table(ConfigData::FixRewardConfig))
      if (fixed_.contains(row.num("ID"))) take(row, "reward");
    for (const auto& file : fs::directory_iterator(inSource("tests/server/world"))) {
      if (file.path().extension() == ".json")
        collect(nlohmann::json::parse(std::ifstream(file.path()), nullptr, true, true), given_);
    }
    const std::tuple<TableName, int, int> pieces[] = {
        {ConfigData::HeroPieceConfig, Kind::HeroFragment, Kind::Hero},
        {ConfigData::TreasurePieceConfig, Kind::HeroTreasureFragment, Kind::HeroTreasure},
        {ConfigData::OrdnancePieceConfig, Kind::OrdnanceFragment, Kind::Ordnance}};
    for (auto [table, piece, whole] : pieces) {
      for (Row row : ConfigDataManager::table(table))
        if (given_.contains({piece, row.num("ID")})) given_.emplace(whole, row.num("compound"));
    }
    for (Row part :
         ConfigDataManager::table(ConfigData::OrdnanceConfig))  // each is followed by those that it evolves to
      if (given_.contains({Kind::Ordnance, part.num("ID")})) given_.emplace(Kind::Ordnance, part.num("advancetarget"));
  }
  bool give(Thing thing) const { return given_.contains(thing); }

 private:
  void read(const std::string& name) {
    const Table& table = ConfigDataManager::table(std::string_view(name));
    auto has = [&](std::string_view column) {
      return std::ranges::count(table.columns(), column, &Table::Column::name);
    };
    bool isShop = has("type") && has("typeID") && has("num") && isPaid(name, "typeID");
    for (Row row : table) {
      if (isShop) given_.emplace(row.num("type"), row.num("typeID"));
      if (name == "ShopConfig" || name == "FillListConfig") given_.emplace(Kind::Item, row.num("itemID"));
      if (name == "WarriorsConfig" && row.num("upproperty") > 0) given_.emplace(Kind::General, row.num("ID"));  // drawn
      if (name == "ItemMadeConfig") given_.emplace(Kind::Item, row.num("ID"));
      if (name == "ArmProductConfig" || name == "ArmRemouldConfig") given_.emplace(Kind::Soldier, row.num("ID"));
    }
    constexpr std::string_view refunds[] = {"remould", "remouldback", "reback", "onetofourresolve",
                                            "fivetoreightresolve"};
    if (name == "FixRewardConfig") return;
    for (const Table::Column& column : table.columns()) {
      bool isFixed = column.holds.find("FixRewardConfig") != column.holds.npos;
      if (!isFixed && column.holds.find("reward") == column.holds.npos) continue;
      if (std::ranges::count(refunds, column.name) || !isPaid(name, column.name)) continue;
      for (Row row : table) {
        if (isFixed) {
          for (int id : row.cells<int>(column.name)) fixed_.insert(id);
        } else if (column.holds.starts_with('[') || column.holds == "reward") {
          take(row, column.name);
        }
      }
    }
  }
  void take(Row row, std::string_view column) {
    if (row.has(column)) collect(nlohmann::json::parse(row.text(column)), given_);
  }

  std::set<Thing> given_;
  std::set<int> fixed_;  // rewards that others name
};

TEST(Tables, whatThingsCostCanBeHad) {
  const Sources sources;
  std::map<Sources::Thing, std::string> costs;  // things that are needed, and what needs them
  for (int item : {3401, 3402, 3403, 3404, 3405, 4019, 4020})
    costs[{GamePowerConfig::Item, item}] = "the client's screens";
  for (const auto& file : fs::directory_iterator(inSource("res/excelConfig"))) {
    const Table& table = ConfigDataManager::table(std::string_view(file.path().stem().string()));
    for (const Table::Column& column : table.columns()) {
      if (column.holds.find("price") != column.holds.npos) {
        for (Row row : table) {
          if (!row.has(column.name)) continue;
          std::set<Sources::Thing> all;
          collect(nlohmann::json::parse(row.text(column.name)), all);
          for (auto one : all) costs[one] = row.place();
        }
      }
    }
  }
  constexpr Sources::Thing coin{GamePowerConfig::LimitActivityItem, 1};  // lies behind each door of the treasure hunt
  for (const auto& [thing, taker] : costs) {
    EXPECT_TRUE(thing.first == GamePowerConfig::Resource || thing == coin || sources.give(thing))
        << thing.first << ' ' << thing.second << ", needed by " << taker;
  }
  EXPECT_GT(costs.size(), 0);
}

TEST(Tables, allThatCanBeOwnedCanBeHad) {
  using Kind = GamePowerConfig;
  const Sources sources;
  // Gifts for newcomers and nobles, a town's booty, the reel's prize.
  const std::set<Sources::Thing> byTheRules{
      {Kind::Item, 2052}, {Kind::Item, 2055}, {Kind::Item, 4402}, {Kind::Hero, 101}};
  const std::pair<int, TableName> kinds[] = {{Kind::Item, ConfigData::ItemConfig},
                                             {Kind::General, ConfigData::WarriorsConfig},
                                             {Kind::Ordnance, ConfigData::OrdnanceConfig},
                                             {Kind::OrdnanceFragment, ConfigData::OrdnancePieceConfig},
                                             {Kind::Soldier, ConfigData::ArmKindsConfig},
                                             {Kind::Hero, ConfigData::HeroConfig},
                                             {Kind::HeroTreasure, ConfigData::TreasureBaseConfig},
                                             {Kind::HeroTreasureFragment, ConfigData::TreasurePieceConfig},
                                             {Kind::HeroFragment, ConfigData::HeroPieceConfig}};
  for (auto [kind, table] : kinds) {
    for (Row row : ConfigDataManager::table(table)) {
      EXPECT_TRUE(byTheRules.contains({kind, row.num("ID")}) || sources.give({kind, row.num("ID")}))
          << row.place() << ' ' << row.text("name");
    }
  }
}

// What nothing opens, starts or sets off is never met in play.
TEST(Tables, everyScreenIsOpenedBySomething) {
  std::string doors, registries;
  for (const auto& file : fs::recursive_directory_iterator(inSource("src"))) {
    if (file.is_regular_file())
      (file.path().string().ends_with("_modules.cpp") ? registries : doors) += contentsOf(file.path());
  }
  for (auto [table, column] :
       {std::pair{ConfigData::BuildOpenConfig, "moduleName"}, std::pair{ConfigData::DayActiveConfig, "jumpmodule"}})
    for (Row row : ConfigDataManager::table(table)) doors += "Modules::" + std::string(row.text(column)) + '\n';
  auto isOpened = [&doors](const std::string& module) {
    for (size_t at = doors.find(module); at != doors.npos; at = doors.find(module, at + 1)) {
      std::string_view before(doors.data() + at - 16, 16);
      if (!before.ends_with("isModuleShow(") && !before.ends_with("closeModule(") && !before.ends_with("getModule("))
        return true;
    }
    return false;
  };
  int screens = 0;
  for (size_t at = registries.find("(Modules::"); at != registries.npos; at = registries.find("(Modules::", at + 1)) {
    std::string module = registries.substr(at + 1, registries.find(')', at) - at - 1);
    // For the ranking of an activity that has no tab for it: at present there is none.
    EXPECT_TRUE(isOpened(module) || module == "Modules::ActivityRankModule") << module;
    ++screens;
  }
  EXPECT_GT(screens, 100);
}

TEST(Tables, everyGuideIsStartedBySomething) {
  std::set<int> started{101, 102, 103, 104, 105};  // beginnings for new players, and the way to a stage
  for (auto [table, column] :
       {std::pair{ConfigData::MainMissionConfig, "guideID"}, std::pair{ConfigData::NewFunctionOpenConfig, "guideOpen"},
        std::pair{ConfigData::EventConfig, "plot"}})
    for (Row row : ConfigDataManager::table(table)) started.insert(row.num(column, 0));
  for (Row step : ConfigDataManager::table(ConfigData::GuideActionConfig))
    EXPECT_TRUE(started.contains(step.num("guideId"))) << step.place();
}

TEST(Tables, everyEffectComesFromAnItem) {
  std::set<int> raised;
  std::ifstream file(inSource("tests/server/world/items.json"));
  const auto items = nlohmann::json::parse(file, nullptr, true, true);
  for (const auto& boost : items["boosts"])
    for (int attribute : boost["attributes"]) raised.insert(attribute);
  for (Row effect : ConfigDataManager::table(ConfigData::BuffMessageConfig)) {
    const auto& attributes = effect.cells<int>("power");  // none: the ruins
    EXPECT_TRUE(attributes.empty() || std::ranges::any_of(attributes, [&](int one) { return raised.contains(one); }))
        << effect.place();
  }
}

// Each victory at a stage brings the first thing that the stage shows, and now and then the one that it is known for.
TEST(Tables, stagesGiveWhatTheyShow) {
  for (TableName table : {ConfigData::EventConfig, ConfigData::AdventureEventConfig}) {
    for (Row stage : ConfigDataManager::table(table)) {
      const auto& shown = stage.cells<RewardItem>("rewardshow");
      for (size_t i = 1; i < shown.size(); ++i)
        EXPECT_TRUE(stage.has("regularDropID") && stage.cell<RewardItem>("regularDropID") == shown[i]) << stage.place();
    }
  }
}

// Such as "战役第1章闻喜首胜" and "将魂来源：战役第4章许昌、匈奴远征".
TEST(Tables, heroesComeFromWhereTheEncyclopediaSays) {
  using Kind = GamePowerConfig;
  constexpr int beforeFirst = 100;  // chapter
  auto gives = [](Row stage, const char* column, const RewardItem& thing) {
    return stage.has(column) && stage.cell<RewardItem>(column) == thing;
  };
  int claims = 0;
  for (Row hero : ConfigDataManager::table(ConfigData::HeroShowConfig)) {
    SCOPED_TRACE(hero.place());
    std::string ways(hero.text("getinfo"));
    if (hero.has("pieceGetInfo")) ways += hero.text("pieceGetInfo");
    auto says = [&ways](const std::string& what) { return ways.find(what) != ways.npos; };
    const RewardItem himself{Kind::Hero, hero.num("ID"), 1}, soul{Kind::HeroFragment, hero.num("ID"), 1};
    int places = 0;
    for (Row stage : ConfigDataManager::table(ConfigData::EventConfig)) {
      std::string place =
          "战役第" + std::to_string(stage.num("chapter") - beforeFirst) + "章" + std::string(stage.text("name"));
      if (!says(place)) continue;
      ++places;
      EXPECT_TRUE(says(place + "首胜") ? gives(stage, "firstDropID", himself) : gives(stage, "regularDropID", soul));
    }
    EXPECT_EQ(places > 0, says("战役")) << "no such place";
    for (Row adventure : ConfigDataManager::table(ConfigData::AdventureConfig)) {
      std::string name(adventure.text("name"));
      if (!says(name) || says(name + "(")) continue;
      ++places;
      auto stages = ConfigDataManager::filter(ConfigData::AdventureEventConfig, {{"chapter", adventure.num("ID")}});
      EXPECT_TRUE(std::ranges::any_of(stages, [&](Row stage) { return gives(stage, "regularDropID", soul); })) << name;
    }
    claims += places;
  }
  EXPECT_GT(claims, 0);
}

// What the provincial exam asks of the game itself: "主公几级可任命司农？".
TEST(Tables, examsAskWhatIsTrue) {
  const struct {
    const char *before, *after;
    TableName table;
    const char* column;
  } kinds[] = {{"", "在主公几级时开放？", ConfigData::NewFunctionOpenConfig, "need"},
               {"主公几级可任命", "？", ConfigData::InteriorConfig, "openlv"},
               {"官邸达到几级可建造", "？", ConfigData::NewFunctionOpenConfig, "need"},
               {"兵营达到几级可训练", "？", ConfigData::ArmProductConfig, "Lvneed"},
               {"太学院达到几级可研究", "？", ConfigData::MuseumConfig, "reqSCenterLv"}};
  for (const auto& [before, after, table, column] : kinds) {
    int asked = 0;
    for (Row question : ConfigDataManager::table(ConfigData::JuniorQuConfig)) {
      std::string text(question.text("question"));
      if (!text.starts_with(before) || !text.ends_with(after)) continue;
      std::string what = text.substr(std::strlen(before), text.size() - std::strlen(before) - std::strlen(after));
      Row row;
      for (Row one : ConfigDataManager::table(table))
        if (one.text("name") == what) row = one;
      if (!row) continue;
      ++asked;
      int level = table == ConfigData::ArmProductConfig ? row.cells<int>(column).at(1) : row.num(column);
      EXPECT_EQ(question.text("trueAnswer"), std::to_string(level) + "级") << question.place() << ' ' << text;
    }
    EXPECT_GT(asked, 0) << before << after;
  }
}

// What a lord city does for the legion that holds it stands beside the city, too: "提升资源生产速度30%".
TEST(Tables, lordCitiesGiveWhatTheirTipsSay) {
  const std::map<int, std::string> gains{{79, "生产速度"}, {80, "采集速度"}, {81, "恢复加快"}};
  for (Row city : ConfigDataManager::table(ConfigData::CityRewardConfig)) {
    std::string tips;
    for (Row tip : ConfigDataManager::filter(ConfigData::CityTipConfig, {{"groupID", city.num("ID")}}))
      tips += tip.text("panelTip");
    for (int honour : city.cells<int>("buffEffect")) {
      const auto& effect = ConfigDataManager::find(ConfigData::BuffShowConfig, honour).cells<int>("propertyEffect");
      if (auto gain = gains.find(effect.at(0)); gain != gains.end())
        EXPECT_NE(tips.find(gain->second + std::to_string(effect.at(1)) + "%"), tips.npos) << honour << ' ' << tips;
    }
  }
}

// A task whose goal the other tables don't know holds up its whole line.
TEST(Tables, everyMainTaskCanBeFinished) {
  enum Goal { STAGE = 10, SCIENCE = 20, BUILDING = 44, TRAIN = 45 };
  auto canBeReached = [](Row task) {
    int what = task.num("finishcond1");
    int target = task.num("finishcond2");
    switch (task.num("stype")) {
      case STAGE:
        return bool(ConfigDataManager::find(ConfigData::EventConfig, what));
      case SCIENCE:
        return bool(
            ConfigDataManager::find(ConfigData::ScienceLvConfig, {{"scienceType", what}, {"level", target - 1}}));
      case BUILDING:
        return bool(BuildingConfig::level(what, target));
      case TRAIN:
        return what == 0 || ConfigDataManager::find(ConfigData::ArmProductConfig, what);
      default:
        return true;
    }
  };
  for (Row task : ConfigDataManager::table(ConfigData::MainMissionConfig))
    EXPECT_TRUE(canBeReached(task)) << task.place() << ' ' << task.text("name");
}

// The main line leads: what a task needs, an earlier one has asked for. Buildings name what they need themselves.
TEST(Tables, mainTasksAskFirstForWhatLaterOnesNeed) {
  enum Goal { STAGE = 10, SCIENCE = 20, BUILDING = 44, TRAIN = 45 };
  auto tasks = ConfigDataManager::filter(ConfigData::MainMissionConfig, {{"type", 1}});
  std::ranges::sort(tasks, {}, [](const Row& task) { return task.num("showorder"); });
  std::map<int, int> levels{{BuildingTypeConfig::BARRACK, 1}};
  std::set<int> openChapters{101};
  for (Row task : tasks) {
    SCOPED_TRACE(std::string(task.text("name")));
    const int what = task.num("finishcond1");
    const int target = task.num("finishcond2");
    if (task.num("stype") == STAGE) {
      constexpr int lastStage = 12;
      Row stage = ConfigDataManager::find(ConfigData::EventConfig, what);
      EXPECT_TRUE(openChapters.contains(stage.num("chapter")));
      if (stage.num("sort") == lastStage) openChapters.insert(stage.num("chapter") + 1);
    } else if (task.num("stype") == SCIENCE) {
      Row level = ConfigDataManager::find(ConfigData::ScienceLvConfig, {{"scienceType", what}, {"level", target - 1}});
      EXPECT_GE(levels[BuildingTypeConfig::SCIENCE], level.num("reqSCenterLv"));
    } else if (task.num("stype") == TRAIN) {
      const auto& need = ConfigDataManager::find(ConfigData::ArmProductConfig, what).cells<int>("Lvneed");
      EXPECT_GE(levels[need.at(0)], need.at(1));
    } else if (task.num("stype") == BUILDING) {
      levels[what] = std::max(levels[what], target);
    }
  }
}

// Of each kind one side task runs at a time. It mustn't hold up others that could be done before it.
TEST(Tables, sideTasksComeInTheOrderInWhichTheyCanBeDone) {
  enum Goal { SCIENCE = 20, TRAIN = 45 };
  const std::pair<int, int (*)(Row)> kinds[] = {
      {TRAIN,
       [](Row task) {
         return ConfigDataManager::find(ConfigData::ArmProductConfig, task.num("finishcond1"))
             .cells<int>("Lvneed")
             .at(1);
       }},
      {SCIENCE, [](Row task) {
         return ConfigDataManager::find(ConfigData::ScienceLvConfig, {{"scienceType", task.num("finishcond1")},
                                                                      {"level", task.num("finishcond2") - 1}})
             .num("reqSCenterLv");
       }}};
  constexpr int sideTasks = 2;
  for (auto [kind, levelFor] : kinds) {
    auto tasks = ConfigDataManager::filter(ConfigData::MainMissionConfig, {{"type", sideTasks}, {"stype", kind}});
    std::ranges::sort(tasks, {}, [](const Row& task) { return task.num("showorder"); });
    EXPECT_GT(tasks.size(), 30U);
    for (size_t i = 1; i < tasks.size(); ++i)
      EXPECT_LE(levelFor(tasks[i - 1]), levelFor(tasks[i])) << tasks[i].place() << ' ' << tasks[i].text("name");
  }
}

// A player who beats an enemy finds the next one a step further on, and no wall. The first lessons are steeper.
TEST(Tables, enemiesGrowInSteps) {
  constexpr double step = 1.5;
  struct {
    TableName table;
    int lessons;
  } roads[] = {
      {ConfigData::EventConfig, 4}, {ConfigData::PanditMonsterConfig, 1}, {ConfigData::AdventureEventConfig, 0}};
  for (auto& [table, lessons] : roads) {
    int adventure = 0, seen = 0;
    double strongest = 0;
    for (Row row : ConfigDataManager::table(table)) {
      double force = ConfigDataManager::find(ConfigData::MonsterGroupConfig, row.num("monstergroup")).num("force");
      const int chapter = table == ConfigData::AdventureEventConfig ? row.num("chapter") : 0;
      const bool isOther = chapter != adventure;
      adventure = chapter;
      if (++seen > lessons + 1 && !isOther) {
        EXPECT_LE(force, step * strongest) << row.place() << ' ' << row.text("name");
      }
      strongest = isOther ? force : std::max(strongest, force);
    }
  }
}

// The institute shows beside each attribute what the next level adds to it.
TEST(Tables, everyLevelOfAnArmRaisesAllItsAttributes) {
  int arm = 0;
  MilitaryProxy::Bonus before;
  for (Row row : ConfigDataManager::table(ConfigData::MilitaryLevelConfig)) {
    if (arm != row.num("type")) before.clear();
    arm = row.num("type");
    MilitaryProxy::Bonus now = MilitaryProxy::getAttriTableByConfigInfo(row);
    for (auto [id, value] : now) EXPECT_GT(value, before[id]) << row.place() << " attribute " << id;
    before = now;
  }
}

// The texts that have a name in the sources.
std::map<std::string, int, std::less<>> namedTexts() {
  std::map<std::string, int, std::less<>> all;
  std::stringstream words(contentsOf(inSource("src/game/words.h")));
  for (std::string line; std::getline(words, line);) {
    char name[64];
    int number = 0;
    if (std::sscanf(line.c_str(), "inline constexpr int %63s = %d;", name, &number) == 2) all[name] = number;
  }
  return all;
}

// The texts that the sources ask for, with as many values as they have placeholders.
TEST(Texts, areThereForAllThatAskForThem) {
  constexpr std::string_view ofWords = "Words::";
  const auto named = namedTexts();
  int calls = 0, byName = 0;
  for (const auto& file : fs::recursive_directory_iterator(inSource("src"))) {
    if (!file.is_regular_file()) continue;
    const std::string source = contentsOf(file.path());
    for (std::string_view call : {"TextWords::get(", " say("}) {
      for (size_t at = source.find(call); at != source.npos; at = source.find(call, at + 1)) {
        size_t begin = at + call.size();
        size_t end = begin;
        int values = 0;
        for (int depth = 0; depth >= 0 && end < source.size(); ++end) {
          depth += source[end] == '(' || source[end] == '{' ? 1 : source[end] == ')' || source[end] == '}' ? -1 : 0;
          values += source[end] == ',' && depth == 0;
        }
        std::string what = source.substr(begin, end - 1 - begin);
        std::string asked = what.substr(0, what.find(','));
        bool isNamed = asked.starts_with(ofWords);
        if (!isNamed && (asked.empty() || asked.find_first_not_of("0123456789") != asked.npos))
          continue;  // worked out while running
        auto name = isNamed ? named.find(asked.substr(ofWords.size())) : named.end();
        Row row =
            ConfigDataManager::find(ConfigData::TextWords, name != named.end() ? name->second : std::atoi(&asked[0]));
        std::string_view text = row.text("text");
        EXPECT_TRUE(row) << file.path() << ": " << what;
        EXPECT_EQ(std::count(text.begin(), text.end(), '{'), values) << file.path() << ": " << what << ": " << text;
        ++calls;
        byName += isNamed;
      }
    }
  }
  EXPECT_GT(calls, 0);
  EXPECT_GT(byName, 0);
}

}  // namespace
