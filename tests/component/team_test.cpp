// Posts of a team: what they show, and how a finger exchanges them.
#include <gmock/gmock.h>

#include "component/state_test.h"
#include "component/widget/army/soldier_slot.h"
#include "component/widget/i_drag.h"
#include "platform/scene/layout.h"
#include "platform/scene/text.h"

namespace {

using testing::ElementsAre;

class TeamTest : public StateTest {
 protected:
  void SetUp() override {
    StateTest::SetUp();
    Node& layer = getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER);
    for (int i = 0; i < 3; ++i) {
      posts_.push_back(&layer.addChild(Layout::make("soldierSlot")));
      posts_.back()->setPosition(100 + 200 * float(i), 500);
    }
    drag_ = std::make_unique<IDrag>(posts_);
    drag_->isOpen = handler(this, [this](int post) { return post != closed_; });
    drag_->onTap = handler(this, [this](int post) { events_.push_back("tap " + std::to_string(post)); });
    drag_->onSwap = handler(this, [this](const DragSwap& s) {
      events_.push_back("swap " + std::to_string(s.from) + " " + std::to_string(s.to));
      return isFree_;
    });
    passTime(0.4);  // he has seen the posts
  }
  void TearDown() override {
    drag_.reset();
    StateTest::TearDown();
  }
  void draw(int from, Vec2 by, bool lift = true) {
    Vec2 at = middleOf(drag_->slot(from));
    Touch::began(0, at);
    for (float part : {0.3f, 0.7f, 1.f}) Touch::moved(0, at + by * part);
    if (lift) {
      Touch::ended(0, at + by);
    } else {
      Touch::cancelled(0);
    }
  }
  std::vector<float> places() {
    std::vector<float> x;
    for (Node* post : posts_) x.push_back(post->x());
    return x;
  }
  std::vector<Node*> posts_;
  std::unique_ptr<IDrag> drag_;
  std::vector<std::string> events_;
  int closed_ = 0;
  bool isFree_ = true;  // the posts may be exchanged
};

TEST_F(TeamTest, aFingerExchangesPosts) {
  draw(1, {210, 8});
  EXPECT_TRUE(drag_->isBusy());
  draw(3, {-200, 0});  // the first exchange is still under way
  passTime(0.3);
  EXPECT_THAT(events_, ElementsAre("swap 1 2"));
  EXPECT_THAT(places(), ElementsAre(300, 100, 500));
  EXPECT_EQ(&drag_->slot(1), posts_[1]);
  draw(1, {400, 0});
  passTime(0.3);
  EXPECT_THAT(events_, ElementsAre("swap 1 2", "swap 1 3"));
  EXPECT_THAT(places(), ElementsAre(300, 500, 100));
}

TEST_F(TeamTest, aTapThatTremblesAtAPostsBorderCounts) {
  const Rect post = drag_->slot(1).worldBox();
  const Vec2 at{post.right() - 3, post.y + post.height / 2};
  Touch::began(0, at);
  Touch::ended(0, at - Vec2{8, 0});
  EXPECT_THAT(events_, ElementsAre("tap 1"));
}

TEST_F(TeamTest, aThumbThatHoldsThePhoneLeavesThePostsToTheOtherHand) {
  const Vec2 rest = middleOf(drag_->slot(3));
  Touch::began(1, rest);
  passTime(1.2);
  draw(1, {210, 8});
  passTime(0.3);
  Touch::ended(1, rest);
  Touch::began(1, rest);
  passTime(1.2);
  Touch::began(0, {600, 100});  // a tap beside the posts
  Touch::ended(0, {600, 100});
  Touch::ended(1, rest);
  EXPECT_THAT(events_, ElementsAre("swap 1 2"));
}

// The thumb covers only a part of a post, so the other hand may take that very one.
TEST_F(TeamTest, aFingerDragsThePostOnWhichAThumbTrembles) {
  const Vec2 from = middleOf(drag_->slot(3));
  const Vec2 to = middleOf(drag_->slot(2));
  const Vec2 thumb = from + Vec2{30, 0};
  Touch::began(1, thumb);
  passTime(1.2);
  Touch::began(0, from);
  Touch::moved(0, to);
  Touch::moved(1, thumb + Vec2{1, 0});
  Touch::ended(0, to);
  passTime(0.3);
  Touch::ended(1, thumb);
  EXPECT_THAT(events_, ElementsAre("swap 3 2"));
}

TEST_F(TeamTest, whateverElseAFingerDoesEndsAtHome) {
  closed_ = 3;
  draw(2, {6, 5});  // a tap that trembles
  EXPECT_THAT(places(), ElementsAre(100, 300, 500));
  draw(2, {0, 300});
  passTime(0.3);
  draw(2, {200, 0});  // onto the closed post
  passTime(0.3);
  draw(3, {-200, 0});
  passTime(0.3);
  draw(1, {200, 0}, false);  // a call interrupts the finger
  passTime(0.3);
  draw(1, {-400, -900});  // off the screen
  passTime(0.3);
  EXPECT_THAT(events_, ElementsAre("tap 2"));
  isFree_ = false;  // an earlier exchange has no answer yet
  draw(1, {210, 8});
  passTime(0.3);
  EXPECT_THAT(events_, ElementsAre("tap 2", "swap 1 2"));
  EXPECT_EQ(&drag_->slot(1), posts_[0]);
  EXPECT_THAT(places(), ElementsAre(100, 300, 500));
  for (Node* post : posts_) EXPECT_EQ(post->y(), 500);
}

TEST_F(TeamTest, aPostShowsWhoStandsThere) {
  SoldierSlot& slot = SoldierSlot::on(*posts_[0]);
  auto sees = [&](const char* part) { return posts_[0]->find(part)->isVisible(); };
  auto count = [&] { return posts_[0]->find<Text>("info/count").text(); };
  slot.showSoldier(101, {.count = 300});
  EXPECT_TRUE(sees("figure") && sees("info") && !sees("number"));
  EXPECT_EQ(count(), "300");
  slot.showSoldier(101);  // in a list, where numbers don't count
  EXPECT_TRUE(sees("figure"));
  EXPECT_EQ(count(), "");
  slot.showSoldier(101, {.count = 0});
  EXPECT_FALSE(sees("figure") || sees("info"));
  slot.showSoldier(101, {.count = 5, .enterAfter = 0.4f});
  passTime(0.2);
  EXPECT_FALSE(sees("figure"));
  slot.showEmpty(4);  // he is sent away before he has entered
  passTime(1);
  EXPECT_TRUE(sees("number") && !sees("figure"));
  slot.showSoldier(101, {.count = 5});
  EXPECT_TRUE(sees("figure"));
}

}  // namespace
