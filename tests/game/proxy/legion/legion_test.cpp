// The legion's models against the stand-in server's rules: the ways in and out, and what its members give and get.
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/charge_share_proxy.h"
#include "game/proxy/legion/legion_donation_proxy.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/legion/legion_shop_proxy.h"
#include "game/proxy/legion/legion_task_proxy.h"
#include "game/proxy/legion/legion_welfare_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "game/receive.h"

namespace {

using enum LegionDonationProxy::Command;
using enum LegionHelpProxy::Command;
using enum LegionProxy::Command;

// The `type` of CHANGE_MEMBER.
enum MemberAction { EXPEL = 1, HAND_OVER, LEAVE, DISSOLVED };

// Legions that a player without one finds: the first takes him at once, in the second an officer has to approve him.
constexpr auto kOpenLegion = "江东水师", kClosedLegion = "桃园义师";

constexpr Id kPlayerId{4294967299};

std::string memberChange(MemberAction action, Id member) {
  return Json{{"rs", 0}, {"type", action}, {"id", std::to_string(member.value)}}.dump();
}

class LegionTest : public CityTest {
 protected:
  // "veteran" leads a legion, "player" has none.
  void logInAs(const std::string& account) {
    server_.play(account);
    logIn();
    legion_.askAll();
    passTime(0.2);
    server_.forgetSent();
  }
  void joinOpenLegion() {
    legion_.apply(askIdOf(kOpenLegion));
    passTime(0.3);
  }
  Id askIdOf(const std::string& name) {
    legion_.askLegions();
    passTime(0.1);
    const LegionShortInfo* found = lookUp(*legion_.getLegionApplyList(), name, &LegionShortInfo::name);
    return found ? found->id : Id();
  }

  void askEverything() {
    legion_.askHub();
    legion_.askApplications();
    shop_.askShop();
    welfare_.askSpoils();
    tasks_.askTasks();
    tasks_.askNews();
    help_.askCalls();
    donations_.askScience();
    passTime(0.3);
  }
  bool isEverythingForgotten() const {
    return !legion_.getMineInfo() && legion_.getMemberInfoList().empty() && legion_.getMineJob() == 0 &&
           !legion_.getApplyInfos() && legion_.getApprovePoint() == 0 && !shop_.isKnown() && !welfare_.getPanelInfo() &&
           welfare_.countGifts() == 0 && !welfare_.getWelfareLists() && !tasks_.getLegionTaskInfo() &&
           !tasks_.getNews(LegionNewsInfo::PEOPLE) && !help_.getCalls() && !donations_.getArmyInfo() &&
           !donations_.getTechInfo();
  }

