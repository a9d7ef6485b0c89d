// What the stand-in server's world promises comes true: items do something, deeds count, prizes are paid.
#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/battle_type.h"
#include "game/item_config.h"
#include "game/proxy/events/parts_god_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/battle_report.h"
#include "game/stand_in/stand_in_test.h"
#include "platform/core/rich_text.h"
#include "server/activities.h"
#include "server/modules/player/honours.h"
#include "server/modules/war/towns.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

constexpr int kArtManual = 4012, kStarJade = 4045;               // items
constexpr int kBringsResources = 1, kSpeedsUp = 3, kBoosts = 4;  // types of items
constexpr int kInfantryGrade4 = 104;                             // a kind of soldiers
constexpr int kDay = 86'400;
constexpr int kExamOpens = 240;  // seconds from the world's beginning

class PromisesTest : public StandInTest {
 protected:
  explicit PromisesTest(const std::string& account = "veteran") : StandInTest(account) {}

  Json idOfLetter(const std::string& title) {  // null: there is none
    const Json answer = ask(MailProxy::ASK_MAILS);
    const Json* mail = answer["mails"].lookUp("title", title);
    return mail ? mail->at("id") : Json();
  }
  bool hasLetter(const std::string& title) { return !idOfLetter(title).is_null(); }

  // Takes or buys what a row of a regular activity offers. Returns the result: 0 is granted.
  int claim(int activity, int row) {
    const size_t gainsBefore = player_.gained.size();
    const int rs = ask(ActivityProxy::CLAIM, {{"activityId", activity}, {"effectId", row}, {"sort", row}})["rs"];
    EXPECT_EQ(player_.gained.size() > gainsBefore, rs == 0);
    return rs;
  }

  Json answerRightly(const Json& questions, size_t index) {
    Row question = ConfigDataManager::find(ConfigData::JuniorQuConfig, questions[index].get<int>());
    return ask(ProvincialExamProxy::ANSWER, {{"sort", index + 1}, {"answer", question.num("trueAnswerId")}});
  }
};

// ---- items

// The message with which the client uses an item. Some items also need a name or a text.
std::pair<int, Json> useOf(Row item, const std::string& otherPlayer) {
  constexpr int renameRole = 33, renameLegion = 34;  // types of items
  const int id = item.num("ID");
  Json request{{"typeId", id}, {"num", 1}};
  switch (item.num("type")) {
    case ItemType::FIND_CITY:
    case ItemType::FIND_TEAMS:
      request["name"] = otherPlayer;
      return {ItemProxy::FIND_PLAYER, request};
    case ItemType::CHALLENGE:
      request["name"] = otherPlayer;
      return {ItemProxy::USE_ITEM_WITH_NAME, request};
    case renameRole:
    case renameLegion:
      request["name"] = "新名" + std::to_string(id % 100);
      return {ItemProxy::USE_ITEM_WITH_NAME, request};
    case ItemType::BROADCAST:
      request["mess"] = "天下太平";
      return {ItemProxy::BROADCAST, request};
    case ItemType::RED_PACKET:
      return {RedBagProxy::GIVE_PACKET, Json{{"itemId", id}, {"channel", 1}, {"name", ""}}};
    case ItemType::CONTRIBUTION:
      return {ItemProxy::CONTRIBUTE_TO_LEGION, request};
    case ItemType::MOVE_CITY:
      return {ItemProxy::MOVE_CITY_AT_RANDOM, request};
    default:
      return {ItemProxy::USE_ITEM, request};
  }
}

// Whether a message tells more than the item's own count, the tasks and the time until the next use: then the item has
// an effect.
bool tellsEffectOf(int item, int command, const Json& message) {
  if (command == TaskProxy::ASK_TASKS || command == ItemProxy::COOLDOWNS_CHANGED) return false;
  if (command != ATTRIBUTES_CHANGED && command != THINGS_DELIVERED) return true;
  for (const auto& [list, entries] : message.items()) {
    for (const Json& entry : entries.is_array() ? entries : Json::array())
      if (list != "itemList" || entry["typeid"] != item) return true;
  }
  return false;
}

TEST_F(PromisesTest, everyUsableItemDoesSomething) {
  constexpr int longerThanACooldown = 700;
  constexpr int fieldDeed = 4001, armyTally = 4002;  // two items cost one of these when they are used
  const std::string otherPlayer = world_.cast.others()[0].name;
  for (int token : {fieldDeed, armyTally}) player_.add({Kind::Item, token, 1});

  for (Row item : ConfigDataManager::table(ConfigData::ItemConfig)) {
    if (item.num("use") == 0) continue;
    SCOPED_TRACE(std::string(item.text("name")));
    const int id = item.num("ID");
    const auto [command, request] = useOf(item, otherPlayer);

    if (item.num("cdgroup") != 0) passTime(longerThanACooldown);
    player_.add({Kind::Item, id, 1});
    letConsequencesFollow();  // so that the next answer tells only of this item
    const Json playerBefore = player_.info;

    constexpr int asksFirst = 1;  // because another effect would end
    auto said = world_.handle(command, request);
    if (said.front().second["rs"] == asksFirst) said = world_.handle(command, request);
    const Json answer = said.front().second;
    said.pop_front();

    EXPECT_EQ(answer["rs"], 0);
    const bool tellsPlace = answer.contains("x");
    const bool changesPlayer = playerBefore != player_.info;
    auto tellsEffect = [id](const auto& message) { return tellsEffectOf(id, message.first, message.second); };
    EXPECT_TRUE(tellsPlace || changesPlayer || std::ranges::any_of(said, tellsEffect));
  }
}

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
bool isHeroOfColor(const RewardItem& gift) {
  return gift.power == Kind::Hero &&
         ConfigDataManager::find(ConfigData::HeroConfig, gift.typeid_).num("color") == color;
}

template <int id>
bool isHero(const RewardItem& gift) {
  return gift.power == Kind::Hero && gift.typeid_ == id;
}

