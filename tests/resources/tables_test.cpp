// The shipped tables and texts: every row is read, every cell holds what its column says, and every id that a cell
// names has its row.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#include "framework/config_data_manager.h"
#include "framework/value.h"
#include "game/building_config.h"
#include "game/proxy/city/military_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/reward_manager.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "support/data_folder.h"
#include "support/folders.h"

namespace fs = std::filesystem;

namespace {

// ---- what cells hold

// What a column holds, as the first lines of its table declare it: "number", "[reward]", "[[ResourceConfig, number]]".
struct Contents {
  std::string word;             // empty for a list
  std::vector<Contents> parts;  // of a list; a single one stands for any number of them
};

// Reads the declaration at the start of the text, and takes it off.
Contents takeContents(std::string_view& text) {
  if (!text.starts_with('[')) {
    const size_t end = std::min(text.find_first_of(",]"), text.size());
    const Contents word{.word = std::string(text.substr(0, end)), .parts = {}};
    text.remove_prefix(end);
    return word;
  }

  Contents list;
  do {
    text.remove_prefix(1);  // the bracket or a comma
    if (text.starts_with(' ')) text.remove_prefix(1);
    list.parts.push_back(takeContents(text));
  } while (text.starts_with(','));
  if (text.starts_with(']')) text.remove_prefix(1);
  return list;
}

std::string problemOfReward(const RewardItem& reward) {
  const KindIconInfo info = RewardManager::getConfigByPowerAndID(reward.power, reward.typeid_);
  // What is of no known kind is shown as an item.
  const bool isKnownKind = reward.power == GamePowerConfig::Item || info.iconFolder != "itemIcon";
  return info.row && isKnownKind && reward.num > 0 ? "" : "no such reward: " + jsonEncode(Value::of(reward));
}

std::string problemOf(const std::string& word, const Value& value) {
  if (word == "any") return "";  // a list whose elements differ
  if (word == "text") return value.is<std::string>() ? "" : "no text";
  if (word == "reward" || word == "price") return problemOfReward(value.as<RewardItem>());
  if (!value.is<double>()) return "no number";
  if (word == "number") return "";

  // The key of a table, or the value of a column as in "BuildOpenConfig.type".
  const size_t dot = word.find('.');
  const Table& table = ConfigDataManager::table(word.substr(0, dot));
  const int id = int(value.num());
  const Row row = dot == word.npos ? table.find(id) : table.find({{word.substr(dot + 1), id}});
  return row ? "" : word + " has no " + std::to_string(id);
}

std::string problemOf(const Contents& contents, const Value& value) {
  if (contents.parts.empty()) return problemOf(contents.word, value);
  if (!value.is<Value::List>()) return "no list";
  const Value::List& list = value.list();
  if (list.empty()) return "";

  const bool hasAnyLength = contents.parts.size() == 1;
  const size_t length = hasAnyLength ? list.size() : contents.parts.size();
  for (size_t i = 0; i < length; ++i) {
    const Contents& part = contents.parts[hasAnyLength ? 0 : i];
    const std::string problem = problemOf(part, i < list.size() ? list[i] : Value());
    if (!problem.empty()) return problem;
  }
  return length == list.size() ? "" : "a list of the wrong length";
}

Value valueOf(Row row, const Table::Column& column) {
  const bool isList = column.holds.starts_with('[') || column.holds == "reward" || column.holds == "price";
  if (column.holds == "text") return std::string(row.text(column.name));
  if (isList) return jsonDecode(row.text(column.name));
  return row.num(column.name);
}

// All that is wrong in a table, a line for each problem.
std::string problemsIn(const std::string& file) {
  std::string problems;
  try {
    static_cast<void>(nlohmann::json::parse(Files::read(file)));
  } catch (const nlohmann::json::parse_error& error) {
    problems += file + ": other programs can't read it: " + error.what() + '\n';
  }

  testing::internal::CaptureStderr();
  const Table table(file, Files::read(file));
  std::stringstream log(testing::internal::GetCapturedStderr());
  for (std::string line; std::getline(log, line);) problems += line + '\n';

  for (const Table::Column& column : table.columns()) {
    std::string_view holds = column.holds;
    const Contents contents = takeContents(holds);
    for (Row row : table) {
      if (!row.has(column.name)) continue;
      const std::string problem = problemOf(contents, valueOf(row, column));
      if (!problem.empty()) problems += row.place() + ": " + column.name + ": " + problem + '\n';
    }
  }

  for (const std::string& fault : takeFaults()) problems += file + ": " + fault + '\n';
  return problems;
}

TEST(Tables, allTablesHoldTogether) {
  std::string problems;
  for (const auto& file : fs::directory_iterator(inSource("res/excelConfig")))
    problems += problemsIn("excelConfig/" + file.path().filename().string());
  EXPECT_EQ(problems, "");
}

TEST(Tables, whatIsWrongIsNamedWithItsPlace) {
  const DataFolder folder;
  const std::string table = "excelConfig/Wrong.json";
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
  for (const auto& [holds, cell, problem] : cases) {
    const std::string columns = R"({"ID": "number", "x": ")" + std::string(holds) + R"("})";
    Files::writeFile(folder / table, R"({"columns": )" + columns + ", \"rows\": [\n[1, " + cell + "]\n]}");
    Files::searchFirst(folder / "");
    const std::string problems = problemsIn(table);
    EXPECT_NE(problems.find(problem), problems.npos) << cell << '\n' << problems;
    EXPECT_NE(problems.find(table), problems.npos) << problems;
    resetServices();
  }
}

// A building ends at a level that is left out, and a hero gets past it for nothing.
TEST(Tables, noLevelIsLeftOut) {
  const struct {
    TableName table;
    const char *kindColumn, *levelColumn;  // no kind: the table has one row a level
  } ladders[] = {
      {ConfigData::BuildResourceConfig, "type", "lv"},        {ConfigData::BuildFunctionConfig, "type", "lv"},
      {ConfigData::ScienceLvConfig, "scienceType", "level"},  {ConfigData::FormationLvConfig, "FormationID", "lv"},
      {ConfigData::StrategicsLvConfig, "StrategicsID", "lv"}, {ConfigData::HeroLevelConfig, nullptr, "ID"},
      {ConfigData::CommanderConfig, nullptr, "ID"},           {ConfigData::VipDataConfig, nullptr, "level"}};
  for (const auto& [table, kindColumn, levelColumn] : ladders) {
    std::map<int, int> lastLevels;  // by kind
    for (Row row : ConfigDataManager::table(table)) {
      const int kind = kindColumn ? row.num(kindColumn) : 0;
      const int level = row.num(levelColumn);
      int& lastLevel = lastLevels.try_emplace(kind, level - 1).first->second;  // a ladder may begin at any level
      EXPECT_EQ(level, lastLevel + 1) << row.place() << ": " << levelColumn;
      lastLevel = level;
    }
  }

  // A building's level that needs nothing is its highest one, whatever follows.
  for (TableName table : {ConfigData::BuildResourceConfig, ConfigData::BuildFunctionConfig}) {
    for (Row row : ConfigDataManager::table(table)) {
      const int level = row.num("lv");
      const bool isHighest = !BuildingConfig::level(row.num("type"), level + 1);
      EXPECT_TRUE(level == 0 || isHighest || row.text("need") != "[]") << row.place() << ": nothing in need";
    }
  }
}

// A hero without these rows isn't in the encyclopedia, gets no star, or leaves nothing when he is sent away.
TEST(Tables, everyHeroHasAllHisRows) {
  for (Row hero : ConfigDataManager::table(ConfigData::HeroConfig)) {
    const bool isCardOfExperience = hero.num("type") != 0;
    if (isCardOfExperience) continue;
    const int id = hero.num("ID");
    auto isStarIn = [id](TableName table, int star) {
      return bool(ConfigDataManager::find(table, {{"heroID", id}, {"star", star}}));
    };

    EXPECT_TRUE(ConfigDataManager::find(ConfigData::HeroShowConfig, id)) << hero.place() << ": no HeroShowConfig";
    for (int star = 0; star <= hero.num("starmax"); ++star) {
      EXPECT_TRUE(star == 0 || isStarIn(ConfigData::HeroStarConfig, star))
          << hero.place() << ": no HeroStarConfig " << star;
      EXPECT_TRUE(isStarIn(ConfigData::DecomposeConfig, star)) << hero.place() << ": no DecomposeConfig " << star;
    }
  }
}

TEST(Tables, nothingIsSoldForNothing) {
  for (const auto& file : fs::directory_iterator(inSource("res/excelConfig"))) {
    const std::string name = file.path().stem();
    if (name == "CommandLvConfig") continue;  // nothing follows its last level
    const Table& table = ConfigDataManager::table(name);
    for (const Table::Column& column : table.columns()) {
      const bool isPrice = column.name.ends_with("price") || column.name.ends_with("Price");
      if (!isPrice || !column.holds.starts_with("number")) continue;
      for (Row row : table) EXPECT_GT(row.num(column.name), 0) << row.place() << ": " << column.name;
    }
  }
}

// ---- where things come from

using Thing = std::pair<int, int>;  // its kind, as in GamePowerConfig, and its id

// Adds the things of all rewards, [kind, id, count], that stand anywhere in the value.
void collectThings(const nlohmann::json& value, std::set<Thing>& things) {
  constexpr int firstKind = GamePowerConfig::Item, lastKind = GamePowerConfig::HeroFragment;
  const bool hasThreeNumbers = value.is_array() && value.size() == 3 &&
                               std::ranges::all_of(value, [](const auto& part) { return part.is_number_integer(); });
  const bool isReward = hasThreeNumbers && value[0] >= firstKind && value[0] <= lastKind;
  if (isReward) {
    things.emplace(value[0], value[1]);
  } else if (value.is_structured()) {
    for (const auto& part : value) collectThings(part, things);
  }
}

// The sources of the stand-in server's rules, and of the models that these ask.
const std::vector<std::string>& sourcesOfRules() {
  static const std::vector<std::string> all = [] {
    std::vector<std::string> sources;
    for (const std::string& folder : {inSource("tests/server"), inSource("src/game/proxy")}) {
      for (const auto& file : fs::recursive_directory_iterator(folder)) {
        const bool isSource = file.path().extension() == ".cpp" || file.path().extension() == ".h";
        if (isSource) sources.push_back(Files::readFile(file.path()));
      }
    }
    return sources;
  }();
  return all;
}

// A rule pays a reward when it names the table and the column: "rewardId" stands for "rewardId1" to "rewardId3", too.
bool isPaid(const std::string& table, std::string_view column) {
  const size_t lengthWithoutNumber = column.find_last_not_of("0123456789") + 1;
  const std::string quotedColumn = '"' + std::string(column.substr(0, lengthWithoutNumber));
  return std::ranges::any_of(sourcesOfRules(), [&](const std::string& source) {
    return source.find(table) != source.npos && source.find(quotedColumn) != source.npos;
  });
}

// All things that can be had: from rewards that some rule pays, from shops and workshops, and in the stand-in server's
// world. What somebody gets back for a thing doesn't count.
class ObtainableThings {
 public:
  using Kind = GamePowerConfig;

