// What the stand-in server's world promises comes true: items do something, deeds count, prizes are paid.
#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/battle_type.h"
#include "game/item_config.h"
#include "game/proxy/events/parts_god_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/war/battle_report.h"
#include "game/stand_in/stand_in_test.h"
#include "platform/core/rich_text.h"
#include "server/activities.h"
#include "server/fight.h"
#include "server/modules/player/honours.h"
#include "server/modules/war/towns.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

class PromisesTest : public StandInTest {
 protected:
  void live(int seconds) {  // in steps: rounds are fought while somebody is there
    for (constexpr int step = 10; seconds > 0; seconds -= step) passTime(step);
  }
  Json letter(const std::string& title) {  // returns the letter's id; null: there is none
    const Json all = ask(160000);
    for (const Json& mail : all["mails"])
      if (mail["title"] == title) return mail["id"];
    return {};
  }
};

// Whether a message tells more than the item's own count, the tasks and the time until the next use: then the item has
// an effect.
bool isEffect(int item, int command, const Json& message) {
  if (command == 190000 || command == 90009) return false;
  if (command != 20002 && command != 20007) return true;
  for (const auto& [list, entries] : message.items()) {
    for (const Json& entry : entries.is_array() ? entries : Json::array())
      if (list != "itemList" || entry["typeid"] != item) return true;
  }
  return false;
}

TEST_F(PromisesTest, whoHasPassedInTheExpeditionHasWonThere) {
  const Json told = ask(60100);
  Json passes = told["nearPass"];
  passes.push_back(told["firstPass"]);
  for (const Json& one : passes) {
    EXPECT_EQ(world_.shared.of<KeptFights>().at(one["battleId"]).report()["rc"], int(BattleReport::LEFT_WON))
        << one["name"];
  }
}

TEST_F(PromisesTest, everyUsableItemDoesSomething) {
  constexpr int renameRole = 33, renameLegion = 34, untilNext = 700;
  const std::string other = world_.cast.others()[0].name;
  for (int token : {4001, 4002}) player_.add({Kind::Item, token, 1});
  for (Row item : ConfigDataManager::table(ConfigData::ItemConfig)) {
    if (item.num("use") == 0) continue;
    SCOPED_TRACE(std::string(item.text("name")));
    int id = item.num("ID");
    int command = 90001;
    Json request{{"typeId", id}, {"num", 1}};
    switch (item.num("type")) {
      case ItemType::FIND_CITY:
      case ItemType::FIND_TEAMS:
        command = 80006;
        request["name"] = other;
        break;
      case ItemType::CHALLENGE:
        command = 90004;
        request["name"] = other;
        break;
      case renameRole:
      case renameLegion:
        command = 90004;
        request["name"] = "新名" + std::to_string(id % 100);
        break;
      case ItemType::BROADCAST:
        command = 90006;
        request["mess"] = "天下太平";
        break;
      case ItemType::RED_PACKET:
        command = 540000;
        request = {{"itemId", id}, {"channel", 1}, {"name", ""}};
        break;
      case ItemType::CONTRIBUTION:
        command = 90007;
        break;
      case ItemType::MOVE_CITY:
        command = 80011;
        break;
      default:
        break;
    }
    if (item.num("cdgroup") != 0) passTime(untilNext);
    player_.add({Kind::Item, id, 1});
    ask(190000);  // tells of all that was new until now
    Json who = player_.info;
    constexpr int asksFirst = 1;  // another effect would end
    auto said = world_.handle(command, request);
    if (said.front().second["rs"] == asksFirst) said = world_.handle(command, request);
    EXPECT_EQ(said.front().second["rs"], 0);
    bool tellsPlace = said.front().second.contains("x");
    said.pop_front();
    EXPECT_TRUE(tellsPlace || who != player_.info ||
                std::ranges::any_of(said, [id](const auto& one) { return isEffect(id, one.first, one.second); }));
  }
}

// The things that a text speaks of.
struct Word {
  const char* text;
  bool (*means)(const RewardItem& gift);
};

bool isOfType(const RewardItem& gift, int type) {
  return gift.power == Kind::Item && ConfigDataManager::find(ConfigData::ItemConfig, gift.typeid_).num("type") == type;
}

template <int... ids>
bool isItem(const RewardItem& gift) {
  return gift.power == Kind::Item && ((gift.typeid_ == ids) || ...);
}

template <int first, int last = first>
bool isResource(const RewardItem& gift) {
  return gift.power == Kind::Resource && first <= gift.typeid_ && gift.typeid_ <= last;
}

template <int color>
bool isHero(const RewardItem& gift) {
  return gift.power == Kind::Hero &&
         ConfigDataManager::find(ConfigData::HeroConfig, gift.typeid_).num("color") == color;
}

template <int quality>
bool isPiece(const RewardItem& gift) {
  return gift.power == Kind::OrdnanceFragment &&
         ConfigDataManager::find(ConfigData::OrdnancePieceConfig, gift.typeid_).num("quality") == quality;
}