template <int quality>
bool isOrdnancePiece(const RewardItem& gift) {
  return gift.power == Kind::OrdnanceFragment &&
         ConfigDataManager::find(ConfigData::OrdnancePieceConfig, gift.typeid_).num("quality") == quality;
}

template <int firstDigit>  // all kinds of one arm share it
bool isSoldier(const RewardItem& gift) {
  return gift.power == Kind::Soldier && gift.typeid_ / 100 == firstDigit;
}

// A box whose text has one of these words must hold what the word means.
struct Promise {
  const char* word;
  bool (*isKeptBy)(const RewardItem& gift);
};

constexpr Promise kPromises[] = {
    {"资源", isResource<Power::POWER_tael, Power::POWER_food>},
    {"银两", isResource<Power::POWER_tael>},
    {"铁矿", isResource<Power::POWER_iron>},
    {"木材", isResource<Power::POWER_wood>},
    {"石料", isResource<Power::POWER_stones>},
    {"粮食", isResource<Power::POWER_food>},
    {"元宝", isResource<Power::POWER_gold>},
    {"体力", isResource<Power::POWER_energy>},
    {"加速", [](const RewardItem& gift) { return isOfType(gift, kSpeedsUp); }},
    {"养成材料", isItem<kArtManual, kStarJade>},
    {"将星玉", isItem<kStarJade>},
    {"武将升星的材料",
     [](const RewardItem& gift) { return isItem<kStarJade>(gift) || gift.power == Kind::HeroFragment; }},
    {"战法秘籍", isItem<kArtManual>},
    {"武将名帖", isItem<4229, 4230>},
    {"名将名帖", isItem<4230>},
    {"武将宝箱", isItem<2053, 2054>},
    {"获得白银宝箱", isItem<2050>},
    {"军师所需的材料", isItem<4023, 4024, 4025>},
    {"强化或改造军械的材料", isItem<4015, 4016, 4017, 4018, 4019, 4020>},
    {"绿色武将", isHeroOfColor<2>},
    {"蓝色武将", isHeroOfColor<3>},
    {"紫色武将", [](const RewardItem& gift) { return isHeroOfColor<4>(gift) || gift.power == Kind::HeroFragment; }},
    {"武将吕布", isHero<18>},
    {"武将赵云", isHero<17>},
    {"蓝色军械碎片", isOrdnancePiece<3>},
    {"紫色军械碎片", isOrdnancePiece<4>},
    {"刀兵", isSoldier<1>},
    {"骑兵", isSoldier<2>},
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

  constexpr size_t blessings = 4, vipBoxes = 6;
  EXPECT_GT(boxes.size(), blessings + 2 * vipBoxes);
  for (const auto& [id, text] : boxes) {
    SCOPED_TRACE(text);
    std::vector<RewardItem> held;
    for (const Json& gifts : world_.data.items["gifts"][std::to_string(id)])
      for (const Json& gift : gifts) held.push_back({gift[0], gift[1], gift[2]});

    for (const auto& [word, isKeptBy] : kPromises)
      EXPECT_TRUE(text.find(word) == std::string::npos || std::ranges::any_of(held, isKeptBy)) << word;
  }
}

TEST_F(PromisesTest, vipBoxesHoldWhatTheyShow) {
  for (Row box : ConfigDataManager::table(ConfigData::VipBoxConfig)) {
    const int item = box.cells<RewardItem>("reward").at(0).typeid_;
    std::set<Json> held;
    for (const Json& gifts : world_.data.items["gifts"][std::to_string(item)]) held.insert(gifts.begin(), gifts.end());

    for (const RewardItem& shown : box.cells<RewardItem>("showreward"))
      EXPECT_TRUE(held.contains({shown.power, shown.typeid_, shown.num})) << box.place() << ' ' << shown.typeid_;
  }
}

// The numbers that the text of an item may have: how much it does and for how long, in each unit of time.
std::set<double> amountsOf(Row item, const Json& effects) {
  constexpr int minutesAnHour = 60, hoursADay = 24;
  const int id = item.num("ID");
  const std::string key = std::to_string(id);
  const Json& boosts = effects["boosts"];
  const Json& gifts = effects["gifts"];

  if (boosts.contains(key)) {
    const double hours = boosts[key]["hours"];
    return {boosts[key]["percent"], hours, hours * minutesAnHour, hours / hoursADay};
  }
  if (item.num("type") == kSpeedsUp) {
    const double minutes = item.cells<std::vector<int>>("effect").at(0).at(0);
    return {minutes, minutes / minutesAnHour, minutes / minutesAnHour / hoursADay};
  }

  std::set<double> amounts;
  if (gifts.contains(key)) {
    for (const Json& choice : gifts[key])
      for (const Json& gift : choice) amounts.insert(gift[2].get<double>());
    return amounts;
  }
  if (item.num("type") == kBringsResources) {
    for (const AttrCell& cell : item.cells<AttrCell>("effect")) amounts.insert(double(cell.value));
    return amounts;
  }

  const int effect = itemEffect(id);
  if (item.num("type") != ItemType::RED_PACKET) return {double(effect)};
  return {double(ConfigDataManager::find(ConfigData::RedPacketConfig, effect).cell<RewardItem>("sum").num)};
}

std::vector<double> numbersIn(const std::string& text) {
  constexpr auto digits = "0123456789";
  std::vector<double> numbers;
  size_t at = text.find_first_of(digits);
  while (at != std::string::npos) {
    size_t length = 0;
    numbers.push_back(std::stod(text.substr(at), &length));
    at = text.find_first_of(digits, at + length);
  }
  return numbers;
}