  ObtainableThings() {
    for (const auto& file : fs::directory_iterator(inSource("res/excelConfig"))) {
      const std::string name = file.path().stem();
      addGoods(name);
      if (name != ConfigData::FixRewardConfig) addRewards(name);
    }
    for (Row row : ConfigDataManager::table(ConfigData::FixRewardConfig))
      if (paidFixRewards_.contains(row.num("ID"))) addRewardsOf(row, "reward");
    addWorld();
    addWhatIsMadeOfPieces();
    addWhatPartsEvolveTo();
  }
  bool contains(Thing thing) const { return things_.contains(thing); }

 private:
  // What a table of a shop or a workshop sells or makes.
  void addGoods(const std::string& name) {
    const Table& table = ConfigDataManager::table(name);
    auto hasColumn = [columns = table.columns()](std::string_view column) {
      return std::ranges::count(columns, column, &Table::Column::name) > 0;
    };
    const bool isShop = hasColumn("type") && hasColumn("typeID") && hasColumn("num") && isPaid(name, "typeID");
    for (Row row : table) {
      if (isShop) things_.emplace(row.num("type"), row.num("typeID"));
      if (name == "ShopConfig" || name == "FillListConfig") things_.emplace(Kind::Item, row.num("itemID"));
      const bool isDrawn = name == "WarriorsConfig" && row.num("upproperty") > 0;
      if (isDrawn) things_.emplace(Kind::General, row.num("ID"));
      if (name == "ItemMadeConfig") things_.emplace(Kind::Item, row.num("ID"));
      if (name == "ArmProductConfig" || name == "ArmRemouldConfig") things_.emplace(Kind::Soldier, row.num("ID"));
    }
  }

