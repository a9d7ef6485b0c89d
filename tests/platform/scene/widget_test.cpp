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
  void passTime(double seconds) {
    for (; seconds > 0.001; seconds -= 0.02) {
      Clock::step(0.02);
      Director::frame(0.02);
    }
  }
  void tap(Vec2 at) {
    Touch::began(0, at);
    Touch::ended(0, at);
  }
  void drag(Vec2 from, Vec2 to, int steps = 10) {
    Touch::began(0, from);
    for (int i = 1; i <= steps; ++i) {
      passTime(0.02);
      Touch::moved(0, from + (to - from) * (float(i) / float(steps)));
    }
  }
  // A node of 100 x 100 that writes down what happens to it.
  Node& noting(Node& parent, const char* name, Vec2 corner) {
    Node& n = parent.add<Node>();
    n.setName(name);
    n.setSize(100, 100);
    n.setPosition(corner);
    n.onTouch(handler(&owner_, [this](const TouchEvent& e) { seen_ += e.node->name() + "-prox"[e.kind + 1]; }));
    return n;
  }
  std::shared_ptr<Node> scene_ = std::make_shared<Node>();
  Owner owner_;
  std::string seen_;
};

TEST_F(WidgetTest, theFrontmostTakesAndHiddenOnesLetThrough) {
  noting(*scene_, "a", {0, 0});
  Node& b = noting(*scene_, "b", {50, 0});
  tap({70, 50});
  b.setTouchEnabled(false);
  passTime(1.2);
  tap({70, 50});
  b.setTouchEnabled(true);
  b.setVisible(false);
  passTime(1.2);
  tap({70, 50});
  EXPECT_EQ(seen_,
            "bpbo"
            "apao"
            "apao");
  EXPECT_TRUE(b.hitTest({70, 50}));
}

TEST_F(WidgetTest, aPressIsForWhatThePlayerHasSeenThere) {
  const Vec2 here{50, 50}, elsewhere{250, 50};
  Node& below = noting(*scene_, "a", {0, 0});
  below.dropPressIfChanged({.key = {1}});  // lambdas can't be told apart
  Node& lid = noting(*scene_, "b", {0, 0});
  Node& key = noting(*scene_, "c", {200, 0});
  key.onTouch(handler(&owner_, [&lid](const TouchEvent& e) {
    if (e.kind == TouchEvent::Release) lid.setVisible(!lid.isVisible());
  }));
  auto heardAfter = [&](double seconds) {
    passTime(seconds);
    seen_.clear();
    tap(here);
    return seen_;
  };
  for (bool isHarmless : {false, true}) {
    below.setTapHarmless(isHarmless);
    lid.setTapHarmless(isHarmless);
    lid.setVisible(true);
    const std::string a = isHarmless ? "apao" : "";
    const std::string b = isHarmless ? "bpbo" : "";

    EXPECT_EQ(heardAfter(2), "bpbo");
    passTime(2);
    lid.setVisible(false);  // by itself
    EXPECT_EQ(heardAfter(0.2), "");
    EXPECT_EQ(heardAfter(0.3), a);  // he taps on, and hasn't looked
    EXPECT_EQ(heardAfter(0.3), a);
    EXPECT_EQ(heardAfter(0.5), "apao");
    EXPECT_EQ(heardAfter(0.1), "apao");  // what he has tapped is the same

    lid.setVisible(true);
    passTime(2);
    lid.setVisible(false);
    passTime(0.1);
    Clock::step(1);  // the phone stalls, and he taps what he still sees
    EXPECT_EQ(heardAfter(0), "");

    passTime(2);
    tap(elsewhere);                  // brings it
    EXPECT_EQ(heardAfter(0.1), "");  // the other half of a double tap
    EXPECT_EQ(heardAfter(0.25), b);
    tap(elsewhere);
    passTime(0.4);
    EXPECT_EQ(heardAfter(0.1), "apao");
  }
}