// "使用后获得银两2000", "4小时内铁矿的基础产量提高20%", "减少1小时的建造时间", "内有50元宝".
TEST_F(PromisesTest, anItemDoesAsMuchAsItsTextSays) {
  const Json& effects = world_.data.items;
  for (Row item : ConfigDataManager::table(ConfigData::ItemConfig)) {
    const std::string text(item.text("info"));
    EXPECT_TRUE(item.num("type") != kBoosts || effects["boosts"].contains(std::to_string(item.num("ID")))) << text;

    const std::set<double> amounts = amountsOf(item, effects);
    for (double number : numbersIn(text)) EXPECT_TRUE(amounts.contains(number)) << text;
  }
}

// ---- heroes and advisers

using Things = std::set<std::pair<int, int>>;  // by kind and id

// What each place can bring. The places are called as the heroes' cards call them.
std::map<std::string, Things> thingsByPlace(const WorldData& data) {
  std::map<std::string, Things> places;
  auto addDrops = [](Things& things, const Row& stage) {
    for (const char* column : {"firstDropID", "regularDropID"}) {
      if (!stage.has(column)) continue;
      const RewardItem drop = stage.cell<RewardItem>(column);
      things.insert({drop.power, drop.typeid_});
    }
  };
  for (Row stage : ConfigDataManager::table(ConfigData::EventConfig))
    addDrops(places[fmt::format("战役第{}章{}", stage.num("chapter") % 100, stage.text("name"))], stage);
  for (Row stage : ConfigDataManager::table(ConfigData::AdventureEventConfig)) {
    if (Row adventure = ConfigDataManager::find(ConfigData::AdventureConfig, stage.num("chapter")))
      addDrops(places[std::string(adventure.text("name"))], stage);
  }

  auto addGift = [](Things& things, const Json& gift) { things.emplace(gift[0].get<int>(), gift[1].get<int>()); };
  for (const Json& prize : data.tavern["banquet"]) addGift(places["酒馆寻访"], prize);
  for (const Json& prize : data.tavern["feast"]) addGift(places["酒馆盛宴"], prize);

  for (Row offer : ConfigDataManager::table(ConfigData::DrinkChangeConfig)) {
    const RewardItem bought = offer.cells<RewardItem>("target").at(0);
    places["酒馆兑换"].insert({bought.power, bought.typeid_});
    if (bought.power != Kind::Item) continue;

    // A visiting card, which brings one of several heroes.
    const std::string card(ConfigDataManager::find(ConfigData::ItemConfig, bought.typeid_).text("name"));
    for (const Json& gifts : data.items["gifts"][std::to_string(bought.typeid_)])
      addGift(places["酒馆兑换" + card], gifts[0]);
  }
  return places;
}

// A card says "战役第1章闻喜首胜" of a hero and "将魂来源：匈奴远征、酒馆兑换" of his soul: these places bring him, and no
// other place of these kinds does.
TEST_F(PromisesTest, heroesComeFromWhereTheirCardSays) {
  const std::string soulsComeFrom = "将魂来源：", isUsedFor = "可提供", byCollecting = "集齐将魂招募";
  const std::map<std::string, Things> places = thingsByPlace(world_.data);
  int checked = 0;
  for (Row hero : ConfigDataManager::table(ConfigData::HeroShowConfig)) {
    for (const char* column : {"getinfo", "pieceGetInfo"}) {
      if (!hero.has(column)) continue;
      std::string text = hero.cells<RichLine>(column).at(0).at(0).text;
      if (text.starts_with(isUsedFor)) continue;
      const bool isSoul = text.starts_with(soulsComeFrom);
      if (isSoul) text = text.substr(soulsComeFrom.size());

      std::set<std::string> told, given;
      for (const std::string& place : StringUtils::split(text, "、"))
        if (place != byCollecting) told.insert(place.substr(0, place.find("首胜")));
      for (const auto& [place, things] : places)
        if (things.contains({isSoul ? Kind::HeroFragment : Kind::Hero, hero.num("ID")})) given.insert(place);

      EXPECT_EQ(told, given) << hero.text("name");
      checked += int(told.size());
    }
  }
  EXPECT_GT(checked, 40);
}

TEST_F(PromisesTest, anAdviserCanBeRecruitedIfHisCardSaysSo) {
  std::set<int> recruits;
  for (const char* price : {"gold", "silver"})
    for (const Json& adviser : world_.data.advisers[price]) recruits.insert(adviser.get<int>());

  for (Row adviser : ConfigDataManager::table(ConfigData::CounsellorConfig)) {
    const bool isPromised = adviser.text("getinfo").find("招募") != std::string_view::npos;
    EXPECT_EQ(recruits.contains(adviser.num("ID")), isPromised) << adviser.text("name");
  }
}

// ---- prices

// What the shop sells costs the same wherever else it is sold, and where gold stands in for it.
TEST_F(PromisesTest, anItemHasOnePrice) {
  auto shopPriceOf = [](int item) {  // 0: the shop doesn't sell it
    return ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", item}, {"num", 1}}).num("goldprice", 0);
  };

  for (Row offer : ConfigDataManager::table(ConfigData::FillListConfig)) {
    if (int price = shopPriceOf(offer.num("itemID"))) {
      EXPECT_EQ(offer.num("price"), price) << offer.place();
    }
  }

  for (Row bargain : ConfigDataManager::table(ConfigData::ShopRewardConfig)) {
    const RewardItem& item = bargain.cell<RewardItem>("commodity");
    if (int price = item.power == Kind::Item ? shopPriceOf(item.typeid_) : 0) {
      EXPECT_LT(bargain.num("saleCost"), price * item.num) << bargain.place();
    }
  }

  for (Row draw : ConfigDataManager::table(ConfigData::PubPreciConfig)) {
    const RewardItem token = draw.cells<RewardItem>("consume").at(0);
    constexpr int noDiscount = 10;  // tenths of the price
    if (draw.num("discount") == noDiscount) {
      EXPECT_EQ(draw.num("preci"), shopPriceOf(token.typeid_) * token.num) << draw.place();
    }
  }
}

