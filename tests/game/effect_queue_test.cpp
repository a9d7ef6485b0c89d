#include <gtest/gtest.h>

#include "game/effect_queue_manager.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "recording_ui.h"

namespace {

using Q = EffectQueueManager;
using enum EffectQueueType;

struct EffectQueueTest : testing::Test, Owner {
  ~EffectQueueTest() override { resetServices(); }
  EffectTurn add(EffectQueueType type, const std::string& name, bool replace = false) {
    return Q::addEffect(type,
                        handler(this,
                                [this, name](const EffectTurn& turn) {
                                  played += name;
                                  held[name] = turn;
                                }),
                        replace);
  }
  void play(int ms) {
    for (; ms > 0; ms -= 10) Scheduler::callDue(0.01);
  }
  void end(const std::string& name) {
    held.erase(name);
    play(110);
  }
  RecordingUi ui;
  std::string played;
  std::map<std::string, EffectTurn> held;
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
  for (const char* name : {"a", "b", "c"}) end(name);
  EXPECT_EQ(played, "abcd");
  EXPECT_FALSE(Q::isComplete());
  end("d");
  EXPECT_TRUE(Q::isComplete());
}

TEST_F(EffectQueueTest, replacesAWaitingEffectOfTheSameKind) {
  add(GET_REWARD, "a");
  play(110);
  for (std::string name : {"1", "2", "3"}) add(CAPACTITY, name, true);
  end("a");
  end("3");
  EXPECT_EQ(played, "a3");
  EXPECT_TRUE(Q::isComplete());
}

TEST_F(EffectQueueTest, doesNotHangOnAnEffectWhoseOwnerHasGone) {
  Owner gone;
  Q::addEffect(LEVEL_UP, handler(&gone, [&] { played += "x"; }));
  Q::addEffect(LEVEL_UP, handler([&] { played += "o"; }));  // nobody holds the turn of this effect
  add(UNLOCK, "a");
  gone.endCalls();
  play(220);
  EXPECT_EQ(played, "oa");
}

TEST_F(EffectQueueTest, aTurnEndsItselfAlone) {
  EffectTurn first = add(GET_REWARD, "a");
  EffectTurn second = add(TREASURE_ADVANCE, "b");
  EffectTurn third = add(GET_HERO, "c");
  play(110);
  second.end();  // ends while it waits for its turn
  EXPECT_FALSE(second.isOpen());
  play(500);
  EXPECT_EQ(played, "a");
  first.end();
  play(110);
  EXPECT_EQ(played, "ac");
  first.end();  // ended once more, as by screens that are left after their show
  end("a");
  EXPECT_TRUE(third.isOpen());
  EXPECT_FALSE(Q::isComplete());
}

TEST_F(EffectQueueTest, aTurnOfBeforeTheNewLoginEndsNothing) {
  EffectTurn playing = add(GET_REWARD, "a");
  EffectTurn waiting = add(UNLOCK, "x");
  play(110);
  Q::reset();
  EXPECT_TRUE(Q::isComplete());
  EXPECT_FALSE(playing.isOpen() || waiting.isOpen());
  add(LEVEL_UP, "b");
  play(110);
  playing.end();
  waiting.end();
  end("a");
  add(UNLOCK, "c");
  play(500);
  EXPECT_EQ(played, "ab");
  resetServices();  // an effect that outlives the client's run doesn't hang it either
  end("b");
  EXPECT_TRUE(Q::isComplete());
}

TEST_F(EffectQueueTest, aNoticeThatWaitsIsToldAfterANewLogin) {
  add(LEVEL_UP, "a");
  play(110);
  add(MessageBox, "b");
  add(GET_HERO, "x");
  Q::endEffects();
  play(110);
  EXPECT_EQ(played, "ab");
}

TEST_F(EffectQueueTest, waitsForTheEndOfABattleThatIsWatchedAgain) {
  ui.shownModules = {"BattleModule"};
  add(MessageBox, "a");
  play(390);
  ui.shownModules.clear();
  play(10);  // the queue looks just now
  ui.shownModules = {"BattleModule"};
  play(1000);
  EXPECT_EQ(played, "");
  ui.shownModules.clear();
  play(350);
  EXPECT_EQ(played, "a");
}

TEST_F(EffectQueueTest, guidedPlayersWaitForNothingAndTapOnlyWhatAsksForIt) {
  ui.isGuiding = true;
  add(LEVEL_UP, "a");
  play(110);
  EXPECT_TRUE(ui.isMasked);
  ui.setMask(false);  // by a screen that has slid in
  add(LEVEL_UP, "+");
  play(110);
  EXPECT_TRUE(ui.isMasked);
  end("+");
  add(GET_HERO, "b");
  play(110);
  EXPECT_EQ(played, "a+b");
  EXPECT_FALSE(ui.isMasked);
  add(GET_REWARD, "c");
  play(110);
  EXPECT_FALSE(ui.isMasked) << "the hero still waits for a tap";
  end("a");
  end("c");
  EXPECT_FALSE(ui.isMasked);
  EXPECT_FALSE(Q::isComplete());
  end("b");
  EXPECT_TRUE(Q::isComplete());
}

TEST_F(EffectQueueTest, whatOfAKindStillWaitsCanBeRemoved) {
  add(GET_REWARD, "a");
  play(110);
  add(GET_REWARD, "x");
  add(GET_REWARD, "y");
  add(GET_HERO, "b");
  Q::removeWaiting(GET_REWARD);
  play(500);
  EXPECT_EQ(played, "a");
  end("a");
  EXPECT_EQ(played, "ab");
}

}  // namespace
