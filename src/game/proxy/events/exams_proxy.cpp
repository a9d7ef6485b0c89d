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
  activities.setCounter(rules.kind, handler(this, &ExamActivityProxy::getRewardCount));
  MsgCenter::addEventListener(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE, handler(this, &ExamActivityProxy::onActivities));
}

void ExamActivityProxy::afterInitSyncData(const Message&) {
  isReady_ = true;
  state_.reset();
  onActivities();
}

void ExamActivityProxy::resetAttr() {
  info_ = {};
  mark_ = {};
  ranking_.reset();
  state_.reset();
}

// The exam has begun or ended.
void ExamActivityProxy::onActivities() {
  const ServerActivityInfo* activity = proxy<BattleActivityProxy>().getBattleActivityByType(rules_.kind);
  if (!isReady_ || !activity || state_ == activity->state) return;
  state_ = activity->state;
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
  if (question == choicesOf_) return choices_;

  choicesOf_ = question;
  Row row = ConfigDataManager::find(rules_.questions, question);
  int right = row.num("trueAnswerId");
  choices_ = {{std::string(row.text("trueAnswer")), right},
              // The wrong ones get the two ids of 1 to 3 that are left.
              {std::string(row.text("falseAnswer1")), right == 1 ? 2 : 1},
              {std::string(row.text("falseAnswer2")), right == 3 ? 2 : 3}};
  Chance::shuffle(choices_);
  return choices_;
}

ExamMark ExamActivityProxy::getMark(int sort) const { return mark_.sort == sort ? mark_ : ExamMark{}; }

std::vector<Row> ExamActivityProxy::getRewardRows() const {
  Row ranking = ConfigDataManager::find(ConfigData::CurrentRankingConfig, config().num("rankingID"));
  return ConfigDataManager::filter(rules_.rewards, {{rules_.group, ranking.num(rules_.group)}});
}

void ExamActivityProxy::setInfo(const ExamInfo& info) {
  std::vector<int> known = std::move(info_.testIds);
  const bool isNewExam = info.sort < info_.sort || (!info.testIds.empty() && info.testIds != known);
  info_ = info;
  if (info_.testIds.empty()) info_.testIds = std::move(known);  // an answer may leave them out
  if (isNewExam) mark_ = {};
}

int64_t ExamActivityProxy::secondsTo(int64_t end) { return std::max<int64_t>(0, end - Clock::now()); }
int64_t ExamActivityProxy::lateness() const { return std::max<int64_t>(0, Clock::now() - questionEnd_); }

void ExamActivityProxy::changed() {
  proxy<BattleActivityProxy>().updateRedPoint();
  MsgCenter::sendNotification(rules_.changed);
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
                         ConfigData::CIntegralRewardConfig, "integralreward", AppEvent::PROXY_PROVEXAM_SHOW_VIEW}) {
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
    changed();
  });
  onMessage<SKIP_QUESTION>(&ProvincialExamProxy::onSkipped);
}

void ProvincialExamProxy::onState(const State& answer) {
  const State::Info& told = answer.info;
  setInfo({.state = told.state,
           .nextOpenTime = told.nextOpenTime,
           .testIds = told.testIds,
           .sort = std::clamp(told.hasNum, 0, kMostQuestions) + 1,
           .integral = told.integral,
           .reward = told.hasReward});

  bool isRunning = told.state == ExamInfo::RUNNING;
  int left = isRunning ? std::max(0, told.lessTime) : 0;
  examEnd_ = Clock::now() + left;
  pushRemainTime(EXAM_END, left, GET_STATE, &ProvincialExamProxy::askState);
  awaitEnd(isRunning ? std::max(1, told.nextTime) : 0);
  changed();
}

void ProvincialExamProxy::closeAllRemainTime() {
  removeRemainTime(EXAM_END);
  removeRemainTime(QUESTION_END);
}

bool ProvincialExamProxy::start() { return request<START>(); }

// Both an answer and the end of the time lead to the next question. So only one of them is sent at a time, and each
// only counts for its own question.
bool ProvincialExamProxy::answer(int choice) {
  return info_.question() != 0 &&
         requestWithContext<ANSWER>(ExamMark{info_.sort, choice}, ProvincialAnswer{choice, info_.sort});
}

void ProvincialExamProxy::onMarked(const Marked& answer, const ExamMark& given) {
  if (answer.integral) info_.integral = *answer.integral;
  if (answer.rs < 0 || given.sort != info_.sort) return;
  mark_ = {given.sort, given.choice, answer.rs == 0};
  ++info_.sort;
  awaitEnd(config().num("answerTime"));
  changed();
}

void ProvincialExamProxy::awaitEnd(int64_t seconds) {
  if (info_.isAllOver()) seconds = 0;
  questionEnd_ = Clock::now() + seconds;
  pushRemainTime(QUESTION_END, seconds, SKIP_QUESTION, &ProvincialExamProxy::onTimeOver);
}

