// The other players on the stand-in server: who they are, and what the members of a legion do for the player.
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/legion/legion_donation_proxy.h"
#include "game/proxy/legion/legion_shop_proxy.h"
#include "game/stand_in/stand_in_test.h"

namespace {

using Power = PlayerPowerDefine;

using enum LegionDonationProxy::Command;
using enum LegionProxy::Command;

constexpr int kDay = 86'400;

class FellowsTest : public StandInTest {};

TEST_F(FellowsTest, canBeAskedForHelpWithEachUpgrade) {
  constexpr int farm = 6, forGold = 2;
  const Json place{{"buildingType", farm}, {"index", 7}};
  Json placeAndPayment = place;
  placeAndPayment["useType"] = SpeedUp::GOLD;

  // Help can be asked for again, whether the upgrade before it was sped up or cancelled.
  for (int end : {BuildingProxy::SPEED_UP_UPGRADE, BuildingProxy::CANCEL_UPGRADE, BuildingProxy::SPEED_UP_UPGRADE}) {
    const Json begun = ask(BuildingProxy::UPGRADE, {{"type", forGold}, {"buildingShortInfos", Json::array({place})}});
    ASSERT_EQ(begun["buildingShortInfos"][0]["rs"], 0);

    EXPECT_EQ(ask(BuildingProxy::ASK_LEGION_FOR_HELP, place)["rs"], 0);
    EXPECT_LT(ask(BuildingProxy::ASK_LEGION_FOR_HELP, place)["rs"], 0);
    EXPECT_EQ(ask(LOGIN_SNAPSHOT)["helpInfos"], Json::array({place}));

    ASSERT_EQ(ask(end, placeAndPayment)["rs"], 0);
    EXPECT_TRUE(ask(LOGIN_SNAPSHOT)["helpInfos"].empty());
  }
}

TEST_F(FellowsTest, theirDeedsAddUpToWhatTheLegionHasDoneToday) {
  const int64_t before = ask(LegionWelfareProxy::GET_WELFARE)["panelInfo"]["activityValue"];
  constexpr int goods = 1, exchanges = 1;  // goods: a row of LegionFixShopConfig
  constexpr int worth = 3;                 // the points that an exchange brings
  ASSERT_EQ(ask(LegionShopProxy::GET_SHOP_OR_EXCHANGE, {{"id", goods}, {"opt", exchanges}})["rs"], 0);
  const Json welfare = ask(LegionWelfareProxy::GET_WELFARE);
  EXPECT_EQ(welfare["panelInfo"]["activityValue"], before + worth);
  const Json& lastMember = welfare["menberInfo"].back();
  EXPECT_EQ(lastMember["name"], player_.info["name"]);
  EXPECT_EQ(lastMember["activityvalue"], worth);

  constexpr int untilOthersGive = 200;
  ask(DONATE_TO_HALL, {{"power", Donation::GOLD}});
  passTime(untilOthersGive);
  const Json today = ask(LegionTaskProxy::GET_TASKS)["info"];
  int sum = 0;
  for (const Json& member : today["rankInfo"]) sum += member["performance"].get<int>();
  EXPECT_EQ(sum, today["dayNum"]);
  EXPECT_GT(today["dayNum"], today["myNum"]);
  EXPECT_GT(today["myNum"], 0);
}

// Adds the ids of all players whom an answer shows.
void collectPlayers(const Json& part, std::set<std::string>& ids) {
  if (part.is_array())
    for (const Json& inner : part) collectPlayers(inner, ids);
  if (!part.is_object()) return;

  auto add = [&](const char* field) {
    const Json* id = part.lookUp(field);
    if (id && id->is_string()) ids.insert(id->get<std::string>());
  };
  add("playerId");
  const bool isLegion = part.contains("oomph");
  if (part.contains("capacity") && !isLegion) add("id");

  for (const auto& [name, inner] : part.items()) collectPlayers(inner, ids);
}

TEST_F(FellowsTest, canBeLookedAtAndWrittenToWhereverTheyAreShown) {
  constexpr int answers[] = {LOGIN_SNAPSHOT,           FriendProxy::ASK_RECENT_CONTACTS,
                             RoadProxy::GET_MARCHES,   MailProxy::ASK_MAILS,
                             FriendProxy::ASK_FRIENDS, ArenaProxy::GET_REPORTS,
                             RankProxy::ASK_RANKS,     RankProxy::ASK_RESOURCE_RANKS,
                             GET_APPLICATIONS,         GET_HUB};
  std::set<std::string> shown;
  for (int command : answers) collectPlayers(ask(command), shown);
  shown.erase("0");
  shown.erase(player_.info["playerId"]);
  ASSERT_GT(shown.size(), 40u);

  for (const std::string& id : shown) {
    const Json card = ask(ChatProxy::ASK_ABOUT_PLAYER, {{"playerId", id}});
    ASSERT_EQ(card["rs"], 0) << id;

    const Json& name = card["info"]["name"];
    const Json sent =
        ask(MailProxy::SEND_LETTER, {{"name", Json::array({name})}, {"title", "问候"}, {"context", "别来无恙？"}});
    EXPECT_TRUE(sent["notGetNameList"].empty()) << name;
  }
}

TEST_F(FellowsTest, beginAWeekWithNothingDone) {
  for (int day = 0; day < 7; ++day) world_.beginDay();  // one of them is a Monday
  EXPECT_EQ(ask(LegionTaskProxy::GET_TASKS)["info"]["rank"], 1) << "another legion is ahead";
}

TEST_F(FellowsTest, answerALetterToAllInTheirOwnTime) {
  Json others = Json::array();
  const Json members = ask(GET_OWN_LEGION)["memberInfos"];
  for (const Json& member : members)
    if (member["name"] != player_.info["name"]) others.push_back(member["name"]);
  auto countAnswers = [this] {
    const Json mails = ask(MailProxy::ASK_MAILS)["mails"];
    return std::ranges::count_if(mails, [](const Json& mail) { return mail["title"] == "复集合"; });
  };

  ask(MailProxy::SEND_LETTER, {{"name", others}, {"title", "集合"}, {"context", "今晚攻城"}});
  passTime(45);
  EXPECT_EQ(countAnswers(), 1);
  passTime(3600);
  EXPECT_EQ(countAnswers(), 3);
}

class LegionlessTest : public StandInTest {
 protected:
  LegionlessTest() : StandInTest("player") {}
};

TEST_F(LegionlessTest, findsAllMembersWhenHeJoins) {
  int joined = 0;
  const Json legions = ask(GET_LEGIONS)["shortInfos"];
  for (const Json& legion : legions) {
    const bool isIn = applyToLegion(legion["id"]);
    if (!isIn) continue;

    ++joined;
    EXPECT_EQ(ask(GET_OWN_LEGION)["memberInfos"].size(), legion["curNum"].get<size_t>() + 1) << legion["name"];
    EXPECT_EQ(ask(GET_HUB)["panelInfo"]["cangettael"], 0);
    leaveLegion();
  }
  EXPECT_GT(joined, 10);

  const Json later = ask(GET_LEGIONS)["shortInfos"];
  for (size_t i = 0; i < legions.size(); ++i)
    for (const char* field : {"name", "curNum", "oomph"}) EXPECT_EQ(later[i][field], legions[i][field]);
}

TEST_F(LegionlessTest, findsALegionAsHeHasLeftIt) {
  auto buildingPoints = [this] { return ask(GET_OR_RAISE_HALL)["armyInfo"]["allBuild"].get<int>(); };
  joinNavy();
  const int before = buildingPoints();

  player_.add(Power::POWER_gold, 100);
  const int afterGift = ask(DONATE_TO_HALL, {{"power", Donation::GOLD}})["armyInfo"]["allBuild"];
  EXPECT_GT(afterGift, before);

  leaveLegion();
  joinNavy();
  EXPECT_EQ(buildingPoints(), afterGift);
}

// Its leader follows the rules that the player would have to follow in his place.
TEST_F(LegionlessTest, seesItsLeaderRaiseWhatTheMembersHavePaidFor) {
  joinNavy();
  const int before = ask(GET_OR_RAISE_SCIENCE)["techInfo"]["techLv"];

  for (int i = 0; i < 2; ++i) passTime(kDay);

  const Json sciences = ask(GET_OR_RAISE_SCIENCE)["techInfo"];
  const Json hall = ask(GET_OR_RAISE_HALL)["armyInfo"];
  EXPECT_GT(sciences["techLv"], before);
  EXPECT_LT(hall["allBuild"], std::max(hall["buildNeed"], sciences["buildNeed"]))
      << "he could raise either, and hasn't";
}

TEST_F(LegionlessTest, foundsOneThatHasNothingYetAndThatOthersJoin) {
  player_.add(Power::POWER_gold, 100);
  foundLegion("同心会");

  const Json hub = ask(GET_HUB);
  EXPECT_EQ(hub["memberInfos"].size(), 1u);
  EXPECT_EQ(hub["armyInfo"]["allBuild"], 0);
  EXPECT_EQ(hub["panelInfo"]["activityValue"], 0);
  const Json trial = ask(DungeonXProxy::GET_CAMPAIGN);
  EXPECT_EQ(trial["maxPassId"], 0);
  EXPECT_EQ(trial["dungeonInfos"][0]["curBoxCount"], 0);
  EXPECT_TRUE(ask(LegionWelfareProxy::GET_SPOILS)["list"].empty());

  passTime(kDay);
  const Json applications = ask(GET_APPLICATIONS)["applyInfos"];
  ASSERT_FALSE(applications.empty());
  constexpr int approves = 1;
  EXPECT_EQ(ask(DECIDE_APPLICATION, {{"id", applications[0]["id"]}, {"type", approves}})["rs"], 0);
  EXPECT_EQ(ask(GET_OWN_LEGION)["memberInfos"].size(), 2u);

  passTime(kDay);
  EXPECT_EQ(player_.attr(LegionShopProxy::salaryAttribute), 0) << "its level opens no tasks yet";
}

}  // namespace
