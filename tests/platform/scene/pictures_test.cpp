#include "platform/scene/pictures.h"

#include <gmock/gmock.h>

#include <random>

#include "platform/core/clock.h"
#include "platform/scene/image_file.h"
#include "platform/scene/panel.h"
#include "platform/scene/render_target.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"
#include "platform/scene/worker.h"
#include "support/plain_image.h"
#include "support/scene_test.h"
#include "support/step_clock.h"
#include "support/window_events.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr uint32_t kRed = 0xff0000ff, kGreen = 0xff00ff00, kBlue = 0xffff0000;  // blue is the high byte
constexpr int kIconSize = 76;                                                   // that of painted items

class PicturesTest : public SceneTest {
 protected:
  void forgetPictures() {
    resetServices();
    Files::searchFirst(folder_ / "");
  }
  // The second frame shows what was made during the first.
  static void playTwoFrames() {
    Director::frame(0.02);
    Director::frame(0.02);
  }
};

TEST_F(PicturesTest, anAtlasWinsOverAFileAndAFileOverThePainter) {
  const std::string name = "images/newGui1/BtnMiniGreed1.png";
  const std::string atlas = "ui/newGui1_ui_resouce_big_0.pvr.ccz";
  EXPECT_GT(Pictures::find(name).size.width, 60);
  EXPECT_EQ(Pictures::textureKey(name), atlas);

  forgetPictures();
  writeImage(name, plainImage(30, 20, kRed));
  EXPECT_EQ(Pictures::find(name).size, (Size{30, 20}));
  EXPECT_EQ(Pictures::textureKey(name), name);

  forgetPictures();
  writeImage("ui/newGui1_ui_resouce_big_0.png", plainImage(64, 64, kBlue));
  writeFile("ui/newGui1_ui_resouce_big_0.plist",
            "# buttons\n" + name + " 10 12 40 24\nimages/newGui1/outside.png 60 0 9 9\n");
  EXPECT_EQ(Pictures::find(name).pixels, (Rect{10, 12, 40, 24}));
  EXPECT_EQ(Pictures::textureKey(name), atlas);
  EXPECT_FALSE(SpriteFrames::find("images/newGui1/outside.png"));
}

TEST_F(PicturesTest, anAtlasMayHaveAPartOfItsGroup) {
  constexpr auto inAtlas = "images/itemIcon/2050.png", painted = "images/itemIcon/2048.png";
  constexpr int atlasWidth = 100;
  writeImage("ui/itemIcon_ui_resouce_big_0.png", plainImage(atlasWidth, 100, kBlue));
  writeFile("ui/itemIcon_ui_resouce_big_0.plist", std::string(inAtlas) + " 0 0 76 76\n");

  EXPECT_EQ(Pictures::find(inAtlas).texture->width(), atlasWidth);
  EXPECT_NE(Pictures::find(painted).texture->width(), atlasWidth);
  EXPECT_EQ(Pictures::find(inAtlas).texture->width(), atlasWidth);
}

TEST_F(PicturesTest, artMayBeFinerThanWhatItReplaces) {
  const std::string name = "images/newGui1/BtnMiniGreed1.png";
  const Frame painted = Pictures::find(name);
  forgetPictures();
  writeImage(name, plainImage(int(painted.size.width) * 2, int(painted.size.height) * 2, kRed));
  const Frame fromFile = Pictures::find(name);
  EXPECT_EQ(fromFile.size, painted.size);
  EXPECT_EQ(fromFile.caps, painted.caps);
  EXPECT_GT(fromFile.caps.left, 0);

  // A picture of nearly the same shape is made to fit into the place of the painted one. Any other keeps its own size.
  writeImage("images/itemIcon/1.png", plainImage(160, 150, kRed));
  EXPECT_EQ(Pictures::find("images/itemIcon/1.png").size, Size(kIconSize, 71));
  writeImage("images/itemIcon/2.png", plainImage(160, 80, kRed));
  EXPECT_EQ(Pictures::find("images/itemIcon/2.png").size, Size(160, 80));
}

TEST_F(PicturesTest, saysWhyAnAtlasIsNotRead) {
  constexpr int atlasWidth = 100;
  const std::pair<const char*, const char*> cases[] = {{"<?xml version=\"1.0\"?>\n<plist>\n", "名称 x y 宽 高"},
                                                       {"2050.png 0 0 9 9\n", "images/"},
                                                       {"images/itemIcon/2050.png 95 0 9 9\n", "超出图片"}};
  for (auto [list, reason] : cases) {
    forgetPictures();
    writeImage("ui/itemIcon_ui_resouce_big_0.png", plainImage(atlasWidth, 100, kBlue));
    writeFile("ui/itemIcon_ui_resouce_big_0.plist", list);

    testing::internal::CaptureStderr();
    EXPECT_NE(Pictures::find("images/itemIcon/2050.png").texture->width(), atlasWidth);
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_THAT(log, HasSubstr(reason));
    EXPECT_EQ(std::ranges::count(log, '\n'), 1);
  }
}

