#include "framework/remain_times.h"

#include <gmock/gmock.h>

#include "platform/core/clock.h"

namespace {

using testing::ElementsAre;

class RemainTimesTest : public testing::Test {
 protected:
  void SetUp() override { Clock::stepByHand(1'000'000); }
  void push(const std::string& key, int seconds, int command = 280002) {
    times_.push(key, seconds, command, key, [this, command](const std::vector<std::any>& data) {
      std::string line = std::to_string(command) + ":";
      for (const std::any& one : data) line += " " + std::any_cast<std::string>(one);
      asked_.push_back(line);
    });
  }
  // Lets this many seconds pass. Returns what was asked meanwhile, each with the second in which it was.
  std::vector<std::string> play(int seconds, bool isConnected = true) {
    std::vector<std::string> all;
    for (int i = 1; i <= seconds; ++i) {
      Clock::step(1);
      unanswered_ = times_.update(isConnected);
      for (const std::string& line : std::exchange(asked_, {})) all.push_back(std::to_string(i) + "s " + line);
    }
    return all;
  }
  RemainTimes times_;
  std::vector<std::string> asked_;
  std::vector<int> unanswered_;
};

TEST_F(RemainTimesTest, countsDownForDisplayAndGoes) {
  times_.push("a", 3);
  std::vector<int64_t> read;
  for (int i = 0; i < 4; ++i) {
    read.push_back(times_.get("a"));
    play(1);
  }
  EXPECT_THAT(read, ElementsAre(3, 2, 1, 0));
  EXPECT_EQ(times_.get("never"), 0);
}

TEST_F(RemainTimesTest, asksForAllThatEndTogetherAndAgainForTheUnconfirmed) {
  push("x", 2);
  push("y", 2);
  push("z", 2, 280007);
  push("later", 4);
  EXPECT_THAT(play(2), ElementsAre("2s 280002: x y", "2s 280007: z"));
  times_.push("x", 0);  // the server has confirmed the end
  times_.push("z", 0);
  EXPECT_THAT(play(5), ElementsAre("2s 280002: later", "3s 280002: y", "5s 280002: later"));
}

TEST_F(RemainTimesTest, startsAfreshWhenSetAgain) {
  push("x", 1);
  EXPECT_THAT(play(1), ElementsAre("1s 280002: x"));
  push("x", 5);
  EXPECT_THAT(play(5), ElementsAre("5s 280002: x"));
  push("x", -7);
  EXPECT_THAT(play(1), ElementsAre("1s 280002: x"));
}

TEST_F(RemainTimesTest, waitsWhileThereIsNoLink) {
  push("x", 1);
  EXPECT_TRUE(play(60, false).empty());
  EXPECT_THAT(play(1), ElementsAre("1s 280002: x"));
  EXPECT_TRUE(unanswered_.empty());
}

TEST_F(RemainTimesTest, tellsWhatStaysUnanswered) {
  push("x", 1);
  EXPECT_EQ(play(27).size(), 9u);
  EXPECT_TRUE(unanswered_.empty());
  EXPECT_EQ(play(1).size(), 1u);
  EXPECT_THAT(unanswered_, ElementsAre(280002));
  play(1);
  EXPECT_THAT(unanswered_, ElementsAre(280002));  // told on every step until something is done about it
}

TEST_F(RemainTimesTest, letsTheQuestionChangeTheCountdowns) {
  times_.push("x", 1, 1, {}, [this](const std::vector<std::any>& data) {
    EXPECT_TRUE(data.empty());
    times_.push("x", 0);
    times_.push("w", 9);
    push("y", 0);
  });
  push("y", 1, 2);
  EXPECT_THAT(play(1), ElementsAre("1s 2: y"));
  EXPECT_EQ(times_.get("w"), 9);
}

}  // namespace
