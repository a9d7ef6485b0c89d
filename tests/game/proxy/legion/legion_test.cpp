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
    server.play(account);
    login();
    legion.askAll();
    play(0.2);
    server.forgetSent();
  }
  Id idOf(const std::string& name) {
    legion.askLegions();
    play(0.1);
    const LegionShortInfo* found = lookUp(*legion.getLegionApplyList(), name, &LegionShortInfo::name);
    return found ? found->id : Id();
  }
  bool knowsNothing() const {
    return !legion.getMineInfo() && legion.getMemberInfoList().empty() && legion.getMineJob() == 0 &&
           !legion.getApplyInfos() && legion.getApprovePoint() == 0 && !shop.isKnown() && !welfare.getPanelInfo() &&
           welfare.getWaiting() == 0 && !welfare.getWelfareLists() && !tasks.getLegionTaskInfo() &&
           !tasks.getNews(LegionNewsInfo::PEOPLE) && !help.getCalls() && !donations.getArmyInfo() &&
           !donations.getTechInfo();
  }
  void askEverything() {
    legion.askHub();
    legion.askApplications();
    shop.askShop();
    welfare.askSpoils();
    tasks.askTasks();
    tasks.askNews();
    help.askHelp();
    donations.askScience();
    play(0.3);
  }

  LegionProxy& legion = proxy<LegionProxy>();
  LegionDonationProxy& donations = proxy<LegionDonationProxy>();
  LegionShopProxy& shop = proxy<LegionShopProxy>();
  LegionWelfareProxy& welfare = proxy<LegionWelfareProxy>();
  LegionTaskProxy& tasks = proxy<LegionTaskProxy>();
  LegionHelpProxy& help = proxy<LegionHelpProxy>();
};

TEST_F(LegionTest, whoJoinsAtOnceIsAMemberInEveryWay) {
  loginAs("player");
  Id open = idOf("江东水师");
  legion.apply(open);
  play(0.3);
  EXPECT_EQ(role.getLegionId(), open);
  EXPECT_EQ(role.getLegionName(), "江东水师");
  EXPECT_TRUE(server.wasSent(220012, "{}") && server.wasSent(270000, "{}"));
  EXPECT_EQ(legion.getMineJob(), LegionProxy::MEMBER);
  EXPECT_TRUE(legion.getMemberInfo(role.getPlayerId()));
  auto gift = [] { return proxy<ActivityProxy>().getDataByCondition(ActivityDefine::LEGION_JOIN_CONDITION); };
  ASSERT_TRUE(gift());
  proxy<ActivityProxy>().claimButton(*gift(), 0);
  play(1);
  EXPECT_FALSE(gift()) << "the activity had only this gift";
  EXPECT_EQ(role.getLegionId(), open);
  GameProxys::resetAttr();
  EXPECT_FALSE(legion.takeWelcome()) << "the welcome was not for the next account";
}

TEST_F(LegionTest, aRenamedLegionIsToldOfAnew) {
  constexpr int token = 3351;
  loginAs("veteran");
  server.give({{GamePowerConfig::Item, token, 1}});
  proxy<ItemProxy>().useEspecialItem(token, "新名同盟");
  play(0.5);
  EXPECT_EQ(role.getLegionName(), "新名同盟");
  EXPECT_EQ(legion.getMineInfo()->name, "新名同盟");
}

TEST_F(LegionTest, anApplicationCanBeWithdrawnAndIsAnsweredLater) {
  loginAs("player");
  Id closed = idOf("桃园义师");
  legion.apply(closed);
  EXPECT_EQ(said(), TextWords::get(3148));
  EXPECT_EQ(idOf("桃园义师"), closed);
  legion.withdraw(closed);
  EXPECT_EQ(said(), TextWords::get(3150));
  play(10);
  EXPECT_FALSE(role.hasLegion());
  legion.apply(closed);
  play(8);
  EXPECT_EQ(role.getLegionId(), closed);
  EXPECT_EQ(legion.getMineInfo()->name, "桃园义师");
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
    donations.donateToHall(Donation::GOLD);
    play(0.1);
    Heard<None> left(AppEvent::PROXY_LEGION_EXIT_INFO);
    server.push(way.command, way.push);
    play(0.2);
    EXPECT_FALSE(role.hasLegion());
    EXPECT_TRUE(role.getLegionId().isZero());
    EXPECT_TRUE(knowsNothing()) << way.push;
    EXPECT_EQ(left.times, 1);
    server.forgetSent();
    donations.announce(DonationTo::HALL);
    play(0.1);
    EXPECT_FALSE(server.wasSent(220700, "{}"));
  }
}

