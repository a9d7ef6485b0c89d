#include "game/effect_queue_manager.h"
#include "game/modules/guide.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/unlocked.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class RoleTest : public CityTest {};

TEST_F(RoleTest, isThereWhenTheSnapshotWasRead) {
  EXPECT_EQ(role_.getHeadId(), 1);
  EXPECT_FALSE(role_.hasLegion());
  // Whoever hears of the login may look at every model: all of them are ready.
  struct Screen : Owner {
    Screen() { MsgCenter::addEventListener(AppEvent::PROXY_GET_ROLE_INFO, handler(this, &Screen::onLogin)); }
    void onLogin() { commandLevel = proxy<BuildingProxy>().getCommandLv(); }
    int commandLevel = 0;
  } screen;
  logIn();
  EXPECT_EQ(screen.commandLevel, 16);
  EXPECT_EQ(role_.getRoleName(), "刘备");
  EXPECT_EQ(role_.getWorldTilePos(), (WorldTile{120, 45}));
  EXPECT_EQ(attribute(Power::POWER_level), 24);
  EXPECT_EQ(attribute(12345), 0);
  role_.forgetAll();
  EXPECT_EQ(attribute(Power::POWER_level), 0);
  EXPECT_FALSE(role_.isInitInfo());
}

TEST_F(RoleTest, aVipLevelThatOnlyANewerClientKnowsTakesNoPrivileges) {
  logIn();
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 114, "value": 99}]})");
  const auto& vip = proxy<VipProxy>();
  EXPECT_EQ(vip.getPrivilege("isonhook"), 1);
  EXPECT_GT(role_.getFreeTime(), 0);
  EXPECT_EQ(vip.getVipNum(VipDefine::VIP_BULIDQUEUE), 0) << "further queues come with the tables";
}

TEST_F(RoleTest, tellsWhichAttributesHaveChanged) {
  logIn();
  int64_t power = attribute(Power::POWER_highestCapacity);
  EventCounter changed(AppEvent::PROXY_UPDATE_ROLE_INFO);
  EventCounter came(AppEvent::POWER_VALUE_UPDATE);
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 206, "value": 5000}]})");
  EXPECT_EQ(changed.times, 0);
  EXPECT_EQ(came.times, 1);
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 206, "value": 4000}, {"typeid": 109, "value": 68600}]})");
  EXPECT_THAT(changed.last.ids, ElementsAre(206, 109));
  ASSERT_EQ(ui_->animations.size(), 1u);
  EXPECT_EQ(ui_->animations[0].fightingOldVar, power);
  EXPECT_EQ(ui_->animations[0].fightingVar, 68600);
}

TEST_F(RoleTest, isToldWhetherRealNamesAreAskedFor) {
  logIn();
  receive(460001, R"({"rs": 0, "info": {"state": 1}})");
  EXPECT_EQ(GameConfig::run().isOpenRealNameVerify, true);
  receive(460001, R"({"rs": 0, "info": {"state": 0}})");
  EXPECT_EQ(GameConfig::run().isOpenRealNameVerify, false);
}

TEST_F(RoleTest, announcesWhatANewLevelOpens) {
  receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"attrInfos": [{"typeid": 110, "value": 5}]}})");
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 110, "value": 8}]})");
  EXPECT_EQ(ui_->animations.back().type, GainAnimation::LevelUpAnimation);
  passTime(0.2);
  ASSERT_EQ(ui_->openedModules.size(), 1u);
  const UnlockOpen* opened = ui_->openedModules[0].extraMsg.get(Modules::UnlockModule);
  ASSERT_TRUE(opened);
  EXPECT_EQ(opened->openLevel, 8);
  EXPECT_FALSE(EffectQueueManager::isComplete());  // the queue waits until the player has seen it
  opened->turn.end();
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 110, "value": 9}]})");  // opens nothing
  passTime(0.3);
  EXPECT_EQ(ui_->openedModules.size(), 1u);
}