TEST_F(PromisesTest, missingSkillBooksCostWhatTheShopAsks) {
  constexpr int withGold = 1;
  const Json skill = ask(SkillProxy::SKILLS_CHANGED)["skillInfos"][0];
  Row step = ConfigDataManager::find(ConfigData::SkillLevelConfig, {{"skilllevel", skill["level"].get<int>()}});
  const int booksNeeded = step.cells<int>("itemneed").at(1);
  const int price =
      ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", kArtManual}, {"num", 1}}).num("goldprice");

  player_.add({Kind::Item, kArtManual, -player_.held(Kind::Item, kArtManual)});
  const int64_t goldBefore = player_.attr(Power::POWER_gold);
  EXPECT_EQ(ask(SkillProxy::RAISE_SKILL, {{"skillId", skill["skillId"]}, {"type", withGold}})["rs"], 0);
  EXPECT_EQ(goldBefore - player_.attr(Power::POWER_gold), booksNeeded * price);
}

TEST_F(PromisesTest, severalPurchasesAtOnceCostTheirSum) {
  constexpr int firstTwo = 10 + 20;
  setAttribute(Power::POWER_gold, firstTwo);
  EXPECT_LT(ask(EmperorCityProxy::BUY_ENERGY, {{"buyCount", 3}})["rs"], 0);
  EXPECT_EQ(ask(EmperorCityProxy::BUY_ENERGY, {{"buyCount", 2}})["rs"], 0);
}

TEST_F(PromisesTest, thePlayerKeepsWhatIsLeftOfABoughtPack) {
  constexpr int tornPage = 3401, inPack = 10;
  player_.add(Power::POWER_gold, 100);
  player_.add({Kind::Item, tornPage, 3 - player_.held(Kind::Item, tornPage)});
  EXPECT_TRUE(player_.payOrBuy({{Kind::Item, tornPage, 5}}));
  EXPECT_EQ(player_.held(Kind::Item, tornPage), 3 + inPack - 5);
}

// ---- exams and rankings

TEST_F(PromisesTest, rightAnswersReachTheHighestExamRewardAndSpeedDecidesBetweenEquals) {
  passTime(kExamOpens);
  const Json questions = ask(ProvincialExamProxy::START)["testIds"];
  int points = 0;
  for (size_t i = 0; i < questions.size(); ++i) {
    points = answerRightly(questions, i)["integral"];
    passTime(2);
  }

  int pointsForHighest = 0;
  Row exam = ConfigDataManager::find(ConfigData::JuniorExamConfig, 1);
  const int rewards =
      ConfigDataManager::find(ConfigData::CurrentRankingConfig, exam.num("rankingID")).num("integralreward");
  for (Row reward : ConfigDataManager::filter(ConfigData::CIntegralRewardConfig, {{"integralreward", rewards}}))
    pointsForHighest = std::max(pointsForHighest, reward.num("integral1"));
  EXPECT_GE(points, pointsForHighest);

  auto expectQuickerAhead = [](const Json& ranking) {
    for (size_t i = 1; i < ranking.size(); ++i) {
      const Json& ahead = ranking[i - 1];
      const Json& behind = ranking[i];
      EXPECT_TRUE(ahead["value"] != behind["value"] || ahead["time"] <= behind["time"]);
    }
  };
  auto timeOfPlayer = [this](const Json& ranking) {
    const Json* sitter = ranking.lookUp("name", player_.info["name"]);
    return sitter ? sitter->at("time").get<int>() : 0;
  };
  const Json ranking = ask(ProvincialExamProxy::GET_RANKING)["infos"];
  expectQuickerAhead(ranking);
  EXPECT_EQ(timeOfPlayer(ranking), 2 * int(questions.size() - 1));

  passTime(200);
  const Json laterRanking = ask(ProvincialExamProxy::GET_RANKING)["infos"];
  expectQuickerAhead(laterRanking);
  EXPECT_EQ(timeOfPlayer(laterRanking), timeOfPlayer(ranking)) << "a player who has finished uses no more time";
}

TEST_F(PromisesTest, anExamsRewardThatNobodyTookComesByMail) {
  passTime(kExamOpens);
  const Json questions = ask(ProvincialExamProxy::START)["testIds"];
  ASSERT_FALSE(questions.empty());
  for (size_t i = 0; i < questions.size(); ++i) answerRightly(questions, i);
  EXPECT_EQ(ask(ProvincialExamProxy::GET_STATE)["info"]["hasReward"], 1);
  EXPECT_FALSE(hasLetter("乡试奖励补发"));

  passTime(kDay - kExamOpens);
  EXPECT_EQ(ask(ProvincialExamProxy::GET_STATE)["info"]["hasReward"], 1) << "an exam comes once a day";

  passTime(kExamOpens + 1);
  EXPECT_TRUE(hasLetter("乡试奖励补发"));
}

// "积分达到50且主公等级达到10级方可上榜，仅展示前10名"
TEST_F(PromisesTest, rankingsListOnlyWhomTheirRulesAdmit) {
  // The player has more points than all others in one activity, but his level is too low.
  player_.add(Power::POWER_gold, 1'000'000);
  for (int i = 0; i < 40; ++i) ask(ForgingProxy::FORGE, {{"type", int(ForgingProxy::TEN)}});
  setAttribute(Power::POWER_level, 9);

  int rankings = 0;
  const Json snapshot = ask(LOGIN_SNAPSHOT);
  for (const Json& activity : snapshot["limitActivitys"]) {
    if (activity["rankId"] == 0 || activity["uitype"] == ActivityDefine::LIMIT_LEGIONRICH_ID) continue;
    SCOPED_TRACE(activity["name"]);
    Row rules = ConfigDataManager::find(ConfigData::CurrentRankingConfig, activity["rankId"].get<int>());
    const Json listed =
        ask(ActivityRankProxy::GET_RANKING, {{"activityid", activity["activityId"]}})["activityRankInfos"];

    EXPECT_LE(int(listed.size()), rules.num("number"));
    for (const Json& player : listed) {
      EXPECT_GE(player["rankValue"], rules.num("ntegralcondition"));
      EXPECT_GE(player["level"], rules.num("levelcondition"));
    }
    ++rankings;
  }
  EXPECT_GT(rankings, 5);
}