  // What the columns of a table give as rewards, in themselves or as rows of FixRewardConfig.
  void addRewards(const std::string& name) {
    constexpr std::string_view refunds[] = {"remould", "remouldback", "reback", "onetofourresolve",
                                            "fivetoreightresolve"};
    const Table& table = ConfigDataManager::table(name);
    for (const Table::Column& column : table.columns()) {
      const bool namesFixRewards = column.holds.find("FixRewardConfig") != column.holds.npos;
      const bool holdsRewards = column.holds.find("reward") != column.holds.npos;
      if (!namesFixRewards && !holdsRewards) continue;
      if (std::ranges::count(refunds, column.name) > 0 || !isPaid(name, column.name)) continue;

      for (Row row : table) {
        if (namesFixRewards) {
          for (int id : row.cells<int>(column.name)) paidFixRewards_.insert(id);
        } else if (column.holds.starts_with('[') || column.holds == "reward") {
          addRewardsOf(row, column.name);
        }
      }
    }
  }
  void addRewardsOf(Row row, std::string_view column) {
    if (row.has(column)) collectThings(nlohmann::json::parse(row.text(column)), things_);
  }

  void addWorld() {
    for (const auto& file : fs::directory_iterator(inSource("tests/server/world"))) {
      if (file.path().extension() == ".json")
        collectThings(nlohmann::json::parse(std::ifstream(file.path()), nullptr, true, true), things_);
    }
  }

