#include "game/proxy/events/exams_proxy.h"

#include "framework/config_data_manager.h"
#include "game/say.h"
#include "platform/core/chance.h"
#include "platform/core/clock.h"

namespace {

constexpr int kMostQuestions = 1000;  // keeps a wrong number from the server within an int

}  // namespace

ExamActivityProxy::ExamActivityProxy(const Rules& rules) : rules_(rules) {
  auto& activities = proxy<BattleActivityProxy>();
  activities.setRewardCounter(rules.kind, handler(this, &ExamActivityProxy::getRewardCount));
  MsgCenter::addEventListener(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE,
                              handler(this, &ExamActivityProxy::onBattleActivitiesChanged));
}

void ExamActivityProxy::afterInitSyncData(const Message&) {
  isReady_ = true;
  activityState_.reset();
  onBattleActivitiesChanged();
}

void ExamActivityProxy::resetAttr() {
  info_ = {};
  lastMark_ = {};
  ranking_.reset();
  activityState_.reset();
}

// Asks for the exam's state when it has begun or ended.
void ExamActivityProxy::onBattleActivitiesChanged() {
  const ServerActivityInfo* activity = proxy<BattleActivityProxy>().getBattleActivityByType(rules_.kind);
  if (!isReady_ || !activity || activityState_ == activity->state) return;
  activityState_ = activity->state;
  askState();
}

Row ExamActivityProxy::config() const { return ConfigDataManager::find(rules_.exam, 1); }

std::string ExamActivityProxy::getQuestionText(int question) const {
  return std::string(ConfigDataManager::find(rules_.questions, question).text("question"));
}

int ExamActivityProxy::getRightChoice(int question) const {
  return ConfigDataManager::find(rules_.questions, question).num("trueAnswerId");
}

const std::vector<ExamChoice>& ExamActivityProxy::getChoices() {
  int question = info_.question();
  if (question == choicesQuestion_) return choices_;

  choicesQuestion_ = question;
  Row row = ConfigDataManager::find(rules_.questions, question);
  const int rightId = row.num("trueAnswerId");  // 1 to 3; the wrong answers get the other two
  const int wrongId1 = rightId == 1 ? 2 : 1;
  const int wrongId2 = rightId == 3 ? 2 : 3;
  choices_ = {{std::string(row.text("trueAnswer")), rightId},
              {std::string(row.text("falseAnswer1")), wrongId1},
              {std::string(row.text("falseAnswer2")), wrongId2}};
  Chance::shuffle(choices_);
  return choices_;
}

ExamMark ExamActivityProxy::getMark(int sort) const { return lastMark_.sort == sort ? lastMark_ : ExamMark{}; }

std::vector<Row> ExamActivityProxy::getRewardRows() const {
  Row ranking = ConfigDataManager::find(ConfigData::CurrentRankingConfig, config().num("rankingID"));
  return ConfigDataManager::filter(rules_.rewards, {{rules_.groupColumn, ranking.num(rules_.groupColumn)}});
}

void ExamActivityProxy::setInfo(const ExamInfo& info) {
  std::vector<int> questionsBefore = std::move(info_.testIds);
  const bool hasOtherQuestions = !info.testIds.empty() && info.testIds != questionsBefore;
  const bool isNewExam = info.sort < info_.sort || hasOtherQuestions;
  info_ = info;
  if (info_.testIds.empty()) info_.testIds = std::move(questionsBefore);  // an answer may leave them out
  if (isNewExam) lastMark_ = {};
}

int64_t ExamActivityProxy::secondsTo(int64_t end) { return std::max<int64_t>(0, end - Clock::now()); }

void ExamActivityProxy::startQuestionTime(int64_t seconds) {
  if (info_.isAllOver()) seconds = 0;
  questionEnd_ = Clock::now() + seconds;
  pushRemainTime(QUESTION_END, seconds, rules_.questionEndCommand, &ExamActivityProxy::onQuestionTimeOver);
}

// If the end was noticed too late, as the phone may have slept, the client doesn't know which question it is now.
void ExamActivityProxy::onQuestionTimeOver() {
  if (secondsSinceQuestionEnd() > 1) return askState();
  endQuestion();
}

int64_t ExamActivityProxy::secondsSinceQuestionEnd() const { return std::max<int64_t>(0, Clock::now() - questionEnd_); }

void ExamActivityProxy::closeAllRemainTime() {
  for (const char* key : {QUESTION_END, EXAM_END, EXAM_START}) removeRemainTime(key);
}

void ExamActivityProxy::notifyScreens() {
  proxy<BattleActivityProxy>().updateRedPoint();
  MsgCenter::sendNotification(rules_.changeEvent);
}

// ---- in the province