TEST_F(PromisesTest, theRankingByPowerPaysThePlaceThatThePlayerHasNow) {
  constexpr int rankingByPower = 106, rowOfAnotherPlace = 6;
  const int64_t goldBefore = player_.attr(Power::POWER_gold);
  EXPECT_EQ(claim(rankingByPower, rowOfAnotherPlace), 0);
  EXPECT_GT(player_.attr(Power::POWER_gold), goldBefore);
  EXPECT_NE(claim(rankingByPower, rowOfAnotherPlace), 0);
}

TEST_F(PromisesTest, eachActivityHasARankingOfItsOwnThatIsPaidByMail) {
  std::set<int> rankings{2, 3, 4, 5, 6, 9, 14, 25};  // those of the boss, the exams, the rebels and the wars
  const Json snapshot = ask(LOGIN_SNAPSHOT);
  for (const Json& activity : snapshot["limitActivitys"]) {
    if (int ranking = activity["rankId"]) {
      EXPECT_TRUE(rankings.insert(ranking).second) << activity["name"];
    }
  }

  constexpr int forging = 801, minute = 60;
  player_.part(PENDANTS) = Json::array();
  player_.add(Power::POWER_gold, 1'000'000);
  for (int i = 0; i < 40; ++i) ask(ForgingProxy::FORGE, {{"type", int(ForgingProxy::TEN)}});
  world_.activities->plan(forging, 0, minute);
  passTime(minute + 1);

  const Json prize = idOfLetter("神兵天降排名奖励");
  ASSERT_FALSE(prize.is_null());
  EXPECT_FALSE(hasLetter("精绝古城排名奖励")) << "another activity, in which the player has done nothing";
  constexpr int pendantOfTheFirst = 119;
  EXPECT_EQ(player_.part(PENDANTS), Json({pendantOfTheFirst}));

  constexpr int universalPiece = 301;
  const int64_t piecesBefore = player_.held(Kind::OrdnanceFragment, universalPiece);
  EXPECT_EQ(ask(MailProxy::TAKE_GIFTS, {{"mailId", prize}})["rs"], 0);
  EXPECT_GT(player_.held(Kind::OrdnanceFragment, universalPiece), piecesBefore);
}

TEST_F(PromisesTest, killsCountInTheRankingOfKills) {
  constexpr int ofKills = 8, bandits = 3001, banditsThere = 6;
  auto ownPlace = [this] {
    const Json rankings = ask(RankProxy::ASK_RANKS)["rankListInfo"];
    return rankings.lookUp("typeId", ofKills)->at("myRank");
  };
  ask(LOGIN_SNAPSHOT);
  const int64_t killsBefore = ownPlace()["rankValue"];
  EXPECT_EQ(ownPlace()["rank"], 2) << "as in fighting power";

  const Json team{{{"post", 1}, {"typeid", kInfantryGrade4}, {"num", 800}}};
  EXPECT_EQ(ask(BattleProxy::FIGHT, {{"type", BattleType::kill}, {"id", bandits}, {"infos", team}})["rc"], 0);
  EXPECT_EQ(ownPlace()["rankValue"], killsBefore + banditsThere);
}

// ---- activities, and what comes by mail when nobody has taken it

TEST_F(PromisesTest, aRegularActivityRestsForADayAndBeginsAnew) {
  constexpr int rankingByPower = 106, anyRow = 1;
  constexpr int lasts = 3 * kDay;
  auto idsOfListed = [this] {
    std::vector<int> ids;
    const Json snapshot = ask(LOGIN_SNAPSHOT);
    for (const Json& activity : snapshot["activitys"]) ids.push_back(activity["activityId"]);
    return ids;
  };
  const std::vector<int> all = idsOfListed();

  passTime(lasts - 10);
  EXPECT_EQ(claim(rankingByPower, anyRow), 0);
  EXPECT_NE(claim(rankingByPower, anyRow), 0) << "it pays once";

  passTime(20);
  EXPECT_EQ(idsOfListed().size(), all.size() - 3);
  EXPECT_NE(claim(rankingByPower, anyRow), 0);

  passTime(kDay);
  EXPECT_EQ(idsOfListed(), all);
  EXPECT_EQ(claim(rankingByPower, anyRow), 0);
}

TEST_F(PromisesTest, limitedActivitiesComeRoundAgain) {
  constexpr int week = 7 * kDay, rest = 2 * 3600;
  auto countListed = [this] { return ask(LOGIN_SNAPSHOT)["limitActivitys"].size(); };
  const size_t all = countListed();
  EXPECT_GT(all, 20u);

  passTime(week + 70);
  EXPECT_EQ(countListed(), 0u);

  passTime(rest);
  EXPECT_EQ(countListed(), all);
}

TEST_F(PromisesTest, everyFewLevelsBringAGift) {
  constexpr int giftsForLevels = 111;
  auto countWaiting = [this] {
    const Json snapshot = ask(LOGIN_SNAPSHOT);
    const auto gifts = std::ranges::find_if(
        snapshot["activitys"], [](const Json& activity) { return activity["activityId"] == giftsForLevels; });
    return std::ranges::count_if((*gifts)["effectInfos"], [](const Json& gift) { return gift["iscanget"] == 1; });
  };
  setAttribute(Power::POWER_level, 25);
  letConsequencesFollow();
  EXPECT_EQ(countWaiting(), 4);

  EXPECT_EQ(claim(giftsForLevels, 4), 0);
  EXPECT_NE(claim(giftsForLevels, 4), 0);

  player_.add(Power::POWER_level, 5);
  letConsequencesFollow();
  EXPECT_EQ(countWaiting(), 4);
}

