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

namespace {

class HeadTest : public StateTest {
 protected:
  void SetUp() override {
    StateTest::SetUp();
    GameConfig::run().serverId = 3;
    GameConfig::run().localVersion = 28;
    Node& holder = getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER).add<Node>();
    holder.setSize(100, 100);
    head_ = &UIHeadImg::on(holder);
  }
  Sprite& picture() { return static_cast<Sprite&>(head_->getButton()); }
  bool shows(const std::string& name) {
    Frame frame = Pictures::find("images/" + name + ".png");
    const Frame& shown = picture().frame();
    return shown.texture == frame.texture && shown.pixels.x == frame.pixels.x && shown.pixels.y == frame.pixels.y;
  }
  bool sees(const char* part) { return head_->getNode().find(part)->isVisible(); }

  DataFolder folder_;
  RecordingPhone phone_{Phone::ANDROID};
  UIHeadImg* head_ = nullptr;
};

TEST_F(HeadTest, showsThePictureOfItsNumber) {
  struct Case {
    HeadData data;
    const char* picture;
    bool plate, pendant;
  } cases[] = {
      {{}, "headIcon/101", true, false},
      {{.icon = 1}, "headIcon/999", true, false},
      {{.icon = 150, .kind = HeadData::ANY}, "headIcon/150", true, false},
      {{.icon = 150}, "headIcon/101", true, false},
      {{.icon = 150, .kind = HeadData::MONSTER}, "monsterIcon/150", true, false},
      {{.icon = 99999}, "headIcon/9999", true, false},  // a player's own picture, but whose?
      {{.icon = 201}, "headIcon/201", true, false},
      {{.icon = 201, .pendant = 105}, "headIcon/201", true, true},
      {{.icon = 9999, .pendant = 105}, "headIcon/9999", false, true},
      {{.icon = 201, .pendant = 5}, "headIcon/201", true, false},
  };
  for (const Case& c : cases) {
    head_->updateData(c.data);
    EXPECT_TRUE(shows(c.picture)) << c.picture;
    EXPECT_EQ(sees("plate"), c.plate) << c.picture;
    EXPECT_EQ(sees("pendant"), c.pendant) << c.picture;
  }
}

TEST_F(HeadTest, anotherPlayerTakesNoTapsMeantForTheOneBefore) {
  int taps = 0;
  auto wire = [&] { Taps::wire(picture(), handler(this, [&] { ++taps; })); };
  HeadData data{.icon = 101, .playerId = {1}};
  head_->updateData(data);
  wire();
  head_->updateData(data);
  passTime(0.4);
  tap(picture());
  EXPECT_EQ(taps, 1);
  data.playerId = {2};
  head_->updateData(data);
  passTime(0.5);
  tap(picture());
  EXPECT_EQ(taps, 1);
}

TEST_F(HeadTest, anUploadedPictureGoesToItsPlayerAlone) {
  auto show = [&](uint64_t player) {
    head_->updateData({.icon = 99999, .playerId = {player}});
    passTime(0.1);
  };
  auto arrive = [&](const char* file) {
    Image photo(900, 600);
    std::fill_n(photo.pixels.get(), 900 * 600, 0xff3366ccU);
    writePng(folder_ / "customHead/" + file, photo);
    onPhoneCall("downloadPicSuccess", file);
    passTime(0.1);
  };
  show(7);
  EXPECT_TRUE(shows("headIcon/9999"));
  show(8);  // the row is used again
  EXPECT_EQ(phone_.calls.size(), 2U);
  arrive("head99999-3-0_7.jpg");
  EXPECT_TRUE(shows("headIcon/9999")) << "the picture that came is another player's";
  arrive("head99999-3-0_8.jpg");
  EXPECT_EQ(picture().frame().pixels.width, 200) << "a photo takes no more memory than it shows";
  EXPECT_EQ(picture().size(), (Size{100, 100}));
  auto eighth = picture().frame().texture;
  show(7);
  EXPECT_NE(picture().frame().texture, eighth);
  EXPECT_FALSE(shows("headIcon/9999"));
  EXPECT_EQ(phone_.calls.size(), 2U) << "what is there is not fetched again";
}

// The phone writes straight into the picture's file. Another row with that player is drawn when half of it is there.
TEST_F(HeadTest, noHalfOfAPictureIsShown) {
  const std::string file = "head99999-3-0_9.jpg";
  const std::string photo = Files::readFile(inSource("docs/game.jpg"));
  UIHeadImg* first = head_;
  head_ = &UIHeadImg::on(getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER).add<Node>());
  first->updateData({.icon = 99999, .playerId = {9}});
  Files::writeFile(folder_ / "customHead/" + file, photo.substr(0, photo.size() / 2));
  head_->updateData({.icon = 99999, .playerId = {9}});
  passTime(0.1);
  EXPECT_TRUE(shows("headIcon/9999"));
  Files::writeFile(folder_ / "customHead/" + file, photo);
  onPhoneCall("downloadPicSuccess", file);
  passTime(0.1);
  for (UIHeadImg* each : {first, head_}) EXPECT_EQ(static_cast<Sprite&>(each->getButton()).frame().pixels.width, 200);
}

// Some cameras write megabytes of remarks before the picture.
TEST_F(HeadTest, aPhotoWithLongRemarksIsShown) {
  std::string photo = Files::readFile(inSource("docs/game.jpg"));
  std::string remark = "\xff\xe1\xff\xff" + std::string(0xffff - 2, 'r');
  std::string remarks;
  for (int i = 0; i < 20; ++i) remarks += remark;
  Files::writeFile(folder_ / "customHead/head99999-3-0_9.jpg", photo.insert(2, remarks));
  head_->updateData({.icon = 99999, .playerId = {9}});
  passTime(0.1);
  EXPECT_EQ(picture().frame().pixels.width, 200);
}

}  // namespace