TEST_F(PicturesTest, whatTheBuildHasPaintedCountsAsLongAsItsStyleSaysTheSame) {
  // The build has painted the picture when its style said "red", and its file is green to tell it from a new one. Returns
  // the colour that is seen with this style.
  auto colourShownFor = [this](const char* style) {
    forgetPictures();
    writeFile("ui/painted.txt", "bg/test/view\n");
    writeFile("ui/styles.txt", std::string("bg/test/\n  view 640x40 plain ") + style + '\n');
    writeImage("painted/640x40 plain red.png", plainImage(800, 50, kGreen));

    auto scene = std::make_shared<Node>();
    scene->add<Sprite>(Pictures::find("bg/test/view.jpg")).setPosition(320, 480);
    Director::runScene(scene);
    const Image shot = Director::shot();
    const uint32_t middle = shot.row(shot.height / 2)[shot.width / 2];
    Director::runScene(nullptr);
    return middle;
  };

  for (int width : {720, 1080}) {
    openNewWindow(width, width * 3 / 2);
    EXPECT_EQ(colourShownFor("red"), kGreen) << width;
    EXPECT_NE(colourShownFor("blue"), kGreen) << width;
  }
  openNewWindow();
}

TEST_F(PicturesTest, aNameFindsItsPictureWhateverItsEnding) {
  writeImage("bg/anything/view.png", plainImage(8, 6, kRed));
  for (const char* name : {"bg/anything/view.pvr.ccz", "bg/anything/view.webp", "bg/anything/view.jpg"})
    EXPECT_EQ(Pictures::find(name).size, (Size{8, 6})) << name;

  const Frame painted = Pictures::find("bg/newGuiBg/BgPanel.pvr.ccz");
  EXPECT_EQ(Pictures::find("bg/newGuiBg/BgPanel.png").texture, painted.texture);
  EXPECT_EQ(TextureCache::keys().size(), 2u);

  EXPECT_FALSE(Pictures::find("bg/anything/unknown.jpg"));
  EXPECT_FALSE(Pictures::exists("bg/anything/unknown.jpg"));
}

TEST_F(PicturesTest, aBadFileIsNamedAndThePainterStandsIn) {
  writeImage("good.png", plainImage(200, 200, kRed));
  const std::string good = Files::readFile(folder_ / "good.png");
  std::string huge = good;  // claims to have 65,736 pixels each way
  huge[16] = 0;
  huge[17] = 1;
  huge[20] = 0;
  huge[21] = 1;

  const std::pair<const char*, std::string> cases[] = {
      {"images/itemIcon/1.png", good.substr(0, good.size() / 2)},
      {"images/itemIcon/2.png", "no picture at all, but long enough to look at"},
      {"images/itemIcon/3.png", ""},
      {"images/itemIcon/4.png", huge}};
  for (const auto& [name, bytes] : cases) {
    writeFile(name, bytes);
    testing::internal::CaptureStderr();
    Pictures::find(name).texture->orderParts();
    Worker::finish();  // some faults show only when the whole file is read
    EXPECT_EQ(Pictures::textureKey(name), "ui/itemIcon_ui_resouce_big_0.pvr.ccz") << name;
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(name));
  }
}

// Phones write a photo and the film of its moment into one file.
TEST_F(PicturesTest, aPhotoMayHaveAFilmBehindIt) {
  const std::string photo = folder_ / "photo.jpg";
  ASSERT_TRUE(writeJpeg(photo, plainImage(64, 48, kRed), 90));
  std::string film(16 << 20, '\0');
  std::ranges::generate(film, [random = std::mt19937()]() mutable { return char(random()); });
  Files::writeFile(photo, Files::readFile(photo) + film);

  EXPECT_EQ(readImage(photo).width, 64);
}

TEST_F(PicturesTest, keysAreListedInTheOrderOfLoadingAndRemovedTexturesComeBack) {
  const std::string icon = "images/itemIcon/101.png", page = "ui/itemIcon_ui_resouce_big_0.pvr.ccz";
  writeImage("effect/b.png", plainImage(4, 4, kRed));
  writeImage("effect/a.png", plainImage(4, 4, kRed));
  TextureCache::load("effect/b.png");
  Frame shown = Pictures::find(icon);
  TextureCache::load("effect/a.png");
  EXPECT_THAT(TextureCache::keys(), ElementsAre("effect/b.png", page, "effect/a.png"));

  const std::weak_ptr<Texture> texture = shown.texture;
  TextureCache::remove(page);
  EXPECT_FALSE(texture.expired()) << "it is still shown";
  shown = {};
  EXPECT_TRUE(texture.expired());

  EXPECT_TRUE(Pictures::find(icon));
  EXPECT_THAT(TextureCache::keys(), ElementsAre("effect/b.png", "effect/a.png", page));
}

