// What the phone tells of itself, and where the client passes it on: the login and the statistics.
#include "game/phone_info.h"

#include <gtest/gtest.h>

#include "game/game_config.h"
#include "game/recording_phone.h"
#include "game/statistics_log.h"
#include "platform/core/clock.h"
#include "platform/core/digest.h"
#include "platform/core/until_restart.h"

namespace {

struct PhoneInfoTest : testing::Test {
  ~PhoneInfoTest() override { resetServices(); }

  // Starts the client on a phone that tells this of itself.
  void startWith(const std::string& info) {
    resetServices();
    phone.textAnswers["getPhoneInfo"] = info;
    PhoneInfo::init(1080, 1920);
  }

  RecordingPhone phone{Phone::ANDROID};
};

TEST_F(PhoneInfoTest, isPartOfTheLogin) {
  startWith(R"({"mac": "aa", "imei": "7", "model": "M", "net": 3, "operators": "2", "plat_id": 5, "phoneVersion": "9",
                "package_size": 12, "versionUrl": "http:\/\/a\/b", "channelId": 8, "pushChannelId": "p"})");

  const LoginDeviceData data = PhoneInfo::getLoginData("u_5", 3);
  EXPECT_EQ(data.utma, calcMD5("Maa7"));
  EXPECT_EQ(data.imei, "aa_7");
  EXPECT_EQ(data.screen, "1080x1920");
  EXPECT_EQ(data.os, 1);
  EXPECT_EQ(std::tie(data.net, data.operators, data.package_size), std::tuple("wifi", "中国联通", "12"));
  EXPECT_EQ(data.pushChannelId, "p");
  EXPECT_EQ(data.channal_id, 8);
  EXPECT_EQ(data.os_version, "9");
  EXPECT_EQ(data.account, "u_5");
  EXPECT_EQ(GameConfig::run().phoneVersionUrl, "http://a/b");
}

TEST_F(PhoneInfoTest, whatIsMissingHasItsDefault) {
  for (const char* info : {"", "no JSON", "[1]", "{}", R"({"phoneVersion": ""})"}) {
    startWith(info);
    const LoginDeviceData data = PhoneInfo::getLoginData("", 0);
    EXPECT_EQ(data.utma, "");
    EXPECT_EQ(data.imei, "_");
    EXPECT_EQ(std::tie(data.net, data.operators), std::tuple("other", "其他"));
    EXPECT_EQ(data.plat_id, -1);
    EXPECT_FALSE(data.os_version);

    const RunState& run = GameConfig::run();
    EXPECT_TRUE(run.isOpenCharge && run.isTriggerGuide && run.isFullPackage && !run.autoLoginDebug) << info;
    EXPECT_EQ(run.packageInfo, -1);
  }

  startWith(R"({"mac": "aa"})");
  EXPECT_EQ(PhoneInfo::getLoginData("", 0).imei, "aa_null");

  phone.kind = Phone::IOS;
  startWith("");
  EXPECT_EQ(PhoneInfo::getLoginData("", 0).utma, calcMD5("null"));
}

TEST_F(PhoneInfoTest, thePackageSwitchesFunctions) {
  startWith(R"({"isOpenCharge": "false", "isTriggerGuide": false, "isFullPackage": true, "autoLoginDebug": "true",
                "plat_id": 5})");
  const RunState& run = GameConfig::run();
  EXPECT_FALSE(run.isOpenCharge || run.isTriggerGuide);
  EXPECT_TRUE(run.isFullPackage && run.autoLoginDebug);
  EXPECT_EQ(run.platformChanleId, 9988);
  EXPECT_EQ(PhoneInfo::getLoginData("", 0).plat_id, 5);
}

TEST_F(PhoneInfoTest, statisticsAreSignedOverTheFieldsOfTheFirstRecord) {
  Clock::stepByHand(1'700'000'000);
  startWith(R"({"mac": "aa", "plat_id": 5})");
  GameConfig::run().userId = "u";
  auto signatureOver = [](const Value::Map& record, std::initializer_list<const char*> fields) {
    std::string text;
    for (const char* field : fields) text += record.at(field).text();
    return calcMD5(text + GameConfig::build().statisticsKey.reveal());
  };

  Value::Map record = MRTLog::packLogData("user", "login", {{"plat_id", 5}, {"b", true}, {"a", 1.5}});
  EXPECT_EQ(record["user_name"].text(), "5_u");
  EXPECT_EQ(record["sign"].text(),
            signatureOver(record, {"a", "b", "plat_id", "server_id", "token_time", "user_name"}));

  record = MRTLog::packLogData("user", "login", {{"plat_id", 5}, {"a", 2}, {"late", 1}});
  EXPECT_EQ(record["sign"].text(), signatureOver(record, {"a", "plat_id", "server_id", "token_time", "user_name"}));
}

}  // namespace