// What is told again is no gain.
TEST_F(RoleTest, showsOnceWhatHeIsGiven) {
  logIn();
  for (const char* things :
       {R"("adviserInfos": [{"id": 901, "typeId": 205}])", R"("equipinfos": [{"id": 901, "typeid": 11}])",
        R"("odInfos": [{"id": 901, "typeid": 3201}])", R"("treasureInfos": [{"id": 901, "typeid": 101}])",
        R"("itemList": [{"typeid": 4014, "num": 99}])", R"("soldierList": [{"typeid": 106, "num": 9999}])"}) {
    ui_->animations.clear();
    for (const char* when : {"the first time", "again"}) {
      receive(THINGS_DELIVERED, fmt::format(R"({{"gettype": 1, {}}})", things));
      EXPECT_EQ(ui_->animations.size(), 1U) << things << " " << when;
    }
  }
}

TEST_F(RoleTest, gainsALevelInPlay) {
  logIn();
  role_.setRoleAttrValue(Power::POWER_vipLevel, 15);
  for (int round = 0; attribute(Power::POWER_level) == 24 && round < 20; ++round) {
    city_.upgrade({3, 17}, BuildingProxy::PayType::GOLD);
    passTime(0.2);
    city_.speedUpUpgrade({3, 17}, {SpeedUp::GOLD});
    passTime(0.2);
  }
  EXPECT_EQ(attribute(Power::POWER_level), 25);
  EXPECT_TRUE(city_.isBuildingOpen(14, 7));
}

TEST_F(RoleTest, knowsWhenItsCityIsPoor) {
  using State = RoleProxy::BoomState;
  EXPECT_EQ(RoleProxy::calcBoomState(409, 1000), (State{true, 410}));
  EXPECT_EQ(RoleProxy::calcBoomState(410, 1000), (State{false, 0}));
  EXPECT_EQ(RoleProxy::calcBoomState(599, 2000), (State{true, 600}));
  EXPECT_EQ(RoleProxy::calcBoomState(600, 2000), (State{false, 0}));
}

TEST_F(RoleTest, testsFunctionsByLevel) {
  logIn();
  role_.setRoleAttrValue(Power::POWER_level, 7);
  EXPECT_FALSE(role_.isOpen(FunctionId::FEAST));
  EXPECT_THAT(ui_->messages, IsEmpty());
  EXPECT_FALSE(role_.isOpenOrSay(FunctionId::FEAST));
  EXPECT_EQ(ui_->messages.back(), "主公8级开放");
  role_.setRoleAttrValue(Power::POWER_level, 8);
  EXPECT_TRUE(role_.isOpenOrSay(FunctionId::FEAST));
}

TEST_F(RoleTest, countsTheTimeOfAMarch) {
  logIn();
  auto time = [&](int bonus, MarchingType type = MarchingType::World) {
    role_.setRoleAttrValue(Power::NOR_POWER_speedRate, bonus);
    return role_.calcNeedTime(type, {0, 0}, {3, 4});
  };
  EXPECT_EQ(time(0), 120);
  EXPECT_EQ(time(2000), 100);
  EXPECT_EQ(time(500), 115);
  EXPECT_EQ(time(0, MarchingType::Rebels), 110);
  receive(480000, R"({"rs": 0, "worldLevel": 25})");
  EXPECT_EQ(time(0, MarchingType::Rebels), 105);  // this world marches 5% faster against them
  EXPECT_EQ(time(0), 120);
  EXPECT_GT(time(-1'000'000), 0);
}

TEST_F(RoleTest, showsResourcesAndAttributes) {
  receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"attrInfos": [{"typeid": 201, "value": 50}, {"typeid": 51, "value": 200},
                                                 {"typeid": 205, "value": 9}, {"typeid": 55, "value": 9}]}})");
  auto all = role_.getResDataAndConf();
  EXPECT_EQ(all[0].percent, 25);
  EXPECT_EQ(all[1].percent, 100);  // there is no room for any
  EXPECT_EQ(all[4].percent, 100);
  EXPECT_EQ(RoleProxy::attriToShowStr(4, 1500), "15%");
  EXPECT_EQ(RoleProxy::attriToShowStr(4, 1525), "15.25%");
  EXPECT_EQ(RoleProxy::attriToShowStr(201, 1500), "1500");
}