TEST_F(PromisesTest, eachExploitCountsOnlyItsOwnDeedUpToItsLimit) {
  letConsequencesFollow();
  player_.didTimes(Player::DONATE, 11);
  player_.didTimes(Player::WIN_ON_MAP, 3);
  player_.didTimes(Player::ARENA, 2);
  letConsequencesFollow();

  // Rows of ActiveMissionConfig.
  constexpr int fiveDonations = 12, victoryOnMap = 14, threeArenaFights = 2, twoAttacksOnCities = 9;
  struct Case {
    int exploit, progress, timesDone;
  } cases[] = {{fiveDonations, 5, 2}, {victoryOnMap, 0, 3}, {threeArenaFights, 2, 0}, {twoAttacksOnCities, 0, 0}};
  const Json tasks = ask(TaskProxy::ASK_TASKS)["taskInfos"];
  for (auto [exploit, progress, timesDone] : cases) {
    SCOPED_TRACE(exploit);
    const auto task = std::ranges::find_if(tasks, [exploit](const Json& one) {
      return one["tableType"] == TaskInfo::EXPLOIT && one["typeId"] == exploit;
    });
    ASSERT_NE(task, tasks.end());
    EXPECT_EQ((*task)["num"], progress);
    EXPECT_EQ((*task)["finishTimes"], timesDone);
  }
}

TEST_F(PromisesTest, yesterdaysArenaRewardComesByMail) {
  EXPECT_EQ(ask(ArenaProxy::TAKE_REWARD)["rs"], 0);
  world_.beginDay();
  world_.beginDay();  // a day on which the player wasn't there changes nothing
  EXPECT_FALSE(hasLetter("演武场奖励补发"));

  world_.beginDay();
  EXPECT_TRUE(hasLetter("演武场奖励补发"));
  EXPECT_EQ(ask(ArenaProxy::TAKE_REWARD)["rs"], 0);
}

TEST_F(PromisesTest, boxesForExploitsThatNobodyOpenedComeByMail) {
  auto countBoxes = [this] { return ask(LOGIN_SNAPSHOT)["militaryExploitInfo"]["rewardNum"].get<int>(); };
  EXPECT_GT(countBoxes(), 0);
  world_.beginDay();
  EXPECT_EQ(countBoxes(), 0);
  EXPECT_TRUE(hasLetter("今日战功奖励补发"));
}

TEST_F(PromisesTest, whatPaymentsHaveEarnedComesByMailWhenItCanNoLongerBeTaken) {
  payYuan(648);
  EXPECT_FALSE(hasLetter("每日活动奖励补发"));
  world_.beginDay();
  EXPECT_TRUE(hasLetter("每日活动奖励补发"));

  constexpr int wheelOfFortune = 852;
  payYuan(98);  // enough for a turn
  world_.activities->plan(wheelOfFortune, 0, 2);
  passTime(70);
  EXPECT_TRUE(hasLetter("招财转运奖励补发"));
}

// ---- the expedition

TEST_F(PromisesTest, replaysOfTheExpeditionShowVictories) {
  const Json expedition = ask(LimitExpProxy::GET_STATE);
  Json replays = expedition["nearPass"];
  replays.push_back(expedition["firstPass"]);
  for (const Json& replay : replays) {
    const Json report = world_.shared.of<KeptFights>().at(replay["battleId"]).report();
    EXPECT_EQ(report["rc"], int(BattleReport::LEFT_WON)) << replay["name"];
  }
}

TEST_F(PromisesTest, sweepingTheExpeditionPaysForEachLayer) {
  constexpr int stages = 11, secondsAStage = 30;
  EXPECT_EQ(ask(LimitExpProxy::GO_BACK)["rs"], 0);
  EXPECT_EQ(ask(LimitExpProxy::START_SWEEP)["rs"], 0);
  passTime(stages * secondsAStage + 1);
  const Json rewards = ask(LimitExpProxy::STOP_SWEEP)["rewards"];

  std::map<std::pair<int, int>, int64_t> gained, promised;
  for (const Json& reward : rewards) gained[{reward["power"], reward["typeid"]}] += reward["num"].get<int64_t>();
  for (Row layer : ConfigDataManager::table(ConfigData::XiyuSpConfig)) {
    if (layer.num("layer") > stages) continue;
    for (int id : layer.cells<int>("reward")) {
      for (const RewardItem& item :
           ConfigDataManager::find(ConfigData::FixRewardConfig, id).cells<RewardItem>("reward"))
        promised[{item.power, item.typeid_}] += item.num;
    }
  }
  EXPECT_GT(promised.size(), 2);
  for (const auto& [thing, num] : promised) EXPECT_GE(gained[thing], num) << thing.first << ' ' << thing.second;

  // When a sweep ends by itself, a letter brings its rewards.
  EXPECT_EQ(ask(LimitExpProxy::GO_BACK)["rs"], 0);
  EXPECT_EQ(ask(LimitExpProxy::START_SWEEP)["rs"], 0);
  passTime(stages * secondsAStage + 1);
  EXPECT_EQ(ask(LimitExpProxy::GET_STATE)["ismop"], 0);
  const Json letter = idOfLetter("扫荡收获");
  ASSERT_FALSE(letter.is_null());
  EXPECT_EQ(ask(MailProxy::READ_MAIL, {{"id", letter}})["info"]["reward"], rewards);
}

// ---- wars

// "主公20级开放": before that the war is shown as closed to the player.
TEST_F(PromisesTest, warsOpenAtTheLevelThatTheirTextNames) {
  auto stateAtLevel = [this](int level, const Json& war) {
    setAttribute(Power::POWER_level, level);
    const Json wars = ask(BattleActivityProxy::ACTIVITIES_CHANGED)["infos"];
    return wars.lookUp("name", war)->at("state");
  };
  int checked = 0;
  for (Row function : ConfigDataManager::table(ConfigData::NewFunctionOpenConfig)) {
    for (const Json& activity : world_.data.timetable["activities"]) {
      const Json& name = activity["info"]["name"];
      if (name != function.text("name")) continue;
      EXPECT_EQ(stateAtLevel(function.num("need") - 1, name), ServerActivityInfo::DISABLED) << name;
      EXPECT_NE(stateAtLevel(function.num("need"), name), ServerActivityInfo::DISABLED) << name;
      ++checked;
    }
  }
  EXPECT_EQ(checked, 3);
}