  void addWhatIsMadeOfPieces() {
    const struct {
      TableName table;
      int pieceKind, wholeKind;
    } kinds[] = {{ConfigData::HeroPieceConfig, Kind::HeroFragment, Kind::Hero},
                 {ConfigData::TreasurePieceConfig, Kind::HeroTreasureFragment, Kind::HeroTreasure},
                 {ConfigData::OrdnancePieceConfig, Kind::OrdnanceFragment, Kind::Ordnance}};
    for (auto [table, pieceKind, wholeKind] : kinds) {
      for (Row piece : ConfigDataManager::table(table))
        if (contains({pieceKind, piece.num("ID")})) things_.emplace(wholeKind, piece.num("compound"));
    }
  }

  // In the table, each part is followed by those that it evolves to.
  void addWhatPartsEvolveTo() {
    for (Row part : ConfigDataManager::table(ConfigData::OrdnanceConfig))
      if (contains({Kind::Ordnance, part.num("ID")})) things_.emplace(Kind::Ordnance, part.num("advancetarget"));
  }

  std::set<Thing> things_;
  std::set<int> paidFixRewards_;  // rows of FixRewardConfig
};

TEST(Tables, whatThingsCostCanBeHad) {
  std::map<Thing, std::string> neededBy;
  for (const auto& file : fs::directory_iterator(inSource("res/excelConfig"))) {
    const Table& table = ConfigDataManager::table(file.path().stem().string());
    for (const Table::Column& column : table.columns()) {
      if (column.holds.find("price") == column.holds.npos) continue;
      for (Row row : table) {
        if (!row.has(column.name)) continue;
        std::set<Thing> price;
        collectThings(nlohmann::json::parse(row.text(column.name)), price);
        for (Thing thing : price) neededBy[thing] = row.place();
      }
    }
  }
  EXPECT_GT(neededBy.size(), 0);

  // Books of experience for heroes, and what helps to strengthen ordnance.
  for (int item : {3401, 3402, 3403, 3404, 3405, 4019, 4020})
    neededBy[{GamePowerConfig::Item, item}] = "the client's screens";

  const ObtainableThings obtainable;
  constexpr Thing coin{GamePowerConfig::LimitActivityItem, 1};  // lies behind each door of the treasure hunt
  for (const auto& [thing, needer] : neededBy) {
    const auto [kind, id] = thing;
    EXPECT_TRUE(kind == GamePowerConfig::Resource || thing == coin || obtainable.contains(thing))
        << kind << ' ' << id << ", needed by " << needer;
  }
}

TEST(Tables, allThatCanBeOwnedCanBeHad) {
  using Kind = GamePowerConfig;
  const ObtainableThings obtainable;
  // Gifts for newcomers and nobles, a town's booty, the reel's prize.
  const std::set<Thing> givenByRules{{Kind::Item, 2052}, {Kind::Item, 2055}, {Kind::Item, 4402}, {Kind::Hero, 101}};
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
      const Thing thing{kind, row.num("ID")};
      EXPECT_TRUE(givenByRules.contains(thing) || obtainable.contains(thing)) << row.place() << ' ' << row.text("name");
    }
  }
}