TEST_F(WidgetTest, aTapMadeWhileAWindowIsLoadedDoesNotCloseIt) {
  Node& window = noting(*scene_, "w", {0, 0});
  window.setTapHarmless(true);
  window.setVisible(false);
  passTime(2);
  tap({300, 300});
  passTime(0.3);
  Scheduler::add(handler(&owner_, [&](float) {
    if (window.isVisible()) return;
    CausedByPlayer answer;
    window.setVisible(true);
    Clock::step(1);
  }));
  Director::frame(0.02);
  tap({50, 50});
  EXPECT_EQ(seen_, "");
  passTime(0.25);
  tap({50, 50});
  EXPECT_EQ(seen_, "wpwo");
}

// While a new screen's pictures load, each frame may be a small stall.
TEST_F(WidgetTest, aSlowPhoneHearsTapsOnWhatThePlayerHasLookedAt) {
  noting(*scene_, "a", {0, 0}).dropPressIfChanged({.key = {1}});
  Node& lid = noting(*scene_, "b", {0, 0});
  auto heardAfter = [&](const std::vector<double>& frames) {
    lid.setVisible(true);
    passTime(2);
    lid.setVisible(false);
    passTime(0.02);
    for (double seconds : frames) {
      Clock::step(seconds);
      Director::frame(seconds);
    }
    seen_.clear();
    tap({50, 50});
    return seen_;
  };
  EXPECT_EQ(heardAfter({0.35, 0.1, 0.05}), "apao");
  EXPECT_EQ(heardAfter({0.1, 0.1, 0.35}), "") << "he may have tapped before the last frame";
  EXPECT_EQ(heardAfter({1, 0.04}), "") << "the display may show a picture one frame late";
}

TEST_F(WidgetTest, aStallCountsLittleAndASlowPhoneKeepsTheSpeed) {
  double played = 0;
  Scheduler::add(handler(&owner_, [&](float passed) { played += passed; }));
  auto playFrames = [&](double seconds, int count) {
    played = 0;
    for (int i = 0; i < count; ++i) {
      Clock::step(seconds);
      Director::frame(seconds);
    }
    return played;
  };
  EXPECT_NEAR(playFrames(0.02, 10), 0.2, 1e-4);
  const double awake = Clock::secondsAwake();
  EXPECT_NEAR(playFrames(3, 1), 0.1, 1e-4);
  EXPECT_NEAR(Clock::secondsAwake() - awake, 0.1, 1e-4);  // or countdowns would lose time
  EXPECT_NEAR(playFrames(3, 1), 0.1, 1e-4) << "a page takes two long frames to load";
  playFrames(0.25, 1);
  EXPECT_NEAR(playFrames(0.25, 4), 1, 1e-4);
}

TEST_F(WidgetTest, whatHasChangedWithThePressIsNotHisDoing) {
  Node& offer = noting(*scene_, "a", {0, 0});
  Node& lid = noting(*scene_, "b", {0, 0});
  offer.dropPressIfChanged({.key = {1}, .gold = 10});
  lid.setTapHarmless(true);
  lid.setVisible(false);
  passTime(2);
  offer.dropPressIfChanged({.key = {1}, .gold = 100});
  tap({50, 50});
  EXPECT_EQ(seen_, "");
  passTime(2);
  lid.setVisible(true);
  tap({50, 50});
  EXPECT_EQ(seen_, "");
}

TEST_F(WidgetTest, liftedOutsideIsACancel) {
  noting(*scene_, "a", {0, 0}).setTouchMargin(20, 0);
  Touch::began(0, {50, 50});
  Touch::ended(0, {105, 50});
  Touch::began(0, {50, 50});
  Touch::ended(0, {150, 50});
  Touch::began(0, {105, 50});
  Touch::ended(0, {118, 50});  // a thumb slips
  EXPECT_EQ(seen_,
            "aparao"
            "aparax"
            "aparao");
}

TEST_F(WidgetTest, aWindowThatComesUnderTheFingerEndsThePress) {
  noting(*scene_, "a", {0, 0});
  for (float slip : {0.f, 13.f}) {
    Touch::began(0, {50, 50});
    Node& window = noting(*scene_, "b", {0, 0});
    Touch::ended(0, {50 + slip, 50});
    window.removeFromParent();
    passTime(2);
  }
  EXPECT_EQ(seen_.find('o'), seen_.npos) << seen_;
}

