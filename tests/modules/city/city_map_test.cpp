// The ground of the home city under fingers.
#include "modules/city/main_scene/scene_map.h"
#include "platform/core/clock.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "platform/scene/panel.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "support/pass_time.h"

namespace {

constexpr Vec2 kMiddle{320, 480};  // of the window

// How far the map glides on after a flick of 160 points in 0.2 seconds.
constexpr float kGlide = 80;

class SceneMapTest : public testing::Test, public Owner {
 protected:
  void SetUp() override { Clock::stepByHand(1'700'000'000); }
  void TearDown() override {
    map_ = nullptr;
    Director::close();
    resetServices();
  }
  // Lets a test open another window.
  void startAnew() {
    TearDown();
    SetUp();
  }

  // Opens a window with the map, on which a single house answers taps.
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
    city.setScale(0.9f, kMiddle);
    Touch::began(0, {270, 480});
    Touch::began(1, {370, 480});
    Touch::moved(1, {385, 480});
    Touch::ended(1, {385, 480});
    return city;
  }

  Vec2 middleOfHouse() const { return house_->toWorld({50, 50}); }
  static void addButton(Size size) {  // in the lower left corner of the window
    Node& button = Director::scene()->add<Panel>(size, Color{}, 0);
    button.setTouchEnabled(true);
  }

  void expectMapToFillTheView() const {
    const Vec2 corner = map_->content().worldPosition();
    const Size size = map_->getMapSize();
    const float scale = map_->getScale();
    EXPECT_LE(corner.x, 0.01f);
    EXPECT_LE(corner.y, 100 * Screen::layoutScale() + 0.01f);  // below lies the toolbar
    EXPECT_GE(corner.x + size.width * scale, Screen::size().width - 0.01f);
    EXPECT_GE(corner.y + size.height * scale, Screen::size().height - 0.01f);
  }

  SceneMap* map_ = nullptr;
  Node* house_ = nullptr;
  int taps_ = 0;  // that the house has answered
};

TEST_F(SceneMapTest, theMapCoversTheViewWhateverTheFingersDo) {
  for (Size window : {Size{640, 960}, Size{1080, 2400}}) {
    open(int(window.width), int(window.height));
    expectMapToFillTheView();

    const Vec2 start{200, 400};
    for (Vec2 way : {Vec2{900, 900}, Vec2{-3000, -900}, Vec2{50, -4000}}) {
      Touch::began(0, start);
      passTime(0.1);
      Touch::moved(0, start + way);
      passTime(0.1);
      expectMapToFillTheView();

      Touch::ended(0, start + way);
      passTime(2);  // the map glides on
      expectMapToFillTheView();
    }

    Touch::began(0, {100, 400});
    Touch::began(1, {300, 400});
    Touch::moved(1, {110, 400});
    passTime(0.1);
    expectMapToFillTheView();

    Touch::ended(1, {110, 400});
    Touch::ended(0, {100, 400});
    startAnew();
  }
}

TEST_F(SceneMapTest, theGroundBetweenTwoFingersStaysThere) {
  SceneMap& city = open();
  city.setScale(0.8f, kMiddle);
  const Vec2 before = city.content().toLocal(kMiddle);

  Touch::began(0, {270, 480});
  Touch::began(1, {370, 480});
  Touch::moved(0, {260, 480});
  Touch::moved(1, {380, 480});

  EXPECT_NEAR(city.getScale(), 0.96f, 0.01f);
  const Vec2 after = city.content().toLocal(kMiddle);
  EXPECT_NEAR(after.x, before.x, 8);
  EXPECT_NEAR(after.y, before.y, 8);
  Touch::ended(0, {260, 480});
  Touch::ended(1, {380, 480});
}

TEST_F(SceneMapTest, aFingerOnAButtonDoesNotCountForTheMap) {
  SceneMap& city = open();
  int holds = 0;
  city.onHeld = handler(this, [&holds](bool isHeld) { holds += isHeld ? 1 : -1; });
  addButton({100, 100});
  city.setScale(0.8f, kMiddle);
  const float scale = city.getScale();
  const float left = city.content().x();

  Touch::began(0, {50, 50});  // on the button
  Touch::began(1, {500, 400});
  EXPECT_EQ(holds, 1);

  Touch::moved(1, {400, 400});
  EXPECT_EQ(city.getScale(), scale);
  EXPECT_NEAR(city.content().x(), left - 100, 1);

  Touch::ended(1, {400, 400});
  EXPECT_EQ(holds, 0);
  Touch::ended(0, {50, 50});
}

TEST_F(SceneMapTest, aHouseAnswersATapButNoDrag) {
  open();
  auto touchHouse = [this](Vec2 way) {
    const Vec2 at = middleOfHouse();
    Touch::began(0, at);
    passTime(0.06);
    Touch::moved(0, at + way);
    Touch::ended(0, at + way);
    passTime(1.5);
  };

  touchHouse({3, 2});
  EXPECT_EQ(taps_, 1);
  touchHouse({-40, 0});
  EXPECT_EQ(taps_, 1);

  house_->setVisible(false);
  touchHouse({});
  EXPECT_EQ(taps_, 1);
}

TEST_F(SceneMapTest, theMapGlidesOnAlsoWhenTheFingerIsLiftedOverAButton) {
  auto glideAfterFlick = [this](Vec2 from, Vec2 way) {
    SceneMap& city = open();
    city.setScale(1, kMiddle);
    addButton({640, 100});
    const Vec2 before = city.content().position();

    Touch::began(0, from);
    passTime(0.2);
    Touch::moved(0, from + way);
    Touch::ended(0, from + way);
    passTime(2);

    const Vec2 beyondFinger = city.content().position() - before - way;
    startAnew();
    return beyondFinger;
  };

  const Vec2 down = glideAfterFlick({320, 240}, {0, -160});
  EXPECT_NEAR(down.y, -kGlide, 2);
  const Vec2 aside = glideAfterFlick({500, 500}, {-160, 0});
  EXPECT_NEAR(aside.x, -kGlide, 2);
  const Vec2 both = glideAfterFlick({500, 500}, {-160, -160});
  EXPECT_NEAR(both.x, -kGlide / std::sqrt(2.f), 2);
  EXPECT_NEAR(both.y, -kGlide / std::sqrt(2.f), 2);
}

TEST_F(SceneMapTest, theMapGlidesNoFurtherIfTheClientHasStalledMeanwhile) {
  SceneMap& city = open();
  const Vec2 start{320, 240}, way{0, -160};

  const Vec2 before = city.content().position();
  const double stalledSince = Clock::seconds();
  Clock::step(1);
  Touch::began(0, start, stalledSince + 0.1);
  Touch::ended(0, start + way, stalledSince + 0.3);
  passTime(2);
  EXPECT_NEAR((city.content().position() - before - way).y, -kGlide, 2);

  // Some systems don't tell when the finger did it. Then the swipe seems to have taken no time, and isn't a flick.
  const Vec2 rest = city.content().position();
  Touch::began(0, start);
  Clock::step(0.001);
  Touch::ended(0, start - way);
  passTime(2);
  EXPECT_EQ(city.content().position().y, (rest - way).y);
}

TEST_F(SceneMapTest, aHouseAnswersATapWhileTheMapGlidesSlowlyAfterAStall) {
  open();
  passTime(1);
  Touch::began(0, {320, 800});
  passTime(0.1);
  Touch::ended(0, {320, 840});
  passTime(0.1);
  constexpr double stall = 1;
  passTime(stall, stall);

  const Vec2 at = middleOfHouse();
  Touch::began(0, at);
  passTime(0.06);
  Touch::ended(0, at);
  passTime(1);
  EXPECT_EQ(taps_, 1);
}

TEST_F(SceneMapTest, theMapGoesWhereItIsLedWhileItStillComesUp) {
  SceneMap& city = open();
  house_->setPosition(1500, 500);
  auto beginToComeUp = [&city] { city.runEnterAction({1200, 700}, 2, 0.62f, 0.5f); };

  beginToComeUp();
  city.moveToChild(*house_);
  passTime(2);
  EXPECT_NEAR(house_->worldPosition().x, 320, 1);

  beginToComeUp();
  Touch::began(0, {320, 300});
  passTime(0.1);
  Touch::moved(0, {320, 600});
  Touch::ended(0, {320, 600});
  passTime(2);
  expectMapToFillTheView();
}

TEST_F(SceneMapTest, theFingerThatStaysAfterAPinchMovesTheMap) {
  SceneMap& city = openAndPinch();
  passTime(0.05);
  const float left = city.content().x();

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
TEST_F(SceneMapTest, aHouseAnswersOneHandWhileTheOtherHoldsThePhone) {
  open();
  passTime(1);
  const Vec2 thumb{30, 300};
  Touch::began(0, thumb);
  passTime(1);
  for (int tap = 1; tap <= 2; ++tap) {
    Touch::moved(0, thumb + Vec2{0, float(20 * tap)});  // it slides along with the hand
    const Vec2 at = middleOfHouse();
    Touch::began(1, at);
    Touch::moved(0, thumb + Vec2{0, float(20 * tap + 1)});  // and trembles
    passTime(0.06);
    Touch::ended(1, at);
    passTime(1);
    EXPECT_EQ(taps_, tap);
  }

  Touch::ended(0, thumb);
  passTime(1);
  EXPECT_EQ(taps_, 2);

  const Vec2 at = middleOfHouse();
  Touch::began(0, at);
  Touch::began(1, thumb);  // as the thumb stretches, its ball touches the screen, too
  passTime(0.06);
  Touch::ended(0, at);
  Touch::ended(1, thumb);
  passTime(1);
  EXPECT_EQ(taps_, 3);
}

}  // namespace