TEST_F(RoleTest, changesNameAndFace) {
  logIn();
  EventCounter changed(AppEvent::PROXY_UPDATE_ROLE_INFO);
  bag_.useEspecialItem(3331, "曹操");  // another lord's
  EXPECT_EQ(awaitMessage(), "名字已被使用");
  EXPECT_EQ(role_.getRoleName(), "刘备");
  bag_.useEspecialItem(3331, "刘玄德");
  passTime(0.2);
  EXPECT_EQ(role_.getRoleName(), "刘玄德");
  EXPECT_EQ(changed.last.renamed->name, "刘玄德");
  EXPECT_EQ(bag_.getItemNumByType(3331), 0);
  role_.changeHead(202);
  passTime(0.2);
  EXPECT_EQ(role_.getHeadId(), 202);
  EXPECT_EQ(role_.getSexByHeadId(), 2);
  EXPECT_EQ(role_.getPendantId(), 101);
}

TEST_F(RoleTest, takesItsFirstGiftOnce) {
  receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"name": "刘备"}})");
  GameConfig::run().isNewPlayer = true;
  receive(20301, R"({"rs": -1})");
  EXPECT_TRUE(role_.hasNewGift() && GameConfig::run().isNewPlayer);
  receive(20301, R"({"rs": 0})");
  EXPECT_FALSE(role_.hasNewGift() || GameConfig::run().isNewPlayer);
}

TEST_F(RoleTest, growsBackWhatItHasSpent) {
  logIn();
  EXPECT_EQ(role_.getRemainTimeByPower(Power::POWER_boom), 60);
  EXPECT_EQ(role_.getBoomRemainTime(), 10 * 60);
  passTime(61);
  EXPECT_EQ(attribute(Power::POWER_boom), 2391);
  EXPECT_GT(role_.getRemainTimeByPower(Power::POWER_boom), 55);
  Clock::step(1750);
  passTime(2);
  EXPECT_EQ(attribute(Power::POWER_energy), 17);

  role_.buyEnergy();
  passTime(0.2);
  EXPECT_EQ(attribute(Power::POWER_energy), 22);
  EXPECT_EQ(role_.getEnergyNeedMoney(), 10);
  receive(30103, "{}");
  EXPECT_EQ(role_.getEnergyNeedMoney(), 5);
  // A point of energy that comes late takes nothing of a bought surplus.
  receive(20501, R"({"rs": 0, "energyRefTime": -1})");
  EXPECT_EQ(attribute(Power::POWER_energy), 22);
  role_.setRoleAttrValue(Power::POWER_energy, 7);
  receive(20501, R"({"rs": 0, "energyRefTime": -1})");
  EXPECT_EQ(attribute(Power::POWER_energy), 8);
}

TEST_F(RoleTest, growsOnWhenThereIsRoomForMore) {
  logIn();
  auto set = [this](int boom, int limit) {
    receive(ATTRIBUTES_CHANGED, Json{{"diffs",
                                      {{{"typeid", Power::POWER_boom}, {"value", boom}},
                                       {{"typeid", Power::POWER_boomUpLimit}, {"value", limit}}}}}
                                    .dump());
    passTime(0.2);
    return takeSentCommands();
  };
  set(2400, 2400);
  receive(20500, R"({"rs": 0, "boomRefTime": 0})");
  EXPECT_EQ(std::ranges::count(set(2300, 2300), 20500), 0);
  server_.answer(20500, R"({"rs": -1})");
  EXPECT_EQ(std::ranges::count(set(2300, 2400), 20500), 1);
  EXPECT_THAT(ui_->messages, testing::IsEmpty()) << "a refusal is no news: the player hasn't asked";
}

