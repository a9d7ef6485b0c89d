#include "platform/scene/pictures.h"

#include <SDL2/SDL.h>
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "platform/scene/image_file.h"
#include "platform/scene/render_target.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"
#include "platform/scene/worker.h"
#include "support/pass_time.h"

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr uint32_t kRed = 0xff0000ff, kGreen = 0xff00ff00, kBlue = 0xffff0000;

Image plain(int width, int height, uint32_t colour) {
  Image image(width, height);
  std::fill_n(image.pixels.get(), width * height, colour);
  return image;
}

class PicturesTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { ASSERT_EQ(Director::open("pictures", 640, 960), ""); }
  static void TearDownTestSuite() { Director::close(); }
  void SetUp() override { Files::searchFirst(folder_.string()); }
  void TearDown() override {
    Director::runScene(nullptr);
    resetServices();
    fs::remove_all(folder_);
  }
  fs::path path(const std::string& name) {
    fs::create_directories((folder_ / name).parent_path());
    Files::searchAnew();
    return folder_ / name;
  }
  void save(const std::string& name, const Image& image) { ASSERT_TRUE(writePng(path(name), image)); }
  void write(const std::string& name, std::string_view text) { std::ofstream(path(name)) << text; }

  // Tests may run side by side, so each has a folder of its own.
  fs::path folder_ = fs::path(testing::TempDir()) / testing::UnitTest::GetInstance()->current_test_info()->name();
};

TEST_F(PicturesTest, anAtlasWinsOverAFileAndAFileOverThePainter) {
  const std::string name = "images/newGui1/BtnMiniGreed1.png";
  Size painted = Pictures::find(name).size;
  EXPECT_GT(painted.width, 60);
  EXPECT_EQ(Pictures::textureKey(name), "ui/newGui1_ui_resouce_big_0.pvr.ccz");

  resetServices();
  Files::searchFirst(folder_.string());
  save(name, plain(30, 20, kRed));
  EXPECT_EQ(Pictures::find(name).size, (Size{30, 20}));
  EXPECT_EQ(Pictures::textureKey(name), name);

  resetServices();
  Files::searchFirst(folder_.string());
  save("ui/newGui1_ui_resouce_big_0.png", plain(64, 64, kBlue));
  write("ui/newGui1_ui_resouce_big_0.plist",
        "# buttons\n" + name + " 10 12 40 24\nimages/newGui1/outside.png 60 0 9 9\n");
  Frame frame = Pictures::find(name);
  EXPECT_EQ(frame.pixels, (Rect{10, 12, 40, 24}));
  EXPECT_EQ(Pictures::textureKey(name), "ui/newGui1_ui_resouce_big_0.pvr.ccz");
  EXPECT_FALSE(SpriteFrames::find("images/newGui1/outside.png"));
}

TEST_F(PicturesTest, anAtlasMayHaveAPartOfItsGroup) {
  const char* real = "images/itemIcon/2050.png";
  const char* painted = "images/itemIcon/2048.png";
  save("ui/itemIcon_ui_resouce_big_0.png", plain(100, 100, kBlue));
  write("ui/itemIcon_ui_resouce_big_0.plist", std::string(real) + " 0 0 76 76\n");
  EXPECT_EQ(Pictures::find(real).texture->width(), 100);
  EXPECT_NE(Pictures::find(painted).texture->width(), 100);
  EXPECT_EQ(Pictures::find(real).texture->width(), 100);
}

TEST_F(PicturesTest, artMayBeFinerThanWhatItReplaces) {
  const std::string name = "images/newGui1/BtnMiniGreed1.png";
  Frame painted = Pictures::find(name);
  resetServices();
  Files::searchFirst(folder_.string());
  save(name, plain(int(painted.size.width) * 2, int(painted.size.height) * 2, kRed));
  Frame real = Pictures::find(name);
  EXPECT_EQ(real.size, painted.size);
  EXPECT_EQ(real.caps, painted.caps);
  EXPECT_GT(real.caps.left, 0);

  // A picture whose shape is only a little off keeps it within the place of the painted one. Otherwise its own size
  // counts.
  save("images/itemIcon/1.png", plain(160, 150, kRed));
  EXPECT_EQ(Pictures::find("images/itemIcon/1.png").size, Size(76, 71));
  save("images/itemIcon/2.png", plain(160, 80, kRed));
  EXPECT_EQ(Pictures::find("images/itemIcon/2.png").size, Size(160, 80));
}