TEST_F(WidgetTest, watchersSeeWhatOthersTake) {
  noting(*scene_, "a", {0, 0});
  Node& watcher = scene_->add<Node>();
  int heard = 0;
  auto count = [&](const TouchEvent& e) {
    heard += e.kind != TouchEvent::Move;
    return true;
  };
  watcher.watchTouches(handler(&owner_, count));
  tap({50, 50});
  EXPECT_EQ(heard, 2);
  EXPECT_EQ(seen_, "apao");
}

TEST_F(WidgetTest, aHiddenWatcherHearsOfTheFingersEndAlone) {
  Node& map = scene_->add<Node>();
  map.watchTouches(handler(&owner_, [&](const TouchEvent& e) {
    seen_ += "-prox"[e.kind + 1];
    return true;
  }));
  Touch::began(0, {50, 50});
  Touch::moved(0, {60, 50});
  map.setVisible(false);
  Touch::moved(0, {70, 50});
  Touch::ended(0, {70, 50});
  EXPECT_EQ(seen_, "prx");
}

TEST_F(WidgetTest, aButtonMayRemoveItselfAndItsScreen) {
  Node& screen = scene_->add<Node>();
  auto& button = screen.add<Button>();
  button.setSize(100, 100);
  button.setPosition(50, 50);
  button.onTouch(handler(&owner_, [&](const TouchEvent& e) {
    if (e.kind == TouchEvent::Release) {
      screen.removeFromParent();
      seen_ += "gone";
    }
  }));
  tap({50, 50});
  passTime(0.1);
  EXPECT_EQ(seen_, "gone");
  EXPECT_TRUE(scene_->children().empty());
}

struct Rows {
  ListView& list;
  std::vector<int> drawn = {};
  Owner owner = {};
  Rows(Node& scene, int count) : list(scene.add<ListView>()) {
    list.setSize(600, 500);
    list.setMargin(10);
    auto row = std::make_shared<Node>();
    row->setSize(600, 90);
    list.setModel(row);
    list.showRows(count, handler(&owner, [this](const ListRow& r) {
                    drawn.push_back(r.index);
                    r.widget.setName(std::to_string(r.index));
                  }));
  }
};

