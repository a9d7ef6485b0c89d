#include "platform/core/handler.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

struct Panel : Owner {
  void onNumber(int number) { heard += std::to_string(number); }
  void onNothing() { heard += "-"; }
  void onBound(const std::string& bound, int number) { heard += bound + std::to_string(number); }
  int twice(int number) { return 2 * number; }

  std::string heard;
};

TEST(Handler, passesWhatTheFunctionTakesUntilItsOwnerHasEndedTheCalls) {
  Panel panel;
  Handler<void(int)> call = handler(&panel, &Panel::onNumber);
  call(7);
  call = handler(&panel, &Panel::onNothing);
  call(7);
  call = handler(&panel, &Panel::onBound, std::string("a"));
  call(8);
  call = handler(&panel, [&panel](int number) { panel.heard += std::to_string(-number); });
  call(9);
  EXPECT_EQ(panel.heard, "7-a8-9");

  Handler<int(int)> answer = handler(&panel, &Panel::twice);
  EXPECT_EQ(answer(4), 8);

  panel.endCalls();
  EXPECT_EQ(answer(4), 0);
  Handler<void()> late = handler(&panel, &Panel::onNothing);
  late();
  EXPECT_EQ(panel.heard, "7-a8-9");
}

TEST(Handler, isTheSameByOwnerAndFunction) {
  Panel panel, otherPanel;
  Handler<void(int)> call = handler(&panel, &Panel::onBound, std::string("x"));
  Handler<void(int)> otherValue = handler(&panel, &Panel::onBound, std::string("y"));
  Handler<void(int)> otherOwner = handler(&otherPanel, &Panel::onBound, std::string("x"));
  Handler<void(int)> otherFunction = handler(&panel, &Panel::onNumber);

  EXPECT_TRUE(call == otherValue);
  EXPECT_FALSE(call == otherOwner);
  EXPECT_EQ(call.function(), otherOwner.function());
  EXPECT_FALSE(call == otherFunction);
}

// By this the client notices that a button has come to mean something else since the player looked at it.
TEST(Handler, meansTheSameIfItIsBoundToTheSame) {
  struct Team {  // without ==
    int soldiers;
  };
  struct Board : Owner {
    void onItem(int) {}
    void onTeam(const Team&) {}
  } board;
  Handler<void()> item = handler(&board, &Board::onItem, 7);
  Handler<void()> sameItem = handler(&board, &Board::onItem, 7);
  Handler<void()> otherItem = handler(&board, &Board::onItem, 8);
  Handler<void()> team = handler(&board, &Board::onTeam, Team{1});
  Handler<void()> otherTeam = handler(&board, &Board::onTeam, Team{2});

  EXPECT_TRUE(item.meansSame(sameItem));
  EXPECT_FALSE(item.meansSame(otherItem));
  EXPECT_FALSE(item.meansSame(team));
  EXPECT_TRUE(team.meansSame(otherTeam)) << "teams can't be compared";
}

TEST(Scheduler, callsOnceAFrameAndWhatWasAddedMeanwhileInTheNextOne) {
  Panel panel;
  int calls = 0, callsOfAdded = 0;
  Scheduler::Id timer = 0;
  auto addAnother = [&] {
    ++calls;
    Scheduler::add(handler(&panel, [&] { ++callsOfAdded; }));
    if (calls == 2) Scheduler::remove(timer);
  };
  timer = Scheduler::add(handler(&panel, addAnother), 0.001);

  Scheduler::callDue(1);
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(callsOfAdded, 0);

  for (int frame = 0; frame < 3; ++frame) Scheduler::callDue(0.02);
  EXPECT_EQ(calls, 2);
  EXPECT_EQ(callsOfAdded, 3 + 2) << "the second one was added a frame later";
}

TEST(Scheduler, anIdOfTheLastRunNamesNothingInThisOne) {
  int calls = 0;
  auto count = handler([&calls] { ++calls; });
  Scheduler::Id idOfLastRun = Scheduler::add(count);
  resetServices();

  Scheduler::add(count);
  Scheduler::remove(idOfLastRun);
  Scheduler::callDue(0.02);
  EXPECT_EQ(calls, 1);
  resetServices();
}

}  // namespace