constexpr Word kWords[] = {
    {"资源", isResource<201, 205>},
    {"银两", isResource<201>},
    {"铁矿", isResource<202>},
    {"木材", isResource<203>},
    {"石料", isResource<204>},
    {"粮食", isResource<205>},
    {"元宝", isResource<206>},
    {"体力", isResource<102>},
    {"加速", [](const RewardItem& gift) { return isOfType(gift, 3); }},
    {"养成材料", isItem<4012, 4045>},
    {"将星玉", isItem<4045>},
    {"武将升星的材料", [](const RewardItem& gift) { return isItem<4045>(gift) || gift.power == Kind::HeroFragment; }},
    {"战法秘籍", isItem<4012>},
    {"武将名帖", isItem<4229, 4230>},
    {"名将名帖", isItem<4230>},
    {"武将宝箱", isItem<2053, 2054>},
    {"军师所需的材料", isItem<4023, 4024, 4025>},
    {"强化或改造军械的材料", isItem<4015, 4016, 4017, 4018, 4019, 4020>},
    {"绿色武将", isHero<2>},
    {"蓝色武将", isHero<3>},
    {"紫色武将", [](const RewardItem& gift) { return isHero<4>(gift) || gift.power == Kind::HeroFragment; }},
    {"武将吕布", [](const RewardItem& gift) { return gift.power == Kind::Hero && gift.typeid_ == 18; }},
    {"武将赵云", [](const RewardItem& gift) { return gift.power == Kind::Hero && gift.typeid_ == 17; }},
    {"蓝色军械碎片", isPiece<3>},
    {"紫色军械碎片", isPiece<4>},
    {"刀兵", [](const RewardItem& gift) { return gift.power == Kind::Soldier && gift.typeid_ / 100 == 1; }},
    {"骑兵", [](const RewardItem& gift) { return gift.power == Kind::Soldier && gift.typeid_ / 100 == 2; }},
    {"士兵", [](const RewardItem& gift) { return gift.power == Kind::Soldier; }}};

TEST_F(PromisesTest, aBoxHoldsWhatItsTextSpeaksOf) {
  struct Box {
    int id;
    std::string text;
  };
  std::vector<Box> boxes;
  for (const auto& [id, gifts] : world_.data.items["gifts"].items()) {
    if (Row item = ConfigDataManager::find(ConfigData::ItemConfig, std::stoi(id)))
      boxes.push_back({item.num("ID"), std::string(item.text("info"))});
  }
  for (Row blessing : ConfigDataManager::table(ConfigData::CollectBlessConfig))
    boxes.push_back({blessing.num("rewardID"), std::string(blessing.text("info"))});
  for (Row box : ConfigDataManager::table(ConfigData::VipBoxConfig)) {
    const int item = box.cells<RewardItem>("reward").at(0).typeid_;
    boxes.push_back({item, std::string(box.text("info"))});
    for (Row line : ConfigDataManager::table(ConfigData::VipBoxTipsConfig)) {  // "name: what is in it"
      if (line.text("info").starts_with(ConfigDataManager::find(ConfigData::ItemConfig, item).text("name")))
        boxes.push_back({item, std::string(line.text("info"))});
    }
  }
  constexpr size_t blessings = 4, nobleBoxes = 6;
  EXPECT_GT(boxes.size(), blessings + 2 * nobleBoxes);
  for (const auto& [id, text] : boxes) {
    SCOPED_TRACE(text);
    std::vector<RewardItem> all;
    for (const Json& gifts : world_.data.items["gifts"][std::to_string(id)])
      for (const Json& gift : gifts) all.push_back({gift[0], gift[1], gift[2]});
    for (const auto& [word, means] : kWords)
      EXPECT_TRUE(text.find(word) == std::string::npos || std::ranges::any_of(all, means)) << word;
  }
}

// "战役第1章闻喜首胜", "将魂来源：匈奴远征、酒馆兑换": these places bring him, and no other of their kind does.
TEST_F(PromisesTest, heroesComeFromWhereTheirCardSays) {
  using Things = std::set<std::pair<int, int>>;
  auto drops = [](Things& all, const Row& row) {
    for (const char* column : {"firstDropID", "regularDropID"})
      if (row.has(column)) all.insert({row.cell<RewardItem>(column).power, row.cell<RewardItem>(column).typeid_});
  };
  std::map<std::string, Things> sources;
  for (Row stage : ConfigDataManager::table(ConfigData::EventConfig))
    drops(sources[fmt::format("战役第{}章{}", stage.num("chapter") % 100, stage.text("name"))], stage);
  for (Row stage : ConfigDataManager::table(ConfigData::AdventureEventConfig)) {
    if (Row adventure = ConfigDataManager::find(ConfigData::AdventureConfig, stage.num("chapter")))
      drops(sources[std::string(adventure.text("name"))], stage);
  }
  auto add = [](Things& all, const Json& gift) { all.emplace(gift[0].get<int>(), gift[1].get<int>()); };
  for (const Json& prize : world_.data.tavern["banquet"]) add(sources["酒馆寻访"], prize);
  for (const Json& prize : world_.data.tavern["feast"]) add(sources["酒馆盛宴"], prize);
  for (Row offer : ConfigDataManager::table(ConfigData::DrinkChangeConfig)) {
    const RewardItem target = offer.cells<RewardItem>("target").at(0);
    sources["酒馆兑换"].insert({target.power, target.typeid_});
    if (target.power != Kind::Item) continue;
    const std::string card(ConfigDataManager::find(ConfigData::ItemConfig, target.typeid_).text("name"));
    for (const Json& gift : world_.data.items["gifts"][std::to_string(target.typeid_)])
      add(sources["酒馆兑换" + card], gift[0]);
  }
  int checked = 0;
  for (Row hero : ConfigDataManager::table(ConfigData::HeroShowConfig)) {
    for (const char* column : {"getinfo", "pieceGetInfo"}) {
      if (!hero.has(column)) continue;
      std::string text = hero.cells<RichLine>(column).at(0).at(0).text;
      if (text.starts_with("可提供")) continue;
      const bool isSoul = text.starts_with("将魂来源：");
      if (isSoul) text = text.substr(std::string("将魂来源：").size());
      std::set<std::string> told, given;
      for (const std::string& place : StringUtils::split(text, "、"))
        if (place != "集齐将魂招募") told.insert(place.substr(0, place.find("首胜")));
      for (const auto& [place, things] : sources)
        if (things.contains({isSoul ? Kind::HeroFragment : Kind::Hero, hero.num("ID")})) given.insert(place);
      EXPECT_EQ(told, given) << hero.text("name");
      checked += int(told.size());
    }
  }
  EXPECT_GT(checked, 40);
}

