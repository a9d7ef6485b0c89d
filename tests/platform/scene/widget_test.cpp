// Fingers, buttons, scrolling and lists, without a window.
#include <SDL2/SDL_keyboard.h>
#include <gtest/gtest.h>

#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/list_view.h"
#include "platform/scene/page_view.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"

namespace {

std::string nameOf(TouchEvent::Kind kind) {
  constexpr const char* names[] = {"press ", "move ", "release ", "cancel "};
  return names[kind];
}

// What the test's nodes write down of a tap.
std::string tapOn(const std::string& node) { return node + " press " + node + " release "; }

class WidgetTest : public testing::Test {
 protected:
  void SetUp() override {
    Clock::stepByHand(1'000'000);
    Screen::setWindowAndShape({640, 960});
    Director::runScene(scene_);
  }
  void TearDown() override {
    Director::runScene(nullptr);
    resetServices();
    EXPECT_TRUE(takeFaults().empty());
  }

  static void playFrame(double seconds) {
    Clock::step(seconds);
    Director::frame(seconds);
  }
  static void passTime(double seconds) {
    for (; seconds > 0.001; seconds -= 0.02) playFrame(0.02);
  }
  // After this, a tap or a key counts for what is on the screen.
  static void letPlayerLook() { passTime(1.2); }

  static void tap(Vec2 at) {
    Touch::began(0, at);
    Touch::ended(0, at);
  }
  // The finger stays down.
  static void drag(Vec2 from, Vec2 to) {
    constexpr int steps = 10;
    Touch::began(0, from);
    for (int i = 1; i <= steps; ++i) {
      passTime(0.02);
      Touch::moved(0, from + (to - from) * (float(i) / steps));
    }
  }

  // Adds a node of 100 x 100 that writes into heard_ what fingers do to it.
  Node& addNode(const char* name, Vec2 corner, Node* parent = nullptr) {
    Node& node = (parent ? *parent : *scene_).add<Node>();
    node.setName(name);
    node.setSize(100, 100);
    node.setPosition(corner);
    auto write = [this](const TouchEvent& event) { heard_ += event.node->name() + " " + nameOf(event.kind); };
    node.onTouch(handler(&owner_, write));
    return node;
  }
  void showBlankRows(ListView& list, int count) {
    list.showRows(count, handler(&owner_, [](const ListRow&) {}));
  }

  std::shared_ptr<Node> scene_ = std::make_shared<Node>();
  Owner owner_;
  std::string heard_;  // "front press front release "
};

// A list with room for five rows. Each is named after its index.
struct TestList : Owner {
  TestList(Node& parent, int count) : list(parent.add<ListView>()) {
    list.setSize(600, 500);
    list.setMargin(10);
    auto row = std::make_shared<Node>();
    row->setSize(600, 90);
    list.setModel(row);
    list.showRows(count, handler(this, &TestList::draw));
  }
  void draw(const ListRow& row) {
    drawn.push_back(row.index);
    row.widget.setName(std::to_string(row.index));
  }
  float rowHeight() const { return list.model()->height() + list.margin(); }

