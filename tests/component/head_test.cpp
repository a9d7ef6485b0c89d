// A player's head: whose picture it shows, above all when rows are used again and pictures come late.
#include "component/widget/ui_head_img.h"

#include "component/state_test.h"
#include "game/custom_head_manager.h"
#include "game/game_config.h"
#include "game/phone_event.h"
#include "game/recording_phone.h"
#include "platform/core/files.h"
#include "platform/scene/image_file.h"
#include "platform/scene/pictures.h"
#include "platform/scene/sprite.h"
#include "support/data_folder.h"
#include "support/folders.h"
#include "support/plain_image.h"

namespace {

constexpr auto kEmptyHead = "headIcon/9999";  // stands in for a picture that isn't there yet
constexpr int kUploadSide = 200;              // pixels of an uploaded picture: larger ones are made smaller

class HeadTest : public StateTest {
 protected:
  void SetUp() override {
    StateTest::SetUp();
    GameConfig::run().serverId = 3;
    GameConfig::run().localVersion = 28;  // older packages fetch no pictures
    Node& holder = getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER).add<Node>();
    holder.setSize(100, 100);
    head_ = &UIHeadImg::on(holder);
  }

  static HeadData uploadedBy(uint64_t player) {
    return {.icon = CustomHeadManager::CUSTOM_HEAD_ID, .playerId = {player}};
  }
  // The name under which the phone stores what a player has uploaded.
  static std::string uploadedFile(int player) { return "head99999-3-0_" + std::to_string(player) + ".jpg"; }

  static Sprite& pictureOf(const UIHeadImg& head) { return static_cast<Sprite&>(head.getButton()); }
  Sprite& picture() { return pictureOf(*head_); }
  bool showsPicture(const std::string& name) {
    const Frame wanted = Pictures::find("images/" + name + ".png");
    const Frame& shown = picture().frame();
    return shown.texture == wanted.texture && shown.pixels.x == wanted.pixels.x && shown.pixels.y == wanted.pixels.y;
  }
  bool showsPart(const char* part) { return head_->getNode().find(part)->isVisible(); }

  DataFolder folder_;
  RecordingPhone phone_{Phone::ANDROID};
  UIHeadImg* head_ = nullptr;
};

TEST_F(HeadTest, aHeadShowsThePictureOfItsNumber) {
  const struct {
    HeadData data;
    const char* picture;
    bool hasPlate, hasPendant;
  } cases[] = {
      {{}, "headIcon/101", true, false},
      {{.icon = 1}, "headIcon/999", true, false},
      {{.icon = 150, .kind = HeadData::ANY}, "headIcon/150", true, false},
      {{.icon = 150}, "headIcon/101", true, false},
      {{.icon = 150, .kind = HeadData::MONSTER}, "monsterIcon/150", true, false},
      {{.icon = 99999}, kEmptyHead, true, false},  // an uploaded picture, but nobody says whose
      {{.icon = 201}, "headIcon/201", true, false},
      {{.icon = 201, .pendant = 105}, "headIcon/201", true, true},
      {{.icon = 9999, .pendant = 105}, kEmptyHead, false, true},
      {{.icon = 201, .pendant = 5}, "headIcon/201", true, false},
  };
  for (const auto& [data, picture, hasPlate, hasPendant] : cases) {
    head_->updateData(data);
    EXPECT_TRUE(showsPicture(picture)) << picture;
    EXPECT_EQ(showsPart("plate"), hasPlate) << picture;
    EXPECT_EQ(showsPart("pendant"), hasPendant) << picture;
  }
}

TEST_F(HeadTest, anotherPlayerTakesNoTapsMeantForTheOneBefore) {
  const HeadData first{.icon = 101, .playerId = {1}};
  const HeadData second{.icon = 101, .playerId = {2}};
  int taps = 0;

  head_->updateData(first);
  Taps::wire(picture(), handler(this, [&] { ++taps; }));
  head_->updateData(first);
  passTime(0.4);
  tap(picture());
  EXPECT_EQ(taps, 1);

  head_->updateData(second);
  passTime(0.5);
  tap(picture());
  EXPECT_EQ(taps, 1);
}

TEST_F(HeadTest, anUploadedPictureGoesToItsPlayerAlone) {
  auto showPlayer = [&](uint64_t player) {
    head_->updateData(uploadedBy(player));
    passTime(0.1);
  };
  auto finishDownload = [&](const std::string& file) {
    writePng(folder_ / "customHead/" + file, plainImage(900, 600, 0xff3366cc));
    onPhoneCall("downloadPicSuccess", file);
    passTime(0.1);
  };

  showPlayer(7);
  EXPECT_TRUE(showsPicture(kEmptyHead));
  showPlayer(8);  // the row is used again
  EXPECT_EQ(phone_.calls.size(), 2U);

  finishDownload(uploadedFile(7));
  EXPECT_TRUE(showsPicture(kEmptyHead)) << "the picture that came is another player's";

  finishDownload(uploadedFile(8));
  EXPECT_EQ(picture().frame().pixels.width, kUploadSide) << "a photo takes no more memory than it shows";
  EXPECT_EQ(picture().size(), (Size{100, 100}));

  const auto textureOfEighth = picture().frame().texture;
  showPlayer(7);
  EXPECT_NE(picture().frame().texture, textureOfEighth);
  EXPECT_FALSE(showsPicture(kEmptyHead));
  EXPECT_EQ(phone_.calls.size(), 2U) << "what is there is not fetched again";
}

// The phone writes straight into the picture's file. Another row with that player is drawn when half of it is there.
TEST_F(HeadTest, noHalfOfAPictureIsShown) {
  const std::string file = folder_ / "customHead/" + uploadedFile(9);
  const std::string photo = Files::readFile(inSource("docs/game.jpg"));
  UIHeadImg* firstRow = head_;
  UIHeadImg* secondRow = &UIHeadImg::on(getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER).add<Node>());

  firstRow->updateData(uploadedBy(9));
  Files::writeFile(file, photo.substr(0, photo.size() / 2));
  secondRow->updateData(uploadedBy(9));
  passTime(0.1);
  head_ = secondRow;
  EXPECT_TRUE(showsPicture(kEmptyHead));

  Files::writeFile(file, photo);
  onPhoneCall("downloadPicSuccess", uploadedFile(9));
  passTime(0.1);
  for (UIHeadImg* row : {firstRow, secondRow}) EXPECT_EQ(pictureOf(*row).frame().pixels.width, kUploadSide);
}

// Some cameras write megabytes of remarks before the picture.
TEST_F(HeadTest, aPhotoWithLongRemarksIsShown) {
  constexpr size_t startOfPhoto = 2;  // bytes that stand before all else
  const std::string remark = "\xff\xe1\xff\xff" + std::string(0xffff - 2, 'r');
  std::string remarks;
  for (int i = 0; i < 20; ++i) remarks += remark;
  std::string photo = Files::readFile(inSource("docs/game.jpg"));
  photo.insert(startOfPhoto, remarks);
  Files::writeFile(folder_ / "customHead/" + uploadedFile(9), photo);

  head_->updateData(uploadedBy(9));
  passTime(0.1);

  EXPECT_EQ(picture().frame().pixels.width, kUploadSide);
}

}  // namespace
