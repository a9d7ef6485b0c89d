#include "game/custom_head_manager.h"
#include "game/link_test.h"
#include "game/phone_event.h"
#include "game/text_words.h"
#include "platform/core/files.h"
#include "receive.h"
#include "recording_phone.h"
#include "support/old_package.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

struct CustomHeadTest : LinkTest {
  CustomHeadTest() {
    GameConfig::run().actorid = own;
    GameConfig::run().localVersion = 28;
    MsgCenter::addEventListener(AppEvent::CUSTOM_HEAD_FILE_UPDATE,
                                handler(this, [this](const std::string& file) { replaced.push_back(file); }));
  }
  void arrive(const std::string& name) {
    Files::writeFile(Files::writablePath() + "customHead/" + name, "jpg");
    onPhoneCall("downloadPicSuccess", name);
  }

  const Id own{1234}, other{99};
  const std::string ownName = "head99999-3-0_1234.jpg", otherName = "head100001-3-0_99.jpg";
  CustomHeadManager& heads = proxy<CustomHeadManager>();
  RecordingPhone phone{Phone::ANDROID};
  std::vector<std::string> replaced;
};

TEST_F(CustomHeadTest, picturesOfOthersAreFetchedOnce) {
  int drawn = 0;
  Handler<void()> draw = handler(this, [&] { ++drawn; });
  Handler<void()> another = handler(this, [&] { ++drawn; });
  EXPECT_EQ(heads.getCustomHeadFile(100001, other), "");
  for (auto& call : {draw, draw, another}) heads.downloadHeadPic(100001, other, call);
  EXPECT_THAT(phone.takeCalls(), ElementsAre("downloadHeadPic " + otherName));
  passTime(21);  // the download may have failed
  heads.downloadHeadPic(100001, other, draw);
  EXPECT_THAT(phone.takeCalls(), ElementsAre("downloadHeadPic " + otherName));
  arrive(otherName);
  onPhoneCall("downloadPicSuccess", otherName);
  EXPECT_EQ(drawn, 2);
  EXPECT_THAT(heads.getCustomHeadFile(100001, other), testing::EndsWith("customHead/" + otherName));
  EXPECT_EQ(heads.getCustomHeadFile(100001, {}), "");
}

TEST_F(CustomHeadTest, aPictureOfOnesOwn) {
  connect();
  server_.answer(140200, R"({"rs": 0, "customCoolTime": 60})");
  server_.answer(140201, R"({"rs": 0, "customCoolTime": 600})");
  heads.upload();
  passTime(0.2);
  ASSERT_EQ(ui_->boxes.size(), 1U);
  EXPECT_EQ(heads.getCustomHeadCoolTime(), 60);
  ui_->boxes[0].onCancel();
  EXPECT_EQ(phone.lastRecord()["headInfo"].text(), ownName);
  EXPECT_EQ(phone.lastRecord()["selectType"].num(), 1);

  server_.forgetSent();
  onPhoneCall("uploadPicProgress", "50");
  EXPECT_TRUE(ui_->isLoading);
  onPhoneCall("uploadPicResult", "success");
  passTime(0.2);
  EXPECT_FALSE(ui_->isLoading);
  EXPECT_THAT(takeSentCommands(), testing::Contains(140201));
  EXPECT_EQ(heads.getCustomHeadCoolTime(), 600);
  EXPECT_EQ(replaced.size(), 1U);

  // Progress that comes behind the result, or an upload that never ends, doesn't lock the screen.
  onPhoneCall("uploadPicProgress", "100");
  EXPECT_FALSE(ui_->isLoading);
  ui_->boxes[0].onOk();
  onPhoneCall("uploadPicProgress", "50");
  EXPECT_TRUE(ui_->isLoading);
  passTime(21);
  EXPECT_FALSE(ui_->isLoading);
  onPhoneCall("uploadPicResult", "no");
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(142005), TextWords::get(142006)));
}

// The phone still uploads one player's picture when another one has logged in. The server hears of it when its owner is
// back.
TEST_F(CustomHeadTest, belongsToWhoHasChosenIt) {
  connect();
  heads.onTriggerNet140200Resp({});
  ui_->boxes.at(0).onOk();
  GameConfig::run().actorid = other;
  onPhoneCall("uploadPicProgress", "50");
  EXPECT_FALSE(ui_->isLoading);
  onPhoneCall("uploadPicResult", "success");
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), testing::Not(testing::Contains(140201)));
  EXPECT_THAT(ui_->messages, IsEmpty());
  GameConfig::run().actorid = own;
  heads.afterInitSyncData({});
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), testing::Contains(140201));
}

TEST_F(CustomHeadTest, followsTheServersReview) {
  heads.downloadHeadPic(CustomHeadManager::CUSTOM_HEAD_ID, own);
  EXPECT_THAT(phone.calls, IsEmpty()) << "the player has no picture of his own";
  heads.onTriggerNet140202Resp({CustomHeadStatus::ONCE_OWN});
  EXPECT_THAT(phone.takeCalls(), ElementsAre("downloadHeadPic " + ownName));
  arrive(ownName);
  EXPECT_EQ(replaced.size(), 1U);
  EXPECT_NE(heads.getCustomHeadFile(CustomHeadManager::CUSTOM_HEAD_ID, own), "");
  heads.onTriggerNet140202Resp({CustomHeadStatus::NORMAL});
  EXPECT_EQ(heads.getCustomHeadFile(CustomHeadManager::CUSTOM_HEAD_ID, own), "");
}

TEST_F(CustomHeadTest, oldPackagesKnowNoPictures) {
  OldPackage package;
  GameConfig::run().localVersion = 27;
  heads.downloadHeadPic(100001, other);
  heads.onTriggerNet140200Resp({});
  ui_->boxes.at(0).onOk();
  EXPECT_THAT(phone.calls, IsEmpty());
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(142011)));
}

TEST(CustomHeads, areKnownFromTheLogin) {
  GameProxys::create();
  GameConfig::run().localVersion = 28;
  RecordingPhone phone(Phone::ANDROID);
  receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"customHeadStatus": 4}})");
  EXPECT_THAT(phone.calls, ElementsAre(StartsWith("downloadHeadPic head99999-")));
  resetServices();
}

}  // namespace