  ListView& list;
  std::vector<int> drawn;  // the rows that were drawn, by index
};

TEST_F(WidgetTest, aTapGoesToTheFrontmostNodeThatIsSeenAndTakesTouches) {
  const Vec2 onBoth{70, 50};
  addNode("back", {0, 0});
  Node& front = addNode("front", {50, 0});
  tap(onBoth);

  front.setTouchEnabled(false);
  letPlayerLook();
  tap(onBoth);

  front.setTouchEnabled(true);
  front.setVisible(false);
  letPlayerLook();
  tap(onBoth);

  EXPECT_EQ(heard_, tapOn("front") + tapOn("back") + tapOn("back"));
  EXPECT_TRUE(front.hitTest(onBoth)) << "hidden nodes answer, too";
}

TEST_F(WidgetTest, aPressIsForWhatThePlayerHasSeenThere) {
  const Vec2 here{50, 50}, elsewhere{250, 50};
  Node& below = addNode("below", {0, 0});
  below.dropPressIfChanged({.key = {1}});  // tells it from the lid, whose handler is the same lambda
  Node& lid = addNode("lid", {0, 0});
  Node& opener = addNode("opener", {200, 0});
  opener.onTouch(handler(&owner_, [&lid](const TouchEvent& event) {
    if (event.kind == TouchEvent::Release) lid.setVisible(!lid.isVisible());
  }));
  auto heardOfTapAfter = [&](double seconds) {
    passTime(seconds);
    heard_.clear();
    tap(here);
    return heard_;
  };

  for (bool isHarmless : {false, true}) {
    below.setTapHarmless(isHarmless);
    lid.setTapHarmless(isHarmless);
    lid.setVisible(true);
    const std::string nothing;
    const std::string belowIfHarmless = isHarmless ? tapOn("below") : nothing;
    const std::string lidIfHarmless = isHarmless ? tapOn("lid") : nothing;

    EXPECT_EQ(heardOfTapAfter(2), tapOn("lid"));
    passTime(2);
    lid.setVisible(false);  // by itself
    EXPECT_EQ(heardOfTapAfter(0.2), nothing);
    EXPECT_EQ(heardOfTapAfter(0.3), belowIfHarmless) << "the player taps on, and hasn't looked";
    EXPECT_EQ(heardOfTapAfter(0.3), belowIfHarmless);
    EXPECT_EQ(heardOfTapAfter(0.5), tapOn("below"));
    EXPECT_EQ(heardOfTapAfter(0.1), tapOn("below")) << "it is what the player has tapped just before";

    lid.setVisible(true);
    passTime(2);
    lid.setVisible(false);
    passTime(0.1);
    Clock::step(1);  // the phone stalls, and the player taps what is still on the screen
    EXPECT_EQ(heardOfTapAfter(0), nothing);

    passTime(2);
    tap(elsewhere);  // brings the lid
    EXPECT_EQ(heardOfTapAfter(0.1), nothing) << "it is the other half of a double tap";
    EXPECT_EQ(heardOfTapAfter(0.25), lidIfHarmless);

    tap(elsewhere);  // takes the lid away
    passTime(0.4);
    EXPECT_EQ(heardOfTapAfter(0.1), tapOn("below"));
  }
}

TEST_F(WidgetTest, aTapMadeWhileAWindowIsLoadedDoesNotCloseIt) {
  Node& window = addNode("window", {0, 0});
  window.setTapHarmless(true);
  window.setVisible(false);
  passTime(2);
  tap({300, 300});
  passTime(0.3);

  auto openWindow = [&](float) {
    if (window.isVisible()) return;
    CausedByPlayer answer;  // to the tap beside the window
    window.setVisible(true);
    Clock::step(1);  // loading takes this long
  };
  Scheduler::add(handler(&owner_, openWindow));
  Director::frame(0.02);
  tap({50, 50});
  EXPECT_EQ(heard_, "");

  passTime(0.25);
  tap({50, 50});
  EXPECT_EQ(heard_, tapOn("window"));
}

// While a new screen's pictures load, each frame may be a small stall.
TEST_F(WidgetTest, aSlowPhoneHearsTapsOnWhatThePlayerHasLookedAt) {
  addNode("below", {0, 0}).dropPressIfChanged({.key = {1}});
  Node& lid = addNode("lid", {0, 0});
  // What is heard of a tap if the lid has gone and these frames have followed.
  auto heardOfTapAfter = [&](const std::vector<double>& frames) {
    lid.setVisible(true);
    passTime(2);
    lid.setVisible(false);
    passTime(0.02);
    for (double seconds : frames) playFrame(seconds);
    heard_.clear();
    tap({50, 50});
    return heard_;
  };

  EXPECT_EQ(heardOfTapAfter({0.35, 0.1, 0.05}), tapOn("below"));
  EXPECT_EQ(heardOfTapAfter({0.1, 0.1, 0.35}), "") << "the player may have tapped before the last frame";
  EXPECT_EQ(heardOfTapAfter({1, 0.04}), "") << "the display may show a picture one frame late";
}

TEST_F(WidgetTest, aStallCountsLittleAndASlowPhoneKeepsTheSpeed) {
  double played = 0;  // s of the game's time
  Scheduler::add(handler(&owner_, [&](float passed) { played += passed; }));
  auto playedIn = [&](int frames, double seconds) {
    played = 0;
    for (int i = 0; i < frames; ++i) playFrame(seconds);
    return played;
  };
  EXPECT_NEAR(playedIn(10, 0.02), 0.2, 1e-4);

  const double awakeBefore = Clock::secondsAwake();
  EXPECT_NEAR(playedIn(1, 3), 0.1, 1e-4);
  EXPECT_NEAR(Clock::secondsAwake() - awakeBefore, 0.1, 1e-4) << "countdowns would lose time";
  EXPECT_NEAR(playedIn(1, 3), 0.1, 1e-4) << "a page takes two long frames to load";

  playedIn(1, 0.25);
  EXPECT_NEAR(playedIn(4, 0.25), 1, 1e-4);
}

TEST_F(WidgetTest, aPressOnWhatHasJustChangedDoesNothing) {
  Node& offer = addNode("offer", {0, 0});
  Node& lid = addNode("lid", {0, 0});
  offer.dropPressIfChanged({.key = {1}, .gold = 10});
  lid.setTapHarmless(true);
  lid.setVisible(false);
  passTime(2);
  offer.dropPressIfChanged({.key = {1}, .gold = 100});
  tap({50, 50});
  EXPECT_EQ(heard_, "");

  passTime(2);
  lid.setVisible(true);
  tap({50, 50});
  EXPECT_EQ(heard_, "");
}

TEST_F(WidgetTest, aFingerThatIsLiftedOutsideCancelsThePress) {
  addNode("node", {0, 0}).setTouchMargin(20, 0);  // 10 on each side

  Touch::began(0, {50, 50});
  Touch::ended(0, {105, 50});

  Touch::began(0, {50, 50});
  Touch::ended(0, {150, 50});

  Touch::began(0, {105, 50});
  Touch::ended(0, {118, 50});  // a thumb slips

  EXPECT_EQ(heard_,
            "node press node move node release "
            "node press node move node cancel "
            "node press node move node release ");
}

TEST_F(WidgetTest, aWindowThatComesUnderTheFingerEndsThePress) {
  addNode("below", {0, 0});
  for (float slip : {0.f, 13.f}) {
    Touch::began(0, {50, 50});
    Node& window = addNode("window", {0, 0});
    Touch::ended(0, {50 + slip, 50});
    window.removeFromParent();
    passTime(2);
  }
  EXPECT_EQ(heard_.find("release"), heard_.npos) << heard_;
}

TEST_F(WidgetTest, watchersSeeWhatOthersTake) {
  addNode("taker", {0, 0});
  Node& watcher = scene_->add<Node>();
  int pressesAndReleases = 0;
  watcher.watchTouches(handler(&owner_, [&](const TouchEvent& event) {
    if (event.kind != TouchEvent::Move) ++pressesAndReleases;
    return FollowsFinger(true);
  }));

  tap({50, 50});

  EXPECT_EQ(pressesAndReleases, 2);
  EXPECT_EQ(heard_, tapOn("taker"));
}

TEST_F(WidgetTest, aHiddenWatcherHearsOfTheFingersEndAlone) {
  Node& map = scene_->add<Node>();
  map.watchTouches(handler(&owner_, [&](const TouchEvent& event) {
    heard_ += nameOf(event.kind);
    return FollowsFinger(true);
  }));
  Touch::began(0, {50, 50});
  Touch::moved(0, {60, 50});
  map.setVisible(false);
  Touch::moved(0, {70, 50});
  Touch::ended(0, {70, 50});
  EXPECT_EQ(heard_, "press move cancel ");
}

TEST_F(WidgetTest, aNodeMayStartAndWireItselfWhileItIsMade) {
  struct Alarm : Node {
    int updates = 0, rings = 0;
    Alarm() {
      startUpdates();
      run(act::after(0.1f, handler(this, &Alarm::ring)));
    }
    void ring() { ++rings; }
    void update(float) override { ++updates; }
  };
  const auto& alarm = scene_->add<Alarm>();
  passTime(0.2);
  EXPECT_GT(alarm.updates, 0);
  EXPECT_EQ(alarm.rings, 1);
}

TEST_F(WidgetTest, aButtonMayRemoveItselfAndItsScreen) {
  Node& screen = scene_->add<Node>();
  auto& button = screen.add<Button>();
  button.setSize(100, 100);
  button.setPosition(50, 50);
  int timesRemoved = 0;
  button.onTouch(handler(&owner_, [&](const TouchEvent& event) {
    if (event.kind != TouchEvent::Release) return;
    screen.removeFromParent();
    ++timesRemoved;
  }));

  tap({50, 50});
  passTime(0.1);

  EXPECT_EQ(timesRemoved, 1);
  EXPECT_TRUE(scene_->children().empty());
}

TEST_F(WidgetTest, aLongListDrawsOnlyWhatIsSeen) {
  TestList rows(*scene_, 5000);
  EXPECT_EQ(rows.drawn, (std::vector{0, 1, 2, 3, 4}));

  rows.drawn.clear();
  rows.list.jumpToRow(1000);
  EXPECT_EQ(rows.drawn, (std::vector{1000, 1001, 1002, 1003, 1004}));
  EXPECT_EQ(rows.list.item(1002)->name(), "1002");
  EXPECT_EQ(rows.list.item(0), nullptr);

  rows.list.jumpToBottom();
  EXPECT_NEAR(rows.list.item(4999)->worldBox().y, 0, 0.1);
  EXPECT_LE(rows.list.inner().children().size(), 7u);
}

// A slow phone reports only a few places of a quick finger.
TEST_F(WidgetTest, aFlickThatBeginsOnAButtonAndIsToldAtOnceThrowsTheList) {
  TestList rows(*scene_, 100);
  Node& button = addNode("button", {0, 0}, rows.list.item(3));
  passTime(1);
  const Vec2 from = button.toWorld({50, 50}), way{10, 150};

  Touch::began(0, from);
  passTime(0.06);
  Touch::ended(0, from + way);

  EXPECT_EQ(heard_, "button press button cancel ");
  EXPECT_NEAR(button.toWorld({50, 50}).y, from.y + way.y, 1) << "the row stays under the finger";
  passTime(0.1);
  EXPECT_TRUE(rows.list.isGliding());
}

TEST_F(WidgetTest, aTapThatSlipsOnAButtonDoesNotThrowTheList) {
  TestList rows(*scene_, 100);
  Node& button = addNode("button", {0, 0}, rows.list.item(3));
  passTime(1);
  const Vec2 from = button.toWorld({50, 50});

  Touch::began(0, from);
  passTime(0.06);
  Touch::ended(0, from + Vec2{0, 13});
  passTime(0.3);
  tap(from);

  EXPECT_EQ(heard_, "button press button cancel " + tapOn("button")) << "the next tap is heard";
}

TEST_F(WidgetTest, aListWhoseOwnerHasLeftStillScrollsUntilAnotherShowsRows) {
  TestList rows(*scene_, 100);
  rows.endCalls();
  rows.list.jumpToBottom();
  EXPECT_TRUE(rows.list.isAtBottom());

  rows.list.setSize(600, 400);
  passTime(0.02);
  showBlankRows(rows.list, 1);
  auto isShown = [](const std::shared_ptr<Node>& row) { return !row->isCulled(); };
  EXPECT_EQ(std::ranges::count_if(rows.list.inner().children(), isShown), 1);
}

TEST_F(WidgetTest, whatRowsLeaveFreeShowsAScene) {
  TestList rows(*scene_, 5000);
  auto& rest = scene_->add<Panel>();
  rest.setBesideList(BesideList::Rest);
  rest.setAnchor(0, 0);
  Sprite& ground = rest.add<Sprite>();
  Sprite& foreground = rest.add<Sprite>();
  for (Sprite* picture : {&ground, &foreground}) {
    Frame frame;
    frame.size = {40, 40};
    picture->setFrame(frame);
  }

  const Rect list = rows.list.box();
  for (int count : {0, 1, 2, 5000, 1}) {
    showBlankRows(rows.list, count);
    EXPECT_EQ(rest.isVisible(), count == 1 || count == 2) << count;
    if (!rest.isVisible()) continue;

    EXPECT_NEAR(rest.box().y, list.y, 0.1);
    EXPECT_LT(rest.box().top(), list.top() - rows.rowHeight() * float(count) + rows.list.margin());
    EXPECT_GT(rest.box().top(), list.top() - rows.rowHeight() * float(count + 1));
    EXPECT_GE(ground.height(), rest.height());
    EXPECT_EQ(foreground.height(), 40) << "only the first picture fills it";
  }

  auto& noRowsText = scene_->add<Panel>();
  noRowsText.setBesideList(BesideList::Empty);
  for (float part : {0.6f, 0.3f, 0.05f}) {
    noRowsText.setY(list.y + list.height * part);
    showBlankRows(rows.list, 0);
    EXPECT_EQ(rest.isVisible(), part > 0.1f) << "it needs room below the text";
    if (!rest.isVisible()) continue;

    EXPECT_LT(rest.box().top(), noRowsText.box().y);
    EXPECT_LT(rest.height(), list.height / 2);
  }

  rows.list.showWaiting();
  passTime(0.02);
  EXPECT_FALSE(rest.isVisible()) << "nobody knows yet how many rows there are";
  EXPECT_NE(rows.list.child("awaited"), nullptr) << "a sign tells that the list waits";
  showBlankRows(rows.list, 0);
  EXPECT_EQ(rows.list.child("awaited"), nullptr);
}

TEST_F(WidgetTest, aPopupEndsWithAWholeRowOfItsList) {
  scene_->fillScreen();
  auto& popup = scene_->add<Panel>();
  popup.setSize({600, 700});
  auto& page = popup.add<Panel>();  // the list needn't lie in the popup itself
  page.setName("page");
  page.setAnchor(0, 0);
  page.setSize(popup.size());
  TestList rows(page, 0);
  rows.list.setName("list");
  rows.list.setAnchor(0, 0);
  rows.list.setPosition(0, 100);
  Node& above = page.add<Node>();
  Node& below = page.add<Node>();
  above.setName("above");
  below.setName("below");
  above.setPosition(300, 650);
  below.setPosition(300, 50);

  auto heightOf = [&](int count) { return float(count) * rows.rowHeight() - rows.list.margin(); };
  const float heightInLayout = rows.list.height();  // which has room for the text that there are no rows
  const struct {
    FitPopup fit;
    int count;
    float height;  // of the list
  } cases[] = {
      {FitPopup::Rows, 3, heightOf(3)},    {FitPopup::Rows, 5000, heightOf(6)}, {FitPopup::Rows, 1, heightOf(1)},
      {FitPopup::Rows, 0, heightInLayout}, {FitPopup::Screen, 1, heightOf(6)},  {FitPopup::Screen, 5000, heightOf(6)},
  };
  for (const auto& [fit, count, height] : cases) {
    rows.list.setFitPopup(fit);
    showBlankRows(rows.list, count);
    passTime(0.04);
    EXPECT_NEAR(rows.list.height(), height, 0.1) << count;
    EXPECT_NEAR(popup.height(), height + 200, 0.1) << count;
    EXPECT_NEAR(popup.height() - above.y(), 50, 0.1) << count;
    EXPECT_NEAR(below.y(), 50, 0.1) << count;
    EXPECT_NEAR(rows.list.y(), 100, 0.1) << count;
  }
}

TEST_F(WidgetTest, aBranchBesideAListMakesWayForRows) {
  TestList rows(*scene_, 0);
  auto& plum = scene_->add<Panel>();
  plum.setBesideList(BesideList::Behind);
  plum.setAnchor(0, 0);
  plum.setSize({100, rows.list.height() / 2});
  plum.setPosition(rows.list.box().x, rows.list.box().y);
  for (int count : {0, 1, 5000, 1}) {
    showBlankRows(rows.list, count);
    EXPECT_EQ(plum.isVisible(), count <= 1) << count;
  }
}

TEST_F(WidgetTest, rowsOfDifferentLengthsFollowEachOther) {
  TestList rows(*scene_, 0);
  auto lengthOf = [](int row) { return row % 3 ? 60.f : 140.f; };
  auto draw = [&](const ListRow& row) { row.widget.setSize(600, lengthOf(row.index)); };
  rows.list.showRows(30, handler(&owner_, draw), handler(&owner_, lengthOf));

  rows.list.jumpToRow(10);
  for (int row = 11; rows.list.item(row); ++row) {
    const float endOfLast = rows.list.item(row - 1)->worldBox().y;
    EXPECT_NEAR(endOfLast - rows.list.margin(), rows.list.item(row)->worldBox().top(), 0.1) << row;
  }
}

TEST_F(WidgetTest, aDragScrollsTheListAndDoesNotTapTheRow) {
  TestList rows(*scene_, 100);
  rows.list.item(4)->onTouch(handler(&owner_, [&](const TouchEvent& event) { heard_ += nameOf(event.kind); }));
  drag({300, 50}, {300, 250});
  EXPECT_EQ(heard_, "press cancel ") << "the list takes the finger over";
  const float dragged = rows.list.percent();
  EXPECT_GT(dragged, 0);

  Touch::ended(0, {300, 250});
  passTime(0.3);
  EXPECT_GT(rows.list.percent(), dragged) << "the list glides on";

  passTime(5);
  const float atRest = rows.list.percent();
  passTime(1);
  EXPECT_EQ(rows.list.percent(), atRest);
}

TEST_F(WidgetTest, aListComesBackFromBeyondItsEnd) {
  TestList rows(*scene_, 100);
  rows.list.setBounce(true);
  int arrivalsAtBottom = 0;
  rows.list.onScroll(handler(&owner_, [&](ScrollView::Event event) {
    if (event == ScrollView::ScrolledToBottom) ++arrivalsAtBottom;
  }));
  const float positionAtTop = 500 - rows.list.inner().height();

  drag({300, 400}, {300, 100});
  EXPECT_LT(rows.list.inner().y(), positionAtTop);
  Touch::ended(0, {300, 100});
  passTime(3);
  EXPECT_NEAR(rows.list.inner().y(), positionAtTop, 0.01);

  rows.list.scrollTo(100, 0.5f);
  passTime(0.6);
  EXPECT_EQ(rows.list.inner().y(), 0);
  EXPECT_EQ(arrivalsAtBottom, 1);
}

TEST_F(WidgetTest, itemsThatStayAreThereAtOnce) {
  auto& list = scene_->add<ListView>();
  list.setSize(600, 300);
  list.setMargin(0);
  for (int i = 0; i < 10; ++i) {
    auto item = std::make_shared<Node>();
    item->setSize(600, float(50 + i));
    item->setName(std::to_string(i));
    list.append(item);
  }
  list.remove(0);
  EXPECT_EQ(list.count(), 9);
  EXPECT_EQ(list.item(8)->name(), "9");

  list.jumpToBottom();  // the list counts what was just appended
  EXPECT_NEAR(list.item(8)->worldPosition().y, 0, 0.1);
  EXPECT_TRUE(list.item(0)->isCulled());
}

TEST_F(WidgetTest, anItemShownLaterIsSeenAndPushesTheOthersDown) {
  constexpr int late = 4;
  auto& list = scene_->add<ListView>();
  list.setSize(600, 300);
  list.setMargin(0);
  for (int i = 0; i < 9; ++i) {
    list.append(std::make_shared<Node>());
    list.item(i)->setSize(600, 100);
    list.item(i)->setVisible(i != late);
  }
  list.jumpToBottom();

  list.item(late)->setVisible(true);
  list.layOutLater();
  list.jumpToRow(late);
  EXPECT_FALSE(list.item(late)->isCulled());
  EXPECT_NEAR(list.item(late)->worldBox().top(), 300, 0.1);
  EXPECT_NEAR(list.item(late + 1)->worldBox().top(), 200, 0.1);
}

TEST_F(WidgetTest, twoEndlessPagesComeFromTheSideToWhichTheyAreTurned) {
  auto& pages = scene_->add<PageView>();
  pages.setSize(600, 300);
  for (int i = 0; i < 2; ++i) pages.append(std::make_shared<Node>());
  pages.setEndless(true);
  for (int direction : {1, 1, -1, -1, 1, -1}) {
    const int other = 1 - pages.current();
    pages.turnTo(pages.current() + direction, 0.2f);
    passTime(0.05);
    EXPECT_EQ(pages.page(other)->worldPosition().x > 0, direction > 0);
    passTime(0.3);
    EXPECT_NEAR(pages.page(other)->worldPosition().x, 0, 0.1);
  }

  const int other = 1 - pages.current();
  drag({300, 100}, {420, 100});  // the finger draws the other page in from the left
  EXPECT_LT(pages.page(other)->worldPosition().x, 0);
  Touch::ended(0, {420, 100});
  passTime(0.5);
  EXPECT_EQ(pages.current(), other);
}

TEST_F(WidgetTest, pagesTurnByAFlick) {
  auto& pages = scene_->add<PageView>();
  pages.setSize(600, 300);
  for (int i = 0; i < 3; ++i) pages.append(std::make_shared<Node>());
  std::vector<int> turnedTo;
  pages.onTurned(handler(&owner_, [&](int page) { turnedTo.push_back(page); }));

  drag({500, 100}, {470, 110});
  Touch::ended(0, {470, 110});
  passTime(0.5);
  EXPECT_EQ(pages.current(), 1);
  EXPECT_NEAR(pages.inner().x(), -600, 0.1);

  pages.turnTo(7, 0);
  EXPECT_EQ(turnedTo, (std::vector{1, 2})) << "the last page is as far as it goes";
}

TEST_F(WidgetTest, anEditBoxKeepsWholeCharactersAndItsLimit) {
  auto& box = scene_->add<EditBox>();
  box.setSize(200, 50);
  box.setPosition(100, 25);
  box.setMaxLength(4);
  int timesConfirmed = 0;
  box.onConfirmed(handler(&owner_, [&] { ++timesConfirmed; }));
  tap({100, 25});

  Keyboard::type("诸葛a\n\xe7亮b");
  EXPECT_EQ(box.text(), "诸葛a亮");
  for (int i = 0; i < 3; ++i) Keyboard::erase();
  EXPECT_EQ(box.text(), "诸");

  Keyboard::confirm();
  Keyboard::type("x");
  EXPECT_EQ(box.text(), "诸");
  EXPECT_EQ(timesConfirmed, 1);
}

TEST_F(WidgetTest, aPlayerWritesWhereTheCaretStands) {
  constexpr int farther = 9;  // than the text is long
  auto& box = scene_->add<EditBox>();
  box.setSize(70, 50);  // for two characters
  box.setMaxLength(20);
  box.setText("诸葛孔明");
  box.open();
  Node& caret = box.find("caret");
  const float atEnd = caret.x();

  Keyboard::moveCaret(-2);
  Keyboard::type("a");
  EXPECT_EQ(box.text(), "诸葛a孔明");
  Keyboard::erase();
  Keyboard::eraseNext();
  EXPECT_EQ(box.text(), "诸葛明");
  EXPECT_LT(caret.x(), atEnd);

  Keyboard::moveCaret(-farther);
  Keyboard::erase();
  Keyboard::type("小");
  Keyboard::moveCaret(farther);
  Keyboard::eraseNext();
  Keyboard::type("亮");
  EXPECT_EQ(box.text(), "小诸葛明亮");

  Keyboard::moveCaret(-farther);
  Text& shown = box.find("text");
  EXPECT_TRUE(shown.text().starts_with("小"));
  EXPECT_TRUE(box.worldBox().contains(caret.worldPosition()));
  Keyboard::confirm();
}

// Each line has room for four characters.
TEST_F(WidgetTest, aTapAndTheArrowsMoveTheCaretFromLineToLine) {
  auto& box = scene_->add<EditBox>();
  box.setMaxLength(40);
  box.setAnchor(0, 0);
  const auto [characterWidth, lineHeight] = Text::measure("天", 22);
  constexpr float edge = 12;  // between the box and its text
  box.setSize(4 * characterWidth + 2 * edge + 1, 4 * lineHeight + edge + 1);
  box.setText("天下大势分久cao\n必合");
  auto tapBehind = [&, width = characterWidth, height = lineHeight](float characters, int line) {
    tap({edge + characters * width, box.height() - edge / 2 - (float(line) + 0.5f) * height});
  };
  auto textWithCaret = [&] {
    Keyboard::type("|");
    const std::string text = box.text();
    Keyboard::erase();
    return text;
  };

  tapBehind(2.2f, 0);
  EXPECT_EQ(textWithCaret(), "天下|大势分久cao\n必合");

  const struct {
    int linesDown;
    const char* text;
  } steps[] = {{1, "天下大势分久|cao\n必合"},  {1, "天下大势分久cao\n必合|"},  {1, "天下大势分久cao\n必合|"},
               {-1, "天下大势分久|cao\n必合"}, {-1, "天下|大势分久cao\n必合"}, {-1, "|天下大势分久cao\n必合"}};
  for (const auto& [linesDown, text] : steps) {
    Keyboard::moveCaretDown(linesDown);
    EXPECT_EQ(textWithCaret(), text);
  }

  tapBehind(4.2f, 0);
  EXPECT_EQ(textWithCaret(), "天下大势|分久cao\n必合");
  tapBehind(0.2f, 3);
  EXPECT_EQ(textWithCaret(), "天下大势分久cao\n|必合");
  Keyboard::confirm();

  box.setSize(box.width(), 40);  // one line, of which four characters are seen
  box.open();
  Text& shown = box.find("text");
  const std::string end = shown.text();
  EXPECT_TRUE(end.ends_with("必合"));
  tap({edge + 0.1f, 20});
  EXPECT_EQ(shown.text(), end) << "what the player has tapped stays where it is";
  EXPECT_TRUE(textWithCaret().ends_with("|" + end));
  Keyboard::confirm();
}

TEST_F(WidgetTest, aHighEditBoxShowsAllLinesAndALowOneWhatFits) {
  constexpr auto written = "今晚八点攻打许都，请诸位准时集结";
  auto& box = scene_->add<EditBox>();
  box.setFontSize(22);
  box.setText(written);
  Text& shown = box.find("text");

  box.setSize(200, 74);
  EXPECT_EQ(shown.text(), written);
  box.setSize(200, 54);
  EXPECT_EQ(shown.text(), "今晚八点攻打许都");
}

TEST_F(WidgetTest, keysThatWriteAreNoCommands) {
  std::string commands;
  Keyboard::onReleased(handler(&owner_, [&](const std::string& key) { commands += key; }));
  auto pressKey = [](const std::string& key) {
    Keyboard::pressed(key);
    Keyboard::released(key);
  };
  auto& box = scene_->add<EditBox>();
  box.setPosition(100, 25);
  box.setSize(200, 50);
  int timesConfirmed = 0;
  box.onConfirmed(handler(&owner_, [&] { ++timesConfirmed; }));
  box.confirmByReturnAlone();

  pressKey("1");
  box.open();
  pressKey("2");
  Keyboard::pressed("3");
  Keyboard::confirm();
  Keyboard::released("3");  // a fast typist's last key comes up after the return key
  pressKey("4");            // a player who types on hasn't seen yet that the box is closed
  pressKey("F1");
  letPlayerLook();
  pressKey("5");
  EXPECT_EQ(commands, "1F15");

  box.open();
  tap({300, 300});
  EXPECT_FALSE(box.isOpen());
  EXPECT_EQ(timesConfirmed, 1) << "a tap beside the box sends nothing";

  letPlayerLook();
  {
    Owner numberPad;
    Keyboard::onPressed(handler(&numberPad, [&](const std::string& key) { commands += "pad" + key; }));
    pressKey("6");
  }
  letPlayerLook();
  pressKey("7");
  EXPECT_EQ(commands, "1F15pad67");
}

TEST_F(WidgetTest, aBoxThatIsSentWithReturnStaysOpen) {
  auto& box = scene_->add<EditBox>();
  std::string sent;
  box.onReturnKey(handler(&owner_, [&] {
    sent += box.text() + "|";
    box.setText("");
  }));
  box.open();
  for (const char* words : {"今夜", "攻城"}) {
    Keyboard::type(words);
    Keyboard::enter();
  }
  EXPECT_EQ(sent, "今夜|攻城|");
  EXPECT_TRUE(box.isOpen());

  Keyboard::confirm();
  EXPECT_FALSE(box.isOpen());
}

TEST_F(WidgetTest, findsByPathAndReplacesWhatIsMissing) {
  auto& panel = scene_->add<Panel>();
  panel.setName("BagPanel");
  auto& middle = panel.add<Panel>();
  middle.setName("middle");
  middle.add<Text>().setName("nameTxt");
  Text& name = panel.find("middle//nameTxt/");
  EXPECT_EQ(name.name(), "nameTxt");

  Button& noButton = panel.find("middle/nameTxt");
  EXPECT_FALSE(noButton.isVisible());
  EXPECT_EQ(takeFaults(), std::vector<std::string>{"no such widget in BagPanel: middle/nameTxt"});

  struct Row {
    Node& root;
    Text& name = root.find("nameTxt");
  };
  EXPECT_EQ(&middle.getOrAttach<Row>().name, &name);
  EXPECT_EQ(&middle.getOrAttach<Row>(), &middle.getOrAttach<Row>());
}

TEST_F(WidgetTest, aCopyTakesTouchesAsItsOriginalDoes) {
  auto row = std::make_shared<Node>();
  row->setSize(600, 90);
  auto& check = row->add<CheckBox>();
  check.setName("check");
  check.setSize(40, 40);
  check.setPosition(100, 45);
  check.setTouchMargin(40, 0);
  check.onTouch(handler(&owner_, [&](const TouchEvent& event) { heard_ += nameOf(event.kind); }));
  auto& off = row->add<Button>();
  off.setName("off");
  off.setTouchEnabled(false);

  Node& copy = scene_->addChild(row->clone());
  tap({65, 45});

  EXPECT_TRUE(static_cast<CheckBox*>(copy.child("check"))->isSelected());
  EXPECT_FALSE(copy.child("off")->isTouchEnabled());
  EXPECT_EQ(heard_, "") << "the handler belongs to the original alone";
}

TEST_F(WidgetTest, aTickBoxTakesTapsOnItsWords) {
  auto& box = scene_->add<CheckBox>();
  box.setSize(40, 40);
  box.setPosition(100, 300);
  auto addWordsAt = [this](float x) { scene_->add<Text>("同意", 26).setPosition(x, 300); };
  addWordsAt(200);
  addNode("between", {300, 250});
  addWordsAt(500);  // these belong to something else

  const std::pair<float, bool> taps[] = {{100, true}, {200, false}, {500, false}, {350, false}, {200, true}};
  for (auto [x, isTicked] : taps) {
    letPlayerLook();
    tap({x + 10, 310});
    EXPECT_EQ(box.isSelected(), isTicked) << x;
  }
}

TEST_F(WidgetTest, aScrollViewThatShrinksHasNoMoreRoomThanItsContent) {
  auto& view = scene_->add<ScrollView>();
  view.setSize(600, 700);
  view.setInnerSize({600, 400});
  view.setSize(600, 500);
  EXPECT_EQ(view.inner().height(), 500);
  EXPECT_TRUE(view.isAtBottom());

  view.setInnerSize({600, 2000});
  view.scrollTo(0, 0.3f);
  passTime(0.1);
  view.setInnerSize({600, 500});
  passTime(1);
  EXPECT_EQ(view.inner().y(), 0);
}

TEST_F(WidgetTest, aListTakenAwayUnderTheFingerScrollsAgainLater) {
  TestList rows(*scene_, 100);
  drag({300, 100}, {300, 200});
  auto detached = rows.list.detach();
  Touch::ended(0, {300, 200});

  scene_->addChild(detached);
  rows.list.scrollTo(100, 0.2f);
  passTime(0.5);
  EXPECT_TRUE(rows.list.isAtBottom());
}

TEST_F(WidgetTest, aListThatScrollsKeepsTheFingerFromThePagesAroundIt) {
  auto& pages = scene_->add<PageView>();
  pages.setSize(600, 500);
  auto page = std::make_shared<Node>();
  pages.append(page);
  pages.append(std::make_shared<Node>());
  TestList rows(*page, 100);

  drag({300, 100}, {300, 150});
  Touch::moved(0, {20, 160});
  Touch::ended(0, {20, 160});

  EXPECT_EQ(pages.inner().x(), 0);
}

TEST_F(WidgetTest, aFlickIsAsFastForAMouseThatReportsOftenAndAfterAStall) {
  // How far a list glides after the same flick. A client that has stalled hears of the whole flick at once.
  auto glideAfterFlick = [&](int reportsPerFrame, bool hasStalled = false) {
    constexpr int frames = 10;
    constexpr double frame = 0.02;  // s
    TestList rows(*scene_, 1000);
    const double began = Clock::seconds();
    if (hasStalled) Clock::step(1);
    auto timeAfter = [&](double seconds) { return hasStalled ? began + seconds : Clock::seconds(); };

    Touch::began(0, {300, 100}, timeAfter(0));
    for (int i = 1; i <= frames * reportsPerFrame; ++i) {
      if (i % reportsPerFrame == 0 && !hasStalled) passTime(frame);
      const double late = i % 2 ? 0.012 : 0;  // as while a phone brings a picture to the screen
      const float y = 100 + 20 * float(i) / float(reportsPerFrame);
      Touch::moved(0, {300, y}, timeAfter(frame * i / reportsPerFrame + late));
    }
    const float positionBefore = rows.list.inner().y();
    Touch::ended(0, {300, 300}, timeAfter(frames * frame));
    passTime(5);

    const float way = rows.list.inner().y() - positionBefore;
    rows.list.removeFromParent();
    return way;
  };

  const float usual = glideAfterFlick(1);
  EXPECT_GT(usual, 200);
  EXPECT_NEAR(glideAfterFlick(8) / usual, 1, 0.15);
  EXPECT_NEAR(glideAfterFlick(1, true) / usual, 1, 0.15);
}

TEST_F(WidgetTest, aRemovedWidgetGetsNoTouch) {
  Node& popup = addNode("popup", {0, 0});
  scene_->add<Node>().watchTouches(handler(&owner_, [&](const TouchEvent& event) {
    if (event.kind == TouchEvent::Press) popup.removeFromParent();
    return FollowsFinger(false);
  }));
  tap({50, 50});
  EXPECT_EQ(heard_, "");
}

TEST_F(WidgetTest, aGreyButtonStaysGreyAfterATap) {
  constexpr Color grey{155, 155, 155}, none;
  auto& button = scene_->add<Button>();
  button.setSize(100, 100);
  button.setTint(grey);
  tap({10, 10});
  EXPECT_EQ(button.tint(), grey);

  Touch::began(0, {10, 10});
  button.setTint(none);  // news come while the button is held down
  Touch::ended(0, {10, 10});
  EXPECT_EQ(button.tint(), none);
}

TEST_F(WidgetTest, aTapBringsBackTheKeyboardThatThePlayerPutAway) {
  auto& box = scene_->add<EditBox>();
  box.setSize(200, 50);
  tap({10, 10});
  SDL_StopTextInput();  // the system does so when it hides the keyboard
  tap({10, 10});
  EXPECT_TRUE(SDL_IsTextInputActive());
}

// A phone moves the game up until its keyboard leaves the line free in which the player writes. It counts in points, of
// which this one has 390 x 844.
TEST_F(WidgetTest, theWindowLearnsWhereThePlayerWrites) {
  Screen::setWindowAndShape({1170, 2532}, 3);
  Node& screen = scene_->add<Node>();
  screen.fillScreen();
  auto& box = screen.add<EditBox>();
  box.setMaxLength(1000);
  box.setAnchor(0, 0);
  box.setSize(640, 64);
  const Rect line = Keyboard::writtenLine(box);
  EXPECT_NEAR(line.x, 0, 0.01);
  EXPECT_NEAR(line.width, 390, 0.01);
  EXPECT_GE(line.y, 844 - 64 * 390 / 640.f - 0.01f);
  EXPECT_LE(line.top(), 844.01f);

  box.setSize(640, screen.height());
  const float firstLine = Keyboard::writtenLine(box).y;
  EXPECT_LT(firstLine, 40);
  for (int i = 0; i < 100; ++i) box.setText(box.text() + "天下大势分久必合");
  EXPECT_GT(Keyboard::writtenLine(box).y, firstLine + 100);
  EXPECT_LT(Keyboard::writtenLine(box).height, 60);
}

TEST_F(WidgetTest, aTapElsewhereEndsTheWritingBeforeItCounts) {
  auto& box = scene_->add<EditBox>();
  box.setSize(200, 50);
  addNode("send", {200, 200});
  box.onConfirmed(handler(&owner_, [&] { heard_ += "confirmed "; }));
  tap({10, 10});
  Keyboard::type("hi");

  tap({250, 250});

  EXPECT_EQ(heard_, "send press confirmed send release ");
  EXPECT_FALSE(box.isOpen());
}

TEST_F(WidgetTest, rowsAppendedJustNowMoveTheEndWhichIsReachedOnce) {
  auto& list = scene_->add<ListView>();
  list.setSize(600, 100);
  int arrivalsAtBottom = 0;
  list.onScroll(handler(&owner_, [&](ScrollView::Event event) {
    if (event == ScrollView::ScrolledToBottom) ++arrivalsAtBottom;
  }));
  for (int i = 0; i < 5; ++i) {
    auto item = std::make_shared<Node>();
    item->setSize(600, 100);
    list.append(item);
  }
  EXPECT_FALSE(list.isAtBottom());

  list.scrollTo(100, 0.1f);
  passTime(0.3);
  EXPECT_NEAR(list.item(4)->worldPosition().y, 0, 0.1);

  tap({300, 50});
  passTime(0.1);
  EXPECT_EQ(arrivalsAtBottom, 1) << "the tap is no new arrival";
}

}  // namespace
