#include "game/sdk_manager.h"

#include <gmock/gmock.h>

#include "game/game_config.h"
#include "game/proxy/player/role_proxy.h"
#include "game/receive.h"
#include "game/recording_phone.h"
#include "game/recording_ui.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "support/old_package.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct SDKManagerTest : testing::Test {
  SDKManagerTest() {
    proxy<RoleProxy>();
    receive(LOGIN_SNAPSHOT,
            R"({"actorInfo": {"name": "刘 备_1", "playerId": 1234, "attrInfos": [{"typeid": 110, "value": 12}]}})");
    RunState& run = GameConfig::run();
    run.serverId = 3;
    run.serverName = "桃园";
    run.platformChanleId = 187;
    run.serverTime = 100.2;
    run.roleCreateTime = 50;
  }
  ~SDKManagerTest() override { resetServices(); }

  RecordingPhone phone{Phone::ANDROID};
};

TEST_F(SDKManagerTest, eachPhoneIsAskedInItsOwnWay) {
  auto askAll = [this] {
    SDKManager::showReLogionView();
    SDKManager::canShowFloatIcon(false);
    SDKManager::showWebHtmlView("html/vip.html");
    SDKManager::setPushTags({"S3", "P187"});
    SDKManager::setMaxRecorderTime(30);
    SDKManager::gameLogout();
    SDKManager::exitApp();
    return phone.takeCalls();
  };
  const std::string help = GameConfig::build().web_help_url + "html/vip.html";

  EXPECT_THAT(askAll(), ElementsAre("showReLogionView", "showWebHtmlView " + help, R"(setPushTags ["S3","P187"])",
                                    "setMaxRecorderTime 30", "gameLogout", "exitApp"));

  phone.kind = Phone::IOS;
  EXPECT_THAT(askAll(), ElementsAre("showLoginView", R"(canShowFloatIcon {"flag":"false","float":"2"})",
                                    R"(showWebHtmlView {"isLocal":"false","url":")" + help + "\"}",
                                    R"(setPushTags {"tagsJson":"[\"S3\",\"P187\"]"})", "exitApp"));
}

