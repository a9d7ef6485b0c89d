// What a player has beside his city: titles and frames, gifts for logging in, his settings, his registered name.
#include "game/local_db_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/events.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/player/honour_proxy.h"
#include "game/proxy/player/real_name_proxy.h"
#include "game/proxy/player/setting_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/world/world_schedule.h"
#include "game/receive.h"
#include "support/data_folder.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class OwnMattersTest : public CityTest {
 protected:
  TitleProxy& titles_ = proxy<TitleProxy>();
  FrameProxy& frames_ = proxy<FrameProxy>();
  RealNameProxy& realName_ = proxy<RealNameProxy>();
};

TEST_F(OwnMattersTest, wearsManyTitlesButOneFrame) {
  logIn();
  EXPECT_THAT(titles_.getMyUsingTitle(), ElementsAre(1));
  titles_.putOnOrOff(6);
  passTime(0.1);
  EXPECT_THAT(titles_.getMyUsingTitle(), ElementsAre(1, 6));
  titles_.putOnOrOff(7);  // the player has no such title
  EXPECT_EQ(awaitMessage(), "尚未获得该称号");

  receive(20806, R"({"rs": 0, "frameInfos": [{"frameId": 1, "time": 50, "use": 1}, {"frameId": 2, "time": 90}]})");
  receive(20805, R"({"rs": 0, "frameId": 2, "use": 1})");
  EXPECT_EQ(frames_.getMyUsingFrameId(), 2);
  EXPECT_EQ(frames_.getFrameInfos().at(1).use, 0);
  receive(20805, R"({"rs": 0, "frameId": 2, "use": 0})");
  EXPECT_EQ(frames_.getMyUsingFrameId(), 0);
}

TEST_F(OwnMattersTest, titlesThatRunOutTogetherGoTogether) {
  logIn();
  receive(20800, R"({"titleInfos": [{"id": 1, "time": 5, "use": 1}, {"id": 2, "time": 5, "use": 1},
                                    {"id": 3, "time": 90, "use": 1}, {"id": 4711, "time": 9, "use": 1}]})");
  EXPECT_THAT(titles_.getMyUsingTitle(), ElementsAre(1, 2, 3));
  EventCounter changed(AppEvent::PROXY_TITLE_CHANGE);
  passTime(7);
  EXPECT_EQ(changed.times, 1);
  EXPECT_THAT(titles_.getMyUsingTitle(), ElementsAre(3));
  EXPECT_EQ(titles_.getTitleInfos().at(1).time, 0);
}

TEST_F(OwnMattersTest, takesTheGiftsOfItsDays) {
  logIn();
  auto& gifts = proxy<OpenServerGiftProxy>();
  ASSERT_TRUE(gifts.getOpenServerData());
  using Gift = OpenServerData;
  auto state = [&](int day) { return gifts.getOpenServerData()->getState(day); };
  EXPECT_THAT((std::vector{state(1), state(2), state(4)}), ElementsAre(Gift::TAKEN, Gift::CAN_TAKE, Gift::AHEAD));
  gifts.takeDayGift(2);
  passTime(0.2);
  EXPECT_EQ(state(2), Gift::TAKEN);
  EXPECT_EQ(state(3), Gift::CAN_TAKE);
  gifts.takeDayGift(2);
  EXPECT_EQ(awaitMessage(), "该日礼包尚不能领取");

  // After the last day the screen of the gifts ends, unless some are left: then the reel waits for them.
  for (bool isLeft : {true, false}) {
    receive(LOGIN_SNAPSHOT,
            std::string(R"({"legionrewardinfo": {"allDay": 28, "canGet": [)") + (isLeft ? "5" : "") + "]}}");
    ui_->shownModules = {Modules::OpenServerGiftModule};
    gifts.resetCountSyncData();
    EXPECT_EQ(ui_->isModuleShow(Modules::OpenServerGiftModule.name), isLeft);
    EXPECT_EQ(state(5), isLeft ? Gift::CAN_TAKE : Gift::TAKEN);
    ModuleJumpManager::jump(Modules::OpenServerGiftModule);
    EXPECT_EQ(ui_->openedModules.back().moduleName,
              isLeft ? Modules::OpenServerGiftModule.name : Modules::TigerMachineModule.name);
  }
}

// A server may tell today's prizes whenever the reel is looked at.
TEST_F(OwnMattersTest, whatTheReelBringsIsWonOnce) {
  using Reel = OpenServerGiftProxy::Reel;
  logIn();
  server_.answer(20016, R"({"rs": 0, "rewardInfo": [{"power": 407, "itemId": 206, "num": 20}]})");
  for (auto [reel, won] : {std::pair(Reel::DRAW, 1), {Reel::SHOW, 0}}) {
    ui_->animations.clear();
    proxy<OpenServerGiftProxy>().askReel(reel);
    passTime(0.2);
    EXPECT_EQ(int(ui_->animations.size()), won);
  }
}

