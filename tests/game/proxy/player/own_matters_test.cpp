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

// Rows of TitleConfig.
constexpr int kMarshal = 1, kFavourite = 6, kEmperor = 7;

class OwnMattersTest : public CityTest {
 protected:
  TitleProxy& titles_ = proxy<TitleProxy>();
  FrameProxy& frames_ = proxy<FrameProxy>();
  RealNameProxy& realName_ = proxy<RealNameProxy>();
};

TEST_F(OwnMattersTest, thePlayerWearsManyTitlesButOneFrame) {
  logIn();
  EXPECT_THAT(titles_.getMyUsingTitle(), ElementsAre(kMarshal));

  titles_.putOnOrOff(kFavourite);
  passTime(0.1);
  EXPECT_THAT(titles_.getMyUsingTitle(), ElementsAre(kMarshal, kFavourite));

  titles_.putOnOrOff(kEmperor);
  EXPECT_EQ(awaitMessage(), "尚未获得该称号");

  receive(HonourProxy::FRAMES_CHANGED,
          R"({"rs": 0, "frameInfos": [{"frameId": 1, "time": 50, "use": 1}, {"frameId": 2, "time": 90}]})");
  receive(HonourProxy::PUT_ON_FRAME, R"({"rs": 0, "frameId": 2, "use": 1})");
  EXPECT_EQ(frames_.getMyUsingFrameId(), 2);
  EXPECT_EQ(frames_.getFrameInfos().at(1).use, 0);

  receive(HonourProxy::PUT_ON_FRAME, R"({"rs": 0, "frameId": 2, "use": 0})");
  EXPECT_EQ(frames_.getMyUsingFrameId(), 0);
}

TEST_F(OwnMattersTest, titlesThatRunOutTogetherGoTogether) {
  logIn();
  receive(HonourProxy::TITLES_CHANGED,
          R"({"titleInfos": [{"id": 1, "time": 5, "use": 1}, {"id": 2, "time": 5, "use": 1},
                                             {"id": 3, "time": 90, "use": 1}, {"id": 4711, "time": 9, "use": 1}]})");
  EXPECT_THAT(titles_.getMyUsingTitle(), ElementsAre(1, 2, 3)) << "the tables have no title 4711";

  EventCounter changed(AppEvent::PROXY_TITLE_CHANGE);
  passTime(7);
  EXPECT_EQ(changed.times, 1);
  EXPECT_THAT(titles_.getMyUsingTitle(), ElementsAre(3));
  EXPECT_EQ(titles_.getTitleInfos().at(1).time, 0);
}

TEST_F(OwnMattersTest, theDaysBringGiftsAndThenTheReel) {
  using Gift = OpenServerData;
  logIn();
  auto& gifts = proxy<OpenServerGiftProxy>();
  ASSERT_TRUE(gifts.getOpenServerData());
  auto giftOf = [&](int day) { return gifts.getOpenServerData()->getState(day); };
  EXPECT_THAT((std::vector{giftOf(1), giftOf(2), giftOf(4)}), ElementsAre(Gift::TAKEN, Gift::CAN_TAKE, Gift::AHEAD));

  gifts.takeDayGift(2);
  passTime(0.2);
  EXPECT_EQ(giftOf(2), Gift::TAKEN);
  EXPECT_EQ(giftOf(3), Gift::CAN_TAKE);
  gifts.takeDayGift(2);
  EXPECT_EQ(awaitMessage(), "该日礼包尚不能领取");

  // After the last day the screen of the gifts ends, unless some are left. The reel comes after them.
  for (bool isLeft : {true, false}) {
    const Json waiting = isLeft ? Json::array({5}) : Json::array();
    receive(LOGIN_SNAPSHOT, Json{{"legionrewardinfo", {{"allDay", 28}, {"canGet", waiting}}}});
    ui_->shownModules = {Modules::OpenServerGiftModule};

    gifts.resetCountSyncData();
    EXPECT_EQ(ui_->isModuleShow(Modules::OpenServerGiftModule.name), isLeft);
    EXPECT_EQ(giftOf(5), isLeft ? Gift::CAN_TAKE : Gift::TAKEN);

    ModuleJumpManager::jump(Modules::OpenServerGiftModule);
    EXPECT_EQ(ui_->openedModules.back().moduleName,
              isLeft ? Modules::OpenServerGiftModule.name : Modules::TigerMachineModule.name);
  }
}