struct ProvincialExamProxy::State {
  struct Info {
    int state = 0, lessTime = 0, nextTime = 0, hasNum = 0, integral = 0, hasReward = 0;
    int64_t nextOpenTime = 0;
    std::vector<int> testIds;
    FIELDS(state, lessTime, nextTime, hasNum, integral, hasReward, nextOpenTime, testIds)
  };
  int rs = 0;
  Info info;
  FIELDS(rs, info)
};
struct ProvincialExamProxy::Marked {
  int rs = 0;  // 0: the answer is right, above 0: wrong
  std::optional<int> integral;
  FIELDS(rs, integral)
};
struct ProvincialExamProxy::Skipped {
  int rs = 0, time = 0;
  std::optional<int> integral;
  FIELDS(rs, time, integral)
};

namespace {

struct ProvincialAnswer {
  int answer = 0, sort = 0;
  FIELDS(answer, sort)
};

}  // namespace

ProvincialExamProxy::ProvincialExamProxy()
    : ExamActivityProxy({ServerAction::PROVINCIAL_EXAM, ConfigData::JuniorExamConfig, ConfigData::JuniorQuConfig,
                         ConfigData::CIntegralRewardConfig, "integralreward", AppEvent::PROXY_PROVEXAM_SHOW_VIEW,
                         SKIP_QUESTION}) {
  onGranted<GET_STATE>(&ProvincialExamProxy::onState);
  onGranted<START>([this] {
    say(360011);  // 考试开始，请认真作答
    askState();
  });
  onMessage<ANSWER>(&ProvincialExamProxy::onMarked);
  onGranted<GET_RANKING>([this](const ExamRanking& ranking) {
    ranking_ = ranking;
    MsgCenter::sendNotification(AppEvent::PROXY_PROVEXAM_RANK_UPDATE);
  });
  onGranted<TAKE_REWARD>([this] {
    info_.reward = ExamInfo::TAKEN;
    notifyScreens();
  });
  onMessage<SKIP_QUESTION>(&ProvincialExamProxy::onSkipped);
}

void ProvincialExamProxy::onState(const State& answer) {
  const State::Info& info = answer.info;
  setInfo({.state = info.state,
           .nextOpenTime = info.nextOpenTime,
           .testIds = info.testIds,
           .sort = std::clamp(info.hasNum, 0, kMostQuestions) + 1,
           .integral = info.integral,
           .reward = info.hasReward});

  bool isRunning = info.state == ExamInfo::RUNNING;
  int secondsLeft = isRunning ? std::max(0, info.lessTime) : 0;
  examEnd_ = Clock::now() + secondsLeft;
  pushRemainTime(EXAM_END, secondsLeft, GET_STATE, &ProvincialExamProxy::askState);
  startQuestionTime(isRunning ? std::max(1, info.nextTime) : 0);
  notifyScreens();
}

bool ProvincialExamProxy::start() { return request<START>(); }

// Both an answer and the end of the question's time lead to the next question. So only one of them is sent at a time,
// and each counts only for its own question.
bool ProvincialExamProxy::answer(int choice) {
  return info_.question() != 0 &&
         requestWithContext<ANSWER>(ExamMark{info_.sort, choice}, ProvincialAnswer{choice, info_.sort});
}

void ProvincialExamProxy::onMarked(const Marked& answer, const ExamMark& given) {
  if (answer.integral) info_.integral = *answer.integral;
  if (answer.rs < 0 || given.sort != info_.sort) return;
  lastMark_ = {given.sort, given.choice, answer.rs == 0};
  ++info_.sort;
  startQuestionTime(config().num("answerTime"));
  notifyScreens();
}

void ProvincialExamProxy::endQuestion() { requestWithContext<SKIP_QUESTION>(ExamMark{info_.sort}, None{}); }

void ProvincialExamProxy::onSkipped(const Skipped& answer, const ExamMark& skipped) {
  if (answer.integral) info_.integral = *answer.integral;
  if (skipped.sort != info_.sort) return;
  constexpr int notOverYet = 1;  // by the server's clock
  if (answer.rs == notOverYet) startQuestionTime(std::max(1, answer.time));
  if (answer.rs != 0) return;

  const bool isLastQuestion = info_.sort >= int(info_.testIds.size());
  if (!isLastQuestion) return askState();  // the next question's time runs already
  ++info_.sort;
  startQuestionTime(0);
  notifyScreens();
}

// ---- in the palace

struct PalaceExamProxy::State {
  struct Info {
    int state = 0, waitTime = 0, countTime = 0, isOnRank = 0, integral = 0, answerTime = 0, rankReard = 0,
        firstScore = 0;
    int64_t nextOpenTime = 0;
    std::vector<int> testIds;
    std::optional<int> sort, trueNum, falseNum;
    std::optional<std::string> first;
    FIELDS(state, waitTime, countTime, isOnRank, integral, answerTime, rankReard, firstScore, nextOpenTime, testIds,
           sort, trueNum, falseNum, first)
  };
  int rs = 0;
  Info info;
  FIELDS(rs, info)
};
struct PalaceExamProxy::Marked {
  int rs = 0;  // as in the province
  int integral = 0, answerTime = 0;
  FIELDS(rs, integral, answerTime)
};