TEST_F(SDKManagerTest, aDesktopAnswersNeutrally) {
  PhoneBridge::setCurrent(nullptr);
  EXPECT_TRUE(SDKManager::isInitSDKFinish());
  EXPECT_FALSE(SDKManager::isReLoginView());
  EXPECT_EQ(SDKManager::filterEmoji("a😀"), "a😀");
  EXPECT_EQ(SDKManager::getPhoneInfo() + SDKManager::getSDPath(), "");

  RecordingUi ui;
  SDKManager::charge(6);
  SDKManager::charge(18, 100'001);
  EXPECT_THAT(ui.messages, ElementsAre(HasSubstr("pay6"), HasSubstr("pay18:100001")));

  SDKManager::openGMCenter();
  EXPECT_THAT(phone.calls, IsEmpty());
}

TEST_F(SDKManagerTest, aCallThatFailsIsNeutral) {
  phone.boolAnswers = {{"isInitSDKFinish", {}}, {"isReLoginView", {}}};
  EXPECT_FALSE(SDKManager::isInitSDKFinish()) << "else the login would not wait for it";
  EXPECT_FALSE(SDKManager::isReLoginView());
  EXPECT_EQ(SDKManager::filterEmoji("a"), "a");

  phone.textAnswers["getSDPath"] = "/sdcard";
  EXPECT_EQ(SDKManager::getSDPath(), "/sdcard/bwqGame/");
  phone.boolAnswers["isFolderExists"] = false;
  EXPECT_EQ(SDKManager::getSDPath(), "");
}

TEST_F(SDKManagerTest, anOrderOnAndroidTellsWhoPaysForWhat) {
  SDKManager::charge(6, 3);
  const Value order = phone.lastRecord();
  EXPECT_EQ(order["amount"].num(), 600);
  EXPECT_EQ(order["rate"].num(), 10);
  EXPECT_EQ(order["roleId"].text(), "0_1234");
  EXPECT_EQ(std::tuple(order["callBackInfo"].text(), order["lastMoney"].text(), order["sociaty"].text()),
            std::tuple("3", "0", "null"));
  EXPECT_EQ(order["productName"].text(), "6元礼包");
  EXPECT_EQ(order["productId"].text(), "vrexios6");

  GameConfig::run().platformChanleId = 32;  // a channel that sells gold, no products
  SDKManager::charge(7);
  EXPECT_EQ(phone.lastRecord()["productId"], Value(1));
  EXPECT_EQ(phone.lastRecord()["productName"].text(), "70元宝");
}

TEST_F(SDKManagerTest, anOrderOnAnIphoneNamesTheProduct) {
  phone.kind = Phone::IOS;
  SDKManager::charge(60, 1);
  const Value order = phone.lastRecord();
  EXPECT_EQ(order["amount"].num(), 60);
  EXPECT_EQ(order["productId"].text(), "vrexios61");
  EXPECT_THAT(order["identifiers"].text(), testing::StartsWith("vrexios60,vrexios300,"));
  EXPECT_EQ(GameConfig::run().chargePlatId, 187);
}

TEST_F(SDKManagerTest, chargingCanBeSwitchedOff) {
  RecordingUi ui;
  GameConfig::run().isOpenCharge = false;
  SDKManager::charge(6);
  EXPECT_THAT(ui.messages, ElementsAre("充值功能暂未开启，敬请期待!"));

  GameConfig::run().autoLoginDebug = true;
  SDKManager::charge(6);
  SDKManager::showLoginView();
  SDKManager::initSDKExtendData(1);
  EXPECT_EQ(ui.messages.size(), 1U);
  EXPECT_THAT(phone.calls, IsEmpty());
}

TEST_F(SDKManagerTest, tellsTheKitOfTheRole) {
  SDKManager::initSDKExtendData(99);
  const Value role = phone.lastRecord();
  EXPECT_EQ(std::tuple(role["roleLevel"].text(), role["userMoney"].text()), std::tuple("12", "99"));
  EXPECT_EQ(role["serverTime"].num(), 101);

  phone.takeCalls();
  GameConfig::run().roleCreateTime = 0;
  SDKManager::initSDKExtendData(99);
  EXPECT_THAT(phone.calls, IsEmpty());
}

TEST_F(SDKManagerTest, customerServiceKnowsWhoAsks) {
  OldPackage package;
  SDKManager::openGMCenter();
  EXPECT_THAT(phone.calls, ElementsAre(HasSubstr("?source=1&role_name=%E5%88%98+%E5%A4%87%5F1&server_name=")));
  EXPECT_THAT(phone.calls[0], HasSubstr("&server_id=3&role_id=0%5F1234&from_id=187&service=Contact.GetContact"));
  EXPECT_THAT(phone.calls[0], testing::StartsWith("openURL ")) << "old packages have no web view for it";

  GameConfig::run().localVersion = 20;
  SDKManager::openGMCenter();
  EXPECT_THAT(phone.calls[1], testing::StartsWith("showWebHtmlView "));
}

TEST_F(SDKManagerTest, crashReporterHearsOfEachFaultOnce) {
  GameConfig::run().accountName = "12_7";
  onFault(&SDKManager::reportException);
  for (const char* fault : {"no layout", "no layout", "no table"}) reportFault(fault);
  onFault(nullptr);
  EXPECT_THAT(takeFaults(), ElementsAre("no layout", "no table"));
  EXPECT_THAT(phone.calls, ElementsAre("setUserInfo 12_7", "reportException no layout", "setUserInfo 12_7",
                                       "reportException no table"));
}

TEST_F(SDKManagerTest, multiTouchIsToldOnlyWhenItChanges) {
  for (bool on : {true, true, false}) SDKManager::setMultipleTouchEnabled(on);
  EXPECT_THAT(phone.calls, ElementsAre("setMultipleTouchEnabled true", "setMultipleTouchEnabled false"));
}

}  // namespace