// ---- what nothing opens, starts or sets off is never met in play

TEST(Tables, everyScreenIsOpenedBySomething) {
  std::string registries;
  std::string openers;  // all other code that players have, and what buildings and tasks of the day lead to
  for (const auto& file : fs::recursive_directory_iterator(inSource("src"))) {
    const bool isForDevelopers = file.path().parent_path().filename() == "debug";
    if (!file.is_regular_file() || isForDevelopers) continue;
    const bool isRegistry = file.path().string().ends_with("_modules.cpp");
    (isRegistry ? registries : openers) += Files::readFile(file.path());
  }
  for (auto [table, column] :
       {std::pair{ConfigData::BuildOpenConfig, "moduleName"}, std::pair{ConfigData::DayActiveConfig, "jumpmodule"}})
    for (Row row : ConfigDataManager::table(table)) openers += "Modules::" + std::string(row.text(column)) + '\n';

  // What stands before the name of a screen that isn't opened there.
  constexpr std::string_view mentions[] = {"// ",           "== ",        "{.name = ",     "closeModule(",
                                           "extraMsg.get(", "getModule(", "isModuleShow(", "needsPayload("};
  auto isOpened = [&](const std::string& module) {
    for (size_t at = openers.find(module); at != openers.npos; at = openers.find(module, at + 1)) {
      const std::string_view before(openers.data() + at - 16, 16);
      if (std::ranges::none_of(mentions, [before](auto mention) { return before.ends_with(mention); })) return true;
    }
    return false;
  };
  int screens = 0;
  for (size_t at = registries.find("(Modules::"); at != registries.npos; at = registries.find("(Modules::", at + 1)) {
    const std::string module = registries.substr(at + 1, registries.find(')', at) - at - 1);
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
  std::set<int> raisedAttributes;
  std::ifstream file(inSource("tests/server/world/items.json"));
  const auto items = nlohmann::json::parse(file, nullptr, true, true);
  for (const auto& boost : items["boosts"])
    for (int attribute : boost["attributes"]) raisedAttributes.insert(attribute);

  for (Row effect : ConfigDataManager::table(ConfigData::BuffMessageConfig)) {
    const auto& attributes = effect.cells<int>("power");  // none: the ruins
    const bool isRaised =
        std::ranges::any_of(attributes, [&](int attribute) { return raisedAttributes.contains(attribute); });
    EXPECT_TRUE(attributes.empty() || isRaised) << effect.place();
  }
}

// ---- what the game says of itself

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
  constexpr int beforeFirstChapter = 100;
  auto gives = [](Row stage, const char* column, const RewardItem& thing) {
    return stage.has(column) && stage.cell<RewardItem>(column) == thing;
  };

  int places = 0;
  for (Row hero : ConfigDataManager::table(ConfigData::HeroShowConfig)) {
    SCOPED_TRACE(hero.place());
    std::string ways(hero.text("getinfo"));
    if (hero.has("pieceGetInfo")) ways += hero.text("pieceGetInfo");
    auto says = [&ways](const std::string& what) { return ways.find(what) != ways.npos; };
    const RewardItem himself{Kind::Hero, hero.num("ID"), 1};
    const RewardItem soul{Kind::HeroFragment, hero.num("ID"), 1};

    int stages = 0;
    for (Row stage : ConfigDataManager::table(ConfigData::EventConfig)) {
      const std::string chapter = std::to_string(stage.num("chapter") - beforeFirstChapter);
      const std::string place = "战役第" + chapter + "章" + std::string(stage.text("name"));
      if (!says(place)) continue;
      ++stages;
      EXPECT_TRUE(says(place + "首胜") ? gives(stage, "firstDropID", himself) : gives(stage, "regularDropID", soul));
    }
    EXPECT_EQ(stages > 0, says("战役")) << "no such place";
    places += stages;

    for (Row adventure : ConfigDataManager::table(ConfigData::AdventureConfig)) {
      const std::string name(adventure.text("name"));
      if (!says(name) || says(name + "(")) continue;
      ++places;
      const auto itsStages =
          ConfigDataManager::filter(ConfigData::AdventureEventConfig, {{"chapter", adventure.num("ID")}});
      EXPECT_TRUE(std::ranges::any_of(itsStages, [&](Row stage) { return gives(stage, "regularDropID", soul); }))
          << name;
    }
  }
  EXPECT_GT(places, 0);
}