  LegionProxy& legion_ = proxy<LegionProxy>();
  LegionDonationProxy& donations_ = proxy<LegionDonationProxy>();
  LegionShopProxy& shop_ = proxy<LegionShopProxy>();
  LegionWelfareProxy& welfare_ = proxy<LegionWelfareProxy>();
  LegionTaskProxy& tasks_ = proxy<LegionTaskProxy>();
  LegionHelpProxy& help_ = proxy<LegionHelpProxy>();
};

// ---- ways in and out

TEST_F(LegionTest, whoJoinsAtOnceIsAMemberInEveryWay) {
  logInAs("player");
  const Id openLegion = askIdOf(kOpenLegion);
  legion_.apply(openLegion);
  passTime(0.3);
  EXPECT_EQ(role_.getLegionId(), openLegion);
  EXPECT_EQ(role_.getLegionName(), kOpenLegion);
  EXPECT_TRUE(server_.wasSent(LegionWelfareProxy::GET_WELFARE, "{}") &&
              server_.wasSent(DungeonXProxy::GET_CAMPAIGN, "{}"));
  EXPECT_EQ(legion_.getMineJob(), LegionProxy::MEMBER);
  EXPECT_TRUE(legion_.getMemberInfo(role_.getPlayerId()));

  auto giftForJoining = [] { return proxy<ActivityProxy>().getDataByCondition(ActivityDefine::LEGION_JOIN_CONDITION); };
  ASSERT_TRUE(giftForJoining());
  proxy<ActivityProxy>().claimButton(*giftForJoining(), 0);
  passTime(1);
  EXPECT_FALSE(giftForJoining()) << "the activity had only this gift";
  EXPECT_EQ(role_.getLegionId(), openLegion);

  GameProxys::resetAttr();
  EXPECT_FALSE(legion_.takeWelcome()) << "the welcome was not for the next account";
}

TEST_F(LegionTest, aRenamedLegionIsKnownByItsNewName) {
  constexpr int renamingToken = 3351;
  logInAs("veteran");
  server_.give({{GamePowerConfig::Item, renamingToken, 1}});

  proxy<ItemProxy>().useEspecialItem(renamingToken, "新名同盟");
  passTime(0.5);

  EXPECT_EQ(role_.getLegionName(), "新名同盟");
  EXPECT_EQ(legion_.getMineInfo()->name, "新名同盟");
}

TEST_F(LegionTest, anApplicationCanBeWithdrawnAndIsAnsweredLater) {
  logInAs("player");
  const Id closedLegion = askIdOf(kClosedLegion);
  legion_.apply(closedLegion);
  EXPECT_EQ(awaitMessage(), TextWords::get(3148));  // 申请已送出，请等候审批
  EXPECT_EQ(askIdOf(kClosedLegion), closedLegion);

  legion_.withdraw(closedLegion);
  EXPECT_EQ(awaitMessage(), TextWords::get(3150));  // 已取消申请
  passTime(10);
  EXPECT_FALSE(role_.hasLegion());

  legion_.apply(closedLegion);
  passTime(8);
  EXPECT_EQ(role_.getLegionId(), closedLegion);
  EXPECT_EQ(legion_.getMineInfo()->name, kClosedLegion);
}

TEST_F(LegionTest, nothingOfALegionIsLeftHoweverThePlayerGetsOut) {
  const struct {
    int command;
    std::string message;
  } waysOut[] = {{CHANGE_MEMBER, memberChange(EXPEL, kPlayerId)},
                 {CHANGE_MEMBER, memberChange(LEAVE, kPlayerId)},
                 {CHANGE_MEMBER, memberChange(DISSOLVED, kPlayerId)},
                 {DISSOLVE, R"({"rs": 0})"},
                 {ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 118, "value": 0}]})"}};  // the legion's id
  for (const auto& [command, message] : waysOut) {
    logInAs("veteran");
    askEverything();
    ASSERT_FALSE(isEverythingForgotten());
    donations_.donateToHall(Donation::GOLD);
    passTime(0.1);

    EventCounter<None> left(AppEvent::PROXY_LEGION_EXIT_INFO);
    server_.push(command, message);
    passTime(0.2);
    EXPECT_FALSE(role_.hasLegion());
    EXPECT_TRUE(role_.getLegionId().isZero());
    EXPECT_TRUE(isEverythingForgotten()) << message;
    EXPECT_EQ(left.times, 1);

    server_.forgetSent();
    donations_.announce(DonationTo::HALL);
    passTime(0.1);
    EXPECT_FALSE(server_.wasSent(ANNOUNCE_GIFTS, "{}"));
  }
}

TEST_F(LegionTest, aLegionThatWasLostBetweenTwoLoginsIsForgotten) {
  logInAs("veteran");
  askEverything();
  server_.play("player");
  logIn();
  EXPECT_TRUE(isEverythingForgotten());
}

// ---- members

TEST_F(LegionTest, aMemberWhoLeavesChangesNothingElse) {
  logInAs("veteran");
  askEverything();
  const int membersBefore = legion_.getMineInfo()->curNum;
  const int applicationsBefore = legion_.getApprovePoint();

  const Id leaver = legion_.getOtherMembers().front().id;
  server_.push(CHANGE_MEMBER, memberChange(LEAVE, leaver));
  passTime(0.1);

  EXPECT_FALSE(legion_.getMemberInfo(leaver));
  EXPECT_EQ(legion_.getMineInfo()->curNum, membersBefore - 1);
  int rank = 0;
  for (const LegionMemberInfo& member : legion_.getMemberInfoList()) {
    ++rank;
    EXPECT_EQ(member.capityrank, rank);
  }
  EXPECT_EQ(legion_.getApprovePoint(), applicationsBefore);
  EXPECT_TRUE(shop_.isKnown());
  EXPECT_FALSE(tasks_.getNews(LegionNewsInfo::PEOPLE)->empty());
}

