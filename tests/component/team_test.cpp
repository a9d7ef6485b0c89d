// Posts of a team: what they show, and how a finger exchanges them.
#include <gmock/gmock.h>

#include "component/state_test.h"
#include "component/widget/army/soldier_slot.h"
#include "component/widget/i_drag.h"
#include "platform/scene/layout.h"
#include "platform/scene/text.h"

namespace {

using testing::ElementsAre;

constexpr double kExchange = 0.3;  // seconds until two posts have changed places
constexpr double kHold = 1.2;      // seconds until a resting finger counts as one that holds the phone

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
    drag_->isOpen = handler(this, [this](int place) { return place != closedPlace_; });
    drag_->onTap = handler(this, [this](int place) { events_.push_back("tap " + std::to_string(place)); });
    drag_->onSwap = handler(this, [this](const DragSwap& swap) {
      events_.push_back("swap " + std::to_string(swap.from) + " " + std::to_string(swap.to));
      return canSwap_;
    });
    passTime(0.4);  // the player has seen the posts
  }
  void TearDown() override {
    drag_.reset();
    StateTest::TearDown();
  }

  enum End { LIFTED, INTERRUPTED };  // an incoming call interrupts a finger
  void dragFrom(int place, Vec2 way, End end = LIFTED) {
    const Vec2 start = middleOf(drag_->slot(place));
    Touch::began(0, start);
    for (float part : {0.3f, 0.7f, 1.f}) Touch::moved(0, start + way * part);
    if (end == LIFTED) {
      Touch::ended(0, start + way);
    } else {
      Touch::cancelled(0);
    }
  }
  std::vector<float> xOfPosts() {
    std::vector<float> x;
    for (Node* post : posts_) x.push_back(post->x());
    return x;
  }

  std::vector<Node*> posts_;  // in the order in which they stood at first
  std::unique_ptr<IDrag> drag_;
  std::vector<std::string> events_;
  int closedPlace_ = 0;  // 0: none
  bool canSwap_ = true;
};

TEST_F(TeamTest, aFingerExchangesPosts) {
  dragFrom(1, {210, 8});
  EXPECT_TRUE(drag_->isBusy());
  dragFrom(3, {-200, 0});  // the first exchange is still under way
  passTime(kExchange);
  EXPECT_THAT(events_, ElementsAre("swap 1 2"));
  EXPECT_THAT(xOfPosts(), ElementsAre(300, 100, 500));
  EXPECT_EQ(&drag_->slot(1), posts_[1]);

  dragFrom(1, {400, 0});
  passTime(kExchange);
  EXPECT_THAT(events_, ElementsAre("swap 1 2", "swap 1 3"));
  EXPECT_THAT(xOfPosts(), ElementsAre(300, 500, 100));
}

TEST_F(TeamTest, aTapThatTremblesAtAPostsBorderCounts) {
  const Rect post = drag_->slot(1).worldBox();
  const Vec2 nearBorder{post.right() - 3, post.y + post.height / 2};
  Touch::began(0, nearBorder);
  Touch::ended(0, nearBorder - Vec2{8, 0});
  EXPECT_THAT(events_, ElementsAre("tap 1"));
}

TEST_F(TeamTest, aThumbThatHoldsThePhoneLeavesThePostsToTheOtherHand) {
  const Vec2 thumb = middleOf(drag_->slot(3));
  const Vec2 besidePosts{600, 100};

  Touch::began(1, thumb);
  passTime(kHold);
  dragFrom(1, {210, 8});
  passTime(kExchange);
  Touch::ended(1, thumb);

  Touch::began(1, thumb);
  passTime(kHold);
  Touch::began(0, besidePosts);
  Touch::ended(0, besidePosts);
  Touch::ended(1, thumb);

  EXPECT_THAT(events_, ElementsAre("swap 1 2"));
}

// The thumb covers only a part of a post, so the other hand may take that very one.
TEST_F(TeamTest, aFingerDragsThePostOnWhichAThumbTrembles) {
  const Vec2 from = middleOf(drag_->slot(3));
  const Vec2 to = middleOf(drag_->slot(2));
  const Vec2 thumb = from + Vec2{30, 0};
  Touch::began(1, thumb);
  passTime(kHold);

  Touch::began(0, from);
  Touch::moved(0, to);
  Touch::moved(1, thumb + Vec2{1, 0});
  Touch::ended(0, to);
  passTime(kExchange);
  Touch::ended(1, thumb);

  EXPECT_THAT(events_, ElementsAre("swap 3 2"));
}

TEST_F(TeamTest, aPostThatIsNotExchangedGoesHome) {
  closedPlace_ = 3;
  dragFrom(2, {6, 5});  // a tap that trembles
  EXPECT_THAT(xOfPosts(), ElementsAre(100, 300, 500));

  const Vec2 toNoPost{0, 300}, offTheScreen{-400, -900};
  dragFrom(2, toNoPost);
  passTime(kExchange);
  dragFrom(2, {200, 0});  // onto the closed place
  passTime(kExchange);
  dragFrom(3, {-200, 0});
  passTime(kExchange);
  dragFrom(1, {200, 0}, INTERRUPTED);
  passTime(kExchange);
  dragFrom(1, offTheScreen);
  passTime(kExchange);
  EXPECT_THAT(events_, ElementsAre("tap 2"));

  canSwap_ = false;  // as while an earlier exchange has no answer yet
  dragFrom(1, {210, 8});
  passTime(kExchange);
  EXPECT_THAT(events_, ElementsAre("tap 2", "swap 1 2"));
  EXPECT_EQ(&drag_->slot(1), posts_[0]);
  EXPECT_THAT(xOfPosts(), ElementsAre(100, 300, 500));
  for (Node* post : posts_) EXPECT_EQ(post->y(), 500);
}

TEST_F(TeamTest, aPostShowsWhoStandsThere) {
  constexpr int infantry = 101;  // a row of ArmKindsConfig
  SoldierSlot& slot = SoldierSlot::on(*posts_[0]);
  auto isSeen = [&](const char* part) { return posts_[0]->find(part)->isVisible(); };
  auto shownCount = [&] { return posts_[0]->find<Text>("info/count").text(); };

  slot.showSoldier(infantry, {.count = 300});
  EXPECT_TRUE(isSeen("figure") && isSeen("info") && !isSeen("number"));
  EXPECT_EQ(posts_[0]->find<Text>("info/name").text(), "刀兵");
  EXPECT_EQ(shownCount(), "300");

  slot.showSoldier(infantry);  // as in a list that only tells the kinds of soldiers
  EXPECT_TRUE(isSeen("figure"));
  EXPECT_EQ(shownCount(), "");

  slot.showSoldier(infantry, {.count = 0});
  EXPECT_FALSE(isSeen("figure") || isSeen("info"));

  slot.showSoldier(infantry, {.count = 5, .enterAfter = 0.4f});
  passTime(0.2);
  EXPECT_FALSE(isSeen("figure"));
  slot.showEmpty(4);  // they are sent away before they have entered
  passTime(1);
  EXPECT_TRUE(isSeen("number") && !isSeen("figure"));

  slot.showSoldier(infantry, {.count = 5});
  EXPECT_TRUE(isSeen("figure"));
}

}  // namespace
