// The imperial exams as the screens see them.
#include "framework/config_data_manager.h"
#include "game/proxy/army/army_test.h"
#include "game/proxy/events/exams_proxy.h"
#include "game/words.h"
#include "platform/core/clock.h"

namespace {

using Province = ProvincialExamProxy;
using Palace = PalaceExamProxy;

class ExamTest : public ArmyTest {
 protected:
  void logInWithExams() {
    logInWith({}, R"("serverActivityInfo": [{"activityId": 3, "type": 203}, {"activityId": 4, "type": 204}])");
  }

  ProvincialExamProxy& province_ = proxy<ProvincialExamProxy>();
  PalaceExamProxy& palace_ = proxy<PalaceExamProxy>();
};

TEST_F(ExamTest, anAnswerCountsOnceAndOnlyForItsOwnQuestion) {
  logInWithExams();
  receive(Province::GET_STATE,
          R"({"rs": 0, "info": {"state": 2, "lessTime": 600, "nextTime": 30, "testIds": [1, 2, 3]}})");
  EXPECT_TRUE(province_.answer(1));
  EXPECT_FALSE(province_.answer(2));
  receive(Province::ANSWER, R"({"rs": 1, "integral": 2})");
  EXPECT_EQ(province_.getInfo().sort, 2);
  EXPECT_EQ(province_.getInfo().integral, 2);
  EXPECT_EQ(province_.getMark(1).choice, 1);
  EXPECT_FALSE(province_.getMark(1).isRight);

  // The server has gone on to the next question by itself before the answer came.
  EXPECT_TRUE(province_.answer(1));
  receive(Province::GET_STATE, R"({"rs": 0, "info": {"state": 2, "lessTime": 500, "nextTime": 30, "hasNum": 2}})");
  receive(Province::ANSWER, R"({"rs": 0, "integral": 7})");
  EXPECT_EQ(province_.getInfo().question(), 3);

  EXPECT_TRUE(province_.answer(1));
  receive(Province::ANSWER, R"({"rs": -1})");
  EXPECT_EQ(province_.getInfo().question(), 3) << "the answer was refused";

  EXPECT_TRUE(province_.answer(1));
  receive(Province::ANSWER, R"({"rs": 0, "integral": 12})");
  EXPECT_TRUE(province_.getInfo().isAllOver());
  EXPECT_EQ(province_.getQuestionTime(), 0) << "nothing is left to wait for";
  EXPECT_FALSE(province_.answer(1));
}

TEST_F(ExamTest, inThePalaceTheNextQuestionComesWithTime) {
  connect();
  server_.ignore(Palace::GET_STATE);  // the test itself answers
  logInWithExams();
  receive(Palace::GET_STATE,
          R"({"rs": 0, "info": {"state": 2, "countTime": 2, "isOnRank": 1, "testIds": [1, 2, 3], "sort": 1}})");

  EXPECT_TRUE(palace_.answer(1));
  receive(Palace::ANSWER, R"({"rs": 0, "integral": 10, "answerTime": 4})");
  EXPECT_TRUE(palace_.isAnswered());
  EXPECT_FALSE(palace_.answer(2));
  EXPECT_EQ(palace_.getInfo().integral, 0) << "points count when the question is over";

  passTime(3);
  EXPECT_EQ(palace_.getInfo().sort, 2);
  EXPECT_EQ(palace_.getInfo().integral, 10);
  EXPECT_EQ(palace_.getInfo().answerTime, 4);
  EXPECT_FALSE(palace_.isAnswered());

  passTime(16);
  EXPECT_EQ(palace_.getInfo().answerTime, 19) << "a question without an answer costs its whole time";

  // The next exam begins at the same place with other questions.
  receive(Palace::GET_STATE,
          R"({"rs": 0, "info": {"state": 2, "countTime": 9, "isOnRank": 1, "testIds": [4, 5, 6], "sort": 1}})");
  EXPECT_FALSE(palace_.isAnswered());
}

// The server is at another question if it refuses the answer, or if the time for a question ended long ago.
TEST_F(ExamTest, aClientOutOfStepAsksWhereTheExamIs) {
  connect();
  server_.ignore(Province::GET_STATE);
  logInWithExams();
  receive(Province::GET_STATE,
          R"({"rs": 0, "info": {"state": 2, "lessTime": 600, "nextTime": 30, "testIds": [1, 2, 3, 4]}})");

  server_.answer(Province::GET_STATE,
                 R"({"rs": 0, "info": {"state": 2, "lessTime": 500, "nextTime": 30, "hasNum": 1}})");
  server_.answer(Province::ANSWER, R"({"rs": -2})");
  EXPECT_TRUE(province_.answer(1));
  passTime(0.5);
  EXPECT_EQ(province_.getInfo().sort, 2);

  server_.answer(Province::GET_STATE,
                 R"({"rs": 0, "info": {"state": 2, "lessTime": 400, "nextTime": 9, "hasNum": 3}})");
  server_.forgetSent();
  Clock::step(70);  // the phone sleeps
  passTime(1.5);
  EXPECT_FALSE(server_.wasSent(Province::SKIP_QUESTION, "{}"));
  EXPECT_EQ(province_.getInfo().sort, 4);
}

// If a question's time ends while the player's answer is on its way, the client can't go on to the next question yet.
// The player needn't know: he is told to wait only when he taps in vain.
TEST_F(ExamTest, onlyATapInVainTellsThePlayerToWait) {
  connect();
  server_.ignore(Province::ANSWER);
  logInWithExams();
  receive(Province::GET_STATE,
          R"({"rs": 0, "info": {"state": 2, "lessTime": 600, "nextTime": 2, "testIds": [1, 2, 3]}})");
  EXPECT_TRUE(province_.answer(1));

  ui_->messages.clear();
  passTime(4);
  EXPECT_THAT(ui_->messages, testing::IsEmpty());

  EXPECT_FALSE(province_.answer(2));
  EXPECT_THAT(ui_->messages, testing::ElementsAre(TextWords::get(Words::underWay)));
}

TEST_F(ExamTest, examsAreClosedToLowLevels) {
  server_.play("beginner");
  logIn();

  passTime(250);  // until the provincial exam is open
  EXPECT_TRUE(province_.start());
  EXPECT_EQ(awaitMessage(), "10级以上的主公才能参加乡试");
  EXPECT_EQ(province_.getInfo().state, ExamInfo::READY);

  passTime(120);  // until the palace exam is open, too
  EXPECT_EQ(palace_.getInfo().state, ExamInfo::READY);
  EXPECT_FALSE(palace_.getInfo().isOnRank);
}

// While an exam runs, the palace still owes the reward of the last one. In the province the reward is for the points of
// this exam, and the player may win more of them.
TEST_F(ExamTest, aRewardWaitsDuringAnExamOnlyInThePalace) {
  logInWithExams();
  const std::map<int, int> rewardsInProvince{{ExamInfo::READY, 1}, {ExamInfo::RUNNING, 0}, {ExamInfo::ENDED, 1}};
  for (auto [state, inProvince] : rewardsInProvince) {
    receive(Province::GET_STATE, Json{{"rs", 0}, {"info", {{"state", state}, {"hasReward", 1}}}});
    receive(Palace::GET_STATE, Json{{"rs", 0}, {"info", {{"state", state}, {"rankReard", 1}}}});

    EXPECT_EQ(province_.getRewardCount(), inProvince) << state;
    EXPECT_EQ(palace_.getRewardCount(), 1) << state;
  }
}

TEST_F(ExamTest, theRightChoiceIsOneOfThreeNumbers) {
  logInWithExams();
  for (int question : {1, 7, 8}) {  // the right answer is number 1, 2, 3
    receive(Province::GET_STATE, R"({"rs": 0, "info": {"state": 2, "testIds": [)" + std::to_string(question) + "]}}");

    std::set<int> ids;
    for (const ExamChoice& choice : province_.getChoices()) ids.insert(choice.id);
    EXPECT_EQ(ids, (std::set{1, 2, 3}));

    const Row row = ConfigDataManager::find(ConfigData::JuniorQuConfig, question);
    auto right = std::ranges::find(province_.getChoices(), province_.getRightChoice(question), &ExamChoice::id);
    EXPECT_EQ(right->str, row.text("trueAnswer"));
  }
}

}  // namespace
