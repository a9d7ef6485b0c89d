#include "framework/msg_center.h"

#include <gtest/gtest.h>

#include "platform/core/fault.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

constexpr Event<int> NUMBER;
constexpr Event<> BADGES;

struct Screen : Owner {
  Screen(std::string& log, std::string name) : heard(log), name(std::move(name)) {}
  void onNumber(int n) { heard += name + std::to_string(n) + " "; }
  void onAny() { heard += name + " "; }
  std::string& heard;
  std::string name;
};

struct MsgCenterTest : testing::Test {
  ~MsgCenterTest() override { resetServices(); }
  std::string heard;
  Screen a{heard, "a"}, b{heard, "b"}, c{heard, "c"};
};

TEST_F(MsgCenterTest, callsEachListenerOnceInOrder) {
  EXPECT_TRUE(MsgCenter::addEventListener(NUMBER, handler(&b, &Screen::onNumber)));
  EXPECT_TRUE(MsgCenter::addEventListener(NUMBER, handler(&a, &Screen::onAny)));
  EXPECT_FALSE(MsgCenter::addEventListener(NUMBER, handler(&b, &Screen::onNumber)));
  MsgCenter::sendNotification(NUMBER, 7);
  MsgCenter::sendNotification(NUMBER);
  EXPECT_EQ(heard, "b7 a b0 a ");
  EXPECT_TRUE(MsgCenter::removeEventListener(NUMBER, handler(&b, &Screen::onNumber)));
  EXPECT_FALSE(MsgCenter::removeEventListener(NUMBER, handler(&b, &Screen::onNumber)));
  a.endCalls();
  MsgCenter::sendNotification(NUMBER, 8);
  EXPECT_EQ(heard, "b7 a b0 a ");
}

TEST_F(MsgCenterTest, walkFollowsTheChangingList) {
  Owner first;
  MsgCenter::addEventListener(NUMBER, handler(&first, [&](int n) {
                                if (n != 1) return;
                                first.endCalls();  // this listener ends itself: the next one must not be skipped
                                MsgCenter::removeEventListener(NUMBER, handler(&b, &Screen::onNumber));
                                MsgCenter::addEventListener(NUMBER, handler(&c, &Screen::onNumber));
                                MsgCenter::sendNotification(NUMBER, 2);
                              }));
  MsgCenter::addEventListener(NUMBER, handler(&a, &Screen::onNumber));
  MsgCenter::addEventListener(NUMBER, handler(&b, &Screen::onNumber));
  MsgCenter::sendNotification(NUMBER, 1);
  EXPECT_EQ(heard, "a2 c2 a1 c1 ");
}

TEST_F(MsgCenterTest, delayedSendsAreMergedIntoOneOnTheNextFrame) {
  MsgCenter::addEventListener(BADGES, handler(&a, [&] {
                                heard += "x";
                                if (heard.size() < 3) MsgCenter::delaySendNotification(BADGES);
                              }));
  for (int i = 0; i < 10; ++i) MsgCenter::delaySendNotification(BADGES);
  EXPECT_EQ(heard, "");
  Scheduler::callDue(0.01);
  EXPECT_EQ(heard, "x");
  for (int i = 0; i < 5; ++i) Scheduler::callDue(0.01);
  EXPECT_EQ(heard, "xxx");
}

TEST_F(MsgCenterTest, oneCommandForTwoPayloadsIsAFaultAndReachesNobody) {
  MsgCenter::addEventListener(NetEvent<int>(90001), handler(&a, &Screen::onNumber));
  MsgCenter::sendNotification(NetEvent<std::string>(90001), "text");
  EXPECT_EQ(heard, "");
  EXPECT_EQ(takeFaults().size(), 1u);
}

TEST_F(MsgCenterTest, aNameFromOutsideNeedsToLastOnlyAsLongAsTheCall) {
  struct Call : Event<int> {
    explicit Call(std::string_view name) : Event(name, 0) {}
  };
  MsgCenter::sendNotification(Call(std::string("recorderHasBegunToListen")), 1);  // nobody hears it yet
  MsgCenter::addEventListener(Call("recorderHasBegunToListen"), handler(&a, &Screen::onNumber));
  MsgCenter::sendNotification(Call(std::string("recorderHasBegunToListen")), 2);
  EXPECT_EQ(heard, "a2 ");
}

}  // namespace