TEST_F(RoleTest, growsOnWhenTheServerRoundsTheLastSecondDown) {
  logIn();
  server_.answer(20500, R"({"rs": 0, "boomRefTime": 0})");
  receive(LOGIN_SNAPSHOT, Json{{"actorInfo",
                                {{"energyRefTime", 0},
                                 {"attrInfos",
                                  {{{"typeid", Power::POWER_boom}, {"value", 7}},
                                   {{"typeid", Power::POWER_boomUpLimit}, {"value", 12}},
                                   {{"typeid", Power::POWER_energy}, {"value", RoleProxy::energyMax}}}}}}}
                              .dump());
  passTime(9);
  auto sent = takeSentCommands();
  EXPECT_GE(std::ranges::count(sent, 20500), 2);
  EXPECT_EQ(std::ranges::count(sent, 20501), 0) << "the energy is full";
}

TEST_F(RoleTest, isAskedNoMoreWhenFullWhereTheServerLeavesOutNoughts) {
  logIn();
  for (int command : {20500, 20501, 20502}) server_.answer(command, R"({"rs": 0})");
  receive(ATTRIBUTES_CHANGED, Json{{"diffs",
                                    {{{"typeid", Power::POWER_boom}, {"value", 2400}},
                                     {{"typeid", Power::POWER_boomUpLimit}, {"value", 2400}},
                                     {{"typeid", Power::POWER_energy}, {"value", 40}},
                                     {{"typeid", Power::POWER_crusadeEnergy}, {"value", 40}}}}}
                                  .dump());
  receive(20500, R"({"rs": 0, "boomRefTime": 2})");
  for (int command : {20501, 20502}) receive(command, R"({"rs": 0, "energyRefTime": 2})");
  takeSentCommands();
  passTime(20);
  const auto sent = takeSentCommands();
  for (int command : {20500, 20501, 20502}) EXPECT_EQ(std::ranges::count(sent, command), 1) << command;
}

TEST_F(RoleTest, aNewDayIsToldToTheScreens) {
  logIn();
  auto& badges = proxy<RedPointProxy>();
  receive(
      20002,
      Json{{"diffs",
            {{{"typeid", Power::POWER_support}, {"value", 1}}, {{"typeid", Power::POWER_supportLimit}, {"value", 8}}}}}
          .dump());
  int before = badges.getRedPointNum(RedPointType::DUNGEON);
  EventCounter changed(AppEvent::POWER_VALUE_UPDATE);
  receive(30103, "{}");
  EXPECT_EQ(changed.times, 1);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::DUNGEON), before + 7);
}

TEST_F(RoleTest, theNextAccountIsNotTakenForTheLastOne) {
  logIn();
  receive(20017, R"({"rs": 0, "preid": 5})");
  GameConfig::run().isNewPlayer = true;
  role_.setReConnectState(true);
  GameProxys::resetAttr();
  EXPECT_EQ(role_.getPreid(), 0);
  EXPECT_FALSE(GameConfig::run().isNewPlayer);
  EXPECT_FALSE(role_.getReConnectState());
}

TEST_F(RoleTest, countsHowLongProsperityTakes) {
  receive(
      20000,
      R"({"actorInfo": {"boomRefTime": 50, "attrInfos": [{"typeid": 104, "value": 2}, {"typeid": 105, "value": 12}]}})");
  EXPECT_EQ(role_.getBoomRemainTime(), 620);
  EXPECT_EQ(role_.getBoomRemainTime(RoleProxy::BoomTime::NOT_LOW), 140);
}