TEST_F(OwnMattersTest, ownNoticesStandInTheChatOnce) {
  logIn();
  auto notice = [](const char* from) {
    receive(140008, Json{{"info", {{{"name", "刘备"}, {"mess", "好"}, {"type", 0}}}},
                         {"chatInfo", {{"playerId", from}, {"name", "刘备"}, {"context", "好"}, {"type", 1}}}}
                        .dump());
    return proxy<ChatProxy>().getWorldChatList().size();
  };
  size_t before = proxy<ChatProxy>().getWorldChatList().size();
  EXPECT_EQ(notice("4294967298"), before + 1);
  EXPECT_EQ(notice("77"), before + 1);
}

TEST_F(OwnMattersTest, unregisteredPlayersEarnLessTheLongerTheyPlay) {
  logIn();
  EXPECT_EQ(realName_.getDebuff(), 0);
  auto after = [&](int state, int online) {
    receive(460001, Json{{"rs", 0}, {"info", {{"state", state}, {"isPunish", 1}, {"onlineTime", online}}}}.dump());
    return realName_.getDebuff();
  };
  const struct {
    int state, online;
    double lost;
  } cases[] = {{1, 3599, 0},     {1, 3600, 0.25}, {2, 7200, 0.25}, {2, 7201, 0.5},
               {1, 14400, 0.75}, {1, 14401, 1},   {3, 20000, 0},   {0, 20000, 0}};
  for (const auto& one : cases) EXPECT_EQ(after(one.state, one.online), one.lost) << one.state << " " << one.online;
  EXPECT_FALSE(realName_.isShowDebuff()) << "the server no longer asks for names";

  EXPECT_EQ(after(1, 20000), 1);
  EXPECT_TRUE(realName_.isShowDebuff());
  Clock::step(4000);
  realName_.resetCountSyncData();  // the night before counts no more
  EXPECT_EQ(realName_.getDebuff(), 0);
  Clock::step(3600);
  EXPECT_EQ(realName_.getDebuff(), 0.25);
  receive(460000, R"({"rs": 0, "info": {"state": 3}})");
  EXPECT_EQ(realName_.getDebuff(), 0);
  EXPECT_EQ(ui_->messages.back(), "实名认证成功");
}

struct SettingTest : OwnMattersTest {
  DataFolder folder;
};

TEST_F(SettingTest, switchesStayAsTheyWereLeft) {
  logIn();
  auto settings = SettingProxy::getSettingData();
  ASSERT_EQ(settings.size(), 6u);
  for (const SettingConf& setting : settings)
    EXPECT_TRUE(SettingProxy::getLocalStatusByKey(setting.key)) << setting.key;
  const SettingConf& warning = settings[5];
  for (bool isOn : {false, true}) {
    SettingProxy::onSwitchSetting(warning);
    passTime(0.1);
    EXPECT_EQ(SettingProxy::getLocalStatusByKey(warning.key), isOn);
    EXPECT_TRUE(server_.wasSent(20300, R"({"remainlist": [1]})"));
    server_.forgetSent();
  }
  SettingProxy::onSwitchSetting(settings[2]);
  EXPECT_EQ(LocalDBManager::getValueForKey("PayTwoConfirm", LocalDBManager::GLOBAL), "0");
}

TEST_F(OwnMattersTest, theWorldsNextEventIsTold) {
  auto at = [&](double hours) {
    receive(LOGIN_SNAPSHOT, R"({"openServerTime": 1700000000})");
    GameConfig::run().serverTime = 1700000000 + hours * 3600;
    return WorldSchedule::getWorldTimeConfigAll();
  };
  EXPECT_EQ(at(0), "叛军将于24小时后来袭");
  EXPECT_EQ(at(23), "叛军将于1小时后来袭");
  EXPECT_EQ(at(30), "城镇争夺战将于42小时后打响");
  EXPECT_EQ(WorldSchedule::getWorldTimeConfig(1), "城镇争夺战将于42小时后打响");
  EXPECT_EQ(WorldSchedule::getWorldTimeConfig(2), "") << "the rebels have come";
  EXPECT_FALSE(WorldSchedule::isShowCityWarBtns());
  EXPECT_NE(at(72.5).find("郡城争夺将于"), std::string::npos);
  EXPECT_TRUE(WorldSchedule::isShowCityWarBtns());
  EXPECT_EQ(at(24 * 400), "");
}

TEST_F(OwnMattersTest, redBagsAreOpenedShareByShare) {
  logIn();
  auto& redBags = proxy<RedBagProxy>();
  passTime(61);  // the first red bag comes
  ASSERT_EQ(redBags.getNewRedBagInfos().size(), 1u);
  auto [id, redBag] = *redBags.getNewRedBagInfos().begin();
  EventCounter opened(AppEvent::PROXY_REDBAGI_OPEN);
  redBags.open(id);
  passTime(0.2);
  EXPECT_EQ(opened.last.size(), 1u);
  EXPECT_EQ(redBags.getNewRedBagInfos().at(id).num, redBag.num - 1);
  EXPECT_GT(redBags.getCoolingTime(id), 10);
  redBags.open(id);
  EXPECT_EQ(awaitMessage(), "请稍后再打开红包");
  EXPECT_EQ(opened.times, 1);
  receive(230029, Json{{"rs", 0}, {"id", id}, {"num", 0}}.dump());
  EXPECT_THAT(redBags.getNewRedBagInfos(), IsEmpty());
}

}  // namespace