TEST_F(LegionTest, onlyWhatTheLeaderHasChangedIsSent) {
  logInAs("veteran");
  const LegionMineInfo shown = *legion_.getMineInfo();
  LegionMineInfo wanted = shown;
  EXPECT_FALSE(legion_.edit(shown, wanted));
  EXPECT_EQ(awaitMessage(), TextWords::get(3008));  // 没有任何改动

  wanted.affiche = "今晚攻城";
  EXPECT_TRUE(legion_.edit(shown, wanted));
  passTime(0.1);
  EXPECT_THAT(server_.sent(), testing::Contains(R"(220210 {"affiche":"今晚攻城","updateList":[5]})"));
  EXPECT_EQ(legion_.getMineInfo()->affiche, "今晚攻城");

  server_.push(EDIT_SETTINGS, R"({"rs": 0, "joinCond1": 30, "affiche": "", "updateList": [2]})");
  passTime(0.1);
  EXPECT_EQ(legion_.getMineInfo()->joinCond1, 30);
  EXPECT_EQ(legion_.getMineInfo()->affiche, "今晚攻城") << "the list names only the second setting";

  server_.push(EDIT_SETTINGS, R"({"rs": 0, "updateList": [2]})");
  passTime(0.1);
  EXPECT_EQ(legion_.getMineInfo()->joinCond1, 0) << "the server leaves out what is 0";
}

TEST_F(LegionTest, theLeaderWelcomesAppointsAndHandsOver) {
  logInAs("veteran");
  legion_.askApplications();
  passTime(0.1);
  const int applicationsBefore = legion_.getApprovePoint();
  const int membersBefore = legion_.getMineInfo()->curNum;
  ASSERT_GT(applicationsBefore, 1);

  legion_.refuse(legion_.getApplyInfos()->at(1).id);
  passTime(0.1);
  EXPECT_EQ(legion_.getMineInfo()->curNum, membersBefore);

  const Id newMember = legion_.getApplyInfos()->at(0).id;
  legion_.accept(newMember);
  passTime(0.1);
  ASSERT_TRUE(legion_.getMemberInfo(newMember));
  EXPECT_EQ(legion_.getMineInfo()->curNum, membersBefore + 1);
  EXPECT_EQ(legion_.getApprovePoint(), applicationsBefore - 2);

  legion_.setJob(newMember, LegionProxy::DEPUTY);
  passTime(0.1);
  EXPECT_EQ(legion_.getMemberInfo(newMember)->job, LegionProxy::DEPUTY);

  legion_.handOver(newMember);
  passTime(0.1);
  EXPECT_EQ(legion_.getMineJob(), LegionProxy::MEMBER);
  EXPECT_EQ(legion_.getMineInfo()->leaderName, legion_.getMemberInfo(newMember)->name);
  EXPECT_EQ(legion_.getApprovePoint(), 0);

  // The new leader hands the legion back.
  server_.forgetSent();
  server_.push(CHANGE_MEMBER, memberChange(HAND_OVER, kPlayerId));
  passTime(0.1);
  EXPECT_TRUE(server_.wasSent(GET_APPLICATION_COUNT, "{}")) << "others may have applied meanwhile";
}

TEST_F(LegionTest, newPointsLeaveTheTasksAsTheyAre) {
  logInAs("veteran");
  tasks_.askTasks();
  passTime(0.1);
  const size_t taskCount = tasks_.getLegionTaskInfo()->taskList.size();
  ASSERT_GT(taskCount, 0u);

  server_.push(LegionTaskProxy::GET_TASKS, R"({"rs": 0, "info": {"dayNum": 7}})");
  passTime(0.1);

  EXPECT_EQ(tasks_.getLegionTaskInfo()->dayNum, 7);
  EXPECT_EQ(tasks_.getLegionTaskInfo()->taskList.size(), taskCount);
}

