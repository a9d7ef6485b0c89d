#include <gtest/gtest.h>

#include "game/effect_queue_manager.h"
#include "game/recording_ui.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

using enum EffectQueueType;

struct EffectQueueTest : testing::Test, Owner {
  ~EffectQueueTest() override { resetServices(); }

  // An effect that notes its name when it plays, and then lasts until endEffect().
  EffectTurn addEffect(EffectQueueType type, const std::string& name, bool replacesWaiting = false) {
    auto play = [this, name](const EffectTurn& turn) {
      played += name;
      heldTurns[name] = turn;
    };
    return EffectQueueManager::addEffect(type, handler(this, play), replacesWaiting);
  }
  void endEffect(const std::string& name) {
    heldTurns.erase(name);
    passMilliseconds(110);
  }
  void passMilliseconds(int duration) {
    for (int left = duration; left > 0; left -= 10) Scheduler::callDue(0.01);
  }

  RecordingUi ui;
  std::string played;  // the names of all effects that have begun to play
  std::map<std::string, EffectTurn> heldTurns;
};

TEST_F(EffectQueueTest, playsOneAtATimeInTheOrderOfTheirKinds) {
  EXPECT_TRUE(EffectQueueManager::isComplete());
  addEffect(GET_REWARD, "a");
  passMilliseconds(90);
  EXPECT_EQ(played, "");
  passMilliseconds(20);
  EXPECT_EQ(played, "a");

  addEffect(UNLOCK, "c");
  addEffect(LEVEL_UP, "b");
  addEffect(UNLOCK, "d");
  passMilliseconds(1000);
  EXPECT_EQ(played, "a");
  for (const char* name : {"a", "b", "c"}) endEffect(name);
  EXPECT_EQ(played, "abcd");

  EXPECT_FALSE(EffectQueueManager::isComplete());
  endEffect("d");
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(EffectQueueTest, replacesAWaitingEffectOfTheSameKind) {
  addEffect(GET_REWARD, "a");
  passMilliseconds(110);

  constexpr bool replacesWaiting = true;
  addEffect(LEVEL_UP, "b");
  for (std::string name : {"1", "2", "3"}) addEffect(CAPACTITY, name, replacesWaiting);
  for (const char* name : {"a", "b", "3"}) endEffect(name);
  EXPECT_EQ(played, "ab3");
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(EffectQueueTest, doesNotHangOnAnEffectWhoseOwnerHasGone) {
  Owner gone;
  EffectQueueManager::addEffect(LEVEL_UP, handler(&gone, [&] { played += "x"; }));
  EffectQueueManager::addEffect(LEVEL_UP, handler([&] { played += "o"; }));  // nobody holds the turn of this effect
  addEffect(UNLOCK, "a");

  gone.endCalls();
  passMilliseconds(220);
  EXPECT_EQ(played, "oa");
}

TEST_F(EffectQueueTest, aTurnEndsItselfAlone) {
  const EffectTurn first = addEffect(GET_REWARD, "a");
  const EffectTurn second = addEffect(TREASURE_ADVANCE, "b");
  const EffectTurn third = addEffect(GET_HERO, "c");
  passMilliseconds(110);

  second.end();  // ends while it waits for its turn
  EXPECT_FALSE(second.isOpen());
  passMilliseconds(500);
  EXPECT_EQ(played, "a");

  first.end();
  passMilliseconds(110);
  EXPECT_EQ(played, "ac");

  first.end();  // ended once more, as by screens that are left after their show
  endEffect("a");
  EXPECT_TRUE(third.isOpen());
  EXPECT_FALSE(EffectQueueManager::isComplete());
}

TEST_F(EffectQueueTest, aTurnFromBeforeTheNewLoginEndsNothing) {
  const EffectTurn playing = addEffect(GET_REWARD, "a");
  const EffectTurn waiting = addEffect(UNLOCK, "x");
  passMilliseconds(110);
  EffectQueueManager::reset();
  EXPECT_TRUE(EffectQueueManager::isComplete());
  EXPECT_FALSE(playing.isOpen() || waiting.isOpen());

  addEffect(LEVEL_UP, "b");
  passMilliseconds(110);
  playing.end();
  waiting.end();
  endEffect("a");
  addEffect(UNLOCK, "c");
  passMilliseconds(500);
  EXPECT_EQ(played, "ab");

  resetServices();  // an effect that outlives the client's run doesn't hang it either
  endEffect("b");
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(EffectQueueTest, aNoticeThatWaitsIsToldAfterANewLogin) {
  addEffect(LEVEL_UP, "a");
  passMilliseconds(110);
  addEffect(MessageBox, "b");
  addEffect(GET_HERO, "x");

  EffectQueueManager::endEffects();
  passMilliseconds(110);
  EXPECT_EQ(played, "ab");
}

TEST_F(EffectQueueTest, waitsForTheEndOfABattleThatIsWatchedAgain) {
  ui.shownModules = {"BattleModule"};
  addEffect(MessageBox, "a");
  passMilliseconds(390);

  ui.shownModules.clear();
  passMilliseconds(10);  // the queue looks just now
  ui.shownModules = {"BattleModule"};
  passMilliseconds(1000);
  EXPECT_EQ(played, "");

  ui.shownModules.clear();
  passMilliseconds(350);
  EXPECT_EQ(played, "a");
}

TEST_F(EffectQueueTest, guidedPlayersWaitForNothingAndTapOnlyWhatAsksForIt) {
  ui.isGuiding = true;
  addEffect(LEVEL_UP, "a");
  passMilliseconds(110);
  EXPECT_TRUE(ui.isMasked);

  {
    TouchMask sliding;
    sliding.set(true);
  }
  EXPECT_TRUE(ui.isMasked) << "the effect still plays";
  addEffect(LEVEL_UP, "+");
  passMilliseconds(110);
  EXPECT_TRUE(ui.isMasked);

  endEffect("+");
  addEffect(GET_HERO, "b");
  passMilliseconds(110);
  EXPECT_EQ(played, "a+b");
  EXPECT_FALSE(ui.isMasked);
  addEffect(GET_REWARD, "c");
  passMilliseconds(110);
  EXPECT_FALSE(ui.isMasked) << "the hero still waits for a tap";

  endEffect("a");
  endEffect("c");
  EXPECT_FALSE(ui.isMasked);
  EXPECT_FALSE(EffectQueueManager::isComplete());
  endEffect("b");
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(EffectQueueTest, whatOfAKindStillWaitsCanBeRemoved) {
  addEffect(GET_REWARD, "a");
  passMilliseconds(110);
  addEffect(GET_REWARD, "x");
  addEffect(GET_REWARD, "y");
  addEffect(GET_HERO, "b");

  EffectQueueManager::removeWaiting(GET_REWARD);
  passMilliseconds(500);
  EXPECT_EQ(played, "a");
  endEffect("a");
  EXPECT_EQ(played, "ab");
}

}  // namespace