TEST_F(PromisesTest, advisersWhoCanBeRecruitedCome) {
  std::set<int> come;
  for (const char* pool : {"gold", "silver"})
    for (const Json& adviser : world_.data.advisers[pool]) come.insert(adviser.get<int>());
  for (Row adviser : ConfigDataManager::table(ConfigData::CounsellorConfig)) {
    EXPECT_EQ(come.contains(adviser.num("ID")), adviser.text("getinfo").find("招募") != std::string_view::npos)
        << adviser.text("name");
  }
}

// "使用后获得银两2000", "4小时内铁矿的基础产量提高20%", "减少1小时的建造时间", "内有50元宝".
TEST_F(PromisesTest, anItemDoesAsMuchAsItsTextSays) {
  constexpr int boost = 4, haste = 3, minutes = 60, day = 24;
  for (Row item : ConfigDataManager::table(ConfigData::ItemConfig)) {
    const int id = item.num("ID");
    const int type = item.num("type");
    const std::string text(item.text("info")), key = std::to_string(id);
    const Json& gifts = world_.data.items["gifts"];
    const Json& boosts = world_.data.items["boosts"];
    std::set<double> does;
    if (boosts.contains(key)) {
      const double hours = boosts[key]["hours"];
      does = {boosts[key]["percent"], hours, hours * minutes, hours / day};
    } else if (type == haste) {
      const double time = item.cells<std::vector<int>>("effect").at(0).at(0);
      does = {time, time / minutes, time / minutes / day};
    } else if (gifts.contains(key)) {
      for (const Json& one : gifts[key])
        for (const Json& gift : one) does.insert(gift[2].get<double>());
    } else if (type == 1) {
      for (const AttrCell& cell : item.cells<AttrCell>("effect")) does.insert(double(cell.value));
    } else if (type == ItemType::RED_PACKET) {
      does = {double(ConfigDataManager::find(ConfigData::RedPacketConfig, itemEffect(id)).cell<RewardItem>("sum").num)};
    } else {
      does = {double(itemEffect(id))};
    }
    EXPECT_TRUE(type != boost || boosts.contains(key)) << text;
    for (size_t at = 0; (at = text.find_first_of("0123456789", at)) != std::string::npos;) {
      size_t length = 0;
      EXPECT_TRUE(does.contains(std::stod(text.substr(at), &length))) << text;
      at += length;
    }
  }
}

TEST_F(PromisesTest, everyBandOfTheProvincialExamCanBeReached) {
  constexpr int opens = 240;
  passTime(opens);
  const Json questions = ask(370001)["testIds"];
  int points = 0;
  for (size_t i = 0; i < questions.size(); ++i) {
    Row question = ConfigDataManager::find(ConfigData::JuniorQuConfig, questions[i].get<int>());
    points = ask(370002, {{"sort", i + 1}, {"answer", question.num("trueAnswerId")}})["integral"];
    passTime(2);
  }
  int best = 0;
  Row exam = ConfigDataManager::find(ConfigData::JuniorExamConfig, 1);
  int group = ConfigDataManager::find(ConfigData::CurrentRankingConfig, exam.num("rankingID")).num("integralreward");
  for (Row band : ConfigDataManager::filter(ConfigData::CIntegralRewardConfig, {{"integralreward", group}}))
    best = std::max(best, band.num("integral1"));
  EXPECT_GE(points, best);

  // A player who has finished the exam uses no more time, and of equals the quicker one is better.
  auto own = [this] {
    const Json list = ask(370003)["infos"];
    for (size_t i = 1; i < list.size(); ++i)
      EXPECT_TRUE(list[i - 1]["value"] != list[i]["value"] || list[i - 1]["time"] <= list[i]["time"]);
    return *std::ranges::find_if(list, [&](const Json& one) { return one["name"] == player_.info["name"]; });
  };
  const int used = own()["time"];
  EXPECT_EQ(used, 2 * int(questions.size() - 1));
  passTime(200);
  EXPECT_EQ(own()["time"], used);
}

