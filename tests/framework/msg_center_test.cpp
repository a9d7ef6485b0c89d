#include "framework/msg_center.h"

#include <gtest/gtest.h>

#include "platform/core/fault.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

constexpr Event<int> NUMBER;
constexpr Event<> BADGES;

// Notes what it hears under its name, as in "a7 ".
struct Screen : Owner {
  Screen(std::string& heard, std::string name) : heard(heard), name(std::move(name)) {}
  void onNumber(int number) { heard += name + std::to_string(number) + " "; }
  void onAnything() { heard += name + " "; }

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
  EXPECT_TRUE(MsgCenter::addEventListener(NUMBER, handler(&a, &Screen::onAnything)));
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

TEST_F(MsgCenterTest, aListenerMayRemoveAndAddOthers) {
  Owner first;
  MsgCenter::addEventListener(NUMBER, handler(&first, [&](int number) {
                                if (number != 1) return;
                                first.endCalls();  // this listener goes, and the next one must not be skipped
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

  for (int frame = 0; frame < 5; ++frame) Scheduler::callDue(0.01);
  EXPECT_EQ(heard, "xxx");
}

TEST_F(MsgCenterTest, oneCommandForTwoPayloadsIsAFaultAndReachesNobody) {
  constexpr int anyCommand = 90001;
  MsgCenter::addEventListener(NetEvent<int>(anyCommand), handler(&a, &Screen::onNumber));
  MsgCenter::sendNotification(NetEvent<std::string>(anyCommand), "text");
  EXPECT_EQ(heard, "");
  EXPECT_EQ(takeFaults().size(), 1u);
}

// The phone names an event by a text that is gone after the call.
TEST_F(MsgCenterTest, aNameFromOutsideNeedsToLastOnlyAsLongAsTheCall) {
  struct PhoneCall : Event<int> {
    explicit PhoneCall(std::string_view name) : Event(name, 0) {}
  };
  MsgCenter::sendNotification(PhoneCall(std::string("recorderHasBegunToListen")), 1);  // nobody hears it yet

  MsgCenter::addEventListener(PhoneCall("recorderHasBegunToListen"), handler(&a, &Screen::onNumber));
  MsgCenter::sendNotification(PhoneCall(std::string("recorderHasBegunToListen")), 2);
  EXPECT_EQ(heard, "a2 ");
}

}  // namespace