// A server may tell today's prizes whenever the reel is looked at.
TEST_F(OwnMattersTest, whatTheReelBringsIsWonOnce) {
  using Reel = OpenServerGiftProxy::Reel;
  logIn();
  server_.answer(OpenServerGiftProxy::ASK_REEL,
                 R"({"rs": 0, "rewardInfo": [{"power": 407, "itemId": 206, "num": 20}]})");
  for (auto [reel, gains] : {std::pair(Reel::DRAW, 1), {Reel::SHOW, 0}}) {
    ui_->animations.clear();
    proxy<OpenServerGiftProxy>().askReel(reel);
    passTime(0.2);
    EXPECT_EQ(int(ui_->animations.size()), gains);
  }
}

// The server sends the lines of others to the chat by itself.
TEST_F(OwnMattersTest, aNoticeAddsOnlyThePlayersOwnLineToTheChat) {
  logIn();
  auto countLines = [] { return proxy<ChatProxy>().getWorldChatList().size(); };
  auto publishNoticeOf = [](Id player) {
    const Json line{{"playerId", std::to_string(player.value)}, {"name", "刘备"}, {"context", "好"}, {"type", 1}};
    const Json notice{{"name", "刘备"}, {"mess", "好"}, {"type", 0}};
    receive(ChatProxy::NOTICES_PUBLISHED, Json{{"info", Json::array({notice})}, {"chatInfo", line}});
  };
  const size_t before = countLines();

  publishNoticeOf(role_.getPlayerId());
  EXPECT_EQ(countLines(), before + 1);
  publishNoticeOf({77});
  EXPECT_EQ(countLines(), before + 1);
}

TEST_F(OwnMattersTest, unregisteredPlayersEarnLessTheLongerTheyPlay) {
  using Info = RealNameInfo;
  logIn();
  EXPECT_EQ(realName_.getDebuff(), 0);

  auto lossAfter = [this](int state, int secondsOnline) {
    const Json info{{"state", state}, {"isPunish", 1}, {"onlineTime", secondsOnline}};
    receive(RealNameProxy::ASK_STATE, Json{{"rs", 0}, {"info", info}});
    return realName_.getDebuff();
  };
  const struct {
    int state, secondsOnline;
    double loss;
  } cases[] = {{Info::NOT_REGISTERED, 3599, 0}, {Info::NOT_REGISTERED, 3600, 0.25},  {Info::MINOR, 7200, 0.25},
               {Info::MINOR, 7201, 0.5},        {Info::NOT_REGISTERED, 14400, 0.75}, {Info::NOT_REGISTERED, 14401, 1},
               {Info::ADULT, 20000, 0},         {Info::NOT_ASKED_FOR, 20000, 0}};
  for (const auto& [state, secondsOnline, loss] : cases)
    EXPECT_EQ(lossAfter(state, secondsOnline), loss) << state << " " << secondsOnline;
  EXPECT_FALSE(realName_.isShowDebuff()) << "the server no longer asks for names";

  EXPECT_EQ(lossAfter(Info::NOT_REGISTERED, 20000), 1);
  EXPECT_TRUE(realName_.isShowDebuff());

  Clock::step(4000);
  realName_.resetCountSyncData();
  EXPECT_EQ(realName_.getDebuff(), 0) << "a new day counts from its own beginning";
  Clock::step(3600);
  EXPECT_EQ(realName_.getDebuff(), 0.25);

  receive(RealNameProxy::REGISTER_NAME, R"({"rs": 0, "info": {"state": 3}})");
  EXPECT_EQ(realName_.getDebuff(), 0);
  EXPECT_EQ(ui_->messages.back(), "实名认证成功");
}