// "积分达到50且主公等级达到10级方可上榜，仅展示前10名"
TEST_F(PromisesTest, rankingsShowWhoTheySay) {
  int rankings = 0;
  const Json snapshot = ask(LOGIN_SNAPSHOT);
  for (const Json& activity : snapshot["limitActivitys"]) {
    if (activity["rankId"] == 0 || activity["uitype"] == ActivityDefine::LIMIT_LEGIONRICH_ID) continue;
    SCOPED_TRACE(activity["name"]);
    Row rules = ConfigDataManager::find(ConfigData::CurrentRankingConfig, activity["rankId"].get<int>());
    const Json list = ask(230019, {{"activityid", activity["activityId"]}})["activityRankInfos"];
    EXPECT_LE(int(list.size()), rules.num("number"));
    for (const Json& one : list) {
      EXPECT_GE(one["rankValue"], rules.num("ntegralcondition"));
      EXPECT_GE(one["level"], rules.num("levelcondition"));
    }
    ++rankings;
  }
  EXPECT_GT(rankings, 5);
}

TEST_F(PromisesTest, aPlaceInPowerIsPaidAsItIsNow) {
  constexpr int ranking = 106, last = 6;
  const Json claim{{"activityId", ranking}, {"effectId", last}, {"sort", last}};  // claims the row of another place
  const int64_t gold = player_.attr(Power::POWER_gold);
  EXPECT_EQ(ask(230001, claim)["rs"], 0);
  EXPECT_GT(player_.attr(Power::POWER_gold), gold);
  EXPECT_NE(ask(230001, claim)["rs"], 0);
}

TEST_F(PromisesTest, exploitsCountTheirOwnDeedAsOftenAsTheyMayBeDone) {
  ask(190000);
  player_.didTimes(Player::DONATE, 11);
  player_.didTimes(Player::WIN_ON_MAP, 3);
  player_.didTimes(Player::ARENA, 2);
  ask(190000);
  struct Case {
    int id, num, times;
  } cases[] = {{12, 5, 2}, {14, 0, 3}, {2, 2, 0}, {9, 0, 0}};
  Json all = ask(190000)["taskInfos"];
  for (auto [id, num, times] : cases) {
    SCOPED_TRACE(id);
    auto task = std::ranges::find_if(
        all, [id](const Json& one) { return one["tableType"] == TaskInfo::EXPLOIT && one["typeId"] == id; });
    ASSERT_NE(task, all.end());
    EXPECT_EQ((*task)["num"], num);
    EXPECT_EQ((*task)["finishTimes"], times);
  }
}

TEST_F(PromisesTest, rankingsOfActivitiesAreTheirOwnAndArePaidByMail) {
  std::set<int> rankings{2, 3, 4, 5, 6, 9, 14, 25};  // those of the boss, the exams, the rebels and the wars
  const Json snapshot = ask(LOGIN_SNAPSHOT);
  for (const Json& activity : snapshot["limitActivitys"]) {
    if (int ranking = activity["rankId"]) {
      EXPECT_TRUE(rankings.insert(ranking).second) << activity["name"];
    }
  }
  player_.part(PENDANTS) = Json::array();
  player_.add(Power::POWER_gold, 1'000'000);
  for (int i = 0; i < 40; ++i) ask(230017, {{"type", int(ForgingProxy::TEN)}});
  constexpr int forging = 801, minute = 60;
  world_.activities->plan(forging, 0, minute);
  passTime(minute + 1);
  Json prize = letter("神兵天降排名奖励");
  ASSERT_FALSE(prize.is_null());
  EXPECT_TRUE(letter("精绝古城排名奖励").is_null());
  constexpr int ofTheFirst = 119;
  EXPECT_EQ(player_.part(PENDANTS), Json({ofTheFirst}));
  int64_t pieces = player_.held(Kind::OrdnanceFragment, 301);
  EXPECT_EQ(ask(160006, {{"mailId", prize}})["rs"], 0);
  EXPECT_GT(player_.held(Kind::OrdnanceFragment, 301), pieces);
}

TEST_F(PromisesTest, anExamsRewardThatNobodyTookComesByMail) {
  constexpr int opens = 240, aDay = 86'400;
  passTime(opens);
  Json questions = ask(370001)["testIds"];
  ASSERT_FALSE(questions.empty());
  for (size_t i = 0; i < questions.size(); ++i) {
    Row question = ConfigDataManager::find(ConfigData::JuniorQuConfig, questions[i].get<int>());
    ask(370002, {{"sort", i + 1}, {"answer", question.num("trueAnswerId")}});
  }
  EXPECT_EQ(ask(370000)["info"]["hasReward"], 1);
  EXPECT_TRUE(letter("乡试奖励补发").is_null());
  passTime(aDay - opens);
  EXPECT_EQ(ask(370000)["info"]["hasReward"], 1) << "an exam comes once a day";
  passTime(opens + 1);
  EXPECT_FALSE(letter("乡试奖励补发").is_null());
}