TEST_F(LegionTest, whatHappenedWhileThePlayerWasAwayCounts) {
  loginAs("veteran");
  askEverything();
  server.play("player");  // this player has no legion
  login();
  EXPECT_TRUE(knowsNothing());
}

TEST_F(LegionTest, anotherMemberLeavesAllElseAsItIs) {
  loginAs("veteran");
  askEverything();
  int members = legion.getMineInfo()->curNum;
  int waiting = legion.getApprovePoint();
  Id gone = legion.getMemberInfoList(false).front().id;
  server.push(220201, fmt::format(R"({{"rs": 0, "type": 3, "id": "{}"}})", gone.value));
  play(0.1);
  EXPECT_FALSE(legion.getMemberInfo(gone));
  EXPECT_EQ(legion.getMineInfo()->curNum, members - 1);
  int place = 0;
  for (const LegionMemberInfo& member : legion.getMemberInfoList()) EXPECT_EQ(member.capityrank, ++place);
  EXPECT_EQ(legion.getApprovePoint(), waiting);
  EXPECT_TRUE(shop.isKnown());
  EXPECT_FALSE(tasks.getNews(LegionNewsInfo::PEOPLE)->empty());
}

TEST_F(LegionTest, onlyWhatTheLeaderHasChangedIsSent) {
  loginAs("veteran");
  LegionMineInfo shown = *legion.getMineInfo();
  LegionMineInfo wanted = shown;
  EXPECT_FALSE(legion.edit(shown, wanted));
  EXPECT_EQ(said(), TextWords::get(3008));
  wanted.affiche = "今晚攻城";
  EXPECT_TRUE(legion.edit(shown, wanted));
  play(0.1);
  EXPECT_THAT(server.sent(), testing::Contains(R"(220210 {"affiche":"今晚攻城","updateList":[5]})"));
  EXPECT_EQ(legion.getMineInfo()->affiche, "今晚攻城");
  server.push(220210, R"({"rs": 0, "joinCond1": 30, "affiche": "", "updateList": [2]})");
  play(0.1);
  EXPECT_EQ(legion.getMineInfo()->joinCond1, 30);
  EXPECT_EQ(legion.getMineInfo()->affiche, "今晚攻城");
  server.push(220210, R"({"rs": 0, "updateList": [2]})");
  play(0.1);
  EXPECT_EQ(legion.getMineInfo()->joinCond1, 0) << "the server leaves out what is 0";
}

TEST_F(LegionTest, theLeaderWelcomesAppointsAndHandsOver) {
  loginAs("veteran");
  legion.askApplications();
  play(0.1);
  int waiting = legion.getApprovePoint();
  int members = legion.getMineInfo()->curNum;
  ASSERT_GT(waiting, 1);
  legion.decide(legion.getApplyInfos()->at(1).id, false);
  play(0.1);
  EXPECT_EQ(legion.getMineInfo()->curNum, members);
  Id welcome = legion.getApplyInfos()->at(0).id;
  legion.decide(welcome, true);
  play(0.1);
  ASSERT_TRUE(legion.getMemberInfo(welcome));
  EXPECT_EQ(legion.getMineInfo()->curNum, members + 1);
  EXPECT_EQ(legion.getApprovePoint(), waiting - 2);
  legion.setJob(welcome, LegionProxy::DEPUTY);
  play(0.1);
  EXPECT_EQ(legion.getMemberInfo(welcome)->job, LegionProxy::DEPUTY);
  legion.handOver(welcome);
  play(0.1);
  EXPECT_EQ(legion.getMineJob(), LegionProxy::MEMBER);
  EXPECT_EQ(legion.getMineInfo()->leaderName, legion.getMemberInfo(welcome)->name);
  EXPECT_EQ(legion.getApprovePoint(), 0);

  server.forgetSent();
  server.push(220201, R"({"rs": 0, "type": 2, "id": "4294967299"})");  // his successor gives it back
  play(0.1);
  EXPECT_TRUE(server.wasSent(220205, "{}")) << "others may have applied meanwhile";
}

TEST_F(LegionTest, newFiguresLeaveItsTasksAsTheyAre) {
  loginAs("veteran");
  tasks.askTasks();
  play(0.1);
  const size_t all = tasks.getLegionTaskInfo()->taskList.size();
  ASSERT_GT(all, 0u);
  server.push(590000, R"({"rs": 0, "info": {"dayNum": 7}})");
  play(0.1);
  EXPECT_EQ(tasks.getLegionTaskInfo()->dayNum, 7);
  EXPECT_EQ(tasks.getLegionTaskInfo()->taskList.size(), all);
}