// What the provincial exam asks of the game itself: "主公几级可任命司农？".
TEST(Tables, examsAskWhatIsTrue) {
  const struct {
    std::string_view before, after;  // the words around the name of what is asked about
    TableName table;                 // which has a row of that name
    const char* levelColumn;
  } kinds[] = {{"", "在主公几级时开放？", ConfigData::NewFunctionOpenConfig, "need"},
               {"主公几级可任命", "？", ConfigData::InteriorConfig, "openlv"},
               {"官邸达到几级可建造", "？", ConfigData::NewFunctionOpenConfig, "need"},
               {"兵营达到几级可训练", "？", ConfigData::ArmProductConfig, "Lvneed"},
               {"太学院达到几级可研究", "？", ConfigData::MuseumConfig, "reqSCenterLv"}};
  for (const auto& [before, after, table, levelColumn] : kinds) {
    int questions = 0;
    for (Row question : ConfigDataManager::table(ConfigData::JuniorQuConfig)) {
      const std::string text(question.text("question"));
      if (!text.starts_with(before) || !text.ends_with(after)) continue;
      const std::string name = text.substr(before.size(), text.size() - before.size() - after.size());
      Row subject;
      for (Row row : ConfigDataManager::table(table))
        if (row.text("name") == name) subject = row;
      if (!subject) continue;

      ++questions;
      const bool hasBuildingToo = table == ConfigData::ArmProductConfig;  // [building, level]
      const int level = hasBuildingToo ? subject.cells<int>(levelColumn).at(1) : subject.num(levelColumn);
      EXPECT_EQ(question.text("trueAnswer"), std::to_string(level) + "级") << question.place() << ' ' << text;
    }
    EXPECT_GT(questions, 0) << before << after;
  }
}

// What a lord city does for the legion that holds it stands beside the city, too: "提升资源生产速度30%".
TEST(Tables, lordCitiesGiveWhatTheirTipsSay) {
  const std::map<int, std::string> wordsOfAttributes{{79, "生产速度"}, {80, "采集速度"}, {81, "恢复加快"}};
  for (Row city : ConfigDataManager::table(ConfigData::CityRewardConfig)) {
    std::string tips;
    for (Row tip : ConfigDataManager::filter(ConfigData::CityTipConfig, {{"groupID", city.num("ID")}}))
      tips += tip.text("panelTip");

    for (int honour : city.cells<int>("buffEffect")) {
      const auto& effect = ConfigDataManager::find(ConfigData::BuffShowConfig, honour).cells<int>("propertyEffect");
      const auto words = wordsOfAttributes.find(effect.at(0));
      if (words == wordsOfAttributes.end()) continue;
      const std::string promise = words->second + std::to_string(effect.at(1)) + "%";
      EXPECT_NE(tips.find(promise), tips.npos) << honour << ' ' << tips;
    }
  }
}

// ---- tasks

// A task whose goal the other tables don't know holds up its whole line.
TEST(Tables, everyMainTaskCanBeFinished) {
  auto canBeReached = [](Row task) {
    const int what = task.num("finishcond1");
    const int target = task.num("finishcond2");
    switch (task.num("stype")) {
      case TaskInfo::WIN_STAGE:
        return bool(ConfigDataManager::find(ConfigData::EventConfig, what));
      case TaskInfo::RESEARCH:
        return bool(
            ConfigDataManager::find(ConfigData::ScienceLvConfig, {{"scienceType", what}, {"level", target - 1}}));
      case TaskInfo::BUILD:
        return bool(BuildingConfig::level(what, target));
      case TaskInfo::TRAIN_SOLDIERS:
        return what == 0 || ConfigDataManager::find(ConfigData::ArmProductConfig, what);
      default:
        return true;
    }
  };
  for (Row task : ConfigDataManager::table(ConfigData::MainMissionConfig))
    EXPECT_TRUE(canBeReached(task)) << task.place() << ' ' << task.text("name");
}