TEST_F(LegionTest, whatMembersShareIsForMembers) {
  logInAs("veteran");
  const auto& shares = proxy<LegionShareProxy>();
  ASSERT_GT(shares.count(), 0);

  legion_.handOver(legion_.getOtherMembers().front().id);  // a leader can't leave
  passTime(0.1);
  legion_.leave();
  passTime(0.2);

  EXPECT_EQ(shares.count(), 0);
}

// ---- donations

TEST_F(LegionTest, aSecondTapDonatesNothingMore) {
  logInAs("veteran");
  donations_.askHall();
  passTime(0.1);
  const int64_t ironBefore = attribute(Power::POWER_iron);
  const int64_t price = donations_.getNextDonation(DonationTo::HALL, Power::POWER_iron).need;

  EXPECT_TRUE(donations_.donateToHall(Power::POWER_iron));
  EXPECT_FALSE(donations_.donateToHall(Power::POWER_iron));
  passTime(0.1);

  constexpr double yieldOfMines = 200;  // more than they bring in this time
  EXPECT_NEAR(double(attribute(Power::POWER_iron)), double(ironBefore - price), yieldOfMines);
  EXPECT_GT(donations_.getNextDonation(DonationTo::HALL, Power::POWER_iron).need, price);
}

// Donations to the hall and to the sciences are announced separately, and small ones not at all.
TEST_F(LegionTest, largeDonationsAreAnnounced) {
  logInAs("veteran");
  for (int i = 0; i < 3; ++i) {
    donations_.donateToHall(Donation::GOLD);
    passTime(0.1);
  }
  constexpr int science = 1;
  donations_.donateToTech(science, Donation::GOLD);
  passTime(0.1);

  server_.forgetSent();
  donations_.announce(DonationTo::SCIENCE);
  donations_.announce(DonationTo::HALL);
  donations_.announce(DonationTo::HALL);
  passTime(0.1);
  EXPECT_THAT(server_.sent(), testing::ElementsAre(R"(220700 {"gold":"15","panel":1,"res":"0"})"));
}

// The higher a legion's level, the more resources make a large donation.
TEST_F(LegionTest, aMemberCanMakeALargeDonationInOneDay) {
  int64_t mostADay = 0;
  for (Row donation : ConfigDataManager::table(ConfigData::ResContributeConfig)) mostADay += donation.num("reqneed");
  for (Row level : ConfigDataManager::table(ConfigData::LegionConfig))
    EXPECT_LE(level.num("donateNum"), mostADay) << "level " << level.num("level");
}

TEST_F(LegionTest, inAnActiveLegionADaysFirstDonationDoesMoreForAScience) {
  logInAs("veteran");
  constexpr int unknownLevel = 99;  // only newer tables have it
  const struct {
    int activityLevel;
    int donation;  // the number of the player's next donation today
    int percent;   // of what it usually does
  } cases[] = {{3, 1, 300}, {3, 2, 100}, {unknownLevel, 1, 100}};
  for (auto [activityLevel, donation, percent] : cases) {
    receive(GET_HUB, Json{{"rs", 0}, {"panelInfo", {{"activityLv", activityLevel}}}});
    const Json nextIron{{"resType", Power::POWER_iron}, {"curCount", donation}};
    receive(GET_OR_RAISE_SCIENCE, Json{{"rs", 0}, {"resInfo", Json::array({nextIron})}});

    const Row usual =
        ConfigDataManager::find(ConfigData::ResContributeConfig, {{"restype", Power::POWER_iron}, {"num", donation}});
    EXPECT_EQ(donations_.getNextDonation(DonationTo::SCIENCE, Power::POWER_iron).exp,
              usual.num("LegSciexp") * percent / 100)
        << "donation " << donation << " at level " << activityLevel;
  }
}

