#include <gtest/gtest.h>

#include "game/effect_queue_manager.h"
#include "platform/core/per_run.h"
#include "platform/core/scheduler.h"
#include "recording_ui.h"

namespace {

using Q = EffectQueueManager;
using enum EffectQueueType;

struct EffectQueueTest : testing::Test, Owner {
  ~EffectQueueTest() override { endRun(); }
  void add(EffectQueueType type, const std::string& name, bool replace = false) {
    Q::addEffect(type, handler(this, [this, name] { played += name; }), replace);
  }
  void play(int ms) {
    for (; ms > 0; ms -= 10) Scheduler::frame(0.01);
  }
  RecordingUi ui;
  std::string played;
};

TEST_F(EffectQueueTest, playsOneAtATimeInTheOrderOfTheirKinds) {
  EXPECT_TRUE(Q::isComplete());
  add(GET_REWARD, "a");
  play(90);
  EXPECT_EQ(played, "");
  play(20);
  EXPECT_EQ(played, "a");
  add(UNLOCK, "c");
  add(LEVEL_UP, "b");
  add(UNLOCK, "d");
  play(1000);
  EXPECT_EQ(played, "a");
  for (int i = 0; i < 3; ++i) {
    Q::completeEffect();
    play(110);
  }
  EXPECT_EQ(played, "abcd");
  EXPECT_FALSE(Q::isComplete());
  Q::completeEffect();
  play(110);
  EXPECT_TRUE(Q::isComplete());
}

TEST_F(EffectQueueTest, replacesAWaitingEffectOfTheSameKind) {
  add(GET_REWARD, "a");
  play(110);
  for (std::string name : {"1", "2", "3"}) add(CAPACTITY, name, true);
  Q::completeEffect();
  play(110);
  Q::completeEffect();
  play(110);
  EXPECT_EQ(played, "a3");
  EXPECT_TRUE(Q::isComplete());
}

TEST_F(EffectQueueTest, doesNotHangOnAnEffectWhoseOwnerHasGone) {
  Owner gone;
  Q::addEffect(LEVEL_UP, handler(&gone, [&] { played += "x"; }));
  add(UNLOCK, "a");
  gone.endCalls();
  play(110);
  EXPECT_EQ(played, "a");
}

TEST_F(EffectQueueTest, guidedPlayersWaitForNothingAndTapOnlyWhatAsksForIt) {
  ui.guide = true;
  add(LEVEL_UP, "a");
  play(110);
  EXPECT_TRUE(ui.mask);
  add(GET_HERO, "b");
  play(110);
  EXPECT_EQ(played, "ab");
  EXPECT_FALSE(ui.mask);
}

TEST_F(EffectQueueTest, goesOnWhenAKindIsRemoved) {
  add(GET_REWARD, "a");
  play(110);
  add(TREASURE_ADVANCE, "x");
  add(TREASURE_ADVANCE, "y");
  add(GET_HERO, "b");
  Q::removeEffectByType(TREASURE_ADVANCE);
  play(110);
  EXPECT_EQ(played, "ab");
}

}  // namespace
