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
  int sort = 1;        // number of the question, from 1; one more than there are when all are over
  int integral = 0;    // points
  int answerTime = 0;  // seconds that the player has used; in the palace
  int reward = NONE;
  bool isOnRank = true;  // admitted to the exam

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
  struct Own {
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
  ExamMark getMark(int sort) const;             // none for a question that wasn't answered
  std::vector<Row> getRewardRows() const;       // by points or by places
  virtual int getRewardCount() const { return info_.reward == ExamInfo::WAITS; }

  virtual void askState() = 0;
  virtual void askRanking() = 0;
  virtual bool answer(int choice) = 0;  // false while one is on its way
  virtual bool takeReward() = 0;
  virtual void closeAllRemainTime() = 0;  // when no screen shows the exam; the next state starts them again

 protected:
  static constexpr auto QUESTION = "SingleExam_RemainTime";
  struct Rules {
    ServerAction kind;
    TableName exam, questions, rewards;
    const char* group;  // the column that names the rewards' group, in the ranking's row and in theirs
    Event<None> changed;
  };
  explicit ExamActivityProxy(const Rules& rules);

  void setInfo(const ExamInfo& info);
  void changed();
  void onRefused() override { askState(); }
  // How many seconds too late the end of a question was noticed: the phone may have slept. Then the client doesn't know
  // which question it is now, and asks the server.
  int64_t lateness() const;
  bool isOutOfStep() const { return lateness() > 1; }
  static int64_t secondsTo(int64_t end);  // needs no countdown: none runs just after the player has come back
  Row config() const;                     // the exam's rules

  ExamInfo info_;
  ExamMark mark_;
  std::optional<ExamRanking> ranking_;
  int64_t questionEnd_ = 0;

 private:
  void onActivities();

  Rules rules_;
  bool isReady_ = false;      // every model has read the snapshot
  std::optional<int> state_;  // of the server's activity, when it was last heard
  int choicesOf_ = -1;        // the question to which choices_ belong; none yet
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

  void askState() override { look<370000>(); }
  void askRanking() override { look<370003>(); }
  bool answer(int choice) override;
  bool takeReward() override { return askGift<370004>(); }
  void closeAllRemainTime() override;

 private:
  static constexpr auto EXAM = "ProvExam_RemainTime";
  struct State;
  struct Marked;
  struct Skipped;
  void onState(const State& state);
  void onMarked(const Marked& answer, const ExamMark& given);
  void onSkipped(const Skipped& answer, const ExamMark& skipped);
  void awaitEnd(int64_t seconds);
  void onTimeOver();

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
  const std::optional<Leader>& getCurPalaceExamNumOneInfo() const { return first_; }
  const std::optional<Result>& getLastPalaceExamInfo() const { return last_; }
  int64_t getStartTime() const { return getRemainTime(START); }
  bool isAnswered() const { return getMark(info_.sort).choice != 0; }

  void askState() override { look<370100>(); }
  void askRanking() override { look<370103>(); }
  bool answer(int choice) override;
  bool takeReward() override;
  void closeAllRemainTime() override;

 private:
  static constexpr auto START = "StartPalaceExam_RemainTime";
  struct State;
  struct Marked;
  void onState(const State& state);
  void onMarked(const Marked& answer, const ExamMark& given);
  void awaitEnd(int64_t seconds);
  void onTimeOver();

  std::optional<Leader> first_;
  std::optional<Result> last_;
  int points_ = 0, time_ = 0;  // told with an answer, shown when the question is over
};
