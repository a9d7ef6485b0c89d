// The ground of the home city under fingers.
#include "modules/city/main_scene/scene_map.h"
#include "platform/core/clock.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "platform/scene/panel.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"

namespace {

class SceneMapTest : public testing::Test, public Owner {
 protected:
  void SetUp() override { Clock::stepByHand(1'700'000'000); }
  void TearDown() override {
    map_ = nullptr;
    Director::close();
    resetServices();
  }
  SceneMap& open(int width = 640, int height = 960) {
    EXPECT_EQ(Director::open("test", width, height), "");
    Director::runScene(std::make_shared<Node>());
    map_ = &Director::scene()->add<SceneMap>("bg/scene/1_", 5, 2);
    house_ = &map_->content().add<Panel>(Size{100, 100}, Color{}, 0);
    house_->setPosition(500, 500);
    map_->addSceneTouchEvent(*house_, handler(this, [this] { ++taps_; }));
    passTime(0.1);
    return *map_;
  }
  // Two fingers have zoomed the map a little. The first one is still down.
  SceneMap& openAndPinch() {
    SceneMap& city = open();
    city.setScale(0.9f, {320, 480});
    Touch::began(0, {270, 480});
    Touch::began(1, {370, 480});
    Touch::moved(1, {385, 480});
    Touch::ended(1, {385, 480});
    return city;
  }
  static void passTime(double seconds) {
    for (; seconds > 0.001; seconds -= 0.02) {
      Clock::step(0.02);
      Director::undrawnFrame(0.02);
    }
  }
  void expectCovered() const {
    Vec2 low = map_->content().worldPosition();
    Size size = map_->getMapSize();
    float s = map_->getScale();
    EXPECT_LE(low.x, 0.01f);
    EXPECT_LE(low.y, 100 * Screen::layoutScale() + 0.01f);  // below lies the toolbar
    EXPECT_GE(low.x + size.width * s, Screen::size().width - 0.01f);
    EXPECT_GE(low.y + size.height * s, Screen::size().height - 0.01f);
  }

  SceneMap* map_ = nullptr;
  Node* house_ = nullptr;
  int taps_ = 0;
};

TEST_F(SceneMapTest, coversTheViewWhateverTheFingersDo) {
  for (Size frame : {Size{640, 960}, Size{1080, 2400}}) {
    open(int(frame.width), int(frame.height));
    expectCovered();
    for (Vec2 way : {Vec2{900, 900}, Vec2{-3000, -900}, Vec2{50, -4000}}) {
      Touch::began(0, {200, 400});
      passTime(0.1);
      Touch::moved(0, Vec2{200, 400} + way);
      passTime(0.1);
      expectCovered();
      Touch::ended(0, Vec2{200, 400} + way);
      passTime(2);  // the map glides on
      expectCovered();
    }
    Touch::began(0, {100, 400});
    Touch::began(1, {300, 400});
    Touch::moved(1, {110, 400});
    passTime(0.1);
    expectCovered();
    Touch::ended(1, {110, 400});
    Touch::ended(0, {100, 400});
    TearDown();
    SetUp();
  }
}

TEST_F(SceneMapTest, keepsTheGroundBetweenTwoFingers) {
  SceneMap& city = open();
  city.setScale(0.8f, {320, 480});
  Vec2 before = city.content().toLocal({320, 480});
  Touch::began(0, {270, 480});
  Touch::began(1, {370, 480});
  Touch::moved(0, {260, 480});
  Touch::moved(1, {380, 480});
  EXPECT_NEAR(city.getScale(), 0.96f, 0.01f);
  Vec2 after = city.content().toLocal({320, 480});
  EXPECT_NEAR(after.x, before.x, 8);
  EXPECT_NEAR(after.y, before.y, 8);
  Touch::ended(0, {260, 480});
  Touch::ended(1, {380, 480});
}

TEST_F(SceneMapTest, aFingerOnAButtonIsNoneOfItsOwn) {
  SceneMap& city = open();
  int held = 0;
  city.onHeld = handler(this, [&held](bool on) { held += on ? 1 : -1; });
  Node& button = Director::scene()->add<Panel>(Size{100, 100}, Color{}, 0);
  button.setTouchEnabled(true);
  city.setScale(0.8f, {320, 480});
  float scale = city.getScale();
  float left = city.content().x();
  Touch::began(0, {50, 50});
  Touch::began(1, {500, 400});
  EXPECT_EQ(held, 1);
  Touch::moved(1, {400, 400});
  EXPECT_EQ(city.getScale(), scale);
  EXPECT_NEAR(city.content().x(), left - 100, 1);
  Touch::ended(1, {400, 400});
  EXPECT_EQ(held, 0);
  Touch::ended(0, {50, 50});
}

TEST_F(SceneMapTest, answersATapButNoDrag) {
  open();
  auto touch = [this](Vec2 way) {
    Vec2 at = house_->toWorld({50, 50});
    Touch::began(0, at);
    passTime(0.06);
    Touch::moved(0, at + way);
    Touch::ended(0, at + way);
    passTime(1.5);
  };
  touch({3, 2});
  EXPECT_EQ(taps_, 1);
  touch({-40, 0});
  EXPECT_EQ(taps_, 1);
  house_->setVisible(false);
  touch({});
  EXPECT_EQ(taps_, 1);
}

TEST_F(SceneMapTest, glidesAlsoWhenTheFingerIsLiftedOverAButton) {
  auto flick = [this](Vec2 from, Vec2 way) {
    SceneMap& city = open();
    city.setScale(1, {320, 480});
    Node& button = Director::scene()->add<Panel>(Size{640, 100}, Color{}, 0);
    button.setTouchEnabled(true);
    Vec2 before = city.content().position();
    Touch::began(0, from);
    passTime(0.2);
    Touch::moved(0, from + way);
    Touch::ended(0, from + way);
    passTime(2);
    Vec2 gone = city.content().position() - before - way;  // how far the map has gone beyond the finger
    TearDown();
    SetUp();
    return gone;
  };
  Vec2 down = flick({320, 240}, {0, -160});
  Vec2 aside = flick({500, 500}, {-160, 0});
  Vec2 both = flick({500, 500}, {-160, -160});
  EXPECT_NEAR(down.y, -80, 2);  // 800 points a second
  EXPECT_NEAR(aside.x, -80, 2);
  EXPECT_NEAR(both.x, -80 / std::sqrt(2.f), 2);
  EXPECT_NEAR(both.y, -80 / std::sqrt(2.f), 2);
}

TEST_F(SceneMapTest, glidesNoFurtherIfTheClientHasStalledMeanwhile) {
  SceneMap& city = open();
  const Vec2 from{320, 240}, way{0, -160}, before = city.content().position();
  const double now = Clock::seconds();
  Clock::step(1);
  Touch::began(0, from, now + 0.1);
  Touch::ended(0, from + way, now + 0.3);
  passTime(2);
  EXPECT_NEAR((city.content().position() - before - way).y, -80, 2);  // 800 points a second
  const Vec2 then = city.content().position();
  Touch::began(0, from);  // some systems don't tell when it was
  Clock::step(0.001);
  Touch::ended(0, from - way);
  passTime(2);
  EXPECT_EQ(city.content().position().y, (then - way).y);
}

TEST_F(SceneMapTest, answersATapWhileItStillGlidesSlowlyAfterAStall) {
  open();
  passTime(1);
  Touch::began(0, {320, 800});
  passTime(0.1);
  Touch::ended(0, {320, 840});
  passTime(0.1);
  constexpr double stall = 1;
  Clock::step(stall);
  Director::undrawnFrame(stall);
  const Vec2 at = house_->toWorld({50, 50});
  Touch::began(0, at);
  passTime(0.06);
  Touch::ended(0, at);
  passTime(1);
  EXPECT_EQ(taps_, 1);
}

TEST_F(SceneMapTest, goesWhereItIsLedWhileItStillComesUp) {
  SceneMap& city = open();
  house_->setPosition(1500, 500);
  auto comeUp = [&city] { city.runEnterAction({1200, 700}, 2, 0.62f, 0.5f); };
  comeUp();
  city.moveToChild(*house_);
  passTime(2);
  EXPECT_NEAR(house_->worldPosition().x, 320, 1);
  comeUp();
  Touch::began(0, {320, 300});
  passTime(0.1);
  Touch::moved(0, {320, 600});
  Touch::ended(0, {320, 600});
  passTime(2);
  expectCovered();
}

TEST_F(SceneMapTest, theFingerThatStaysAfterAPinchMovesTheMap) {
  SceneMap& city = openAndPinch();
  passTime(0.05);
  float left = city.content().x();
  Touch::moved(0, {170, 480});
  EXPECT_NEAR(city.content().x(), left - 100, 1);
  Touch::ended(0, {170, 480});
  passTime(1);
  EXPECT_NEAR(city.content().x(), left - 100, 1) << "the last finger of the pinch has thrown the map";
  EXPECT_EQ(taps_, 0);
}

TEST_F(SceneMapTest, theFingerThatStaysAfterAPinchThrowsTheMap) {
  SceneMap& city = openAndPinch();
  passTime(0.3);
  const float left = city.content().x();
  for (float x = 250; x >= 170; x -= 20) {
    Touch::moved(0, {x, 480});
    passTime(0.02);
  }
  Touch::ended(0, {170, 480});
  passTime(1);
  EXPECT_LT(city.content().x(), left - 120);
}

// A thumb often lies on the edge of the screen.
TEST_F(SceneMapTest, answersOneHandWhileTheOtherHoldsThePhone) {
  open();
  passTime(1);
  const Vec2 rest{30, 300};
  Touch::began(0, rest);
  passTime(1);
  for (int tap = 1; tap <= 2; ++tap) {
    Touch::moved(0, rest + Vec2{0, float(20 * tap)});  // it slides along with the hand
    const Vec2 at = house_->toWorld({50, 50});
    Touch::began(1, at);
    Touch::moved(0, rest + Vec2{0, float(20 * tap + 1)});  // and trembles
    passTime(0.06);
    Touch::ended(1, at);
    passTime(1);
    EXPECT_EQ(taps_, tap);
  }
  Touch::ended(0, rest);
  passTime(1);
  EXPECT_EQ(taps_, 2);
  const Vec2 at = house_->toWorld({50, 50});
  Touch::began(0, at);
  Touch::began(1, rest);  // as the thumb stretches, its ball touches the screen, too
  passTime(0.06);
  Touch::ended(0, at);
  Touch::ended(1, rest);
  passTime(1);
  EXPECT_EQ(taps_, 3);
}

}  // namespace