TEST_F(PromisesTest, aChestOfALordCityIsKeptUntilTheNextOneTakesItsPlace) {
  constexpr int toTheFirst = 620, rest = 290, toTheNextOpening = 430, gathers = 120;
  auto chests = [this] { return ask(LOGIN_SNAPSHOT)["cityBattleReward"]; };
  auto fight = [this] {
    const Json men{{"post", 1}, {"typeid", 104}, {"num", 800}};
    EXPECT_EQ(ask(360021, {{"cityId", 2}, {"infos", Json::array({men})}})["rs"], 0);
    live(rest);
  };
  live(toTheFirst);
  fight();
  EXPECT_EQ(chests(), 1);
  live(toTheNextOpening);
  EXPECT_EQ(chests(), 1);
  EXPECT_TRUE(letter("郡城争夺奖励补发").is_null());
  live(gathers);
  fight();
  EXPECT_EQ(chests(), 1);
  EXPECT_FALSE(letter("郡城争夺奖励补发").is_null());
}

TEST_F(PromisesTest, aLegionIsAsStrongInTheVoteAsInTheList) {
  ask(LOGIN_SNAPSHOT);
  std::map<std::string, int64_t> listed;
  const Json legions = ask(220100)["shortInfos"];
  const Json votes = ask(360017, {{"cityId", 1}})["voteInfos"];
  for (const Json& one : legions) listed[one["name"]] = one["capacity"];
  ASSERT_FALSE(votes.empty());
  for (const Json& one : votes) EXPECT_EQ(one["capacity"], listed[one["legionName"]]) << one["legionName"];
}

TEST_F(PromisesTest, yesterdaysArenaRewardComesByMail) {
  EXPECT_EQ(ask(200005)["rs"], 0);
  world_.beginDay();
  world_.beginDay();  // a day on which the player wasn't there changes nothing
  EXPECT_TRUE(letter("演武场奖励补发").is_null());
  world_.beginDay();
  EXPECT_FALSE(letter("演武场奖励补发").is_null());
  EXPECT_EQ(ask(200005)["rs"], 0);
}

TEST_F(PromisesTest, boxesOfTheDayThatNobodyOpenedComeByMail) {
  auto boxes = [this] { return ask(LOGIN_SNAPSHOT)["militaryExploitInfo"]["rewardNum"].get<int>(); };
  EXPECT_GT(boxes(), 0);
  world_.beginDay();
  EXPECT_EQ(boxes(), 0);
  EXPECT_FALSE(letter("今日战功奖励补发").is_null());
}

TEST_F(PromisesTest, whatPaymentsHaveEarnedComesByMailWhenItCanNoLongerBeTaken) {
  constexpr int fortune = 852, fortunesPrice = 98;
  ask(240000, {{"cdkey", "pay648"}});
  EXPECT_TRUE(letter("每日活动奖励补发").is_null());
  world_.beginDay();
  EXPECT_FALSE(letter("每日活动奖励补发").is_null());
  ask(240000, {{"cdkey", "pay" + std::to_string(fortunesPrice)}});
  world_.activities->plan(fortune, 0, 2);
  passTime(70);
  EXPECT_FALSE(letter("招财转运奖励补发").is_null());
}

TEST_F(PromisesTest, regularActivitiesComeRoundAgainAndAreAsAtFirst) {
  constexpr int sale = 107;
  constexpr int days = 3 * 86'400, aDay = 86'400;
  auto listed = [this] {
    std::vector<int> all;
    const Json snapshot = ask(LOGIN_SNAPSHOT);
    for (const Json& activity : snapshot["activitys"]) all.push_back(activity["activityId"]);
    return all;
  };
  auto buy = [&] { return ask(230001, {{"activityId", sale}, {"effectId", 2}, {"sort", 2}})["rs"].get<int>(); };
  player_.add(Power::POWER_gold, 1000);
  const std::vector<int> all = listed();
  passTime(days - 10);
  EXPECT_EQ(buy(), 0);
  EXPECT_NE(buy(), 0) << "one a day";
  passTime(20);
  EXPECT_EQ(listed().size(), all.size() - 3);
  EXPECT_NE(buy(), 0);
  passTime(aDay);
  EXPECT_EQ(listed(), all);
  EXPECT_EQ(buy(), 0);
}

TEST_F(PromisesTest, limitedActivitiesComeRoundAgain) {
  constexpr int week = 7 * 86'400;
  constexpr int rest = 2 * 3600;
  auto count = [this] { return ask(LOGIN_SNAPSHOT)["limitActivitys"].size(); };
  const size_t all = count();
  EXPECT_GT(all, 20u);
  passTime(week + 70);
  EXPECT_EQ(count(), 0u);
  passTime(rest);
  EXPECT_EQ(count(), all);
}

TEST_F(PromisesTest, whoKillsStandsInTheRankingOfKills) {
  constexpr int kills = 8, guards = 3001, men = 6;
  auto own = [this] {
    const Json lists = ask(210000)["rankListInfo"];
    return std::ranges::find_if(lists, [](const Json& list) { return list["typeId"] == kills; })->at("myRank");
  };
  ask(LOGIN_SNAPSHOT);
  const int64_t before = own()["rankValue"];
  EXPECT_EQ(own()["rank"], 2) << "as in fighting power";
  const Json team{{{"post", 1}, {"typeid", 104}, {"num", 800}}};
  EXPECT_EQ(ask(50000, {{"type", BattleType::kill}, {"id", guards}, {"infos", team}})["rc"], 0);
  EXPECT_EQ(own()["rankValue"], before + men);
}