TEST_F(LegionTest, donationsBeginAnewEachDay) {
  constexpr size_t gold = 0, silver = 1, iron = 2;  // in the list of donations
  logInAs("veteran");
  server_.push(GET_OR_RAISE_HALL, R"({"rs": 0, "resInfo": [{"resType": 200, "curCount": 31},
                                                           {"resType": 201, "curCount": 7},
                                                           {"resType": 202, "curCount": 6}]})");
  passTime(0.1);
  auto next = *donations_.getResData(DonationTo::HALL);
  EXPECT_FALSE(next[gold].canBeGiven || next[silver].canBeGiven);
  EXPECT_TRUE(next[iron].canBeGiven) << "one more can be given today";
  EXPECT_EQ(next[gold].need, 30);
  EXPECT_EQ(next[silver].need, 40'000'000);

  server_.beginDay();
  passTime(0.2);
  next = *donations_.getResData(DonationTo::HALL);
  EXPECT_TRUE(next[gold].canBeGiven && next[silver].canBeGiven);
  EXPECT_EQ(next[silver].need, 10'000);
  EXPECT_TRUE(server_.wasSent(GET_OR_RAISE_HALL, "{}") && server_.wasSent(LegionTaskProxy::GET_TASKS, "{}") &&
              server_.wasSent(LegionShopProxy::GET_SHOP_OR_EXCHANGE, "{}"));

  server_.push(GET_OR_RAISE_HALL, R"({"rs": 0, "resInfo": [{"resType": 201, "curCount": 7}]})");
  passTime(0.1);
  logIn();
  EXPECT_FALSE(donations_.getResData(DonationTo::HALL)) << "the day may have begun without the client";
}

// Each donation costs more than the last, and the answer to one may be lost with the link.
TEST_F(LegionTest, pricesAreForgottenAtANewLogin) {
  logInAs("veteran");
  donations_.askHall();
  donations_.askScience();
  passTime(0.1);
  ASSERT_TRUE(donations_.getResData(DonationTo::HALL) && donations_.getResData(DonationTo::SCIENCE));

  logIn();
  EXPECT_FALSE(donations_.getResData(DonationTo::HALL) || donations_.getResData(DonationTo::SCIENCE));
}

// ---- points, welfare and shop

// The tests begin on a Wednesday.
TEST_F(LegionTest, aWeekEndsWithItsSunday) {
  logInAs("veteran");
  auto pointsOfWeekAfter = [this](int days) {
    for (int day = 0; day < days; ++day) server_.beginDay();
    passTime(0.3);
    return tasks_.getLegionTaskInfo()->weekNum;
  };
  const int pointsOnWednesday = tasks_.getLegionTaskInfo()->weekNum;
  ASSERT_GT(pointsOnWednesday, 0);

  EXPECT_GE(pointsOfWeekAfter(4), pointsOnWednesday);
  EXPECT_LT(pointsOfWeekAfter(1), pointsOnWednesday);
}

TEST_F(LegionTest, welfareThatWasTakenStaysTaken) {
  logInAs("veteran");
  EXPECT_EQ(welfare_.countGifts(), 2);
  const int64_t silverWaiting = welfare_.getPanelInfo()->cangettael;

  welfare_.takeResources();
  passTime(0.1);
  welfare_.takeDaily();
  passTime(0.1);
  EXPECT_EQ(welfare_.getPanelInfo()->hasgettael, silverWaiting);
  EXPECT_EQ(welfare_.countGifts(), 0);

  welfare_.askWelfare();
  passTime(0.1);
  EXPECT_EQ(welfare_.countGifts(), 0);
}

TEST_F(LegionTest, theDaysWelfareIsForMembersWhoHaveContributed) {
  constexpr int enough = 40;
  logInAs("player");
  joinOpenLegion();
  EXPECT_TRUE(welfare_.isDailyRewardLeft());
  EXPECT_EQ(welfare_.countGifts(), 0) << "a new member has given nothing yet";

  role_.setRoleAttrValue(Power::POWER_contribute, enough);
  EXPECT_EQ(welfare_.countGifts(), 1);
}