TEST_F(PromisesTest, aChestOfALordCityIsKeptUntilTheNextOneTakesItsPlace) {
  constexpr int taiyuan = 2;
  constexpr int untilFirstBattle = 620, untilPeace = 290, untilNextWar = 430, legionsGather = 120;  // seconds
  auto countChests = [this] { return ask(LOGIN_SNAPSHOT)["cityBattleReward"]; };
  auto fightUntilPeace = [this] {
    const Json team = Json::array({{{"post", 1}, {"typeid", kInfantryGrade4}, {"num", 800}}});
    EXPECT_EQ(ask(LordCityBattleProxy::ATTACK_BOSS, {{"cityId", taiyuan}, {"infos", team}})["rs"], 0);
    passTimeInSteps(untilPeace, 10);
  };
  passTimeInSteps(untilFirstBattle, 10);
  fightUntilPeace();
  EXPECT_EQ(countChests(), 1);

  passTimeInSteps(untilNextWar, 10);
  EXPECT_EQ(countChests(), 1);
  EXPECT_FALSE(hasLetter("郡城争夺奖励补发"));

  passTimeInSteps(legionsGather, 10);
  fightUntilPeace();
  EXPECT_EQ(countChests(), 1);
  EXPECT_TRUE(hasLetter("郡城争夺奖励补发"));
}

TEST_F(PromisesTest, placesInContestsArePaidByMail) {
  const Json team = fullTeam(kInfantryGrade4, 800);
  passTimeInSteps(10, 10);
  EXPECT_EQ(ask(WorldBossProxy::SAVE_TEAM, {{"members", team}})["rs"], 0);
  EXPECT_EQ(ask(WorldBossProxy::SET_AUTO_BATTLE, {{"type", 1}})["rs"], 0);  // the team attacks the world boss by itself
  passTimeInSteps(120, 10);
  EXPECT_EQ(
      ask(LegionWarProxy::SIGN_UP_OR_OFF, {{"type", 0}, {"fightInfos", team}, {"fightTeamCapacity", "900000"}})["rs"],
      0);
  passTimeInSteps(330, 10);

  for (const char* title : {"讨伐魔王排名奖励", "同盟混战个人战绩排名奖励", "同盟混战同盟战绩排名奖励"}) {
    SCOPED_TRACE(title);
    const Json letter = idOfLetter(title);
    ASSERT_FALSE(letter.is_null());

    told_.clear();
    EXPECT_EQ(ask(MailProxy::TAKE_GIFTS, {{"mailId", letter}})["rs"], 0);
    EXPECT_TRUE(told_.contains(THINGS_DELIVERED));
  }
}

// Titles go to the lord of a city when its war ends, and to the leader of a great legion each day.
TEST_F(PromisesTest, titlesAndFramesGoToWhoeverHasEarnedThem) {
  world_.shared.of<Honours>() = {};
  auto isWorn = [this](int title) {  // if so, the frame of the same number has to be worn, too
    const Json snapshot = ask(LOGIN_SNAPSHOT);
    auto has = [&](const char* list, const char* key) { return snapshot[list].lookUp(key, title) != nullptr; };
    EXPECT_EQ(has("titleInfos", "id"), has("frameInfos", "frameId"));
    return has("titleInfos", "id");
  };

  constexpr int untilOccupied = 100;
  constexpr int lordOfXiangyang = 2, kingOfXuchang = 9, popularLeader = 6;  // rows of TitleConfig
  constexpr struct {
    int opens;  // seconds from the world's beginning
    ServerAction war;
    int title;
  } cases[] = {{480, ServerAction::LORDCITY_BATTLE, lordOfXiangyang}, {720, ServerAction::EMPEROR_CITY, kingOfXuchang}};
  int64_t now = 0;
  for (auto [opens, war, title] : cases) {
    SCOPED_TRACE(title);
    passTime(opens + 1 - now);
    EXPECT_FALSE(isWorn(title));

    passTime(untilOccupied);
    now = opens + 1 + untilOccupied;
    for (const auto& change : world_.onActivity.at(int(war))) change(/*isOpen*/ false);
    EXPECT_TRUE(isWorn(title));
  }

  EXPECT_FALSE(isWorn(popularLeader));
  world_.beginDay();
  EXPECT_TRUE(isWorn(popularLeader));
}

TEST_F(PromisesTest, aNewNameKeepsWhatWasWonUnderTheOldOne) {
  passTimeInSteps(10, 10);
  EXPECT_EQ(ask(WorldBossProxy::SAVE_TEAM, {{"members", fullTeam(kInfantryGrade4, 800)}})["rs"], 0);
  passTimeInSteps(20, 10);
  EXPECT_EQ(ask(WorldBossProxy::ATTACK)["rs"], 0);

  constexpr int xiangyang = 1;
  auto damageToBoss = [this] { return ask(WorldBossProxy::GET_BOSS)["myDamage"].get<int64_t>(); };
  auto lordOfCity = [this] {
    return ask(LordCityProxy::GET_CITY, {{"cityId", xiangyang}})["host"]["hostCommander"].get<std::string>();
  };
  const int64_t damageBefore = damageToBoss();
  EXPECT_GT(damageBefore, 0);
  EXPECT_EQ(lordOfCity(), player_.info["name"].get<std::string>());

  constexpr int newName = 3331;  // an item
  player_.add({Kind::Item, newName, 1});
  ASSERT_EQ(ask(ItemProxy::USE_ITEM_WITH_NAME, {{"typeId", newName}, {"name", "子龙"}})["rs"], 0);
  EXPECT_EQ(damageToBoss(), damageBefore);
  EXPECT_EQ(lordOfCity(), "子龙");
}