TEST_F(PicturesTest, everyRequestIsAnswered) {
  writeImage("effect/a.png", plainImage(4, 4, kRed));
  Owner owner;
  std::string answers;
  for (const char* key :
       {"effect/a.png", "effect/missing.png", "effect/a.png", "ui/otherIcon_ui_resouce_big_0.pvr.ccz"})
    TextureCache::preload(key, handler(&owner, [&](bool isThere) { answers += isThere ? "yes " : "no "; }));
  EXPECT_EQ(answers, "");

  Worker::finish();
  Scheduler::callDue(0.02);
  EXPECT_EQ(answers, "yes no yes yes ");
}

TEST_F(PicturesTest, aServerMayNameAnyNumber) {
  const Frame picture = Pictures::find("bg/limitActivity/2147483646.pvr.ccz");
  Worker::finish();
  Scheduler::callDue(0.02);
  EXPECT_TRUE(picture);
}

TEST_F(PicturesTest, aSpriteTakesThePicturesSizeUntilItIsGivenOne) {
  writeImage("small.png", plainImage(10, 20, kRed));
  writeImage("large.png", plainImage(50, 60, kRed));
  Sprite sprite(Pictures::find("small.png"));
  sprite.setFrame(Pictures::find("large.png"));
  EXPECT_EQ(sprite.size(), (Size{50, 60}));

  sprite.setSize(100, 100);
  sprite.setFrame(Pictures::find("small.png"));
  EXPECT_EQ(sprite.size(), (Size{100, 100}));
}

// The picture is green, with a red corner at the upper left and a blue one at the lower right.
TEST_F(PicturesTest, cornersKeepTheirSizeWhenASpriteIsStretched) {
  Image image = plainImage(30, 30, kGreen);
  for (int y = 0; y < 10; ++y) {
    for (int x = 0; x < 10; ++x) {
      image.row(y)[x] = kRed;
      image.row(29 - y)[29 - x] = kBlue;
    }
  }
  writeImage("frame.png", image);
  auto scene = std::make_shared<Node>();
  Sprite& sprite = scene->add<Sprite>(Pictures::find("frame.png"));
  sprite.setAnchor(0, 0);
  sprite.setPosition(100, 100);
  sprite.setCaps({10, 10, 10, 10});
  sprite.setSize(200, 80);
  Director::runScene(scene);

  Image shot = Director::shot();
  EXPECT_EQ(colourAt(shot, 105, 175), kRed);
  EXPECT_EQ(colourAt(shot, 130, 175), kGreen);
  EXPECT_EQ(colourAt(shot, 105, 166), kGreen);
  EXPECT_EQ(colourAt(shot, 295, 105), kBlue);
  EXPECT_EQ(colourAt(shot, 270, 105), kGreen);

  sprite.setFlipped(true, false);
  shot = Director::shot();
  EXPECT_EQ(colourAt(shot, 295, 175), kRed);
  EXPECT_EQ(colourAt(shot, 105, 105), kBlue);
}

// ---- memory, and what a phone takes away

