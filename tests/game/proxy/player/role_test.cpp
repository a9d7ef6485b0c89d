#include "game/effect_queue_manager.h"
#include "game/modules/guide.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/proxy/player/real_name_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/unlocked.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using enum RoleProxy::Command;

class RoleTest : public CityTest {
 protected:
  // `actor` is what else the snapshot tells about the role.
  static void logInWithAttributes(const std::vector<AttrInfo>& attributes, Json actor = Json::object()) {
    actor["attrInfos"] = attributeRecords(attributes);
    receive(LOGIN_SNAPSHOT, Json{{"actorInfo", actor}});
  }
};

TEST_F(RoleTest, theRoleIsKnownFromItsLoginOn) {
  EXPECT_EQ(role_.getHeadId(), 1);
  EXPECT_FALSE(role_.hasLegion());

  // Whoever hears of the login may look at every model: all of them are ready.
  int commandLevel = 0;
  MsgCenter::addEventListener(AppEvent::PROXY_GET_ROLE_INFO,
                              handler(this, [&] { commandLevel = city_.getCommandLv(); }));
  logIn();
  EXPECT_EQ(commandLevel, 16);

  constexpr int unknown = 12345;
  EXPECT_EQ(role_.getRoleName(), "刘备");
  EXPECT_EQ(role_.getWorldTilePos(), (WorldTile{120, 45}));
  EXPECT_EQ(attribute(Power::POWER_level), 24);
  EXPECT_EQ(attribute(unknown), 0);

  role_.forgetAll();
  EXPECT_EQ(attribute(Power::POWER_level), 0);
  EXPECT_FALSE(role_.isInitInfo());
}

TEST_F(RoleTest, aVipLevelThatOnlyANewerClientKnowsTakesNoPrivileges) {
  logIn();
  changeAttributes({{Power::POWER_vipLevel, 99}});

  const auto& vip = proxy<VipProxy>();
  EXPECT_EQ(vip.getPrivilege("isonhook"), 1);
  EXPECT_GT(role_.getFreeTime(), 0);
  EXPECT_EQ(vip.getVipNum(VipDefine::VIP_BULIDQUEUE), 0) << "further queues come with the tables";
}

TEST_F(RoleTest, tellsWhichAttributesHaveChanged) {
  logIn();
  const int64_t powerBefore = attribute(Power::POWER_highestCapacity);
  EventCounter changed(AppEvent::PROXY_UPDATE_ROLE_INFO);
  EventCounter told(AppEvent::POWER_VALUE_UPDATE);

  changeAttributes({{Power::POWER_gold, 5000}});
  EXPECT_EQ(changed.times, 0) << "the player had as much before";
  EXPECT_EQ(told.times, 1);

  changeAttributes({{Power::POWER_gold, 4000}, {Power::POWER_highestCapacity, 68600}});
  EXPECT_THAT(changed.last.ids, ElementsAre(Power::POWER_gold, Power::POWER_highestCapacity));
  ASSERT_EQ(ui_->animations.size(), 1u);
  EXPECT_EQ(ui_->animations[0].fightingOldVar, powerBefore);
  EXPECT_EQ(ui_->animations[0].fightingVar, 68600);
}

TEST_F(RoleTest, theServerTellsWhetherItAsksForRealNames) {
  logIn();
  receive(RealNameProxy::ASK_STATE, R"({"rs": 0, "info": {"state": 1}})");
  EXPECT_EQ(GameConfig::run().isOpenRealNameVerify, true);
  receive(RealNameProxy::ASK_STATE, R"({"rs": 0, "info": {"state": 0}})");
  EXPECT_EQ(GameConfig::run().isOpenRealNameVerify, false);
}

