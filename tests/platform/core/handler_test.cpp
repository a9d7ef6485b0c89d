#include "platform/core/handler.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

struct Panel : Owner {
  std::string heard;
  void onNumber(int n) { heard += std::to_string(n); }
  void onNothing() { heard += "-"; }
  void onBound(const std::string& bound, int n) { heard += bound + std::to_string(n); }
  int twice(int n) { return 2 * n; }
};

TEST(Handler, passesWhatTheFunctionTakes) {
  Panel p;
  Handler<void(int)> call = handler(&p, &Panel::onNumber);
  call(7);
  call = handler(&p, &Panel::onNothing);
  call(7);
  call = handler(&p, &Panel::onBound, std::string("a"));
  call(8);
  call = handler(&p, [&p](int n) { p.heard += std::to_string(-n); });
  call(9);
  EXPECT_EQ(p.heard, "7-a8-9");
  Handler<int(int)> answer = handler(&p, &Panel::twice);
  EXPECT_EQ(answer(4), 8);
  p.endCalls();
  EXPECT_EQ(answer(4), 0);
  Handler<void()> none = handler(&p, &Panel::onNothing);
  none();
  EXPECT_EQ(p.heard, "7-a8-9");
}

TEST(Handler, isTheSameByOwnerAndFunction) {
  Panel p, q;
  Handler<void(int)> a = handler(&p, &Panel::onBound, std::string("x"));
  Handler<void(int)> b = handler(&p, &Panel::onBound, std::string("y"));
  Handler<void(int)> c = handler(&q, &Panel::onBound, std::string("x"));
  Handler<void(int)> d = handler(&p, &Panel::onNumber);
  EXPECT_TRUE(a == b);
  EXPECT_FALSE(a == c);
  EXPECT_EQ(a.function(), c.function());
  EXPECT_FALSE(a == d);
}

// By this a tap is told from one on what stood there before.
TEST(Handler, meansTheSameIfItIsBoundToTheSame) {
  struct Team {  // without ==
    int soldiers;
  };
  struct Board : Owner {
    void onItem(int) {}
    void onTeam(const Team&) {}
  } board;
  Handler<void()> item = handler(&board, &Board::onItem, 7);
  Handler<void()> same = handler(&board, &Board::onItem, 7);
  Handler<void()> other = handler(&board, &Board::onItem, 8);
  Handler<void()> team = handler(&board, &Board::onTeam, Team{1});
  Handler<void()> later = handler(&board, &Board::onTeam, Team{2});
  EXPECT_TRUE(item.meansSame(same));
  EXPECT_FALSE(item.meansSame(other));
  EXPECT_FALSE(item.meansSame(team));
  EXPECT_TRUE(team.meansSame(later));
}

TEST(Scheduler, firesOnceAFrameAndNewOnesLater) {
  Panel p;
  int fired = 0, added = 0;
  Scheduler::Id self = Scheduler::add(handler(&p,
                                              [&] {
                                                ++fired;
                                                Scheduler::add(handler(&p, [&] { ++added; }));
                                                if (fired == 2) Scheduler::remove(self);
                                              }),
                                      0.001);
  Scheduler::callDue(1);
  EXPECT_EQ(fired, 1);
  EXPECT_EQ(added, 0);
  for (int i = 0; i < 3; ++i) Scheduler::callDue(0.02);
  EXPECT_EQ(fired, 2);
  EXPECT_EQ(added, 3 + 2);
}

TEST(Scheduler, anIdOfTheLastRunNamesNothingInThisOne) {
  int calls = 0;
  auto count = handler([&calls] { ++calls; });
  Scheduler::Id old = Scheduler::add(count);
  resetServices();
  Scheduler::add(count);
  Scheduler::remove(old);
  Scheduler::callDue(0.02);
  EXPECT_EQ(calls, 1);
  resetServices();
}

}  // namespace