void ProvincialExamProxy::onTimeOver() {
  if (isOutOfStep()) {
    askState();
  } else {
    requestWithContext<SKIP_QUESTION>(ExamMark{info_.sort}, None{});
  }
}

void ProvincialExamProxy::onSkipped(const Skipped& answer, const ExamMark& skipped) {
  if (answer.integral) info_.integral = *answer.integral;
  if (skipped.sort != info_.sort) return;
  if (answer.rs == 1) awaitEnd(std::max(1, answer.time));  // by the server's clock the time isn't over yet
  if (answer.rs != 0) return;
  if (info_.sort < int(info_.testIds.size())) return askState();  // the next question runs already
  ++info_.sort;
  awaitEnd(0);
  changed();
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
                         ConfigData::CRankingRewardConfig, "rankingreward", AppEvent::PROXY_PALACEEXAM_SHOW_VIEW}) {
  auto setLeader = [this](const std::string& name, int score) {
    leader_.reset();
    if (!name.empty()) leader_ = {name, score};
  };

  onGranted<GET_STATE>([this, setLeader](const State& answer) {
    if (answer.info.first) setLeader(*answer.info.first, answer.info.firstScore);
    onState(answer);
  });
  onGranted<EXAM_BEGUN>([this](const Questions& told) {
    info_.testIds = told.testIds;
    say(360011);  // 考试开始，请认真作答
    changed();
  });
  onMessage<ANSWER>(&PalaceExamProxy::onMarked);
  onGranted<GET_RANKING>([this](const ExamRanking& ranking) {
    ranking_ = ranking;
    MsgCenter::sendNotification(AppEvent::PROXY_PALACEEXAM_RANK_UPDATE);
  });
  onGranted<TAKE_REWARD>([this] {
    info_.reward = ExamInfo::TAKEN;
    changed();
  });
  onGranted<LEADER_CHANGED>([this, setLeader](const First& told) {
    if (!told.name) return;
    setLeader(*told.name, told.score);
    changed();
  });
}

void PalaceExamProxy::resetAttr() {
  ExamActivityProxy::resetAttr();
  leader_.reset();
  lastResult_.reset();
  points_ = time_ = 0;
}

void PalaceExamProxy::onState(const State& answer) {
  const State::Info& told = answer.info;
  setInfo({.state = told.state,
           .nextOpenTime = told.nextOpenTime,
           .testIds = told.testIds,
           .sort = std::clamp(told.sort.value_or(1), 1, kMostQuestions),
           .integral = told.integral,
           .answerTime = told.answerTime,
           .reward = told.rankReard,
           .isOnRank = told.isOnRank == 1});

  points_ = time_ = 0;
  lastResult_.reset();
  if (int right = told.trueNum.value_or(-1), wrong = told.falseNum.value_or(-1); right >= 0 && wrong >= 0)
    lastResult_ = {right, wrong, std::max(0, config().num("examNum") - right - wrong)};

  bool isReady = told.state == ExamInfo::READY;
  bool isRunning = told.state == ExamInfo::RUNNING;
  pushRemainTime(EXAM_START, isReady ? std::max(1, told.waitTime) : 0, GET_STATE, &PalaceExamProxy::askState);
  awaitEnd(isRunning ? std::max(1, told.countTime) : 0);
  changed();
}

void PalaceExamProxy::closeAllRemainTime() {
  removeRemainTime(EXAM_START);
  removeRemainTime(QUESTION_END);
}

bool PalaceExamProxy::answer(int choice) {
  return info_.question() != 0 && !isAnswered() &&
         requestWithContext<ANSWER>(ExamMark{info_.sort, choice}, PalaceAnswer{choice, info_.sort});
}

void PalaceExamProxy::onMarked(const Marked& answer, const ExamMark& given) {
  if (answer.rs < 0) return;
  points_ = answer.integral;
  time_ = answer.answerTime;
  if (given.sort != info_.sort) return;  // the next question runs already
  mark_ = {given.sort, given.choice, answer.rs == 0};
  changed();
}

void PalaceExamProxy::awaitEnd(int64_t seconds) {
  if (info_.isAllOver()) seconds = 0;
  questionEnd_ = Clock::now() + seconds;
  pushRemainTime(QUESTION_END, seconds, GET_STATE, &PalaceExamProxy::onTimeOver);
}

// Everybody gets the next question at this moment.
void PalaceExamProxy::onTimeOver() {
  if (isOutOfStep()) return askState();

  int whole = config().num("answerTime");
  if (info_.isOnRank && !isAnswered()) info_.answerTime += whole;
  info_.integral = std::max(info_.integral, points_);
  info_.answerTime = std::max(info_.answerTime, time_);
  ++info_.sort;
  awaitEnd(whole - lateness());
  changed();
}

bool PalaceExamProxy::takeReward() {
  if (info_.isOnRank) return requestFree<TAKE_REWARD>();
  say(360014);  // 未参加殿试，不能领取奖励
  return false;
}
