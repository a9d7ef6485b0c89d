// The two imperial exams. In the province everybody answers on his own, as fast as he can; in the palace those who are
// admitted answer together, and learn what was right when a question's time is over.
//
// Both have the same kind of record and the same functions, so that they can share their screens:
//
//   const ExamInfo& exam = proxy<PalaceExamProxy>().getInfo();
//   if (exam.question() != 0) proxy<PalaceExamProxy>().answer(choice.id);
#pragma once
#include "framework/config_data.h"
#include "framework/table.h"
#include "game/proxy/war/battle_activity_proxy.h"

struct ExamInfo {
  enum State { CLOSED, READY, RUNNING, ENDED };
  enum Reward { NONE, WAITS, TAKEN };
  int state = CLOSED;
  int64_t nextOpenTime = 0;
  std::vector<int> testIds = {};
  // The question's number, from 1. When all questions are over, it is one more than there are.
  int sort = 1;
  int integral = 0;    // points
  int answerTime = 0;  // seconds that the player has used in the palace; 0 in the province
  int reward = NONE;
  bool isOnRank = true;  // the player is admitted to the exam

  bool isAllOver() const { return sort > int(testIds.size()); }
  int question() const { return sort < 1 || isAllOver() ? 0 : testIds[size_t(sort) - 1]; }  // the question's id
};

struct ExamChoice {
  std::string str;
  int id = 0;
};
// What the player has answered to a question, and what the server thinks of it.
struct ExamMark {
  int sort = 0, choice = 0;
  bool isRight = false;
};

struct ExamRankInfo {
  int rank = 0;
  std::string name;
  int time = 0, value = 0;
  FIELDS(rank, name, time, value)
};
struct ExamRanking {
  struct Own {  // the player's place and score
    int rank = -1, vlaue = 0;
    FIELDS(rank, vlaue)
  };
  int rs = 0;
  std::vector<ExamRankInfo> infos;
  Own myInfo;
  FIELDS(rs, infos, myInfo)
};

namespace AppEvent {
inline constexpr Event<> PROXY_PROVEXAM_SHOW_VIEW;  // after every change
inline constexpr Event<> PROXY_PROVEXAM_RANK_UPDATE;
inline constexpr Event<> PROXY_PALACEEXAM_SHOW_VIEW;
inline constexpr Event<> PROXY_PALACEEXAM_RANK_UPDATE;
}  // namespace AppEvent

class ExamActivityProxy : public BasicProxy {
 public:
  void beforeInitSyncData() override { isReady_ = false; }
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const ExamInfo& getInfo() const { return info_; }
  const std::optional<ExamRanking>& getRanking() const { return ranking_; }  // none before the answer
  int64_t getQuestionTime() const { return secondsTo(questionEnd_); }
  std::string getQuestionText(int question) const;
  const std::vector<ExamChoice>& getChoices();  // of the current question, shuffled
  int getRightChoice(int question) const;       // the choice's id
  ExamMark getMark(int sort) const;             // its `choice` is 0 if the question wasn't answered
  std::vector<Row> getRewardRows() const;       // what is won for the points, or for the place in the ranking
  virtual int getRewardCount() const { return info_.reward == ExamInfo::WAITS; }

  virtual void askState() = 0;
  virtual void askRanking() = 0;
  virtual bool answer(int choice) = 0;  // false while an earlier answer is on its way
  virtual bool takeReward() = 0;
  // Ends the countdowns, when no screen shows the exam any more. The next state starts them again.
  void closeAllRemainTime();

 protected:
  // Countdowns. The province counts to the end of the exam, the palace to its start.
  static constexpr auto QUESTION_END = "SingleExam_RemainTime", EXAM_END = "ProvExam_RemainTime",
                        EXAM_START = "StartPalaceExam_RemainTime";
  struct Rules {
    ServerAction kind;
    TableName exam, questions, rewards;
    // The column that names a group of rewards, both in the rewards' table and in CurrentRankingConfig.
    const char* groupColumn;
    Event<None> changeEvent;
    int questionEndCommand;  // asked when a question's time is over, unless the client goes on by itself
  };
  explicit ExamActivityProxy(const Rules& rules);