TEST_F(LegionTest, whatMatesShareIsForMembers) {
  loginAs("veteran");
  const auto& shares = proxy<LegionShareProxy>();
  ASSERT_GT(shares.count(), 0);
  legion.handOver(legion.getMemberInfoList(false).front().id);
  play(0.1);
  legion.leave();
  play(0.2);
  EXPECT_EQ(shares.count(), 0);
}

TEST_F(LegionTest, aSecondTapGivesNothingMore) {
  loginAs("veteran");
  donations.askHall();
  play(0.1);
  int64_t held = attr(Power::POWER_iron);
  int64_t price = donations.next(DonationTo::HALL, 202).need;
  EXPECT_TRUE(donations.donateToHall(202));
  EXPECT_FALSE(donations.donateToHall(202));
  play(0.1);
  EXPECT_NEAR(double(attr(Power::POWER_iron)), double(held - price), 200);  // the mines go on yielding
  EXPECT_GT(donations.next(DonationTo::HALL, 202).need, price);
}

// Hall and sciences tell of their own gifts, and of large ones alone.
TEST_F(LegionTest, largeDonationsAreAnnounced) {
  loginAs("veteran");
  for (int i = 0; i < 3; ++i) {
    donations.donateToHall(Donation::GOLD);
    play(0.1);
  }
  donations.donateToTech(1, Donation::GOLD);
  play(0.1);
  server.forgetSent();
  donations.announce(DonationTo::SCIENCE);
  donations.announce(DonationTo::HALL);
  donations.announce(DonationTo::HALL);
  play(0.1);
  EXPECT_THAT(server.sent(), testing::ElementsAre(R"(220700 {"gold":"15","panel":1,"res":"0"})"));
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
    EXPECT_EQ(donations.next(DonationTo::SCIENCE, 202).exp, usual.num("LegSciexp") * percent / 100)
        << "gift " << gift << " at level " << activity;
  }
}

TEST_F(LegionTest, donationsBeginAnewEachDay) {
  loginAs("veteran");
  server.push(220007, R"({"rs": 0, "resInfo": [{"resType": 200, "curCount": 31}, {"resType": 201, "curCount": 7},
                                                  {"resType": 202, "curCount": 6}]})");
  play(0.1);
  auto next = *donations.getResData(DonationTo::HALL);
  EXPECT_FALSE(next[0].isLeft || next[1].isLeft);
  EXPECT_TRUE(next[2].isLeft) << "one more can be given today";
  EXPECT_EQ(next[0].need, 30);
  EXPECT_EQ(next[1].need, 40'000'000);
  server.beginDay();
  play(0.2);
  next = *donations.getResData(DonationTo::HALL);
  EXPECT_TRUE(next[0].isLeft && next[1].isLeft);
  EXPECT_EQ(next[1].need, 10'000);
  EXPECT_TRUE(server.wasSent(220007, "{}") && server.wasSent(590000, "{}") && server.wasSent(220002, "{}"));

  server.push(220007, R"({"rs": 0, "resInfo": [{"resType": 201, "curCount": 7}]})");
  play(0.1);
  login();
  EXPECT_FALSE(donations.getResData(DonationTo::HALL)) << "the day may have begun without the client";
}

// Each donation costs more than the last, and the answer to one may be lost with the link.
TEST_F(LegionTest, aNewLoginNamesNoOldPrice) {
  loginAs("veteran");
  donations.askHall();
  donations.askScience();
  play(0.1);
  ASSERT_TRUE(donations.getResData(DonationTo::HALL) && donations.getResData(DonationTo::SCIENCE));
  login();
  EXPECT_FALSE(donations.getResData(DonationTo::HALL) || donations.getResData(DonationTo::SCIENCE));
}

// The tests begin on a Wednesday.
TEST_F(LegionTest, aWeekEndsWithItsSunday) {
  loginAs("veteran");
  auto& tasks = proxy<LegionTaskProxy>();
  auto nextDays = [&](int days) {
    for (; days > 0; --days) server.beginDay();
    play(0.3);
    return tasks.getLegionTaskInfo()->weekNum;
  };
  int week = tasks.getLegionTaskInfo()->weekNum;
  ASSERT_GT(week, 0);
  EXPECT_GE(nextDays(4), week);
  EXPECT_LT(nextDays(1), week);
}

TEST_F(LegionTest, whatWasTakenStaysTaken) {
  loginAs("veteran");
  EXPECT_EQ(welfare.getWaiting(), 2);
  int64_t waiting = welfare.getPanelInfo()->cangettael;
  welfare.takeResources();
  play(0.1);
  welfare.takeDaily();
  play(0.1);
  EXPECT_EQ(welfare.getPanelInfo()->hasgettael, waiting);
  EXPECT_EQ(welfare.getWaiting(), 0);
  welfare.askWelfare();
  play(0.1);
  EXPECT_EQ(welfare.getWaiting(), 0);
}