TEST_F(PicturesTest, saysWhyAnAtlasIsNotRead) {
  const std::pair<const char*, const char*> lines[] = {{"<?xml version=\"1.0\"?>\n<plist>\n", "名称 x y 宽 高"},
                                                       {"2050.png 0 0 9 9\n", "images/"},
                                                       {"images/itemIcon/2050.png 95 0 9 9\n", "超出图片"}};
  for (auto [text, why] : lines) {
    resetServices();
    Files::searchFirst(folder_.string());
    save("ui/itemIcon_ui_resouce_big_0.png", plain(100, 100, kBlue));
    write("ui/itemIcon_ui_resouce_big_0.plist", text);
    testing::internal::CaptureStderr();
    EXPECT_NE(Pictures::find("images/itemIcon/2050.png").texture->width(), 100);
    std::string log = testing::internal::GetCapturedStderr();
    EXPECT_THAT(log, HasSubstr(why));
    EXPECT_EQ(std::ranges::count(log, '\n'), 1);
  }
}

TEST_F(PicturesTest, whatTheBuildHasPaintedCountsAsLongAsItsStyleSaysTheSame) {
  auto shows = [this](const char* colour) {
    resetServices();
    Files::searchFirst(folder_.string());
    write("ui/painted.txt", "bg/test/view\n");
    write("ui/styles.txt", std::string("bg/test/\n  view 640x40 plain ") + colour + '\n');
    save("painted/640x40 plain red.png", plain(800, 50, kGreen));
    auto scene = std::make_shared<Node>();
    scene->add<Sprite>(Pictures::find("bg/test/view.jpg")).setPosition(320, 480);
    Director::runScene(scene);
    const Image shot = Director::shot();
    uint32_t seen = shot.row(shot.height / 2)[shot.width / 2];
    Director::runScene(nullptr);
    return seen;
  };
  for (int width : {720, 1080}) {
    Director::close();
    ASSERT_EQ(Director::open("a phone", width, width * 3 / 2), "");
    EXPECT_EQ(shows("red"), kGreen) << width;
    EXPECT_NE(shows("blue"), kGreen) << width;
  }
  Director::close();
  ASSERT_EQ(Director::open("pictures", 640, 960), "");
}

TEST_F(PicturesTest, endingsDontBind) {
  save("bg/anything/view.png", plain(8, 6, kRed));
  for (const char* name : {"bg/anything/view.pvr.ccz", "bg/anything/view.webp", "bg/anything/view.jpg"})
    EXPECT_EQ(Pictures::find(name).size, (Size{8, 6})) << name;
  Frame painted = Pictures::find("bg/newGuiBg/BgPanel.pvr.ccz");
  EXPECT_EQ(Pictures::find("bg/newGuiBg/BgPanel.png").texture, painted.texture);
  EXPECT_EQ(TextureCache::keys().size(), 2u);
  EXPECT_FALSE(Pictures::find("bg/anything/unknown.jpg"));
  EXPECT_FALSE(Pictures::exists("bg/anything/unknown.jpg"));
}

TEST_F(PicturesTest, aBadFileIsNamedAndThePainterStandsIn) {
  save("good.png", plain(200, 200, kRed));
  std::ifstream in(path("good.png"), std::ios::binary);
  std::string whole{std::istreambuf_iterator<char>(in), {}};
  std::string huge = whole;
  // 65,736 pixels each way, or so it says.
  huge[16] = 0;
  huge[17] = 1;
  huge[20] = 0;
  huge[21] = 1;
  const std::pair<const char*, std::string> bad[] = {
      {"images/itemIcon/1.png", whole.substr(0, whole.size() / 2)},
      {"images/itemIcon/2.png", "no picture at all, but long enough to look at"},
      {"images/itemIcon/3.png", ""},
      {"images/itemIcon/4.png", huge}};
  for (auto& [name, bytes] : bad) {
    write(name, bytes);
    testing::internal::CaptureStderr();
    Pictures::find(name).texture->orderParts();
    Worker::finish();  // some faults show only when the whole file is read
    EXPECT_EQ(Pictures::find(name).size, (Size{76, 76})) << name;
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(name));
  }
}

TEST_F(PicturesTest, aPhotoMayHaveAFilmBehindIt) {
  const std::string photo = path("photo.jpg");
  ASSERT_TRUE(writeJpeg(photo, plain(64, 48, kRed), 90));
  std::string film(16 << 20, '\0');
  std::ranges::generate(film, [chance = std::mt19937()]() mutable { return char(chance()); });
  std::ofstream(photo, std::ios::app) << film;
  EXPECT_EQ(readImage(photo).width, 64);
}

