#include <gmock/gmock.h>
#include <gtest/gtest.h>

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
  void say(int n) { said += std::to_string(n); }
  void play(int ms) {
    for (; ms > 0; ms -= 20) Scheduler::callDue(0.02);
  }
  std::string said;
};

TEST_F(FrameQueueTest, runsTheFirstCallAtOnceAndTheOthersOneByOne) {
  FrameQueue queue(0.3);
  for (int i = 1; i <= 3; ++i) queue.push(handler(this, &FrameQueueTest::say, i));
  EXPECT_EQ(said, "1");
  play(300);
  EXPECT_EQ(said, "12");
  play(300);
  EXPECT_EQ(said, "123");
  queue.push(handler(this, &FrameQueueTest::say, 4));
  EXPECT_EQ(said, "1234");
}

TEST_F(FrameQueueTest, dropsTheOldestOfTooManyCalls) {
  FrameQueue queue(0.06, 4);
  for (int i = 1; i <= 9; ++i) queue.push(handler(this, &FrameQueueTest::say, i));
  play(400);
  EXPECT_EQ(said, "1789");
}

TEST_F(FrameQueueTest, whatTheFirstCallPushesBelongsToIt) {
  FrameQueue queue(0.3);
  queue.push(handler(this, [&] {
    say(1);
    for (int i = 2; i <= 4; ++i) queue.push(handler(this, &FrameQueueTest::say, i));
  }));
  EXPECT_EQ(said, "12");
  play(300);
  EXPECT_EQ(said, "123");
}

TEST_F(FrameQueueTest, mayBeDestroyedByItsOwnCall) {
  auto queue = std::make_unique<FrameQueue>(0.1);
  queue->push(handler(this, [&] { queue.reset(); }));
  queue = std::make_unique<FrameQueue>(0.1);
  queue->push(handler(this, &FrameQueueTest::say, 1));
  queue->push(handler(this, [&] { queue.reset(); }));
  queue->push(handler(this, &FrameQueueTest::say, 2));
  play(400);
  EXPECT_EQ(said, "1");
}

TEST(SortList, keepsTheBestInOrderOfArrival) {
  struct Score {
    int key;
    char name;
  };
  auto kept = [](auto order) {
    SortList<Score, int> list(3, &Score::key, order);
    char name = 'a';
    for (int key : {5, 9, 5, 7, 9, 1}) list.add({key, name++});
    std::string names;
    for (const Score& s : list.getList()) names += s.name;
    return names;
  };
  using L = SortList<Score, int>;
  EXPECT_EQ(kept(L::LargestFirst), "bed");
  EXPECT_EQ(kept(L::SmallestFirst), "fac");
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
    State* next = nullptr;
  };
  StateMachine machine;
  std::string log;
  State login("login", log);
  State scene("scene", log);
  State update("update", log);
  machine.changeState(update);
  machine.changeState(update);
  login.machine = &machine;
  login.next = &scene;  // asks for the next state while it is being entered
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