// If the shop has changed since the player saw it, he buys nothing and sees the new one. Any other refusal leaves the
// shop as it is.
TEST_F(LegionTest, aChangedShopIsShownAnew) {
  constexpr int granted = 0, refused = -3, changed = 100;
  logInAs("veteran");
  const Row goods = ConfigDataManager::find(ConfigData::LegionFixShopConfig, 1);

  for (auto [result, boughtToday] : {std::pair{granted, 1}, {refused, 1}, {changed, 2}}) {
    const Json offered{{"canGetId", goods.num("ID")}, {"num", result == granted ? 1 : 2}};
    const Json shop{{"rs", result}, {"legionlv", 5}, {"canGet", Json::array({offered})}};
    receive(LegionShopProxy::GET_SHOP_OR_EXCHANGE, shop);
    EXPECT_EQ(shop_.getTodayNum(goods), boughtToday) << result;
  }
}

// An answer that leaves out what is 0 says that nothing is left.
TEST_F(LegionTest, whoHasSpentAllHoldsNothing) {
  logInAs("veteran");
  const int64_t contribution = LegionProxy::getMineContribute();
  ASSERT_GT(contribution, 0);
  server_.give({{GamePowerConfig::Resource, Power::POWER_contribute, -contribution}});
  passTime(0.1);

  const std::function<void()> questions[] = {[this] { welfare_.askWelfare(); }, [this] { donations_.askScience(); },
                                             [this] { shop_.askShop(); }};
  for (const auto& ask : questions) {
    role_.setRoleAttrValue(Power::POWER_contribute, contribution);
    ask();
    passTime(0.1);
    EXPECT_EQ(LegionProxy::getMineContribute(), 0);
  }
}

// ---- help with upgrades

TEST_F(LegionTest, aCallThatThePlayerHasHelpedWithIsGone) {
  logInAs("veteran");
  help_.askCalls();
  passTime(0.1);
  const int callsBefore = help_.isCanHelp();
  ASSERT_GT(callsBefore, 1);
  auto pushCall = [this](const LegionHelpInfo& call, int helpers) {
    const Json record{{"id", std::to_string(call.id.value)},
                      {"name", call.name},
                      {"playerId", std::to_string(call.playerId.value)},
                      {"time", 600},
                      {"helpnum", helpers}};
    server_.push(CALLS_CHANGED, Json{{"infos", Json::array({record})}}.dump());
    passTime(0.1);
  };

  const LegionHelpInfo helped = help_.getCalls()->at(0);
  help_.help(helped.id);
  EXPECT_EQ(help_.isCanHelp(), callsBefore - 1);
  pushCall(helped, 1);
  EXPECT_EQ(help_.isCanHelp(), callsBefore - 1);

  server_.answer(HELP, R"({"rs": -3})");
  help_.helpOthersBuildings();
  EXPECT_EQ(help_.isCanHelp(), 0);
  passTime(0.2);
  EXPECT_EQ(help_.isCanHelp(), callsBefore - 1) << "the server has refused the help";

  pushCall(help_.getCalls()->back(), LegionHelpProxy::getMaxHelp());
  EXPECT_EQ(help_.isCanHelp(), callsBefore - 2) << "others have given all the help that there is";
}

TEST_F(LegionTest, membersHelpThePlayerToBuild) {
  constexpr BuildingPos farm{6, 2};
  logInAs("player");
  joinOpenLegion();
  city_.upgrade(farm, BuildingProxy::PayType::RESOURCE);
  passTime(0.2);
  const int secondsBefore = upgradeSecondsLeft(farm);
  ASSERT_GT(secondsBefore, 120);

  city_.askLegionForHelp(farm);
  passTime(0.2);
  EXPECT_FALSE(help_.isBuildingHelped(farm)) << "help can be asked for only once";

  passTime(9);
  EXPECT_LT(upgradeSecondsLeft(farm), secondsBefore - 60);
  EXPECT_THAT(ui_->messages, testing::Contains(testing::HasSubstr("帮您加快了")));

  server_.push(BuildingProxy::UPGRADES_CHANGED,
               R"({"buildingShortInfos": [{"buildingType": 6, "index": 2, "level": 11}]})");
  passTime(0.1);
  EXPECT_TRUE(help_.isBuildingHelped(farm)) << "they may be asked again for the next level";
}

}  // namespace