TEST_F(LegionTest, theDaysWelfareCallsWhoCanPayForIt) {
  constexpr int enough = 40;
  loginAs("player");
  legion.apply(idOf("江东水师"));
  play(0.3);
  EXPECT_TRUE(welfare.isDailyRewardLeft());
  EXPECT_EQ(welfare.getWaiting(), 0) << "a new member has given nothing yet";
  role.setRoleAttrValue(Power::POWER_contribute, enough);
  EXPECT_EQ(welfare.getWaiting(), 1);
}

// If the shop has changed since the player saw it, he buys nothing and sees the new one. A mere refusal leaves it.
TEST_F(LegionTest, aChangedShopIsShownAnew) {
  loginAs("veteran");
  const Row goods = ConfigDataManager::find(ConfigData::LegionFixShopConfig, 1);
  for (auto [result, bought] : {std::pair{0, 1}, {-3, 1}, {100, 2}}) {
    const Json offered = {{"canGetId", goods.num("ID")}, {"num", result == 0 ? 1 : 2}};
    receive(220002, Json{{"rs", result}, {"legionlv", 5}, {"canGet", {offered}}}.dump());
    EXPECT_EQ(shop.getTodayNum(goods), bought) << result;
  }
}

// An answer that leaves out what is 0 says that nothing is left.
TEST_F(LegionTest, whoHasSpentAllHoldsNothing) {
  loginAs("veteran");
  const int64_t held = LegionProxy::getMineContribute();
  ASSERT_GT(held, 0);
  server.give({{GamePowerConfig::Resource, Power::POWER_contribute, -held}});
  play(0.1);
  for (const auto& ask : std::initializer_list<std::function<void()>>{
           [this] { welfare.askWelfare(); }, [this] { donations.askScience(); }, [this] { shop.askShop(); }}) {
    role.setRoleAttrValue(Power::POWER_contribute, held);
    ask();
    play(0.1);
    EXPECT_EQ(LegionProxy::getMineContribute(), 0);
  }
}

TEST_F(LegionTest, whoWasHelpedIsNotAskedForAgain) {
  loginAs("veteran");
  help.askHelp();
  play(0.1);
  int calls = help.isCanHelp();
  ASSERT_GT(calls, 1);
  LegionHelpInfo first = help.getCalls()->at(0);
  help.help(first.id);
  EXPECT_EQ(help.isCanHelp(), calls - 1);
  server.push(220502,
              fmt::format(R"({{"infos": [{{"id": "{}", "name": "{}", "playerId": "{}", "time": 600, "helpnum": 1}}]}})",
                          first.id.value, first.name, first.playerId.value));
  play(0.1);
  EXPECT_EQ(help.isCanHelp(), calls - 1);
  server.answer(220501, R"({"rs": -3})");
  help.helpOthersBuildings();
  EXPECT_EQ(help.isCanHelp(), 0);
  play(0.2);
  EXPECT_EQ(help.isCanHelp(), calls - 1);  // the server has refused one

  const LegionHelpInfo helped = help.getCalls()->back();
  server.push(220502, fmt::format(R"({{"infos": [{{"id": "{}", "playerId": "{}", "time": 600, "helpnum": {}}}]}})",
                                  helped.id.value, helped.playerId.value, LegionHelpProxy::getMaxHelp()));
  play(0.1);
  EXPECT_EQ(help.isCanHelp(), calls - 2) << "others have given all the help that there is";
}

TEST_F(LegionTest, itsMembersHelpThePlayerToBuild) {
  loginAs("player");
  legion.apply(idOf("江东水师"));
  play(0.3);
  BuildingPos pos{6, 2};
  city.upgrade(pos, BuildingProxy::PayType::RESOURCE);
  play(0.2);
  int left = city.getBuildingUpReTime(pos.buildingType, pos.index);
  ASSERT_GT(left, 120);
  city.askLegionForHelp(pos);
  play(0.2);
  EXPECT_FALSE(help.isBuildingHelped(pos.index, pos.buildingType));
  play(9);
  EXPECT_LT(city.getBuildingUpReTime(pos.buildingType, pos.index), left - 60);
  EXPECT_THAT(ui->messages, testing::Contains(testing::HasSubstr("帮您加快了")));
  server.push(280016, R"({"buildingShortInfos": [{"buildingType": 6, "index": 2, "level": 11}]})");
  play(0.1);
  EXPECT_TRUE(help.isBuildingHelped(pos.index, pos.buildingType)) << "they may be asked again for the next level";
}

}  // namespace