// ---- the legion and the chat

TEST_F(PromisesTest, aLegionIsAsStrongInTheVoteAsInTheList) {
  ask(LOGIN_SNAPSHOT);
  std::map<std::string, int64_t> listed;
  const Json legions = ask(LegionProxy::GET_LEGIONS)["shortInfos"];
  const Json votes = ask(LordCityAffairsProxy::GET_VOTES, {{"cityId", 1}})["voteInfos"];
  for (const Json& legion : legions) listed[legion["name"]] = legion["capacity"];
  ASSERT_FALSE(votes.empty());
  for (const Json& legion : votes) EXPECT_EQ(legion["capacity"], listed[legion["legionName"]]) << legion["legionName"];
}

TEST_F(PromisesTest, aConqueredTownBringsTheLegionSpoilsAndIsLostWhenItDissolves) {
  auto countSpoils = [this] {
    int count = 0;
    const Json stores = ask(LegionWelfareProxy::GET_SPOILS);
    for (const Json& item : stores["list"]) count += item["number"].get<int>();
    return count;
  };
  const int spoilsBefore = countSpoils();
  player_.did(Player::TAKE_TOWN);
  letConsequencesFollow();
  EXPECT_GT(countSpoils(), spoilsBefore);

  constexpr int expels = 1;
  const std::string legion = player_.info["legionName"];
  auto countTowns = [&] { return world_.shared.of<Towns>().heldBy(legion); };
  ASSERT_GT(countTowns(), 0);
  const Json members = ask(LegionWelfareProxy::GET_SPOILS)["memberInfos"];
  for (const Json& member : members)
    if (member["id"] != player_.info["playerId"])
      ask(LegionProxy::CHANGE_MEMBER, {{"id", member["id"]}, {"type", expels}});
  ASSERT_EQ(ask(LegionProxy::DISSOLVE)["rs"], 0);
  EXPECT_EQ(countTowns(), 0);
}

TEST_F(PromisesTest, itemsShownInTheChatAreSeenAgainAfterALogin) {
  constexpr int smallSilver = 1034, newLegionName = 3351;  // items
  for (ChatChannel channel : {ChatChannel::WORLD, ChatChannel::LEGION}) {
    const Json request{{"type", ChatShareType::PROP_TYPE}, {"shareType", channel}, {"typeId", smallSilver}};
    EXPECT_EQ(ask(ShareProxy::SHARE, request)["rs"], 0);
  }

  // The legion keeps its lines under another name.
  player_.add({Kind::Item, newLegionName, 1});
  ASSERT_EQ(ask(ItemProxy::USE_ITEM_WITH_NAME, {{"typeId", newLegionName}, {"name", "新盟"}})["rs"], 0);

  ask(LOGIN_SNAPSHOT);
  Clock::step(2);
  const auto said = world_.poll();
  auto showsSilver = [](const auto& message) {
    const auto& [command, line] = message;
    return command == ShareProxy::SHARE && line.contains("itemInfo") && line["itemInfo"]["typeid"] == smallSilver;
  };
  EXPECT_EQ(std::ranges::count_if(said, showsSilver), 2);
}

// ---- new players

class BeginnersPromisesTest : public PromisesTest {
 protected:
  BeginnersPromisesTest() : PromisesTest("beginner") {}
};

TEST_F(BeginnersPromisesTest, eachOfTheFirstSevenDaysHasItsGift) {
  constexpr int giftsForLogins = 105, week = 7;
  for (int today = 1; today <= week; ++today) {
    SCOPED_TRACE(today);
    ask(LOGIN_SNAPSHOT);
    EXPECT_NE(claim(giftsForLogins, today + 1), 0);
    EXPECT_EQ(claim(giftsForLogins, today), 0);
    world_.beginDay();
  }
}

TEST_F(BeginnersPromisesTest, dailyTasksAskOnlyForWhatIsOpenToThePlayer) {
  auto isAskedToday = [this](std::string_view deed) {
    const Json tasks = ask(TaskProxy::ASK_TASKS)["taskInfos"];
    return std::ranges::any_of(tasks, [deed](const Json& task) {
      if (task["tableType"] != TaskInfo::DAILY) return false;
      Row row = ConfigDataManager::find(ConfigData::DayMissionConfig, task["typeId"].get<int>());
      return row.text("name").find(deed) != std::string_view::npos;
    });
  };
  auto isEverAsked = [&](std::string_view deed) {
    bool isAsked = false;
    for (int draw = 0; draw < 9; ++draw) {
      isAsked |= isAskedToday(deed);
      player_.add(Power::POWER_gold, TaskProxy::DAILY_PRICE);
      EXPECT_EQ(ask(TaskProxy::CHANGE_DAILY, {{"type", int(TaskProxy::DailyAction::REFRESH)}})["rs"], 0);
    }
    return isAsked;
  };

  EXPECT_FALSE(isEverAsked("演武场"));
  EXPECT_TRUE(isEverAsked("升级建筑"));

  player_.add(Power::POWER_level, 15);
  EXPECT_TRUE(isEverAsked("演武场"));
}

class NewcomersPromisesTest : public PromisesTest {
 protected:
  NewcomersPromisesTest() : PromisesTest("newcomer") {}
};

TEST_F(NewcomersPromisesTest, theFirstPaymentBringsAHeroAndAGiftForEachVipLevel) {
  constexpr int vipGift = 2055;
  payYuan(6);
  EXPECT_EQ(player_.held(Kind::Item, vipGift), player_.attr(Power::POWER_vipLevel));
  EXPECT_GT(player_.attr(Power::POWER_vipLevel), 0);

  constexpr int sunCe = 24, firstRecharge = 101;
  const int64_t heroesBefore = player_.held(Kind::Hero, sunCe);
  claim(firstRecharge, 1);
  EXPECT_EQ(player_.held(Kind::Hero, sunCe), heroesBefore + 1);
}

}  // namespace