TEST_F(PromisesTest, aNewNameKeepsWhatWasWonUnderTheOldOne) {
  constexpr int token = 3331;
  const Json team = fullTeam(104, 800);
  live(10);
  EXPECT_EQ(ask(320003, {{"members", team}})["rs"], 0);
  live(20);
  EXPECT_EQ(ask(320001)["rs"], 0);
  auto damage = [this] { return ask(320000)["myDamage"].get<int64_t>(); };
  auto lord = [this] { return ask(360011, {{"cityId", 1}})["host"]["hostCommander"].get<std::string>(); };
  const int64_t before = damage();
  EXPECT_GT(before, 0);
  EXPECT_EQ(lord(), player_.info["name"].get<std::string>());
  player_.add({Kind::Item, token, 1});
  ASSERT_EQ(ask(90004, {{"typeId", token}, {"name", "子龙"}})["rs"], 0);
  EXPECT_EQ(damage(), before);
  EXPECT_EQ(lord(), "子龙");
}

TEST_F(PromisesTest, whatIsShownInTheChatIsSeenAfterTheNextLogin) {
  constexpr int share = 250000, item = 1034, ofItem = 8, toWorld = 1, toLegion = 2, newName = 3351;
  for (int channel : {toWorld, toLegion})
    EXPECT_EQ(ask(share, {{"type", ofItem}, {"shareType", channel}, {"typeId", item}})["rs"], 0);
  player_.add({Kind::Item, newName, 1});
  ASSERT_EQ(ask(90004, {{"typeId", newName}, {"name", "新盟"}})["rs"], 0);
  ask(LOGIN_SNAPSHOT);
  Clock::step(2);
  const auto said = world_.poll();
  EXPECT_EQ(std::ranges::count_if(said,
                                  [](const auto& one) {
                                    return one.first == share && one.second.contains("itemInfo") &&
                                           one.second["itemInfo"]["typeid"] == item;
                                  }),
            2);
}

TEST_F(PromisesTest, placesInContestsArePaidByMail) {
  const Json team = fullTeam(104, 800);
  live(10);
  EXPECT_EQ(ask(320003, {{"members", team}})["rs"], 0);
  EXPECT_EQ(ask(320008, {{"type", 1}})["rs"], 0);  // the team attacks by itself
  live(120);
  EXPECT_EQ(ask(330003, {{"type", 0}, {"fightInfos", team}, {"fightTeamCapacity", "900000"}})["rs"], 0);
  live(330);
  for (const char* title : {"讨伐魔王排名奖励", "同盟混战个人战绩排名奖励", "同盟混战同盟战绩排名奖励"}) {
    SCOPED_TRACE(title);
    Json prize = letter(title);
    ASSERT_FALSE(prize.is_null());
    auto said = world_.handle(160006, {{"mailId", prize}});
    EXPECT_EQ(said.front().second["rs"], 0);
    EXPECT_TRUE(std::ranges::any_of(said, [](const auto& one) { return one.first == 20007; }));
  }
}

TEST_F(PromisesTest, theExpeditionPaysForItsLayers) {
  constexpr int stages = 11, aStage = 30;  // seconds
  EXPECT_EQ(ask(60101)["rs"], 0);
  EXPECT_EQ(ask(60102)["rs"], 0);
  passTime(stages * aStage + 1);
  const Json rewards = ask(60103)["rewards"];
  std::map<std::pair<int, int>, int64_t> gained, promised;
  for (const Json& one : rewards) gained[{one["power"], one["typeid"]}] += one["num"].get<int64_t>();
  for (Row layer : ConfigDataManager::table(ConfigData::XiyuSpConfig)) {
    for (int id : layer.num("layer") <= stages ? layer.cells<int>("reward") : std::vector<int>()) {
      for (const RewardItem& item :
           ConfigDataManager::find(ConfigData::FixRewardConfig, id).cells<RewardItem>("reward"))
        promised[{item.power, item.typeid_}] += item.num;
    }
  }
  EXPECT_GT(promised.size(), 2);
  for (const auto& [thing, num] : promised) EXPECT_GE(gained[thing], num) << thing.first << ' ' << thing.second;

  // A letter tells what a sweep has brought that ends by itself.
  EXPECT_EQ(ask(60101)["rs"], 0);
  EXPECT_EQ(ask(60102)["rs"], 0);
  passTime(stages * aStage + 1);
  EXPECT_EQ(ask(60100)["ismop"], 0);
  const Json told = letter("扫荡收获");
  ASSERT_FALSE(told.is_null());
  EXPECT_EQ(ask(160001, {{"id", told}})["info"]["reward"], rewards);
}