TEST_F(RoleTest, whatANewLevelOpensIsAnnounced) {
  logInWithAttributes({{Power::POWER_level, 5}});

  changeAttributes({{Power::POWER_level, 8}});
  EXPECT_EQ(ui_->animations.back().type, GainAnimation::LevelUpAnimation);
  passTime(0.2);
  ASSERT_EQ(ui_->openedModules.size(), 1u);
  const UnlockOpen* opened = ui_->openedModules[0].extraMsg.get(Modules::UnlockModule);
  ASSERT_TRUE(opened);
  EXPECT_EQ(opened->openLevel, 8);
  EXPECT_FALSE(EffectQueueManager::isComplete()) << "the queue waits until the player has seen it";

  opened->turn.end();
  changeAttributes({{Power::POWER_level, 9}});
  passTime(0.3);
  EXPECT_EQ(ui_->openedModules.size(), 1u) << "level 9 opens nothing";
}

TEST_F(RoleTest, whatThePlayerIsGivenIsShownAsAGainOnce) {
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

TEST_F(RoleTest, upgradesRaiseThePlayersLevel) {
  const BuildingPos ironMine{3, 17};
  logIn();
  role_.setRoleAttrValue(Power::POWER_vipLevel, 15);

  for (int upgrades = 0; attribute(Power::POWER_level) == 24 && upgrades < 20; ++upgrades) {
    city_.upgrade(ironMine, BuildingProxy::PayType::GOLD);
    passTime(0.2);
    city_.speedUpUpgrade(ironMine, {SpeedUp::GOLD});
    passTime(0.2);
  }

  EXPECT_EQ(attribute(Power::POWER_level), 25);
  EXPECT_TRUE(city_.isBuildingOpen({BuildingTypeConfig::ORDNANCE, 7}));
}

TEST_F(RoleTest, aCityIsARuinWhileItsProsperityIsLow) {
  using State = RoleProxy::BoomState;
  EXPECT_EQ(RoleProxy::calcBoomState(409, 1000), (State{true, 410}));
  EXPECT_EQ(RoleProxy::calcBoomState(410, 1000), (State{false, 0}));
  EXPECT_EQ(RoleProxy::calcBoomState(599, 2000), (State{true, 600}));
  EXPECT_EQ(RoleProxy::calcBoomState(600, 2000), (State{false, 0}));
}

TEST_F(RoleTest, aFunctionOpensAtItsLevel) {
  logIn();
  role_.setRoleAttrValue(Power::POWER_level, 7);
  EXPECT_FALSE(role_.isOpen(FunctionId::FEAST));
  EXPECT_THAT(ui_->messages, IsEmpty());
  EXPECT_FALSE(role_.isOpenOrSay(FunctionId::FEAST));
  EXPECT_EQ(ui_->messages.back(), "主公8级开放");

  role_.setRoleAttrValue(Power::POWER_level, 8);
  EXPECT_TRUE(role_.isOpenOrSay(FunctionId::FEAST));
}

TEST_F(RoleTest, bonusesShortenAMarch) {
  logIn();
  auto secondsWithBonus = [this](int bonus, MarchingType type = MarchingType::World) {
    role_.setRoleAttrValue(Power::NOR_POWER_speedRate, bonus);
    return role_.calcNeedTime(type, {0, 0}, {3, 4});
  };
  EXPECT_EQ(secondsWithBonus(0), 120);
  EXPECT_EQ(secondsWithBonus(2000), 100);
  EXPECT_EQ(secondsWithBonus(500), 115);
  EXPECT_EQ(secondsWithBonus(0, MarchingType::Rebels), 110);

  receive(SeasonsProxy::GET_WORLD_LEVEL, R"({"rs": 0, "worldLevel": 25})");
  EXPECT_EQ(secondsWithBonus(0, MarchingType::Rebels), 105) << "at this level, armies march 5% faster against rebels";
  EXPECT_EQ(secondsWithBonus(0), 120);

  EXPECT_GT(secondsWithBonus(-1'000'000), 0);
}

TEST_F(RoleTest, aResourceShowsHowFullItIsAndAnAttributeItsUnit) {
  logInWithAttributes({{Power::POWER_tael, 50},
                       {Power::POWER_tael_Capacity, 200},
                       {Power::POWER_food, 9},
                       {Power::POWER_food_Capacity, 9}});
  constexpr size_t silver = 0, iron = 1, food = 4;
  const auto resources = role_.getResDataAndConf();
  EXPECT_EQ(resources[silver].percent, 25);
  EXPECT_EQ(resources[iron].percent, 100) << "there is no room for any";
  EXPECT_EQ(resources[food].percent, 100);

  EXPECT_EQ(RoleProxy::attriToShowStr(Power::POWER_hitRate, 1500), "15%");
  EXPECT_EQ(RoleProxy::attriToShowStr(Power::POWER_hitRate, 1525), "15.25%");
  EXPECT_EQ(RoleProxy::attriToShowStr(Power::POWER_tael, 1500), "1500");
}

TEST_F(RoleTest, thePlayerChangesHisNameAndFace) {
  constexpr int newName = 3331;  // the item that it takes
  logIn();
  EventCounter changed(AppEvent::PROXY_UPDATE_ROLE_INFO);

  bag_.useEspecialItem(newName, "曹操");  // another lord's
  EXPECT_EQ(awaitMessage(), "名字已被使用");
  EXPECT_EQ(role_.getRoleName(), "刘备");

  bag_.useEspecialItem(newName, "刘玄德");
  passTime(0.2);
  EXPECT_EQ(role_.getRoleName(), "刘玄德");
  EXPECT_EQ(changed.last.renamed->name, "刘玄德");
  EXPECT_EQ(bag_.getItemNumByType(newName), 0);

  constexpr int womansFace = 202;
  role_.changeHead(womansFace);
  passTime(0.2);
  EXPECT_EQ(role_.getHeadId(), womansFace);
  EXPECT_EQ(role_.getSexByHeadId(), RoleProxy::WOMAN);
  EXPECT_EQ(role_.getPendantId(), 101);
}

TEST_F(RoleTest, theNewcomersGiftIsTakenOnce) {
  receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"name": "刘备"}})");
  GameConfig::run().isNewPlayer = true;

  receive(TAKE_NEWCOMERS_GIFT, R"({"rs": -1})");
  EXPECT_TRUE(role_.hasNewGift() && GameConfig::run().isNewPlayer);
  receive(TAKE_NEWCOMERS_GIFT, R"({"rs": 0})");
  EXPECT_FALSE(role_.hasNewGift() || GameConfig::run().isNewPlayer);
}

