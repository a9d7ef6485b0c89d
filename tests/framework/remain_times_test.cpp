#include "framework/remain_times.h"

#include <gmock/gmock.h>

#include "platform/core/clock.h"

namespace {

using testing::ElementsAre;

enum Command { CONFIRM_UPGRADES = 280002, CONFIRM_ORDER = 280007 };

class RemainTimesTest : public testing::Test {
 protected:
  void SetUp() override { Clock::stepByHand(1'000'000); }

  // Starts a countdown at whose end the server is asked with this command.
  void startCountdown(const std::string& key, int seconds, Command command = CONFIRM_UPGRADES) {
    times_.push(key, seconds, command, key, [this, command](const std::vector<std::any>& endedKeys) {
      std::string request = command == CONFIRM_UPGRADES ? "upgrades:" : "orders:";
      for (const std::any& ended : endedKeys) request += " " + std::any_cast<std::string>(ended);
      requests_.push_back(request);
    });
  }
  // What the server was asked in this time, such as "2s upgrades: x y" in the second second.
  std::vector<std::string> passTimeAndTakeRequests(int seconds) {
    std::vector<std::string> taken;
    for (int second = 1; second <= seconds; ++second) {
      Clock::step(1);
      unanswered_ = times_.update(isConnected_);
      for (const std::string& request : std::exchange(requests_, {}))
        taken.push_back(std::to_string(second) + "s " + request);
    }
    return taken;
  }

  RemainTimes times_;
  bool isConnected_ = true;
  std::vector<std::string> requests_;
  std::vector<int> unanswered_;  // commands
};

TEST_F(RemainTimesTest, countsDownForDisplay) {
  times_.push("a", 3);
  std::vector<int64_t> shown;
  for (int i = 0; i < 4; ++i) {
    shown.push_back(times_.get("a"));
    passTimeAndTakeRequests(1);
  }
  EXPECT_THAT(shown, ElementsAre(3, 2, 1, 0));
  EXPECT_EQ(times_.get("never"), 0);
}

TEST_F(RemainTimesTest, callsAFunctionOnceAtItsEnd) {
  int calls = 0;
  times_.push("x", 2, handler([&calls] { ++calls; }));
  passTimeAndTakeRequests(1);
  EXPECT_EQ(calls, 0);

  isConnected_ = false;
  passTimeAndTakeRequests(60);
  EXPECT_EQ(calls, 0) << "what follows from the end may need the server";

  isConnected_ = true;
  passTimeAndTakeRequests(60);
  EXPECT_EQ(calls, 1);
}

TEST_F(RemainTimesTest, asksForAllThatEndTogetherAndAgainForTheUnconfirmed) {
  startCountdown("x", 2);
  startCountdown("y", 2);
  startCountdown("z", 2, CONFIRM_ORDER);
  startCountdown("later", 4);
  EXPECT_THAT(passTimeAndTakeRequests(2), ElementsAre("2s upgrades: x y", "2s orders: z"));

  times_.push("x", 0);  // the server has confirmed the end
  times_.push("z", 0);
  EXPECT_THAT(passTimeAndTakeRequests(5), ElementsAre("2s upgrades: later", "3s upgrades: y", "5s upgrades: later"));
}

TEST_F(RemainTimesTest, startsAfreshWhenSetAgain) {
  startCountdown("x", 1);
  EXPECT_THAT(passTimeAndTakeRequests(1), ElementsAre("1s upgrades: x"));
  startCountdown("x", 5);
  EXPECT_THAT(passTimeAndTakeRequests(5), ElementsAre("5s upgrades: x"));
  startCountdown("x", -7);
  EXPECT_THAT(passTimeAndTakeRequests(1), ElementsAre("1s upgrades: x"));
}

TEST_F(RemainTimesTest, waitsWhileThereIsNoLink) {
  startCountdown("x", 1);
  isConnected_ = false;
  EXPECT_TRUE(passTimeAndTakeRequests(60).empty());

  isConnected_ = true;
  EXPECT_THAT(passTimeAndTakeRequests(1), ElementsAre("1s upgrades: x"));
  EXPECT_TRUE(unanswered_.empty());
}

TEST_F(RemainTimesTest, tellsWhatStaysUnanswered) {
  startCountdown("x", 1);
  EXPECT_EQ(passTimeAndTakeRequests(27).size(), 9u);
  EXPECT_TRUE(unanswered_.empty());

  EXPECT_EQ(passTimeAndTakeRequests(1).size(), 1u);
  EXPECT_THAT(unanswered_, ElementsAre(CONFIRM_UPGRADES));

  passTimeAndTakeRequests(4);
  EXPECT_THAT(unanswered_, ElementsAre(CONFIRM_UPGRADES)) << "told on every step until something is done about it";
}

TEST_F(RemainTimesTest, aRequestMayChangeTheCountdowns) {
  times_.push("x", 1, CONFIRM_UPGRADES, {}, [this](const std::vector<std::any>& data) {
    EXPECT_TRUE(data.empty());
    times_.push("x", 0);  // removes it
    times_.push("w", 9);
    times_.push("y", 0);
  });
  startCountdown("y", 1, CONFIRM_ORDER);

  EXPECT_THAT(passTimeAndTakeRequests(1), ElementsAre("1s orders: y"));
  EXPECT_EQ(times_.get("w"), 9);
}

}  // namespace