TEST_F(OwnMattersTest, switchesStayAsTheyWereLeft) {
  const DataFolder folder;  // settings are stored there
  logIn();
  const auto settings = SettingProxy::getSettingData();
  ASSERT_EQ(settings.size(), 6u);
  for (const SettingConf& setting : settings)
    EXPECT_TRUE(SettingProxy::getLocalStatusByKey(setting.key)) << setting.key;

  const SettingConf& attackWarning = settings[5];
  for (bool isOn : {false, true}) {
    SettingProxy::onSwitchSetting(attackWarning);
    passTime(0.1);
    EXPECT_EQ(SettingProxy::getLocalStatusByKey(attackWarning.key), isOn);
    EXPECT_TRUE(server_.wasSent(SettingProxy::TURN_REMINDERS, R"({"remainlist": [1]})")) << "whether it is on or off";
    server_.forgetSent();
  }

  const SettingConf& paymentQuestion = settings[2];
  SettingProxy::onSwitchSetting(paymentQuestion);
  EXPECT_EQ(LocalDBManager::getValueForKey("PayTwoConfirm", LocalDBManager::GLOBAL), "0");
}

TEST_F(OwnMattersTest, theWorldsNextEventIsTold) {
  constexpr int townWars = 1, rebels = 2;  // groups of events
  constexpr int opening = 1'700'000'000;
  auto nextEventAfter = [&](double hours) {
    receive(LOGIN_SNAPSHOT, Json{{"openServerTime", opening}});
    GameConfig::run().serverTime = opening + hours * 3600;
    return WorldSchedule::getWorldTimeConfigAll();
  };
  EXPECT_EQ(nextEventAfter(0), "叛军将于24小时后来袭");
  EXPECT_EQ(nextEventAfter(23), "叛军将于1小时后来袭");

  EXPECT_EQ(nextEventAfter(30), "城镇争夺战将于42小时后打响");
  EXPECT_EQ(WorldSchedule::getWorldTimeConfig(townWars), "城镇争夺战将于42小时后打响");
  EXPECT_EQ(WorldSchedule::getWorldTimeConfig(rebels), "") << "the rebels have come";
  EXPECT_FALSE(WorldSchedule::isShowCityWarBtns());

  EXPECT_NE(nextEventAfter(72.5).find("郡城争夺将于"), std::string::npos);
  EXPECT_TRUE(WorldSchedule::isShowCityWarBtns());

  EXPECT_EQ(nextEventAfter(24 * 400), "");
}

TEST_F(OwnMattersTest, redPacketsAreOpenedShareByShare) {
  logIn();
  auto& packets = proxy<RedBagProxy>();
  passTime(61);  // until the first packet comes
  ASSERT_EQ(packets.getNewRedBagInfos().size(), 1u);
  const auto [id, packet] = *packets.getNewRedBagInfos().begin();

  EventCounter opened(AppEvent::PROXY_REDBAGI_OPEN);
  packets.open(id);
  passTime(0.2);
  EXPECT_EQ(opened.last.size(), 1u);
  EXPECT_EQ(packets.getNewRedBagInfos().at(id).num, packet.num - 1);
  EXPECT_GT(packets.getCoolingTime(id), 10);

  packets.open(id);
  EXPECT_EQ(awaitMessage(), "请稍后再打开红包");
  EXPECT_EQ(opened.times, 1);

  receive(RedBagProxy::SHARES_CHANGED, Json{{"rs", 0}, {"id", id}, {"num", 0}});
  EXPECT_THAT(packets.getNewRedBagInfos(), IsEmpty()) << "others have opened the last shares";
}

}  // namespace