TEST_F(RoleTest, followsSeasonAndWorldLevel) {
  auto& seasons = proxy<SeasonsProxy>();
  EXPECT_EQ(role_.getRoleMaxLevel(), 30);  // before the world is known
  logIn();
  EXPECT_EQ(role_.getRoleMaxLevel(), 40);
  EXPECT_EQ(seasons.getCurSeason(), SeasonInfo::SPRING);
  EXPECT_EQ(seasons.getRemainTimeOfCurSeason(), 86400);
  server_.answer(480002, R"({"season": 2, "remainTimeOfCurSeason": 50})");
  receive(LOGIN_SNAPSHOT, R"({"worldGlobalInfo": {"worldSeasonOpen": 1, "season": 1, "remainTimeOfCurSeason": 1}})");
  passTime(2.5);
  EXPECT_EQ(seasons.getCurSeason(), SeasonInfo::SUMMER);
  EXPECT_EQ(seasons.getNextSeason(), SeasonInfo::AUTUMN);
}

// Asking the same again and again would close the link.
TEST_F(RoleTest, aSeasonThatIsLateIsAskedForAgainLater) {
  logIn();
  server_.answer(480002, R"({"rs": -1})");
  receive(LOGIN_SNAPSHOT, R"({"worldGlobalInfo": {"worldSeasonOpen": 1, "season": 3, "remainTimeOfCurSeason": 1}})");
  passTime(20);
  EXPECT_EQ(proxy<SeasonsProxy>().getCurSeason(), SeasonInfo::AUTUMN);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), 480002), 1);
}

TEST_F(RoleTest, aWorldLevelThatIsLateIsAskedForAgainLater) {
  logIn();
  server_.answer(480000, R"({"rs": -1})");
  receive(LOGIN_SNAPSHOT, R"({"worldGlobalInfo": {"worldLevelOpen": 1, "remainTimeOfOpenNextWorld": 1}})");
  passTime(20);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), 480000), 1);
  server_.answer(480000, R"({"rs": 0, "worldLevel": 25})");
  passTime(50);
  EXPECT_EQ(proxy<SeasonsProxy>().getWorldLevel(), 25);
}

TEST_F(RoleTest, asksOnceForAWorldLevelAfterTheLast) {
  logIn();
  server_.answer(480000, R"({"rs": 0, "worldLevel": 80})");
  receive(LOGIN_SNAPSHOT, R"({"worldGlobalInfo": {"worldLevelOpen": 1, "remainTimeOfOpenNextWorld": 1}})");
  passTime(2.5);
  EXPECT_TRUE(server_.wasSent(480000, "{}"));
  server_.forgetSent();
  passTime(8);
  EXPECT_FALSE(server_.wasSent(480000, "{}"));
}

TEST_F(RoleTest, countsTheDaysOfTheFirstGift) {
  auto& badges = proxy<RedPointProxy>();
  auto& gifts = proxy<OpenServerGiftProxy>();
  auto next = [&](int day, const std::string& canGet) {
    receive(LOGIN_SNAPSHOT,
            R"({"legionrewardinfo": {"allDay": )" + std::to_string(day) + R"(, "canGet": )" + canGet + "}}");
    gifts.resetCountSyncData();
    return std::pair{gifts.getOpenServerData()->allDay, badges.getRedPointNum(RedPointType::OPEN_GIFT)};
  };
  EXPECT_EQ(next(3, "[2]"), std::pair(4, 2));
  EXPECT_EQ(next(27, "[]"), std::pair(28, 1));
  EXPECT_EQ(next(28, "[]"), std::pair(0, 1));  // the gifts are over: the reel waits
  EXPECT_EQ(next(-1, "[]"), std::pair(0, 1));
  EXPECT_EQ(next(0, "[]"), std::pair(0, 1));  // the reel was not drawn: it waits another day
}

TEST_F(RoleTest, theCampaignsBadgeFollowsTheRole) {
  logIn();
  auto& badges = proxy<RedPointProxy>();
  badges.recount(RedPointType::DUNGEON);
  int before = badges.getRedPointNum(RedPointType::DUNGEON);
  receive(ATTRIBUTES_CHANGED,
          Json{{"diffs", {{{"typeid", Power::POWER_support}, {"value", attribute(Power::POWER_support) + 2}}}}}.dump());
  EXPECT_EQ(badges.getRedPointNum(RedPointType::DUNGEON), before + 2);
}

}  // namespace