TEST_F(PicturesTest, aPageGrowsWithItsPicturesAndKeepsThem) {
  Clock::stepByHand(1'700'000'000);  // each frame waits for its pictures
  auto scene = std::make_shared<Node>();
  auto addIcon = [&](int number, Vec2 at) {
    const Frame frame = Pictures::find("images/itemIcon/" + std::to_string(number) + ".png");
    scene->add<Sprite>(frame).setPosition(at.x, at.y);
    return frame.texture;
  };
  auto nextShot = [] {
    playTwoFrames();
    return Director::shot();
  };
  constexpr Rect firstIcon{0, 0, 100, 200};
  constexpr int rounding = 1;  // places on a page are shares of its size

  const auto page = addIcon(101, {50, 100});
  Director::runScene(scene);
  const Image before = nextShot();
  const int64_t bytesWithOneIcon = page->bytes();
  for (int i = 0; i < 30; ++i)
    EXPECT_EQ(addIcon(1001 + i, {200 + 80.f * float(i % 5), 100 + 80.f * float(i / 5)}), page);
  EXPECT_LE(differenceIn(firstIcon, nextShot(), before), rounding);
  EXPECT_GT(page->bytes(), 3 * bytesWithOneIcon);
  EXPECT_LT(page->bytes(), 8 * bytesWithOneIcon) << "31 icons take some six rows";

  loseGraphics();
  EXPECT_LE(differenceIn(firstIcon, nextShot(), before), rounding);
}

TEST_F(PicturesTest, hiddenTextsCostNothingAfterTheGraphicsContextWasLost) {
  auto scene = std::make_shared<Node>();
  scene->add<Text>("君临天下", 40).setPosition(400, 300);
  Text& hidden = scene->add<Text>("印", 40);
  hidden.setPosition(200, 600);
  Director::runScene(scene);
  const Image before = Director::shot();
  const int64_t memoryBefore = Texture::memory();

  hidden.setVisible(false);
  for (int times = 0; times < 3; ++times) {
    loseGraphics();
    Director::frame(0.02);
  }
  EXPECT_EQ(Texture::memory(), memoryBefore);

  hidden.setVisible(true);
  const Image after = Director::shot();
  EXPECT_TRUE(std::equal(before.pixels.get(), before.pixels.get() + 640 * 960, after.pixels.get()));
}

TEST_F(PicturesTest, allComesBackAfterTheGraphicsContextWasLost) {
  writeImage("file.png", plainImage(40, 40, kGreen));
  auto scene = std::make_shared<Node>();
  float y = 100;
  auto addSprite = [&](const Frame& frame) {
    ASSERT_TRUE(frame);
    y += 120;
    scene->add<Sprite>(frame).setPosition(200, y);
  };
  scene->add<Panel>(Size{640, 50}, color(0xff0000));
  addSprite(Pictures::find("file.png"));
  addSprite(Pictures::find("images/itemIcon/101.png"));
  addSprite(Pictures::find("images/heroIcon/7.png"));
  scene->add<Text>("君临天下", 40).setPosition(400, 300);
  auto target = RenderTarget::create({100, 60});
  Text drawn("印", 40);
  target->draw(drawn);
  addSprite(target->frame());
  Director::runScene(scene);
  const Image before = Director::shot();
  const std::set<uint32_t> colours(before.pixels.get(), before.pixels.get() + 640 * 960);
  ASSERT_GT(colours.size(), 50u);

  loseGraphics();
  Director::frame(0.02);

  const Image after = Director::shot();
  // Letters may lie elsewhere on their page, which rounds a few pixels otherwise.
  auto isAlike = [](uint32_t a, uint32_t b) {
    return std::abs(int(a & 255) - int(b & 255)) < 3 && std::abs(int(a >> 8 & 255) - int(b >> 8 & 255)) < 3;
  };
  EXPECT_TRUE(std::equal(before.pixels.get(), before.pixels.get() + 640 * 960, after.pixels.get(), isAlike));
}

// What the worker hasn't made yet doesn't hold up the frame, and nothing is written to a texture that is gone.
TEST_F(PicturesTest, aLargePictureIsTakenUpOverSeveralFrames) {
  writeImage("large.png", plainImage(2000, 1800, kBlue));
  const Frame large = Pictures::find("large.png");
  EXPECT_EQ(large.size, (Size{2000, 1800}));
  Pictures::find("bg/createRole/bg.jpg");
  TextureCache::remove("bg/createRole/bg.jpg");

  Clock::stepByHand(1'700'000'000);  // with a clock that is stepped by hand each frame waits for the worker
  int frames = 0;
  for (; !large.texture->isFilled(); ++frames) Director::frame(0.02);
  EXPECT_GT(frames, 2);
  EXPECT_LT(frames, 10);
  Director::frame(0.02);
  EXPECT_TRUE(Worker::isIdle());
}

TEST_F(PicturesTest, whatNobodyHasSeenForLongIsMadeAgainWhenItIsWanted) {
  constexpr double longUnseen = 31;  // s
  Clock::stepByHand(1'700'000'000);
  writeImage("file.png", plainImage(40, 40, kGreen));
  const Frame frame = Pictures::find("file.png");
  auto scene = std::make_shared<Node>();
  Sprite& sprite = scene->add<Sprite>(frame);
  sprite.setPosition(100, 100);
  Director::runScene(scene);
  auto colourOfSprite = [] {
    playTwoFrames();
    return colourAt(Director::shot(), 100, 100);
  };
  EXPECT_EQ(colourOfSprite(), kGreen);

  stepClock(longUnseen);
  Director::draw();  // which draws nothing, as nothing has changed
  Texture::unloadUnused(0);
  EXPECT_NE(frame.texture->id(), 0u) << "it is still on the screen";

  sprite.setVisible(false);
  playTwoFrames();
  stepClock(longUnseen);
  Texture::unloadUnused(0);
  EXPECT_EQ(frame.texture->id(), 0u);

  sprite.setVisible(true);
  EXPECT_EQ(colourOfSprite(), kGreen);
}

}  // namespace