// ---- what grows by itself

TEST_F(RoleTest, prosperityAndEnergyGrowBack) {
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
  receive(SystemProxy::NEW_DAY, "{}");
  EXPECT_EQ(role_.getEnergyNeedMoney(), 5);

  constexpr auto pointAdded = R"({"rs": 0, "energyRefTime": -1})";
  receive(ASK_FOR_ENERGY, pointAdded);
  EXPECT_EQ(attribute(Power::POWER_energy), 22) << "a point that comes late takes nothing of a bought surplus";
  role_.setRoleAttrValue(Power::POWER_energy, 7);
  receive(ASK_FOR_ENERGY, pointAdded);
  EXPECT_EQ(attribute(Power::POWER_energy), 8);
}

TEST_F(RoleTest, prosperityGrowsOnWhenThereIsRoomForMore) {
  logIn();
  auto setProsperity = [this](int boom, int limit) {
    changeAttributes({{Power::POWER_boom, boom}, {Power::POWER_boomUpLimit, limit}});
    passTime(0.2);
  };
  setProsperity(2400, 2400);
  takeSentCommands();
  receive(ASK_FOR_BOOM, R"({"rs": 0, "boomRefTime": 0})");

  setProsperity(2300, 2300);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), ASK_FOR_BOOM), 0);

  server_.answer(ASK_FOR_BOOM, R"({"rs": -1})");
  setProsperity(2300, 2400);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), ASK_FOR_BOOM), 1);
  EXPECT_THAT(ui_->messages, testing::IsEmpty()) << "a refusal is no news: the player hasn't asked";
}