TEST_F(PicturesTest, keysAreListedInTheOrderOfLoadingAndRemovedTexturesComeBack) {
  save("effect/b.png", plain(4, 4, kRed));
  save("effect/a.png", plain(4, 4, kRed));
  TextureCache::load("effect/b.png");
  Frame old = Pictures::find("images/itemIcon/101.png");
  TextureCache::load("effect/a.png");
  const std::string page = "ui/itemIcon_ui_resouce_big_0.pvr.ccz";
  EXPECT_THAT(TextureCache::keys(), ElementsAre("effect/b.png", page, "effect/a.png"));

  std::weak_ptr<Texture> texture = old.texture;
  TextureCache::remove(page);
  EXPECT_FALSE(texture.expired());  // `old` still shows it
  old = {};
  EXPECT_TRUE(texture.expired());
  EXPECT_TRUE(Pictures::find("images/itemIcon/101.png"));
  EXPECT_THAT(TextureCache::keys(), ElementsAre("effect/b.png", "effect/a.png", page));
}

TEST_F(PicturesTest, everyRequestIsAnswered) {
  save("effect/a.png", plain(4, 4, kRed));
  Owner owner;
  std::string answers;
  for (const char* key :
       {"effect/a.png", "effect/missing.png", "effect/a.png", "ui/otherIcon_ui_resouce_big_0.pvr.ccz"})
    TextureCache::preload(key, handler(&owner, [&](bool there) { answers += there ? "y" : "n"; }));
  EXPECT_EQ(answers, "");
  Worker::finish();
  Scheduler::callDue(0.02);
  EXPECT_EQ(answers, "ynyy");
}

TEST_F(PicturesTest, aServerMayNameAnyNumber) {
  Frame picture = Pictures::find("bg/limitActivity/2147483646.pvr.ccz");
  Worker::finish();
  Scheduler::callDue(0.02);
  EXPECT_TRUE(picture);
}

TEST_F(PicturesTest, aSpriteTakesThePicturesSizeUntilItIsGivenOne) {
  save("small.png", plain(10, 20, kRed));
  save("large.png", plain(50, 60, kRed));
  Sprite sprite(Pictures::find("small.png"));
  sprite.setFrame(Pictures::find("large.png"));
  EXPECT_EQ(sprite.size(), (Size{50, 60}));
  sprite.setSize(100, 100);
  sprite.setFrame(Pictures::find("small.png"));
  EXPECT_EQ(sprite.size(), (Size{100, 100}));
}

TEST_F(PicturesTest, cornersKeepTheirSizeWhenASpriteIsStretched) {
  Image image = plain(30, 30, kGreen);
  for (int y = 0; y < 10; ++y) {
    for (int x = 0; x < 10; ++x) {
      image.row(y)[x] = kRed;
      image.row(29 - y)[29 - x] = kBlue;
    }
  }
  save("frame.png", image);
  auto scene = std::make_shared<Node>();
  Sprite& sprite = scene->add<Sprite>(Pictures::find("frame.png"));
  sprite.setAnchor(0, 0);
  sprite.setPosition(100, 100);
  sprite.setCaps({10, 10, 10, 10});
  sprite.setSize(200, 80);
  Director::runScene(scene);
  Image shot = Director::shot();
  auto at = [&](int x, int y) { return shot.row(959 - y)[x]; };  // y counts upwards
  EXPECT_EQ(at(105, 175), kRed);
  EXPECT_EQ(at(130, 175), kGreen);
  EXPECT_EQ(at(105, 166), kGreen);
  EXPECT_EQ(at(295, 105), kBlue);
  EXPECT_EQ(at(270, 105), kGreen);
  sprite.setFlipped(true, false);
  shot = Director::shot();
  EXPECT_EQ(at(295, 175), kRed);
  EXPECT_EQ(at(105, 105), kBlue);
}

// Takes the graphics away, as a phone does while the app sleeps.
void loseGraphics() {
  SDL_Event event{};
  event.type = SDL_APP_WILLENTERBACKGROUND;
  SDL_PushEvent(&event);
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
  SDL_GL_MakeCurrent(window, SDL_GL_CreateContext(window));
  for (uint32_t type : {SDL_RENDER_DEVICE_RESET, SDL_APP_DIDENTERFOREGROUND}) {
    event.type = type;
    SDL_PushEvent(&event);
  }
}

