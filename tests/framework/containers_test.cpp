// Lists and queues that keep an order of their own: FrameQueue, SortList, TableUtils, StateMachine and nth().
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <climits>

#include "framework/frame_queue.h"
#include "framework/nth.h"
#include "framework/sort_list.h"
#include "framework/state_machine.h"
#include "framework/table_utils.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

using testing::ElementsAre;

struct FrameQueueTest : testing::Test, Owner {
  ~FrameQueueTest() override { resetServices(); }

  void note(int number) { noted += std::to_string(number); }
  void passMilliseconds(int duration) {
    for (int left = duration; left > 0; left -= 20) Scheduler::callDue(0.02);
  }

  std::string noted;
};

TEST_F(FrameQueueTest, runsTheFirstCallAtOnceAndTheOthersOneByOne) {
  FrameQueue queue(0.3);
  for (int i = 1; i <= 3; ++i) queue.push(handler(this, &FrameQueueTest::note, i));
  EXPECT_EQ(noted, "1");

  passMilliseconds(300);
  EXPECT_EQ(noted, "12");
  passMilliseconds(300);
  EXPECT_EQ(noted, "123");

  queue.push(handler(this, &FrameQueueTest::note, 4));
  EXPECT_EQ(noted, "1234");
}

TEST_F(FrameQueueTest, dropsTheOldestOfTooManyCalls) {
  constexpr size_t mostThatWait = 4;
  FrameQueue queue(0.06, mostThatWait);
  for (int i = 1; i <= 9; ++i) queue.push(handler(this, &FrameQueueTest::note, i));

  passMilliseconds(400);
  EXPECT_EQ(noted, "1789");
}

TEST_F(FrameQueueTest, whatTheFirstCallPushesBelongsToIt) {
  FrameQueue queue(0.3);
  queue.push(handler(this, [&] {
    note(1);
    for (int i = 2; i <= 4; ++i) queue.push(handler(this, &FrameQueueTest::note, i));
  }));
  EXPECT_EQ(noted, "12");

  passMilliseconds(300);
  EXPECT_EQ(noted, "123");
}

TEST_F(FrameQueueTest, mayBeDestroyedByItsOwnCall) {
  auto queue = std::make_unique<FrameQueue>(0.1);
  queue->push(handler(this, [&] { queue.reset(); }));  // runs at once

  queue = std::make_unique<FrameQueue>(0.1);
  queue->push(handler(this, &FrameQueueTest::note, 1));
  queue->push(handler(this, [&] { queue.reset(); }));  // runs after the pause
  queue->push(handler(this, &FrameQueueTest::note, 2));

  passMilliseconds(400);
  EXPECT_EQ(noted, "1");
}

TEST(SortList, keepsTheBestInOrderOfArrival) {
  struct Score {
    int points;
    char player;
  };
  using Ranking = SortList<Score, int>;
  auto bestThree = [](Ranking::Order order) {
    Ranking ranking(3, &Score::points, order);
    char player = 'a';
    for (int points : {5, 9, 5, 7, 9, 1}) {
      ranking.add({points, player});
      ++player;
    }

    std::string players;
    for (const Score& score : ranking.getList()) players += score.player;
    return players;
  };

  EXPECT_EQ(bestThree(Ranking::LargestFirst), "bed");
  EXPECT_EQ(bestThree(Ranking::SmallestFirst), "fac");
}

TEST(TableUtils, cutsListsIntoRows) {
  EXPECT_THAT(TableUtils::splitData<int>({1, 2, 3, 4, 5}, 2),
              ElementsAre(ElementsAre(1, 2), ElementsAre(3, 4), ElementsAre(5)));
  EXPECT_TRUE(TableUtils::splitData<int>({}, 2).empty());
}

TEST(StateMachine, leavesOneStateBeforeEnteringTheNext) {
  struct State : BaseState {
    State(std::string name, std::string& log) : name(std::move(name)), log(log) {}
    void enter() override {
      log += "+" + name;
      if (next) machine->changeState(*next);
      log += ".";
    }
    void exit() override { log += "-" + name; }

    std::string name;
    std::string& log;
    StateMachine* machine = nullptr;
    State* next = nullptr;  // the state that this one asks for while it is being entered
  };
  StateMachine machine;
  std::string log;
  State login("login", log);
  State scene("scene", log);
  State update("update", log);
  login.machine = &machine;
  login.next = &scene;

  machine.changeState(update);
  machine.changeState(update);  // changes nothing
  machine.changeState(login);

  EXPECT_EQ(log, "+update.-update+login.-login+scene.");
  EXPECT_EQ(machine.getCurState(), &scene);
}

TEST(NthTest, aPlaceBeyondTheEndsIsTheNearest) {
  constexpr char letters[] = {'a', 'b', 'c'};
  std::string found;
  for (int place : {INT_MIN, 0, 1, 2, 3, 4, INT_MAX}) found += nth(letters, place);
  EXPECT_EQ(found, "aaabccc");
}

}  // namespace