TEST_F(RoleTest, prosperityGrowsOnWhenTheServerRoundsTheLastSecondDown) {
  logIn();
  server_.answer(ASK_FOR_BOOM, R"({"rs": 0, "boomRefTime": 0})");
  logInWithAttributes(
      {{Power::POWER_boom, 7}, {Power::POWER_boomUpLimit, 12}, {Power::POWER_energy, RoleProxy::energyMax}},
      {{"energyRefTime", 0}});
  passTime(9);

  const std::vector<int> sent = takeSentCommands();
  EXPECT_GE(std::ranges::count(sent, ASK_FOR_BOOM), 2);
  EXPECT_EQ(std::ranges::count(sent, ASK_FOR_ENERGY), 0) << "the energy is full";
}

TEST_F(RoleTest, whatIsFullIsAskedForOnceWhereTheServerLeavesOutZeros) {
  constexpr int energies[] = {ASK_FOR_ENERGY, ASK_FOR_CRUSADE_ENERGY};
  constexpr int all[] = {ASK_FOR_BOOM, ASK_FOR_ENERGY, ASK_FOR_CRUSADE_ENERGY};
  logIn();
  for (int command : all) server_.answer(command, R"({"rs": 0})");
  changeAttributes({{Power::POWER_boom, 2400},
                    {Power::POWER_boomUpLimit, 2400},
                    {Power::POWER_energy, 40},
                    {Power::POWER_crusadeEnergy, 40}});
  receive(ASK_FOR_BOOM, R"({"rs": 0, "boomRefTime": 2})");
  for (int command : energies) receive(command, R"({"rs": 0, "energyRefTime": 2})");
  takeSentCommands();

  passTime(20);
  const std::vector<int> sent = takeSentCommands();
  for (int command : all) EXPECT_EQ(std::ranges::count(sent, command), 1) << command;
}

TEST_F(RoleTest, prosperityGrowsMoreSlowlyInARuin) {
  logInWithAttributes({{Power::POWER_boom, 2}, {Power::POWER_boomUpLimit, 12}}, {{"boomRefTime", 50}});
  EXPECT_EQ(role_.getBoomRemainTime(), 620);
  EXPECT_EQ(role_.getBoomRemainTime(RoleProxy::BoomTime::NOT_LOW), 140);
}

// ---- days, seasons and accounts

TEST_F(RoleTest, aNewDayIsToldToTheScreens) {
  logIn();
  auto& badges = proxy<RedPointProxy>();
  changeAttributes({{Power::POWER_support, 1}, {Power::POWER_supportLimit, 8}});
  const int before = badges.getRedPointNum(RedPointType::DUNGEON);
  EventCounter changed(AppEvent::POWER_VALUE_UPDATE);

  receive(SystemProxy::NEW_DAY, "{}");
  EXPECT_EQ(changed.times, 1);
  EXPECT_EQ(badges.getRedPointNum(RedPointType::DUNGEON), before + 7);
}

TEST_F(RoleTest, theNextAccountIsNotTakenForTheLastOne) {
  logIn();
  receive(MILITARY_RANK_GRANTED, R"({"rs": 0, "preid": 5})");
  GameConfig::run().isNewPlayer = true;
  role_.setReConnectState(true);

  GameProxys::resetAttr();
  EXPECT_EQ(role_.getPreid(), 0);
  EXPECT_FALSE(GameConfig::run().isNewPlayer);
  EXPECT_FALSE(role_.getReConnectState());
}

TEST_F(RoleTest, theWorldHasALevelAndSeasons) {
  auto& seasons = proxy<SeasonsProxy>();
  EXPECT_EQ(role_.getRoleMaxLevel(), 30) << "the world isn't known yet";
  logIn();
  EXPECT_EQ(role_.getRoleMaxLevel(), 40);
  EXPECT_EQ(seasons.getCurSeason(), SeasonInfo::SPRING);
  EXPECT_EQ(seasons.getRemainTimeOfCurSeason(), 86400);

  server_.answer(SeasonsProxy::GET_SEASON, R"({"season": 2, "remainTimeOfCurSeason": 50})");
  receive(LOGIN_SNAPSHOT, R"({"worldGlobalInfo": {"worldSeasonOpen": 1, "season": 1, "remainTimeOfCurSeason": 1}})");
  passTime(2.5);
  EXPECT_EQ(seasons.getCurSeason(), SeasonInfo::SUMMER);
  EXPECT_EQ(seasons.getNextSeason(), SeasonInfo::AUTUMN);
}