TEST_F(PicturesTest, aPageGrowsWithItsPicturesAndKeepsThem) {
  Clock::stepByHand(1'700'000'000);  // each frame waits for its pictures
  auto scene = std::make_shared<Node>();
  auto add = [&](int icon, Vec2 at) {
    Frame frame = Pictures::find("images/itemIcon/" + std::to_string(icon) + ".png");
    scene->add<Sprite>(frame).setPosition(at.x, at.y);
    return frame.texture;
  };
  auto shown = [] {
    Director::frame(0.02);
    Director::frame(0.02);
    const Image all = Director::shot();
    std::vector<uint32_t> first;
    for (int y = 760; y < 960; ++y) first.insert(first.end(), all.row(y), all.row(y) + 100);
    return first;
  };
  auto page = add(101, {50, 100});
  Director::runScene(scene);
  const auto before = shown();
  const int64_t one = page->bytes();
  for (int i = 0; i < 30; ++i) EXPECT_EQ(add(1001 + i, {200 + 80.f * float(i % 5), 100 + 80.f * float(i / 5)}), page);
  EXPECT_EQ(shown(), before);
  EXPECT_GT(page->bytes(), 3 * one);
  EXPECT_LT(page->bytes(), 8 * one);  // of 31 pictures, some six a row
  loseGraphics();
  EXPECT_EQ(shown(), before);
}

TEST_F(PicturesTest, hiddenTextsCostNothingAfterTheGraphicsContextWasLost) {
  auto scene = std::make_shared<Node>();
  scene->add<Text>("君临天下", 40).setPosition(400, 300);
  Text& hidden = scene->add<Text>("印", 40);
  hidden.setPosition(200, 600);
  Director::runScene(scene);
  const Image before = Director::shot();
  const int64_t memory = Texture::memory();
  hidden.setVisible(false);
  for (int times = 0; times < 3; ++times) {
    loseGraphics();
    Director::frame(0.02);
  }
  EXPECT_EQ(Texture::memory(), memory);
  hidden.setVisible(true);
  const Image after = Director::shot();
  EXPECT_TRUE(std::equal(before.pixels.get(), before.pixels.get() + 640 * 960, after.pixels.get()));
}

TEST_F(PicturesTest, allComesBackAfterTheGraphicsContextWasLost) {
  save("file.png", plain(40, 40, kGreen));
  auto scene = std::make_shared<Node>();
  auto add = [&, y = 100.f](const Frame& frame) mutable {
    ASSERT_TRUE(frame);
    scene->add<Sprite>(frame).setPosition(200, y += 120);
  };
  add(Pictures::find("file.png"));
  add(Pictures::find("images/itemIcon/101.png"));
  add(Pictures::find("images/heroIcon/7.png"));
  scene->add<Text>("君临天下", 40).setPosition(400, 300);
  auto target = RenderTarget::create({100, 60});
  Text drawn("印", 40);
  target->draw(drawn);
  add(target->frame());
  Director::runScene(scene);
  Image before = Director::shot();
  std::set<uint32_t> colours(before.pixels.get(), before.pixels.get() + 640 * 960);
  ASSERT_GT(colours.size(), 50u);

  loseGraphics();
  Director::frame(0.02);
  Image after = Director::shot();
  // Letters may lie elsewhere on their page, which rounds a few pixels otherwise.
  auto isAlike = [](uint32_t a, uint32_t b) {
    return std::abs(int(a & 255) - int(b & 255)) < 3 && std::abs(int(a >> 8 & 255) - int(b >> 8 & 255)) < 3;
  };
  EXPECT_TRUE(std::equal(before.pixels.get(), before.pixels.get() + 640 * 960, after.pixels.get(), isAlike));
}

// What the worker hasn't made yet doesn't hold up the frame, and nothing is written to a texture that is gone.
TEST_F(PicturesTest, aLargePictureIsTakenUpOverSeveralFrames) {
  save("large.png", plain(2000, 1800, kBlue));
  Frame large = Pictures::find("large.png");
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
  Clock::stepByHand(1'700'000'000);
  save("file.png", plain(40, 40, kGreen));
  Frame frame = Pictures::find("file.png");
  auto scene = std::make_shared<Node>();
  Sprite& sprite = scene->add<Sprite>(frame);
  sprite.setPosition(100, 100);
  Director::runScene(scene);
  auto seen = [] {
    Director::frame(0.02);
    Director::frame(0.02);
    return Director::shot().row(859)[100];
  };
  EXPECT_EQ(seen(), kGreen);
  passTime(31);
  Director::draw();  // which draws nothing, as nothing has changed
  Texture::unloadUnused(0);
  EXPECT_NE(frame.texture->id(), 0u);
  sprite.setVisible(false);
  seen();
  passTime(31);
  Texture::unloadUnused(0);
  EXPECT_EQ(frame.texture->id(), 0u);
  sprite.setVisible(true);
  EXPECT_EQ(seen(), kGreen);
}

}  // namespace