  void setInfo(const ExamInfo& info);
  void notifyScreens();
  void onRefused() override { askState(); }
  void startQuestionTime(int64_t seconds);
  virtual void endQuestion() = 0;           // called when its time is over
  int64_t secondsSinceQuestionEnd() const;  // how many seconds ago that was
  // By the clock and not by a countdown: none runs just after the player has come back.
  static int64_t secondsTo(int64_t end);
  Row config() const;  // the exam's rules

  ExamInfo info_;
  ExamMark lastMark_;
  std::optional<ExamRanking> ranking_;

 private:
  void onBattleActivitiesChanged();
  void onQuestionTimeOver();

  Rules rules_;
  int64_t questionEnd_ = 0;
  bool isReady_ = false;              // every model has read the snapshot
  std::optional<int> activityState_;  // the exam's state in the list of battle activities, when it was looked at last
  int choicesQuestion_ = -1;          // the question to which choices_ belong; -1: none yet
  std::vector<ExamChoice> choices_;
};

class ProvincialExamProxy final : public ExamActivityProxy {
 public:
  ProvincialExamProxy();
  int64_t getExamTime() const { return secondsTo(examEnd_); }
  // Until the exam is over the player may still reach a better reward, so none counts as waiting.
  int getRewardCount() const override {
    return info_.state != ExamInfo::RUNNING && ExamActivityProxy::getRewardCount();
  }
  bool start();

  void askState() override { query<GET_STATE>(); }
  void askRanking() override { query<GET_RANKING>(); }
  bool answer(int choice) override;
  bool takeReward() override { return requestFree<TAKE_REWARD>(); }

  // What the server is asked.
  enum Command {
    GET_STATE = 370000,
    START = 370001,
    ANSWER = 370002,
    GET_RANKING = 370003,
    TAKE_REWARD = 370004,
    SKIP_QUESTION = 370005
  };

 private:
  struct State;
  struct Marked;
  struct Skipped;
  void onState(const State& answer);
  void onMarked(const Marked& answer, const ExamMark& given);
  void onSkipped(const Skipped& answer, const ExamMark& skipped);
  void endQuestion() override;

  int64_t examEnd_ = 0;
};

class PalaceExamProxy final : public ExamActivityProxy {
 public:
  struct Leader {
    std::string name;
    int score = 0;
  };
  struct Result {
    int trueNum = 0, falseNum = 0, skipNum = 0;
  };

  PalaceExamProxy();
  void resetAttr() override;
  const std::optional<Leader>& getCurPalaceExamNumOneInfo() const { return leader_; }
  const std::optional<Result>& getLastPalaceExamInfo() const { return lastResult_; }
  int64_t getStartTime() const { return getRemainTime(EXAM_START); }
  bool isAnswered() const { return getMark(info_.sort).choice != 0; }

  void askState() override { query<GET_STATE>(); }
  void askRanking() override { query<GET_RANKING>(); }
  bool answer(int choice) override;
  bool takeReward() override;

  // What the server is asked, and what it tells by itself.
  enum Command {
    GET_STATE = 370100,
    EXAM_BEGUN = 370101,
    ANSWER = 370102,
    GET_RANKING = 370103,
    TAKE_REWARD = 370104,
    LEADER_CHANGED = 370105
  };

 private:
  struct State;
  struct Marked;
  void onState(const State& answer);
  void onMarked(const Marked& answer, const ExamMark& given);
  void endQuestion() override;

  std::optional<Leader> leader_;
  std::optional<Result> lastResult_;
  // The player's points and seconds after his last answer. They are shown when the question is over.
  int newIntegral_ = 0, newAnswerTime_ = 0;
};