// Asking the same again and again would close the link.
TEST_F(RoleTest, aSeasonThatIsLateIsAskedForAgainLater) {
  logIn();
  server_.answer(SeasonsProxy::GET_SEASON, R"({"rs": -1})");
  receive(LOGIN_SNAPSHOT, R"({"worldGlobalInfo": {"worldSeasonOpen": 1, "season": 3, "remainTimeOfCurSeason": 1}})");
  passTime(20);
  EXPECT_EQ(proxy<SeasonsProxy>().getCurSeason(), SeasonInfo::AUTUMN);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), SeasonsProxy::GET_SEASON), 1);
  passTime(50);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), SeasonsProxy::GET_SEASON), 1);
}

TEST_F(RoleTest, aWorldLevelThatIsLateIsAskedForAgainLater) {
  logIn();
  server_.answer(SeasonsProxy::GET_WORLD_LEVEL, R"({"rs": -1})");
  receive(LOGIN_SNAPSHOT, R"({"worldGlobalInfo": {"worldLevelOpen": 1, "remainTimeOfOpenNextWorld": 1}})");
  passTime(20);
  EXPECT_EQ(std::ranges::count(takeSentCommands(), SeasonsProxy::GET_WORLD_LEVEL), 1);

  server_.answer(SeasonsProxy::GET_WORLD_LEVEL, R"({"rs": 0, "worldLevel": 25})");
  passTime(50);
  EXPECT_EQ(proxy<SeasonsProxy>().getWorldLevel(), 25);
}

TEST_F(RoleTest, afterTheLastWorldLevelNoneIsAskedFor) {
  logIn();
  server_.answer(SeasonsProxy::GET_WORLD_LEVEL, R"({"rs": 0, "worldLevel": 80})");
  receive(LOGIN_SNAPSHOT, R"({"worldGlobalInfo": {"worldLevelOpen": 1, "remainTimeOfOpenNextWorld": 1}})");
  passTime(2.5);
  EXPECT_TRUE(server_.wasSent(SeasonsProxy::GET_WORLD_LEVEL, "{}"));

  server_.forgetSent();
  passTime(62);
  EXPECT_FALSE(server_.wasSent(SeasonsProxy::GET_WORLD_LEVEL, "{}"));
}

TEST_F(RoleTest, eachDayBringsAGiftUntilTheReelTakesTheirPlace) {
  auto& badges = proxy<RedPointProxy>();
  auto& gifts = proxy<OpenServerGiftProxy>();
  auto nextDayAndBadge = [&](int day, const std::vector<int>& waitingGifts) {
    receive(LOGIN_SNAPSHOT, Json{{"legionrewardinfo", {{"allDay", day}, {"canGet", waitingGifts}}}});
    gifts.resetCountSyncData();
    return std::pair{gifts.getOpenServerData()->allDay, badges.getRedPointNum(RedPointType::OPEN_GIFT)};
  };
  EXPECT_EQ(nextDayAndBadge(3, {2}), std::pair(4, 2));
  EXPECT_EQ(nextDayAndBadge(27, {}), std::pair(28, 1));

  constexpr int reelWaits = 0, reelDrawn = -1;  // in place of a day
  EXPECT_EQ(nextDayAndBadge(28, {}), std::pair(reelWaits, 1));
  EXPECT_EQ(nextDayAndBadge(reelDrawn, {}), std::pair(reelWaits, 1));
  EXPECT_EQ(nextDayAndBadge(reelWaits, {}), std::pair(reelWaits, 1)) << "nobody has drawn it: it waits another day";
}

TEST_F(RoleTest, theCampaignsBadgeCountsPopularSupport) {
  logIn();
  auto& badges = proxy<RedPointProxy>();
  badges.recount(RedPointType::DUNGEON);
  const int before = badges.getRedPointNum(RedPointType::DUNGEON);

  changeAttributes({{Power::POWER_support, attribute(Power::POWER_support) + 2}});
  EXPECT_EQ(badges.getRedPointNum(RedPointType::DUNGEON), before + 2);
}

}  // namespace
