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
#include "game/receive.h"

namespace {

class LegionTest : public CityTest {
 protected:
  void loginAs(const std::string& account) {
    server_.play(account);
    logIn();
    legion_.askAll();
    passTime(0.2);
    server_.forgetSent();
  }
  Id idOf(const std::string& name) {
    legion_.askLegions();
    passTime(0.1);
    const LegionShortInfo* found = lookUp(*legion_.getLegionApplyList(), name, &LegionShortInfo::name);
    return found ? found->id : Id();
  }
  bool knowsNothing() const {
    return !legion_.getMineInfo() && legion_.getMemberInfoList().empty() && legion_.getMineJob() == 0 &&
           !legion_.getApplyInfos() && legion_.getApprovePoint() == 0 && !shop_.isKnown() && !welfare_.getPanelInfo() &&
           welfare_.countGifts() == 0 && !welfare_.getWelfareLists() && !tasks_.getLegionTaskInfo() &&
           !tasks_.getNews(LegionNewsInfo::PEOPLE) && !help_.getCalls() && !donations_.getArmyInfo() &&
           !donations_.getTechInfo();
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

  LegionProxy& legion_ = proxy<LegionProxy>();
  LegionDonationProxy& donations_ = proxy<LegionDonationProxy>();
  LegionShopProxy& shop_ = proxy<LegionShopProxy>();
  LegionWelfareProxy& welfare_ = proxy<LegionWelfareProxy>();
  LegionTaskProxy& tasks_ = proxy<LegionTaskProxy>();
  LegionHelpProxy& help_ = proxy<LegionHelpProxy>();
};

TEST_F(LegionTest, whoJoinsAtOnceIsAMemberInEveryWay) {
  loginAs("player");
  Id open = idOf("江东水师");
  legion_.apply(open);
  passTime(0.3);
  EXPECT_EQ(role_.getLegionId(), open);
  EXPECT_EQ(role_.getLegionName(), "江东水师");
  EXPECT_TRUE(server_.wasSent(220012, "{}") && server_.wasSent(270000, "{}"));
  EXPECT_EQ(legion_.getMineJob(), LegionProxy::MEMBER);
  EXPECT_TRUE(legion_.getMemberInfo(role_.getPlayerId()));
  auto gift = [] { return proxy<ActivityProxy>().getDataByCondition(ActivityDefine::LEGION_JOIN_CONDITION); };
  ASSERT_TRUE(gift());
  proxy<ActivityProxy>().claimButton(*gift(), 0);
  passTime(1);
  EXPECT_FALSE(gift()) << "the activity had only this gift";
  EXPECT_EQ(role_.getLegionId(), open);
  GameProxys::resetAttr();
  EXPECT_FALSE(legion_.takeWelcome()) << "the welcome was not for the next account";
}

TEST_F(LegionTest, aRenamedLegionIsToldOfAnew) {
  constexpr int token = 3351;
  loginAs("veteran");
  server_.give({{GamePowerConfig::Item, token, 1}});
  proxy<ItemProxy>().useEspecialItem(token, "新名同盟");
  passTime(0.5);
  EXPECT_EQ(role_.getLegionName(), "新名同盟");
  EXPECT_EQ(legion_.getMineInfo()->name, "新名同盟");
}

TEST_F(LegionTest, anApplicationCanBeWithdrawnAndIsAnsweredLater) {
  loginAs("player");
  Id closed = idOf("桃园义师");
  legion_.apply(closed);
  EXPECT_EQ(awaitMessage(), TextWords::get(3148));
  EXPECT_EQ(idOf("桃园义师"), closed);
  legion_.withdraw(closed);
  EXPECT_EQ(awaitMessage(), TextWords::get(3150));
  passTime(10);
  EXPECT_FALSE(role_.hasLegion());
  legion_.apply(closed);
  passTime(8);
  EXPECT_EQ(role_.getLegionId(), closed);
  EXPECT_EQ(legion_.getMineInfo()->name, "桃园义师");
}

// However the player comes out of his legion.
TEST_F(LegionTest, nothingOfALegionIsLeftBehind) {
  std::string own = R"("id": "4294967299")";
  struct Way {
    int command;
    std::string push;
  };
  for (const Way& way :
       {Way{220201, R"({"rs": 0, "type": 1, )" + own + "}"}, Way{220201, R"({"rs": 0, "type": 3, )" + own + "}"},
        Way{220201, R"({"rs": 0, "type": 4, )" + own + "}"}, Way{220503, R"({"rs": 0})"},
        Way{20002, R"({"diffs": [{"typeid": 118, "value": 0}]})"}}) {
    loginAs("veteran");
    askEverything();
    ASSERT_FALSE(knowsNothing());
    donations_.donateToHall(Donation::GOLD);
    passTime(0.1);
    EventCounter<None> left(AppEvent::PROXY_LEGION_EXIT_INFO);
    server_.push(way.command, way.push);
    passTime(0.2);
    EXPECT_FALSE(role_.hasLegion());
    EXPECT_TRUE(role_.getLegionId().isZero());
    EXPECT_TRUE(knowsNothing()) << way.push;
    EXPECT_EQ(left.times, 1);
    server_.forgetSent();
    donations_.announce(DonationTo::HALL);
    passTime(0.1);
    EXPECT_FALSE(server_.wasSent(220700, "{}"));
  }
}

TEST_F(LegionTest, whatHappenedWhileThePlayerWasAwayCounts) {
  loginAs("veteran");
  askEverything();
  server_.play("player");  // this player has no legion
  logIn();
  EXPECT_TRUE(knowsNothing());
}

TEST_F(LegionTest, anotherMemberLeavesAllElseAsItIs) {
  loginAs("veteran");
  askEverything();
  int members = legion_.getMineInfo()->curNum;
  int waiting = legion_.getApprovePoint();
  Id gone = legion_.getOtherMembers().front().id;
  server_.push(220201, fmt::format(R"({{"rs": 0, "type": 3, "id": "{}"}})", gone.value));
  passTime(0.1);
  EXPECT_FALSE(legion_.getMemberInfo(gone));
  EXPECT_EQ(legion_.getMineInfo()->curNum, members - 1);
  int place = 0;
  for (const LegionMemberInfo& member : legion_.getMemberInfoList()) EXPECT_EQ(member.capityrank, ++place);
  EXPECT_EQ(legion_.getApprovePoint(), waiting);
  EXPECT_TRUE(shop_.isKnown());
  EXPECT_FALSE(tasks_.getNews(LegionNewsInfo::PEOPLE)->empty());
}

TEST_F(LegionTest, onlyWhatTheLeaderHasChangedIsSent) {
  loginAs("veteran");
  LegionMineInfo shown = *legion_.getMineInfo();
  LegionMineInfo wanted = shown;
  EXPECT_FALSE(legion_.edit(shown, wanted));
  EXPECT_EQ(awaitMessage(), TextWords::get(3008));
  wanted.affiche = "今晚攻城";
  EXPECT_TRUE(legion_.edit(shown, wanted));
  passTime(0.1);
  EXPECT_THAT(server_.sent(), testing::Contains(R"(220210 {"affiche":"今晚攻城","updateList":[5]})"));
  EXPECT_EQ(legion_.getMineInfo()->affiche, "今晚攻城");
  server_.push(220210, R"({"rs": 0, "joinCond1": 30, "affiche": "", "updateList": [2]})");
  passTime(0.1);
  EXPECT_EQ(legion_.getMineInfo()->joinCond1, 30);
  EXPECT_EQ(legion_.getMineInfo()->affiche, "今晚攻城");
  server_.push(220210, R"({"rs": 0, "updateList": [2]})");
  passTime(0.1);
  EXPECT_EQ(legion_.getMineInfo()->joinCond1, 0) << "the server leaves out what is 0";
}

TEST_F(LegionTest, theLeaderWelcomesAppointsAndHandsOver) {
  loginAs("veteran");
  legion_.askApplications();
  passTime(0.1);
  int waiting = legion_.getApprovePoint();
  int members = legion_.getMineInfo()->curNum;
  ASSERT_GT(waiting, 1);
  legion_.refuse(legion_.getApplyInfos()->at(1).id);
  passTime(0.1);
  EXPECT_EQ(legion_.getMineInfo()->curNum, members);
  Id welcome = legion_.getApplyInfos()->at(0).id;
  legion_.accept(welcome);
  passTime(0.1);
  ASSERT_TRUE(legion_.getMemberInfo(welcome));
  EXPECT_EQ(legion_.getMineInfo()->curNum, members + 1);
  EXPECT_EQ(legion_.getApprovePoint(), waiting - 2);
  legion_.setJob(welcome, LegionProxy::DEPUTY);
  passTime(0.1);
  EXPECT_EQ(legion_.getMemberInfo(welcome)->job, LegionProxy::DEPUTY);
  legion_.handOver(welcome);
  passTime(0.1);
  EXPECT_EQ(legion_.getMineJob(), LegionProxy::MEMBER);
  EXPECT_EQ(legion_.getMineInfo()->leaderName, legion_.getMemberInfo(welcome)->name);
  EXPECT_EQ(legion_.getApprovePoint(), 0);

  server_.forgetSent();
  server_.push(220201, R"({"rs": 0, "type": 2, "id": "4294967299"})");  // his successor gives it back
  passTime(0.1);
  EXPECT_TRUE(server_.wasSent(220205, "{}")) << "others may have applied meanwhile";
}

TEST_F(LegionTest, newFiguresLeaveItsTasksAsTheyAre) {
  loginAs("veteran");
  tasks_.askTasks();
  passTime(0.1);
  const size_t all = tasks_.getLegionTaskInfo()->taskList.size();
  ASSERT_GT(all, 0u);
  server_.push(590000, R"({"rs": 0, "info": {"dayNum": 7}})");
  passTime(0.1);
  EXPECT_EQ(tasks_.getLegionTaskInfo()->dayNum, 7);
  EXPECT_EQ(tasks_.getLegionTaskInfo()->taskList.size(), all);
}

TEST_F(LegionTest, whatMatesShareIsForMembers) {
  loginAs("veteran");
  const auto& shares = proxy<LegionShareProxy>();
  ASSERT_GT(shares.count(), 0);
  legion_.handOver(legion_.getOtherMembers().front().id);
  passTime(0.1);
  legion_.leave();
  passTime(0.2);
  EXPECT_EQ(shares.count(), 0);
}

TEST_F(LegionTest, aSecondTapGivesNothingMore) {
  loginAs("veteran");
  donations_.askHall();
  passTime(0.1);
  int64_t held = attribute(Power::POWER_iron);
  int64_t price = donations_.getNextDonation(DonationTo::HALL, 202).need;
  EXPECT_TRUE(donations_.donateToHall(202));
  EXPECT_FALSE(donations_.donateToHall(202));
  passTime(0.1);
  EXPECT_NEAR(double(attribute(Power::POWER_iron)), double(held - price), 200);  // the mines go on yielding
  EXPECT_GT(donations_.getNextDonation(DonationTo::HALL, 202).need, price);
}

// Hall and sciences tell of their own gifts, and of large ones alone.
TEST_F(LegionTest, largeDonationsAreAnnounced) {
  loginAs("veteran");
  for (int i = 0; i < 3; ++i) {
    donations_.donateToHall(Donation::GOLD);
    passTime(0.1);
  }
  donations_.donateToTech(1, Donation::GOLD);
  passTime(0.1);
  server_.forgetSent();
  donations_.announce(DonationTo::SCIENCE);
  donations_.announce(DonationTo::HALL);
  donations_.announce(DonationTo::HALL);
  passTime(0.1);
  EXPECT_THAT(server_.sent(), testing::ElementsAre(R"(220700 {"gold":"15","panel":1,"res":"0"})"));
}

// However high the legion stands, a day's resources are enough.
TEST_F(LegionTest, aDaysResourcesAreALargeDonation) {
  int64_t mostADay = 0;
  for (Row gift : ConfigDataManager::table(ConfigData::ResContributeConfig)) mostADay += gift.num("reqneed");
  for (Row level : ConfigDataManager::table(ConfigData::LegionConfig))
    EXPECT_LE(level.num("donateNum"), mostADay) << "level " << level.num("level");
}

// In an active legion, a member's first gift of the day does more for a science.
TEST_F(LegionTest, aDaysFirstGiftDoesMoreForAScience) {
  loginAs("veteran");
  constexpr int unknown = 99;  // a level that only newer tables have
  for (auto [activity, gift, percent] : {std::tuple{3, 1, 300}, {3, 2, 100}, {unknown, 1, 100}}) {
    receive(220600, Json{{"rs", 0}, {"panelInfo", {{"activityLv", activity}}}}.dump());
    receive(220010, Json{{"rs", 0}, {"resInfo", {{{"resType", 202}, {"curCount", gift}}}}}.dump());
    const Row usual = ConfigDataManager::find(ConfigData::ResContributeConfig, {{"restype", 202}, {"num", gift}});
    EXPECT_EQ(donations_.getNextDonation(DonationTo::SCIENCE, 202).exp, usual.num("LegSciexp") * percent / 100)
        << "gift " << gift << " at level " << activity;
  }
}

TEST_F(LegionTest, donationsBeginAnewEachDay) {
  loginAs("veteran");
  server_.push(220007, R"({"rs": 0, "resInfo": [{"resType": 200, "curCount": 31}, {"resType": 201, "curCount": 7},
                                                  {"resType": 202, "curCount": 6}]})");
  passTime(0.1);
  auto next = *donations_.getResData(DonationTo::HALL);
  EXPECT_FALSE(next[0].canBeGiven || next[1].canBeGiven);
  EXPECT_TRUE(next[2].canBeGiven) << "one more can be given today";
  EXPECT_EQ(next[0].need, 30);
  EXPECT_EQ(next[1].need, 40'000'000);
  server_.beginDay();
  passTime(0.2);
  next = *donations_.getResData(DonationTo::HALL);
  EXPECT_TRUE(next[0].canBeGiven && next[1].canBeGiven);
  EXPECT_EQ(next[1].need, 10'000);
  EXPECT_TRUE(server_.wasSent(220007, "{}") && server_.wasSent(590000, "{}") && server_.wasSent(220002, "{}"));

  server_.push(220007, R"({"rs": 0, "resInfo": [{"resType": 201, "curCount": 7}]})");
  passTime(0.1);
  logIn();
  EXPECT_FALSE(donations_.getResData(DonationTo::HALL)) << "the day may have begun without the client";
}

// Each donation costs more than the last, and the answer to one may be lost with the link.
TEST_F(LegionTest, aNewLoginNamesNoOldPrice) {
  loginAs("veteran");
  donations_.askHall();
  donations_.askScience();
  passTime(0.1);
  ASSERT_TRUE(donations_.getResData(DonationTo::HALL) && donations_.getResData(DonationTo::SCIENCE));
  logIn();
  EXPECT_FALSE(donations_.getResData(DonationTo::HALL) || donations_.getResData(DonationTo::SCIENCE));
}

// The tests begin on a Wednesday.
TEST_F(LegionTest, aWeekEndsWithItsSunday) {
  loginAs("veteran");
  auto& tasks = proxy<LegionTaskProxy>();
  auto nextDays = [&](int days) {
    for (; days > 0; --days) server_.beginDay();
    passTime(0.3);
    return tasks.getLegionTaskInfo()->weekNum;
  };
  int week = tasks.getLegionTaskInfo()->weekNum;
  ASSERT_GT(week, 0);
  EXPECT_GE(nextDays(4), week);
  EXPECT_LT(nextDays(1), week);
}

TEST_F(LegionTest, whatWasTakenStaysTaken) {
  loginAs("veteran");
  EXPECT_EQ(welfare_.countGifts(), 2);
  int64_t waiting = welfare_.getPanelInfo()->cangettael;
  welfare_.takeResources();
  passTime(0.1);
  welfare_.takeDaily();
  passTime(0.1);
  EXPECT_EQ(welfare_.getPanelInfo()->hasgettael, waiting);
  EXPECT_EQ(welfare_.countGifts(), 0);
  welfare_.askWelfare();
  passTime(0.1);
  EXPECT_EQ(welfare_.countGifts(), 0);
}

TEST_F(LegionTest, theDaysWelfareCallsWhoCanPayForIt) {
  constexpr int enough = 40;
  loginAs("player");
  legion_.apply(idOf("江东水师"));
  passTime(0.3);
  EXPECT_TRUE(welfare_.isDailyRewardLeft());
  EXPECT_EQ(welfare_.countGifts(), 0) << "a new member has given nothing yet";
  role_.setRoleAttrValue(Power::POWER_contribute, enough);
  EXPECT_EQ(welfare_.countGifts(), 1);
}

// If the shop has changed since the player saw it, he buys nothing and sees the new one. A mere refusal leaves it.
TEST_F(LegionTest, aChangedShopIsShownAnew) {
  loginAs("veteran");
  const Row goods = ConfigDataManager::find(ConfigData::LegionFixShopConfig, 1);
  for (auto [result, bought] : {std::pair{0, 1}, {-3, 1}, {100, 2}}) {
    const Json offered = {{"canGetId", goods.num("ID")}, {"num", result == 0 ? 1 : 2}};
    receive(220002, Json{{"rs", result}, {"legionlv", 5}, {"canGet", {offered}}}.dump());
    EXPECT_EQ(shop_.getTodayNum(goods), bought) << result;
  }
}

// An answer that leaves out what is 0 says that nothing is left.
TEST_F(LegionTest, whoHasSpentAllHoldsNothing) {
  loginAs("veteran");
  const int64_t held = LegionProxy::getMineContribute();
  ASSERT_GT(held, 0);
  server_.give({{GamePowerConfig::Resource, Power::POWER_contribute, -held}});
  passTime(0.1);
  for (const auto& ask : std::initializer_list<std::function<void()>>{
           [this] { welfare_.askWelfare(); }, [this] { donations_.askScience(); }, [this] { shop_.askShop(); }}) {
    role_.setRoleAttrValue(Power::POWER_contribute, held);
    ask();
    passTime(0.1);
    EXPECT_EQ(LegionProxy::getMineContribute(), 0);
  }
}

TEST_F(LegionTest, whoWasHelpedIsNotAskedForAgain) {
  loginAs("veteran");
  help_.askCalls();
  passTime(0.1);
  int calls = help_.isCanHelp();
  ASSERT_GT(calls, 1);
  LegionHelpInfo first = help_.getCalls()->at(0);
  help_.help(first.id);
  EXPECT_EQ(help_.isCanHelp(), calls - 1);
  server_.push(
      220502, fmt::format(R"({{"infos": [{{"id": "{}", "name": "{}", "playerId": "{}", "time": 600, "helpnum": 1}}]}})",
                          first.id.value, first.name, first.playerId.value));
  passTime(0.1);
  EXPECT_EQ(help_.isCanHelp(), calls - 1);
  server_.answer(220501, R"({"rs": -3})");
  help_.helpOthersBuildings();
  EXPECT_EQ(help_.isCanHelp(), 0);
  passTime(0.2);
  EXPECT_EQ(help_.isCanHelp(), calls - 1);  // the server has refused one

  const LegionHelpInfo helped = help_.getCalls()->back();
  server_.push(220502, fmt::format(R"({{"infos": [{{"id": "{}", "playerId": "{}", "time": 600, "helpnum": {}}}]}})",
                                   helped.id.value, helped.playerId.value, LegionHelpProxy::getMaxHelp()));
  passTime(0.1);
  EXPECT_EQ(help_.isCanHelp(), calls - 2) << "others have given all the help that there is";
}

TEST_F(LegionTest, itsMembersHelpThePlayerToBuild) {
  loginAs("player");
  legion_.apply(idOf("江东水师"));
  passTime(0.3);
  BuildingPos pos{6, 2};
  city_.upgrade(pos, BuildingProxy::PayType::RESOURCE);
  passTime(0.2);
  int left = city_.getBuildingUpReTime(pos.buildingType, pos.index);
  ASSERT_GT(left, 120);
  city_.askLegionForHelp(pos);
  passTime(0.2);
  EXPECT_FALSE(help_.isBuildingHelped(pos.index, pos.buildingType));
  passTime(9);
  EXPECT_LT(city_.getBuildingUpReTime(pos.buildingType, pos.index), left - 60);
  EXPECT_THAT(ui_->messages, testing::Contains(testing::HasSubstr("帮您加快了")));
  server_.push(280016, R"({"buildingShortInfos": [{"buildingType": 6, "index": 2, "level": 11}]})");
  passTime(0.1);
  EXPECT_TRUE(help_.isBuildingHelped(pos.index, pos.buildingType)) << "they may be asked again for the next level";
}

}  // namespace