// In the order in which they are done.
std::vector<Row> tasksWith(Table::Wants wants) {
  std::vector<Row> tasks = ConfigDataManager::filter(ConfigData::MainMissionConfig, wants);
  std::ranges::sort(tasks, {}, [](const Row& task) { return task.num("showorder"); });
  return tasks;
}

// The main line leads: what a task needs, an earlier one has asked for. Buildings name what they need themselves.
TEST(Tables, mainTasksAskFirstForWhatLaterOnesNeed) {
  std::map<int, int> buildingLevels{{BuildingTypeConfig::BARRACK, 1}};
  std::set<int> openChapters{101};
  for (Row task : tasksWith({{"type", TaskInfo::MAIN_LINE}})) {
    SCOPED_TRACE(std::string(task.text("name")));
    const int goal = task.num("stype");
    const int what = task.num("finishcond1");
    const int target = task.num("finishcond2");
    if (goal == TaskInfo::WIN_STAGE) {
      constexpr int lastStage = 12;
      const Row stage = ConfigDataManager::find(ConfigData::EventConfig, what);
      EXPECT_TRUE(openChapters.contains(stage.num("chapter")));
      if (stage.num("sort") == lastStage) openChapters.insert(stage.num("chapter") + 1);
    } else if (goal == TaskInfo::RESEARCH) {
      const Row levelBefore =
          ConfigDataManager::find(ConfigData::ScienceLvConfig, {{"scienceType", what}, {"level", target - 1}});
      EXPECT_GE(buildingLevels[BuildingTypeConfig::SCIENCE], levelBefore.num("reqSCenterLv"));
    } else if (goal == TaskInfo::TRAIN_SOLDIERS) {
      const auto& need = ConfigDataManager::find(ConfigData::ArmProductConfig, what).cells<int>("Lvneed");
      EXPECT_GE(buildingLevels[need.at(0)], need.at(1));
    } else if (goal == TaskInfo::BUILD) {
      buildingLevels[what] = std::max(buildingLevels[what], target);
    }
  }
}

// Of each kind one side task runs at a time. It mustn't hold up others that could be done before it.
TEST(Tables, sideTasksComeInTheOrderInWhichTheyCanBeDone) {
  // The levels of the barracks and of the academy that the tasks need.
  auto levelForTraining = [](Row task) {
    const Row soldiers = ConfigDataManager::find(ConfigData::ArmProductConfig, task.num("finishcond1"));
    return soldiers.cells<int>("Lvneed").at(1);
  };
  auto levelForResearch = [](Row task) {
    const Row levelBefore =
        ConfigDataManager::find(ConfigData::ScienceLvConfig,
                                {{"scienceType", task.num("finishcond1")}, {"level", task.num("finishcond2") - 1}});
    return levelBefore.num("reqSCenterLv");
  };
  const struct {
    int goal;
    int (*neededLevel)(Row task);
  } kinds[] = {{TaskInfo::TRAIN_SOLDIERS, levelForTraining}, {TaskInfo::RESEARCH, levelForResearch}};
  for (auto [goal, neededLevel] : kinds) {
    const std::vector<Row> tasks = tasksWith({{"type", TaskInfo::BRANCH}, {"stype", goal}});
    EXPECT_GT(tasks.size(), 30U);
    for (size_t i = 1; i < tasks.size(); ++i)
      EXPECT_LE(neededLevel(tasks[i - 1]), neededLevel(tasks[i])) << tasks[i].place() << ' ' << tasks[i].text("name");
  }
}

// ---- growth

// A player who beats an enemy finds the next one a step further on, and no wall. The first lessons are steeper.
TEST(Tables, enemiesGrowInSteps) {
  constexpr double step = 1.5;
  const struct {
    TableName table;
    int lessons;
  } roads[] = {
      {ConfigData::EventConfig, 4}, {ConfigData::PanditMonsterConfig, 1}, {ConfigData::AdventureEventConfig, 0}};
  for (auto [table, lessons] : roads) {
    int lastAdventure = 0, seen = 0;
    double strongest = 0;
    for (Row row : ConfigDataManager::table(table)) {
      const double force =
          ConfigDataManager::find(ConfigData::MonsterGroupConfig, row.num("monstergroup")).num("force");
      // Only adventures begin anew with weak enemies.
      const int adventure = table == ConfigData::AdventureEventConfig ? row.num("chapter") : 0;
      const bool beginsAnew = adventure != lastAdventure;
      lastAdventure = adventure;
      ++seen;

      const bool isLesson = seen <= lessons + 1;
      if (!isLesson && !beginsAnew) {
        EXPECT_LE(force, step * strongest) << row.place() << ' ' << row.text("name");
      }
      strongest = beginsAnew ? force : std::max(strongest, force);
    }
  }
}