namespace {

struct PalaceAnswer {
  int result = 0, sort = 0;
  FIELDS(result, sort)
};
struct Questions {
  int rs = 0;
  std::vector<int> testIds;
  FIELDS(rs, testIds)
};
struct First {
  int rs = 0, score = 0;
  std::optional<std::string> name;
  FIELDS(rs, score, name)
};

}  // namespace

PalaceExamProxy::PalaceExamProxy()
    : ExamActivityProxy({ServerAction::PALACE_EXAM, ConfigData::SeniorExamConfig, ConfigData::SeniorQuConfig,
                         ConfigData::CRankingRewardConfig, "rankingreward", AppEvent::PROXY_PALACEEXAM_SHOW_VIEW,
                         GET_STATE}) {
  auto setLeader = [this](const std::string& name, int score) {  // an empty name: nobody leads yet
    leader_.reset();
    if (!name.empty()) leader_ = {name, score};
  };

  onGranted<GET_STATE>([this, setLeader](const State& answer) {
    if (answer.info.first) setLeader(*answer.info.first, answer.info.firstScore);
    onState(answer);
  });
  onGranted<EXAM_BEGUN>([this](const Questions& push) {
    info_.testIds = push.testIds;
    say(360011);  // 考试开始，请认真作答
    notifyScreens();
  });
  onMessage<ANSWER>(&PalaceExamProxy::onMarked);
  onGranted<GET_RANKING>([this](const ExamRanking& ranking) {
    ranking_ = ranking;
    MsgCenter::sendNotification(AppEvent::PROXY_PALACEEXAM_RANK_UPDATE);
  });
  onGranted<TAKE_REWARD>([this] {
    info_.reward = ExamInfo::TAKEN;
    notifyScreens();
  });
  onGranted<LEADER_CHANGED>([this, setLeader](const First& push) {
    if (!push.name) return;
    setLeader(*push.name, push.score);
    notifyScreens();
  });
}

void PalaceExamProxy::resetAttr() {
  ExamActivityProxy::resetAttr();
  leader_.reset();
  lastResult_.reset();
  newIntegral_ = newAnswerTime_ = 0;
}

void PalaceExamProxy::onState(const State& answer) {
  const State::Info& info = answer.info;
  setInfo({.state = info.state,
           .nextOpenTime = info.nextOpenTime,
           .testIds = info.testIds,
           .sort = std::clamp(info.sort.value_or(1), 1, kMostQuestions),
           .integral = info.integral,
           .answerTime = info.answerTime,
           .reward = info.rankReard,
           .isOnRank = info.isOnRank == 1});

  newIntegral_ = newAnswerTime_ = 0;
  lastResult_.reset();
  const int right = info.trueNum.value_or(-1);
  const int wrong = info.falseNum.value_or(-1);
  if (right >= 0 && wrong >= 0) {
    const int skipped = std::max(0, config().num("examNum") - right - wrong);
    lastResult_ = {right, wrong, skipped};
  }

  bool isReady = info.state == ExamInfo::READY;
  bool isRunning = info.state == ExamInfo::RUNNING;
  pushRemainTime(EXAM_START, isReady ? std::max(1, info.waitTime) : 0, GET_STATE, &PalaceExamProxy::askState);
  startQuestionTime(isRunning ? std::max(1, info.countTime) : 0);
  notifyScreens();
}

bool PalaceExamProxy::answer(int choice) {
  return info_.question() != 0 && !isAnswered() &&
         requestWithContext<ANSWER>(ExamMark{info_.sort, choice}, PalaceAnswer{choice, info_.sort});
}

void PalaceExamProxy::onMarked(const Marked& answer, const ExamMark& given) {
  if (answer.rs < 0) return;
  newIntegral_ = answer.integral;
  newAnswerTime_ = answer.answerTime;
  if (given.sort != info_.sort) return;  // the next question runs already
  lastMark_ = {given.sort, given.choice, answer.rs == 0};
  notifyScreens();
}

// Everybody gets the next question at this moment.
void PalaceExamProxy::endQuestion() {
  int timePerQuestion = config().num("answerTime");
  if (info_.isOnRank && !isAnswered()) info_.answerTime += timePerQuestion;
  info_.integral = std::max(info_.integral, newIntegral_);
  info_.answerTime = std::max(info_.answerTime, newAnswerTime_);
  ++info_.sort;
  startQuestionTime(timePerQuestion - secondsSinceQuestionEnd());
  notifyScreens();
}

bool PalaceExamProxy::takeReward() {
  if (info_.isOnRank) return requestFree<TAKE_REWARD>();
  say(360014);  // 未参加殿试，不能领取奖励
  return false;
}