// Titles go to the lord of a city when its war ends, and to the leader of a great legion each day.
TEST_F(PromisesTest, titlesAndFramesGoToWhoHasEarnedThem) {
  world_.shared.of<Honours>() = {};
  auto wears = [this](int title) {
    const Json snapshot = ask(LOGIN_SNAPSHOT);
    auto has = [&](const char* list, const char* key) {
      return std::ranges::any_of(snapshot[list], [&](const Json& one) { return one[key] == title; });
    };
    EXPECT_EQ(has("titleInfos", "id"), has("frameInfos", "frameId"));
    return has("titleInfos", "id");
  };
  constexpr int untilOccupied = 100;
  constexpr struct {
    int opens, war, title;
  } cases[] = {{480, 205, 2}, {720, 207, 9}};
  int64_t now = 0;
  for (auto [opens, war, title] : cases) {
    SCOPED_TRACE(title);
    passTime(opens + 1 - now);
    EXPECT_FALSE(wears(title));
    passTime(untilOccupied);
    now = opens + 1 + untilOccupied;
    for (const auto& over : world_.onActivity.at(war)) over(false);
    EXPECT_TRUE(wears(title));
  }
  constexpr int popular = 6;
  EXPECT_FALSE(wears(popular));
  world_.beginDay();
  EXPECT_TRUE(wears(popular));
}

// "主公20级开放": before that nothing calls him there.
TEST_F(PromisesTest, warsOpenWithTheLevelThatIsSaid) {
  constexpr int disabled = 2;
  int checked = 0;
  auto stateAt = [this](int level, const Json& name) {
    player_.add(Power::POWER_level, level - player_.attr(Power::POWER_level));
    const Json infos = ask(310000)["infos"];
    return (*std::ranges::find(infos, name, [](const Json& info) { return info["name"]; }))["state"];
  };
  for (Row function : ConfigDataManager::table(ConfigData::NewFunctionOpenConfig)) {
    for (const Json& activity : world_.data.timetable["activities"]) {
      const Json& name = activity["info"]["name"];
      if (name != function.text("name")) continue;
      EXPECT_EQ(stateAt(function.num("need") - 1, name), disabled) << name;
      EXPECT_NE(stateAt(function.num("need"), name), disabled) << name;
      ++checked;
    }
  }
  EXPECT_EQ(checked, 3);
}

TEST_F(PromisesTest, whoRisesHasAGiftEveryFewLevels) {
  constexpr int gifts = 111;
  auto waiting = [this] {
    const Json snapshot = ask(LOGIN_SNAPSHOT);
    auto all = std::ranges::find_if(snapshot["activitys"], [](const Json& one) { return one["activityId"] == gifts; });
    return std::ranges::count_if((*all)["effectInfos"], [](const Json& row) { return row["iscanget"] == 1; });
  };
  player_.add(Power::POWER_level, 25 - player_.attr(Power::POWER_level));
  ask(190000);
  EXPECT_EQ(waiting(), 4);
  Json claim{{"activityId", gifts}, {"effectId", 4}, {"sort", 4}};
  EXPECT_EQ(ask(230001, claim)["rs"], 0);
  EXPECT_NE(ask(230001, claim)["rs"], 0);
  player_.add(Power::POWER_level, 5);
  ask(190000);
  EXPECT_EQ(waiting(), 4);
}

TEST_F(PromisesTest, whatALegionWinsIsItsMembersUntilItIsDissolved) {
  auto spoils = [this] {
    int sum = 0;
    const Json stores = ask(220016);
    for (const Json& one : stores["list"]) sum += one["number"].get<int>();
    return sum;
  };
  int before = spoils();
  player_.did(Player::TAKE_TOWN);
  ask(190000);
  EXPECT_GT(spoils(), before);

  const std::string own = player_.info["legionName"];
  auto holds = [&] { return world_.shared.of<Towns>().heldBy(own); };
  ASSERT_GT(holds(), 0);
  Json members = ask(220016)["memberInfos"];
  for (const Json& one : members)
    if (one["id"] != player_.info["playerId"]) ask(220201, {{"id", one["id"]}, {"type", 1}});
  ASSERT_EQ(ask(220503)["rs"], 0);
  EXPECT_EQ(holds(), 0);
}

// What the shop sells costs the same wherever else it is sold, and where gold stands in for it.
TEST_F(PromisesTest, anItemHasOnePrice) {
  auto priceOf = [](int item) {
    return ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", item}, {"num", 1}}).num("goldprice", 0);
  };
  for (Row offer : ConfigDataManager::table(ConfigData::FillListConfig)) {
    if (int price = priceOf(offer.num("itemID"))) {
      EXPECT_EQ(offer.num("price"), price) << offer.place();
    }
  }
  for (Row offer : ConfigDataManager::table(ConfigData::ShopRewardConfig)) {  // of an activity, which is for bargains
    const RewardItem& item = offer.cell<RewardItem>("commodity");
    if (int price = item.power == Kind::Item ? priceOf(item.typeid_) : 0) {
      EXPECT_LT(offer.num("saleCost"), price * item.num) << offer.place();
    }
  }
  for (Row draw : ConfigDataManager::table(ConfigData::PubPreciConfig)) {
    RewardItem token = draw.cells<RewardItem>("consume").at(0);
    constexpr int whole = 10;
    if (draw.num("discount") == whole) {
      EXPECT_EQ(draw.num("preci"), priceOf(token.typeid_) * token.num) << draw.place();
    }
  }
}

