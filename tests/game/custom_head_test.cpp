#include "game/custom_head_manager.h"
#include "game/link_test.h"
#include "game/phone_event.h"
#include "game/receive.h"
#include "game/recording_phone.h"
#include "game/text_words.h"
#include "platform/core/files.h"
#include "support/old_package.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

using enum CustomHeadManager::Command;
constexpr int kOthersIcon = 100001;
constexpr double kPatience = 20;  // s, after which a download or an upload counts as lost

struct CustomHeadTest : LinkTest {
  CustomHeadTest() {
    GameConfig::run().actorid = player;
    GameConfig::run().localVersion = 28;
    MsgCenter::addEventListener(AppEvent::CUSTOM_HEAD_FILE_UPDATE,
                                handler(this, [this](const std::string& file) { replacedFiles.push_back(file); }));
  }

  // The server lets the player upload a picture, and he chooses one from his album.
  void choosePicture() {
    heads.onTriggerNet140200Resp({});
    ui_->boxes.at(0).onOk();
  }
  static void finishDownload(const std::string& file) {
    Files::writeFile(Files::writablePath() + "customHead/" + file, "jpg");
    onPhoneCall("downloadPicSuccess", file);
  }

  const Id player{1234}, other{99};
  const std::string playersFile = "head99999-3-0_1234.jpg", othersFile = "head100001-3-0_99.jpg";
  CustomHeadManager& heads = proxy<CustomHeadManager>();
  RecordingPhone phone{Phone::ANDROID};
  std::vector<std::string> replacedFiles;
};

TEST_F(CustomHeadTest, picturesOfOthersAreFetchedOnce) {
  int drawn = 0;
  const Handler<void()> draw = handler(this, [&] { ++drawn; });
  const Handler<void()> drawElsewhere = handler(this, [&] { ++drawn; });
  EXPECT_EQ(heads.getCustomHeadFile(kOthersIcon, other), "");
  for (auto& call : {draw, draw, drawElsewhere}) heads.downloadHeadPic(kOthersIcon, other, call);
  EXPECT_THAT(phone.takeCalls(), ElementsAre("downloadHeadPic " + othersFile));

  passTime(kPatience + 1);
  heads.downloadHeadPic(kOthersIcon, other, draw);
  EXPECT_THAT(phone.takeCalls(), ElementsAre("downloadHeadPic " + othersFile));

  finishDownload(othersFile);
  onPhoneCall("downloadPicSuccess", othersFile);
  EXPECT_EQ(drawn, 2);
  EXPECT_THAT(heads.getCustomHeadFile(kOthersIcon, other), testing::EndsWith("customHead/" + othersFile));

  constexpr Id nobody{};
  EXPECT_EQ(heads.getCustomHeadFile(kOthersIcon, nobody), "");
}

TEST_F(CustomHeadTest, theServerIsToldOfThePlayersOwnPicture) {
  connect();
  server_.answer(BEGIN_UPLOAD, R"({"rs": 0, "customCoolTime": 60})");
  server_.answer(TELL_UPLOADED, R"({"rs": 0, "customCoolTime": 600})");
  heads.upload();
  passTime(0.2);
  ASSERT_EQ(ui_->boxes.size(), 1U);
  EXPECT_EQ(heads.getCustomHeadCoolTime(), 60);

  constexpr int camera = 1;
  ui_->boxes[0].onCancel();  // the second button of that box
  EXPECT_EQ(phone.lastRecord()["headInfo"].text(), playersFile);
  EXPECT_EQ(phone.lastRecord()["selectType"].num(), camera);

  server_.forgetSent();
  onPhoneCall("uploadPicProgress", "50");
  EXPECT_TRUE(ui_->isLoading);
  onPhoneCall("uploadPicResult", "success");
  passTime(0.2);
  EXPECT_FALSE(ui_->isLoading);
  EXPECT_THAT(takeSentCommands(), testing::Contains(TELL_UPLOADED));
  EXPECT_EQ(heads.getCustomHeadCoolTime(), 600);
  EXPECT_EQ(replacedFiles.size(), 1U);

  // Progress that comes behind the result, or an upload that never ends, doesn't lock the screen.
  onPhoneCall("uploadPicProgress", "100");
  EXPECT_FALSE(ui_->isLoading);
  ui_->boxes[0].onOk();
  onPhoneCall("uploadPicProgress", "50");
  EXPECT_TRUE(ui_->isLoading);
  passTime(kPatience + 1);
  EXPECT_FALSE(ui_->isLoading);

  onPhoneCall("uploadPicResult", "no");
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(142005), TextWords::get(142006)));  // done, and failed
}

// The phone still uploads one player's picture when another one has logged in. The server hears of it when its owner is
// back.
TEST_F(CustomHeadTest, anUploadBelongsToThePlayerWhoHasChosenThePicture) {
  connect();
  choosePicture();
  GameConfig::run().actorid = other;
  onPhoneCall("uploadPicProgress", "50");
  EXPECT_FALSE(ui_->isLoading);
  onPhoneCall("uploadPicResult", "success");
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), testing::Not(testing::Contains(TELL_UPLOADED)));
  EXPECT_THAT(ui_->messages, IsEmpty());

  GameConfig::run().actorid = player;
  heads.afterInitSyncData({});
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), testing::Contains(TELL_UPLOADED));
}

TEST_F(CustomHeadTest, followsTheServersReview) {
  heads.downloadHeadPic(CustomHeadManager::CUSTOM_HEAD_ID, player);
  EXPECT_THAT(phone.calls, IsEmpty()) << "the player has no picture of his own";

  heads.onTriggerNet140202Resp({CustomHeadStatus::ONCE_OWN});
  EXPECT_THAT(phone.takeCalls(), ElementsAre("downloadHeadPic " + playersFile));
  finishDownload(playersFile);
  EXPECT_EQ(replacedFiles.size(), 1U);
  EXPECT_NE(heads.getCustomHeadFile(CustomHeadManager::CUSTOM_HEAD_ID, player), "");

  heads.onTriggerNet140202Resp({CustomHeadStatus::NORMAL});
  EXPECT_EQ(heads.getCustomHeadFile(CustomHeadManager::CUSTOM_HEAD_ID, player), "");
}

TEST_F(CustomHeadTest, oldPackagesKnowNoPictures) {
  OldPackage package;
  GameConfig::run().localVersion = 27;
  heads.downloadHeadPic(kOthersIcon, other);
  choosePicture();
  EXPECT_THAT(phone.calls, IsEmpty());
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(142011)));  // the player is asked to update the game
}

TEST(CustomHeads, areKnownFromTheLogin) {
  GameProxys::create();
  GameConfig::run().localVersion = 28;
  RecordingPhone phone(Phone::ANDROID);
  receive(LOGIN_SNAPSHOT, R"({"actorInfo": {"customHeadStatus": 4}})");  // ONCE_OWN
  EXPECT_THAT(phone.calls, ElementsAre(StartsWith("downloadHeadPic head99999-")));
  resetServices();
}

}  // namespace