TEST_F(WidgetTest, aLongListDrawsWhatIsSeen) {
  Rows rows(*scene_, 5000);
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

// A slow phone passes on little of a finger that is quick.
TEST_F(WidgetTest, aFlickThatBeginsOnAButtonAndIsToldAtOnceThrowsTheList) {
  Rows rows(*scene_, 100);
  Node& button = noting(*rows.list.item(3), "a", {0, 0});
  passTime(1);
  const Vec2 from = button.toWorld({50, 50}), way{10, 150};
  Touch::began(0, from);
  passTime(0.06);
  Touch::ended(0, from + way);
  EXPECT_EQ(seen_, "apax");
  EXPECT_NEAR(button.toWorld({50, 50}).y, from.y + way.y, 1) << "the row stays under the finger";
  passTime(0.1);
  EXPECT_TRUE(rows.list.isGliding());
}

TEST_F(WidgetTest, aTapThatSlipsOnAButtonDoesNotThrowTheList) {
  Rows rows(*scene_, 100);
  Node& button = noting(*rows.list.item(3), "a", {0, 0});
  passTime(1);
  const Vec2 from = button.toWorld({50, 50});
  Touch::began(0, from);
  passTime(0.06);
  Touch::ended(0, from + Vec2{0, 13});
  passTime(0.3);
  tap(from);
  EXPECT_EQ(seen_, "apaxapao") << "the next tap is heard";
}

TEST_F(WidgetTest, aListScrollsOnWithoutTheOwnerOfItsRowsUntilAnotherShowsHis) {
  Rows rows(*scene_, 100);
  rows.owner.endCalls();
  rows.list.jumpToBottom();
  EXPECT_TRUE(rows.list.isAtBottom());
  rows.list.setSize(600, 400);
  passTime(0.02);
  rows.list.showRows(1, handler(&owner_, [](const ListRow&) {}));
  EXPECT_EQ(std::ranges::count(rows.list.inner().children(), false, [](auto& row) { return row->isCulled(); }), 1);
}

TEST_F(WidgetTest, whatRowsLeaveFreeShowsAScene) {
  Rows rows(*scene_, 5000);
  auto& rest = scene_->add<Panel>();
  rest.setBesideList(BesideList::Rest);
  rest.setAnchor(0, 0);
  Sprite& ground = rest.add<Sprite>();
  Sprite& before = rest.add<Sprite>();
  for (Sprite* picture : {&ground, &before}) {
    Frame frame;
    frame.size = {40, 40};
    picture->setFrame(frame);
  }
  float row = rows.list.model()->height() + rows.list.margin();
  for (int count : {0, 1, 2, 5000, 1}) {
    rows.list.showRows(count, handler(&owner_, [](const ListRow&) {}));
    EXPECT_EQ(rest.isVisible(), count == 1 || count == 2) << count;
    if (!rest.isVisible()) continue;
    EXPECT_NEAR(rest.box().y, rows.list.box().y, 0.1);
    EXPECT_LT(rest.box().top(), rows.list.box().top() - row * float(count) + rows.list.margin());
    EXPECT_GT(rest.box().top(), rows.list.box().top() - row * float(count + 1));
    EXPECT_GE(ground.height(), rest.height());
    EXPECT_EQ(before.height(), 40) << "only the scene fills it";
  }
  auto& words = scene_->add<Panel>();
  words.setBesideList(BesideList::Empty);
  for (float part : {0.6f, 0.3f, 0.05f}) {
    words.setY(rows.list.box().y + rows.list.height() * part);
    rows.list.showRows(0, handler(&owner_, [](const ListRow&) {}));
    EXPECT_EQ(rest.isVisible(), part > 0.1f) << "there is room below the words that there are none";
    if (!rest.isVisible()) continue;
    EXPECT_LT(rest.box().top(), words.box().y);
    EXPECT_LT(rest.height(), rows.list.height() / 2);
  }
  rows.list.showWaiting();
  passTime(0.02);
  EXPECT_FALSE(rest.isVisible()) << "nothing is known yet";
  EXPECT_NE(rows.list.child("awaited"), nullptr) << "a sign tells that it waits";
  rows.list.showRows(0, handler(&owner_, [](const ListRow&) {}));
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
  Rows rows(page, 0);
  rows.list.setName("list");
  rows.list.setAnchor(0, 0);
  rows.list.setPosition(0, 100);
  Node& above = page.add<Node>();
  Node& below = page.add<Node>();
  above.setName("above");
  below.setName("below");
  above.setPosition(300, 650);
  below.setPosition(300, 50);
  const float row = rows.list.model()->height() + rows.list.margin();
  const float own = rows.list.height();
  struct Case {
    FitPopup fit;
    int count;
    float height;
  };
  const Case cases[] = {
      {FitPopup::Rows, 3, 3 * row - 10},   {FitPopup::Rows, 5000, 6 * row - 10},
      {FitPopup::Rows, 1, row - 10},       {FitPopup::Rows, 0, own},  // for the words that there are none
      {FitPopup::Screen, 1, 6 * row - 10}, {FitPopup::Screen, 5000, 6 * row - 10}};
  for (const Case& c : cases) {
    rows.list.setFitPopup(c.fit);
    rows.list.showRows(c.count, handler(&owner_, [](const ListRow&) {}));
    passTime(0.04);
    EXPECT_NEAR(rows.list.height(), c.height, 0.1) << c.count;
    EXPECT_NEAR(popup.height(), c.height + 200, 0.1) << c.count;
    EXPECT_NEAR(popup.height() - above.y(), 50, 0.1) << c.count;
    EXPECT_NEAR(below.y(), 50, 0.1) << c.count;
    EXPECT_NEAR(rows.list.y(), 100, 0.1) << c.count;
  }
}

TEST_F(WidgetTest, aBranchBesideAListMakesWayForRows) {
  Rows rows(*scene_, 0);
  auto& plum = scene_->add<Panel>();
  plum.setBesideList(BesideList::Behind);
  plum.setAnchor(0, 0);
  plum.setSize({100, rows.list.height() / 2});
  plum.setPosition(rows.list.box().x, rows.list.box().y);
  for (int count : {0, 1, 5000, 1}) {
    rows.list.showRows(count, handler(&owner_, [](const ListRow&) {}));
    EXPECT_EQ(plum.isVisible(), count <= 1) << count;
  }
}

TEST_F(WidgetTest, rowsOfDifferentLengthsFollowEachOther) {
  Rows rows(*scene_, 0);
  auto length = [](int row) { return row % 3 ? 60.f : 140.f; };
  rows.list.showRows(30, handler(&owner_, [&](const ListRow& r) { r.widget.setSize(600, length(r.index)); }),
                     handler(&owner_, length));
  rows.list.jumpToRow(10);
  for (int row = 11; rows.list.item(row); ++row)
    EXPECT_NEAR(rows.list.item(row - 1)->worldBox().y - 10, rows.list.item(row)->worldBox().top(), 0.1) << row;
}

TEST_F(WidgetTest, dragScrollsGlidesAndDoesNotTapTheRow) {
  Rows rows(*scene_, 100);
  rows.list.item(4)->onTouch(handler(&owner_, [&](const TouchEvent& e) { seen_ += "prox"[e.kind]; }));
  drag({300, 50}, {300, 250});
  EXPECT_EQ(seen_, "px");  // the list takes the touch over
  float dragged = rows.list.percent();
  EXPECT_GT(dragged, 0);
  Touch::ended(0, {300, 250});
  passTime(0.3);
  EXPECT_GT(rows.list.percent(), dragged);  // the list glides on
  passTime(5);
  float rest = rows.list.percent();
  passTime(1);
  EXPECT_EQ(rows.list.percent(), rest);
}

TEST_F(WidgetTest, comesBackFromBeyondItsEnd) {
  Rows rows(*scene_, 100);
  rows.list.setBounce(true);
  std::string events;
  rows.list.onScroll(handler(&owner_, [&](ScrollView::Event e) {
    if (e == ScrollView::ScrolledToBottom) events += "bottom";
  }));
  drag({300, 400}, {300, 100});
  EXPECT_LT(rows.list.inner().y(), 500 - rows.list.inner().height());
  Touch::ended(0, {300, 100});
  passTime(3);
  EXPECT_NEAR(rows.list.inner().y(), 500 - rows.list.inner().height(), 0.01);
  rows.list.scrollTo(100, 0.5f);
  passTime(0.6);
  EXPECT_EQ(rows.list.inner().y(), 0);
  EXPECT_EQ(events, "bottom");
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
  auto& list = scene_->add<ListView>();
  list.setSize(600, 300);
  list.setMargin(0);
  for (int i = 0; i < 9; ++i) {
    list.append(std::make_shared<Node>());
    list.item(i)->setSize(600, 100);
    list.item(i)->setVisible(i != 4);
  }
  list.jumpToBottom();
  list.item(4)->setVisible(true);
  list.layOutLater();
  list.jumpToRow(4);
  EXPECT_FALSE(list.item(4)->isCulled());
  EXPECT_NEAR(list.item(4)->worldBox().top(), 300, 0.1);
}

TEST_F(WidgetTest, twoEndlessPagesComeFromTheSideToWhichTheyAreTurned) {
  auto& pages = scene_->add<PageView>();
  pages.setSize(600, 300);
  for (int i = 0; i < 2; ++i) pages.append(std::make_shared<Node>());
  pages.setEndless(true);
  for (int way : {1, 1, -1, -1, 1, -1}) {
    int next = 1 - pages.current();
    pages.turnTo(pages.current() + way, 0.2f);
    passTime(0.05);
    EXPECT_EQ(pages.page(next)->worldPosition().x > 0, way > 0);
    passTime(0.3);
    EXPECT_NEAR(pages.page(next)->worldPosition().x, 0, 0.1);
  }
  int next = 1 - pages.current();
  drag({300, 100}, {420, 100});  // the finger draws the other page in from the left
  EXPECT_LT(pages.page(next)->worldPosition().x, 0);
  Touch::ended(0, {420, 100});
  passTime(0.5);
  EXPECT_EQ(pages.current(), next);
}

TEST_F(WidgetTest, pagesTurnByAFlick) {
  auto& pages = scene_->add<PageView>();
  pages.setSize(600, 300);
  for (int i = 0; i < 3; ++i) pages.append(std::make_shared<Node>());
  std::vector<int> turned;
  pages.onTurned(handler(&owner_, [&](int page) { turned.push_back(page); }));
  drag({500, 100}, {470, 110});
  Touch::ended(0, {470, 110});
  passTime(0.5);
  EXPECT_EQ(pages.current(), 1);
  EXPECT_NEAR(pages.inner().x(), -600, 0.1);
  pages.turnTo(7, 0);
  EXPECT_EQ(turned, (std::vector{1, 2}));
}

TEST_F(WidgetTest, anEditBoxKeepsWholeCharactersAndItsLimit) {
  auto& box = scene_->add<EditBox>();
  box.setSize(200, 50);
  box.setPosition(100, 25);
  box.setMaxLength(4);
  int returns = 0;
  box.onConfirmed(handler(&owner_, [&] { ++returns; }));
  tap({100, 25});
  Keyboard::type("诸葛a\n亮b");
  EXPECT_EQ(box.text(), "诸葛a亮");
  Keyboard::erase();
  Keyboard::erase();
  Keyboard::erase();
  EXPECT_EQ(box.text(), "诸");
  Keyboard::confirm();
  Keyboard::type("x");
  EXPECT_EQ(box.text(), "诸");
  EXPECT_EQ(returns, 1);
}

TEST_F(WidgetTest, aPlayerWritesWhereTheCaretStands) {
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
  Keyboard::moveCaret(-9);
  Keyboard::erase();
  Keyboard::type("小");
  Keyboard::moveCaret(9);
  Keyboard::eraseNext();
  Keyboard::type("亮");
  EXPECT_EQ(box.text(), "小诸葛明亮");
  Keyboard::moveCaret(-9);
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
  const float character = Text::measure("天", 22).width;
  const float line = Text::measure("天", 22).height;
  const float edge = 12;
  box.setSize(4 * character + 2 * edge + 1, 4 * line + edge + 1);
  box.setText("天下大势分久cao\n必合");
  auto place = [&](float characters, int row) {
    return Vec2{edge + characters * character, box.height() - edge / 2 - (float(row) + 0.5f) * line};
  };
  auto caretAt = [&] {
    Keyboard::type("|");
    std::string text = box.text();
    Keyboard::erase();
    return text;
  };
  tap(place(2.2f, 0));
  EXPECT_EQ(caretAt(), "天下|大势分久cao\n必合");
  const struct {
    int down;
    const char* text;
  } steps[] = {{1, "天下大势分久|cao\n必合"},  {1, "天下大势分久cao\n必合|"},  {1, "天下大势分久cao\n必合|"},
               {-1, "天下大势分久|cao\n必合"}, {-1, "天下|大势分久cao\n必合"}, {-1, "|天下大势分久cao\n必合"}};
  for (const auto& [down, text] : steps) {
    Keyboard::moveCaretDown(down);
    EXPECT_EQ(caretAt(), text);
  }
  tap(place(4.2f, 0));
  EXPECT_EQ(caretAt(), "天下大势|分久cao\n必合");
  tap(place(0.2f, 3));
  EXPECT_EQ(caretAt(), "天下大势分久cao\n|必合");
  Keyboard::confirm();

  box.setSize(box.width(), 40);  // one line, of which four characters are seen
  Keyboard::moveCaret(9);
  box.open();
  Text& shown = box.find("text");
  const std::string end = shown.text();
  EXPECT_TRUE(end.ends_with("必合"));
  tap({edge + 0.1f, 20});
  EXPECT_EQ(shown.text(), end) << "what he has tapped stays where it is";
  EXPECT_TRUE(caretAt().ends_with("|" + end));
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
  std::string keys;
  Keyboard::onReleased(handler(&owner_, [&](const std::string& key) { keys += key; }));
  auto press = [](const std::string& key) {
    Keyboard::pressed(key);
    Keyboard::released(key);
  };
  auto& box = scene_->add<EditBox>();
  box.setPosition(100, 25);
  box.setSize(200, 50);
  int returns = 0;
  box.onConfirmed(handler(&owner_, [&] { ++returns; }));
  box.confirmByReturnAlone();
  press("1");
  box.open();
  press("2");
  Keyboard::pressed("3");
  Keyboard::confirm();
  Keyboard::released("3");  // a fast typist's last key comes up behind the return key
  press("4");               // who types on hasn't seen yet that the box is closed
  press("F1");
  passTime(1.2);
  press("5");
  EXPECT_EQ(keys, "1F15");
  box.open();
  tap({300, 300});
  EXPECT_FALSE(box.isOpen());
  EXPECT_EQ(returns, 1) << "a tap beside it sends nothing";
  passTime(1.2);
  {
    Owner pad;
    Keyboard::onPressed(handler(&pad, [&](const std::string& key) { keys += "pad" + key; }));
    press("6");
  }
  passTime(1.2);
  press("7");
  EXPECT_EQ(keys, "1F15pad67");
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
  panel.add<Panel>().setName("middle");
  panel.child("middle")->add<Text>().setName("nameTxt");
  Text& name = panel.find("middle//nameTxt/");
  EXPECT_EQ(name.name(), "nameTxt");
  Button& wrong = panel.find("middle/nameTxt");
  EXPECT_FALSE(wrong.isVisible());
  EXPECT_EQ(takeFaults(), std::vector<std::string>{"no such widget in BagPanel: middle/nameTxt"});
  struct Row {
    Node& root;
    Text& name = root.find("nameTxt");
  };
  EXPECT_EQ(&panel.child("middle")->getOrAttach<Row>().name, &name);
  EXPECT_EQ(&panel.child("middle")->getOrAttach<Row>(), &panel.child("middle")->getOrAttach<Row>());
}

TEST_F(WidgetTest, aCopyTakesTouchesAsItsOriginalDoes) {
  auto row = std::make_shared<Node>();
  row->setSize(600, 90);
  auto& check = row->add<CheckBox>();
  check.setName("check");
  check.setSize(40, 40);
  check.setPosition(100, 45);
  check.setTouchMargin(40, 0);
  check.onTouch(handler(&owner_, [&](const TouchEvent&) { seen_ += "x"; }));
  auto& off = row->add<Button>();
  off.setName("off");
  off.setTouchEnabled(false);
  Node& copy = scene_->addChild(row->clone());
  tap({65, 45});
  EXPECT_TRUE(static_cast<CheckBox*>(copy.child("check"))->isSelected());
  EXPECT_FALSE(copy.child("off")->isTouchEnabled());
  EXPECT_EQ(seen_, "");
}

TEST_F(WidgetTest, aTickBoxTakesTapsOnItsWords) {
  auto& box = scene_->add<CheckBox>();
  box.setSize(40, 40);
  box.setPosition(100, 300);
  auto wordsAt = [this](float x) { scene_->add<Text>("同意", 26).setPosition(x, 300); };
  wordsAt(200);
  noting(*scene_, "a", {300, 250});
  wordsAt(500);  // these belong to something else
  const std::pair<float, bool> taps[] = {{100, true}, {200, false}, {500, false}, {350, false}, {200, true}};
  for (auto [x, isTicked] : taps) {
    passTime(1.2);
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
  Rows rows(*scene_, 100);
  drag({300, 100}, {300, 200});
  auto kept = rows.list.detach();
  Touch::ended(0, {300, 200});
  scene_->addChild(kept);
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
  Rows rows(*page, 100);
  drag({300, 100}, {300, 150});
  Touch::moved(0, {20, 160});
  Touch::ended(0, {20, 160});
  EXPECT_EQ(pages.inner().x(), 0);
}

TEST_F(WidgetTest, aFlickIsAsFastForAMouseThatReportsOftenAndAfterAStall) {
  auto glide = [&](int reports, bool hasStalled = false) {
    Rows rows(*scene_, 1000);
    const double began = Clock::seconds();
    if (hasStalled) Clock::step(1);
    auto when = [&](double passed) { return hasStalled ? began + passed : Clock::seconds(); };
    Touch::began(0, {300, 100}, when(0));
    for (int i = 1; i <= 10 * reports; ++i) {
      if (i % reports == 0 && !hasStalled) passTime(0.02);
      const double late = i % 2 ? 0.012 : 0;  // as while a phone brings a picture to the screen
      Touch::moved(0, {300, 100 + 20 * float(i) / float(reports)}, when(0.02 * i / reports + late));
    }
    float from = rows.list.inner().y();
    Touch::ended(0, {300, 300}, when(0.2));
    passTime(5);
    float way = rows.list.inner().y() - from;
    rows.list.removeFromParent();
    return way;
  };
  float seldom = glide(1);
  EXPECT_GT(seldom, 200);
  EXPECT_NEAR(glide(8) / seldom, 1, 0.15);
  EXPECT_NEAR(glide(1, true) / seldom, 1, 0.15);
}

TEST_F(WidgetTest, aRemovedWidgetGetsNoTouch) {
  Node& popup = noting(*scene_, "a", {0, 0});
  scene_->add<Node>().watchTouches(handler(&owner_, [&](const TouchEvent& e) {
    if (e.kind == TouchEvent::Press) popup.removeFromParent();
    return false;
  }));
  tap({50, 50});
  EXPECT_EQ(seen_, "");
}

TEST_F(WidgetTest, aGreyButtonStaysGreyAfterATap) {
  auto& button = scene_->add<Button>();
  button.setSize(100, 100);
  button.setTint({155, 155, 155});
  tap({10, 10});
  EXPECT_EQ(button.tint(), (Color{155, 155, 155}));
  Touch::began(0, {10, 10});
  button.setTint({});  // news come while the button is held down
  Touch::ended(0, {10, 10});
  EXPECT_EQ(button.tint(), Color{});
}

TEST_F(WidgetTest, aTapBringsBackTheKeyboardThatThePlayerPutAway) {
  auto& box = scene_->add<EditBox>();
  box.setSize(200, 50);
  tap({10, 10});
  SDL_StopTextInput();  // the system does so when it hides the keyboard
  tap({10, 10});
  EXPECT_TRUE(SDL_IsTextInputActive());
}

// A phone moves the game up until its keyboard leaves the line free in which the player writes, and counts in points.
TEST_F(WidgetTest, theWindowLearnsWhereThePlayerWrites) {
  Screen::setWindowAndShape({1170, 2532}, 3);
  Node& screen = scene_->add<Node>();
  screen.fillScreen();
  auto& box = screen.add<EditBox>();
  box.setMaxLength(1000);
  box.setAnchor(0, 0);
  box.setSize(640, 64);
  Rect line = Keyboard::writtenLine(box);
  EXPECT_NEAR(line.x, 0, 0.01);
  EXPECT_NEAR(line.width, 390, 0.01);
  EXPECT_GE(line.y, 844 - 64 * 390 / 640.f - 0.01f);
  EXPECT_LE(line.top(), 844.01f);

  box.setSize(640, screen.height());
  float first = Keyboard::writtenLine(box).y;
  EXPECT_LT(first, 40);
  for (int i = 0; i < 100; ++i) box.setText(box.text() + "天下大势分久必合");
  EXPECT_GT(Keyboard::writtenLine(box).y, first + 100);
  EXPECT_LT(Keyboard::writtenLine(box).height, 60);
}

TEST_F(WidgetTest, aTapElsewhereEndsTheWriting) {
  auto& box = scene_->add<EditBox>();
  box.setSize(200, 50);
  Node& send = noting(*scene_, "a", {200, 200});
  box.onConfirmed(handler(&owner_, [&] { seen_ += "return "; }));
  tap({10, 10});
  Keyboard::type("hi");
  tap({250, 250});
  EXPECT_EQ(seen_, "apreturn ao");
  EXPECT_FALSE(box.isOpen());
  send.removeFromParent();
}

TEST_F(WidgetTest, rowsAppendedJustNowCountForAScroll) {
  auto& list = scene_->add<ListView>();
  list.setSize(600, 100);
  std::string events;
  list.onScroll(handler(&owner_, [&](ScrollView::Event e) { events += e == ScrollView::ScrolledToBottom ? "b" : ""; }));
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
  EXPECT_EQ(events, "b");  // once for each arrival
}

}  // namespace