TEST_F(PromisesTest, missingSkillBooksCostWhatTheShopAsks) {
  constexpr int book = 4012;
  const Json skill = ask(120000)["skillInfos"][0];
  int needed = ConfigDataManager::find(ConfigData::SkillLevelConfig, {{"skilllevel", skill["level"].get<int>()}})
                   .cells<int>("itemneed")
                   .at(1);
  int price = ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", book}, {"num", 1}}).num("goldprice");
  player_.add({Kind::Item, book, -player_.held(Kind::Item, book)});
  int64_t gold = player_.attr(Power::POWER_gold);
  EXPECT_EQ(ask(120001, {{"skillId", skill["skillId"]}, {"type", 1}})["rs"], 0);
  EXPECT_EQ(gold - player_.attr(Power::POWER_gold), needed * price);
}

TEST_F(PromisesTest, severalPurchasesAtOnceCostTheirSum) {
  constexpr int firstTwo = 10 + 20;
  player_.add(Power::POWER_gold, firstTwo - player_.attr(Power::POWER_gold));
  EXPECT_LT(ask(550005, {{"buyCount", 3}})["rs"], 0);
  EXPECT_EQ(ask(550005, {{"buyCount", 2}})["rs"], 0);
}

TEST_F(PromisesTest, whatIsLeftOfABoughtPackIsThePlayers) {
  constexpr int page = 3401, pack = 10;
  player_.add(Power::POWER_gold, 100);
  player_.add({Kind::Item, page, 3 - player_.held(Kind::Item, page)});
  EXPECT_TRUE(player_.payOrBuy({{Kind::Item, page, 5}}));
  EXPECT_EQ(player_.held(Kind::Item, page), 3 + pack - 5);
}

TEST_F(PromisesTest, nobleBoxesHoldWhatTheyShow) {
  for (Row box : ConfigDataManager::table(ConfigData::VipBoxConfig)) {
    const Json& gifts = world_.data.items["gifts"][std::to_string(box.cells<RewardItem>("reward").at(0).typeid_)];
    std::set<Json> held;
    for (const Json& one : gifts) held.insert(one.begin(), one.end());
    for (const RewardItem& shown : box.cells<RewardItem>("showreward"))
      EXPECT_TRUE(held.contains({shown.power, shown.typeid_, shown.num})) << box.place() << ' ' << shown.typeid_;
  }
}

class BeginnersPromisesTest : public StandInTest {
 protected:
  BeginnersPromisesTest() : StandInTest("beginner") {}
};

TEST_F(BeginnersPromisesTest, eachOfTheFirstSevenDaysHasItsGift) {
  constexpr int feast = 105, week = 7;
  auto claim = [&](int row) { return ask(230001, {{"activityId", feast}, {"effectId", row}, {"sort", row}})["rs"]; };
  for (int today = 1; today <= week; ++today) {
    SCOPED_TRACE(today);
    ask(LOGIN_SNAPSHOT);
    int64_t gold = player_.attr(Power::POWER_gold);
    EXPECT_NE(claim(today + 1), 0);
    EXPECT_EQ(claim(today), 0);
    EXPECT_GE(player_.attr(Power::POWER_gold), gold);
    world_.beginDay();
  }
}

TEST_F(BeginnersPromisesTest, whatADailyTaskAsksForIsOpenToHim) {
  auto asks = [this](std::string_view deed) {
    const Json tasks = ask(190000)["taskInfos"];
    return std::ranges::any_of(tasks, [deed](const Json& task) {
      return task["tableType"] == TaskInfo::DAILY &&
             ConfigDataManager::find(ConfigData::DayMissionConfig, task["typeId"].get<int>()).text("name").find(deed) !=
                 std::string_view::npos;
    });
  };
  auto everAsks = [&](std::string_view deed) {
    bool isAsked = false;
    for (int draw = 0; draw < 9; ++draw) {
      isAsked |= asks(deed);
      player_.add(Power::POWER_gold, TaskProxy::DAILY_PRICE);
      EXPECT_EQ(ask(190002, {{"type", int(TaskProxy::DailyAction::REFRESH)}})["rs"], 0);
    }
    return isAsked;
  };
  EXPECT_FALSE(everAsks("演武场"));
  EXPECT_TRUE(everAsks("升级建筑"));
  player_.add(Power::POWER_level, 15);
  EXPECT_TRUE(everAsks("演武场"));
}

class NewcomersPromisesTest : public StandInTest {
 protected:
  NewcomersPromisesTest() : StandInTest("newcomer") {}
};

TEST_F(NewcomersPromisesTest, theFirstPaymentBringsTheHeroAndEachNobleLevelItsGift) {
  constexpr int sunCe = 24, nobleGift = 2055, firstRecharge = 101;
  ask(240000, {{"cdkey", "pay6"}});
  EXPECT_EQ(player_.held(Kind::Item, nobleGift), player_.attr(Power::POWER_vipLevel));
  EXPECT_GT(player_.attr(Power::POWER_vipLevel), 0);
  int64_t before = player_.held(Kind::Hero, sunCe);
  ask(230001, {{"activityId", firstRecharge}, {"effectId", 1}, {"sort", 1}});
  EXPECT_EQ(player_.held(Kind::Hero, sunCe), before + 1);
}

}  // namespace