// The institute shows beside each attribute what the next level adds to it.
TEST(Tables, everyLevelOfAnArmRaisesAllItsAttributes) {
  int lastArm = 0;
  MilitaryProxy::Bonus lastBonus;
  for (Row row : ConfigDataManager::table(ConfigData::MilitaryLevelConfig)) {
    const int arm = row.num("type");
    if (arm != lastArm) lastBonus.clear();
    lastArm = arm;

    const MilitaryProxy::Bonus bonus = MilitaryProxy::getAttriTableByConfigInfo(row);
    for (auto [id, value] : bonus) EXPECT_GT(value, lastBonus[id]) << row.place() << " attribute " << id;
    lastBonus = bonus;
  }
}

// ---- texts

// The numbers of the texts that have a name in the sources.
std::map<std::string, int, std::less<>> namedTexts() {
  std::map<std::string, int, std::less<>> numbers;
  std::stringstream words(Files::readFile(inSource("src/game/words.h")));
  for (std::string line; std::getline(words, line);) {
    char name[64];
    int number = 0;
    if (std::sscanf(line.c_str(), "inline constexpr int %63s = %d;", name, &number) == 2) numbers[name] = number;
  }
  return numbers;
}

struct Arguments {
  std::string all, first;
  int furtherCount = 0;  // how many follow the first one
};

// The arguments of a call in a source. They begin behind its bracket.
Arguments argumentsAt(const std::string& source, size_t begin) {
  Arguments arguments;
  size_t end = begin;
  int openBrackets = 0;  // within the call's own
  for (; end < source.size(); ++end) {
    const char c = source[end];
    if (c == '(' || c == '{') ++openBrackets;
    if (c == ')' || c == '}') --openBrackets;
    if (openBrackets < 0) break;
    if (c == ',' && openBrackets == 0) ++arguments.furtherCount;
  }
  arguments.all = source.substr(begin, end - begin);
  arguments.first = arguments.all.substr(0, arguments.all.find(','));
  return arguments;
}

// The texts that the sources ask for, with as many values as they have placeholders.
TEST(Texts, everyTextThatIsAskedForExists) {
  constexpr std::string_view ofWords = "Words::";
  auto numberOf = [ofWords, numbers = namedTexts()](const std::string& asked) {
    if (!asked.starts_with(ofWords)) return std::stoi(asked);
    const auto named = numbers.find(asked.substr(ofWords.size()));
    return named == numbers.end() ? 0 : named->second;  // no text has the number 0
  };

  int calls = 0, callsByName = 0;
  for (const auto& file : fs::recursive_directory_iterator(inSource("src"))) {
    if (!file.is_regular_file()) continue;
    const std::string source = Files::readFile(file.path());
    for (std::string_view call : {"TextWords::get(", " say("}) {
      for (size_t at = source.find(call); at != source.npos; at = source.find(call, at + 1)) {
        const Arguments arguments = argumentsAt(source, at + call.size());
        const std::string& asked = arguments.first;
        const bool isNamed = asked.starts_with(ofWords);
        const bool isNumber = !asked.empty() && asked.find_first_not_of("0123456789") == asked.npos;
        if (!isNamed && !isNumber) continue;  // worked out while running

        const Row row = ConfigDataManager::find(ConfigData::TextWords, numberOf(asked));
        const std::string_view text = row.text("text");
        EXPECT_TRUE(row) << file.path() << ": " << arguments.all;
        EXPECT_EQ(std::count(text.begin(), text.end(), '{'), arguments.furtherCount)
            << file.path() << ": " << arguments.all << ": " << text;
        ++calls;
        callsByName += isNamed;
      }
    }
  }
  EXPECT_GT(calls, 0);
  EXPECT_GT(callsByName, 0);
}

}  // namespace
