// The imperial exams. In the province the player begins when he likes and has half a minute for each question. In the
// palace everybody gets the same question at the same time, and the lead changes from one to the next.
#include <algorithm>
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/exams_proxy.h"
#include "server/ranking.h"

namespace {

enum Refusal { NOT_NOW = -1, TOO_LATE = -2, NOTHING = -3, TOO_LOW = -4 };
constexpr int kProvincial = int(ServerAction::PROVINCIAL_EXAM);
constexpr int kPalace = int(ServerAction::PALACE_EXAM);

Row rulesOf(TableName exam) { return ConfigDataManager::find(exam, 1); }

// Draws other questions for each exam, the same for everybody.
std::vector<int> draw(TableName questions, int count, int exam) {
  std::vector<int> all;
  for (Row row : ConfigDataManager::table(questions)) all.push_back(row.num("ID"));
  std::ranges::rotate(all, all.begin() + exam * 7 % int(all.size()));
  all.resize(std::min(all.size(), size_t(count)));
  return all;
}

// Whether a rival knows the answer to a question: to about six of ten.
bool knows(const std::string& name, int question) {
  return std::hash<std::string>{}(name + std::to_string(question)) % 10 < 6;
}

// How many seconds the rival takes for it: 3 to 13.
int timeFor(const std::string& name, int question) {
  return 3 + int(std::hash<std::string>{}(std::to_string(question) + name) % 11);
}

// A player who sits the exam. Of two with the same points the quicker one is better.
struct Sitter {
  std::string name = {};
  int points = 0;
  int time = 0;   // how many seconds he has taken
  int rank = -1;  // -1: he has no points, and so no place
};
using Sitters = std::vector<Sitter>;

Sitters ranked(Sitters all) {
  std::erase_if(all, [](const Sitter& sitter) { return sitter.points == 0; });
  std::ranges::stable_sort(all, {}, [](const Sitter& sitter) { return std::pair(-sitter.points, sitter.time); });
  for (size_t i = 0; i < all.size(); ++i) all[i].rank = int(i) + 1;
  return all;
}

Sitter ownOf(const World& world, const Sitters& all) {
  auto own = std::ranges::find(all, world.player.name(), &Sitter::name);
  return own == all.end() ? Sitter{} : *own;
}

Json rankingOf(const World& world, const Sitters& all) {
  Json list = Json::array();
  for (const Sitter& sitter : all)
    list.push_back({{"rank", sitter.rank}, {"name", sitter.name}, {"time", sitter.time}, {"value", sitter.points}});
  Sitter own = ownOf(world, all);
  return {{"rs", 0}, {"infos", list}, {"myInfo", {{"rank", own.rank}, {"vlaue", own.points}}}};
}

// In the province each right answer in a row brings more than the one before it, up to twice as much.
int mark(bool isRight, int& inARow) {
  Row rules = rulesOf(ConfigData::JuniorExamConfig);
  const int usual = rules.num("trueIntegral");
  if (!isRight) {
    inARow = 0;
    return rules.num("falseIntegral");
  }
  const int more = rules.num("repeatTrueIntegral") * inARow;
  ++inARow;
  return std::min(usual + more, 2 * usual);
}

class ProvincialExam {
 public:
  explicit ProvincialExam(World& world) : world_(world) {}

  void open(bool isOpen) {
    if (!isOpen) return finish();
    if (reward_ == ExamInfo::WAITS) mailUntaken(world_, "乡试", prizes());
    ++exam_;
    state_ = ExamInfo::READY;
    done_ = points_ = inARow_ = reward_ = 0;
    questions_.clear();
    opened_ = world_.now();
  }

  Json state() {
    goOn();
    Json info{{"state", state_},     {"nextOpenTime", nextOpening(world_, kProvincial)},
              {"hasNum", done_},     {"testIds", questions_},
              {"integral", points_}, {"hasReward", reward_}};
    if (state_ == ExamInfo::RUNNING) {
      info["lessTime"] = opened_ + rules().num("totalTime") - world_.now();
      info["nextTime"] = left();
    }
    return {{"rs", 0}, {"info", info}};
  }

  Json start() {
    if (state_ != ExamInfo::READY) return {{"rs", NOT_NOW}};
    if (world_.player.attr(PlayerPowerDefine::POWER_level) < rules().num("openLv")) return {{"rs", TOO_LOW}};
    state_ = ExamInfo::RUNNING;
    world_.player.did(Player::SIT_EXAM, 0);
    questions_ = draw(ConfigData::JuniorQuConfig, rules().num("examNum"), exam_);
    begun_ = asked_ = world_.now();
    return {{"rs", 0}, {"testIds", questions_}};
  }

  Json answer(const Json& request) {
    goOn();
    if (state_ != ExamInfo::RUNNING) return {{"rs", NOT_NOW}};
    if (request["sort"] != done_ + 1) return {{"rs", TOO_LATE}};

    Row question = ConfigDataManager::find(ConfigData::JuniorQuConfig, questions_[size_t(done_)]);
    bool isRight = request["answer"] == question.num("trueAnswerId");
    points_ += mark(isRight, inARow_);
    next();
    return {{"rs", isRight ? 0 : 1}, {"integral", points_}};
  }

  // By the client's clock the time for a question is over. If the server's leaves some of it, the client has to wait.
  Json endQuestion() {
    int before = done_;
    goOn();
    if (state_ == ExamInfo::RUNNING && done_ == before && left() > 0) return {{"rs", 1}, {"time", left()}};
    return {{"rs", 0}, {"integral", points_}};
  }

  Json ranking() const {
    Sitters all{{world_.player.name(), points_, int(asked_ - begun_)}};
    const int64_t since = opened_ == 0 ? 0 : world_.now() - opened_;
    for (const Cast::Person& person : world_.cast.others()) {
      Sitter& sitter = all.emplace_back(person.name);
      int inARow = 0;
      for (int i = 0; i < rules().num("examNum") && sitter.time + timeFor(person.name, i) <= since; ++i) {
        sitter.time += timeFor(person.name, i);
        sitter.points += mark(knows(person.name, i), inARow);
      }
    }
    return rankingOf(world_, ranked(all));
  }

  int takeReward() {
    if (reward_ != ExamInfo::WAITS) return NOTHING;
    world_.player.add(prizes());
    reward_ = ExamInfo::TAKEN;
    return 0;
  }

 private:
  std::vector<RewardItem> prizes() const {
    int group =
        ConfigDataManager::find(ConfigData::CurrentRankingConfig, rules().num("rankingID")).num("integralreward");
    for (Row band : ConfigDataManager::filter(ConfigData::CIntegralRewardConfig, {{"integralreward", group}}))
      if (points_ >= band.num("integral1") && points_ <= band.num("integral2")) return band.cells<RewardItem>("reward");
    return {};
  }

  int64_t left() const { return asked_ + rules().num("answerTime") - world_.now(); }
  void next() {
    asked_ = world_.now();
    ++done_;
    if (done_ == int(questions_.size())) finish();
  }

  // Passes over questions whose time has run out without an answer.
  void goOn() {
    while (state_ == ExamInfo::RUNNING && left() <= 0) {
      int64_t end = asked_ + rules().num("answerTime");
      inARow_ = 0;
      next();
      asked_ = end;
    }
  }

  void finish() {
    if (state_ == ExamInfo::RUNNING && points_ > 0) reward_ = ExamInfo::WAITS;
    state_ = ExamInfo::ENDED;
  }

  World& world_;
  // Looked up each time: the client may load its tables anew.
  static Row rules() { return rulesOf(ConfigData::JuniorExamConfig); }

  int exam_ = 0;  // how many exams there have been
  int state_ = ExamInfo::CLOSED;
  int done_ = 0;  // how many questions are over
  int points_ = 0;
  int inARow_ = 0;  // right answers since the last wrong one
  int reward_ = 0;  // ExamInfo::WAITS or TAKEN; 0: there is none
  std::vector<int> questions_;
  int64_t opened_ = 0, begun_ = 0;  // when the exam was opened, and when the player began
  int64_t asked_ = 0;               // when the present question was asked
};

class PalaceExam {
 public:
  explicit PalaceExam(World& world) : world_(world) {}

  void open(bool isOpen) {
    constexpr int waits = 30;
    if (!isOpen) return;
    if (reward_ == ExamInfo::WAITS) mailUntaken(world_, "殿试", prizes());

    ++exam_;
    state_ = ExamInfo::READY;
    points_ = time_ = reward_ = right_ = wrong_ = answered_ = sort_ = 0;
    questions_ = draw(ConfigData::SeniorQuConfig, rules().num("examNum"), exam_);
    isInHall_ = false;
    opened_ = world_.now();
    asked_ = opened_ + waits;

    world_.after(waits, [this] {
      state_ = ExamInfo::RUNNING;
      if (isAdmitted() && isInHall_) world_.push(PalaceExamProxy::EXAM_BEGUN, {{"rs", 0}, {"testIds", questions_}});
      next();
    });
  }

  // The client asks as soon as the exam is announced, and again when the player comes to sit it.
  Json state() {
    if (state_ == ExamInfo::READY && world_.now() > opened_) isInHall_ = true;
    Json info{{"state", state_},
              {"nextOpenTime", nextOpening(world_, kPalace)},
              {"isOnRank", int(isAdmitted())},
              {"testIds", questions_},
              {"sort", std::max(1, sort_)},
              {"integral", points_},
              {"answerTime", time_},
              {"rankReard", reward_},
              {"first", first_.name},
              {"firstScore", first_.points}};

    if (state_ == ExamInfo::READY) info["waitTime"] = asked_ - world_.now();
    if (state_ == ExamInfo::RUNNING) info["countTime"] = left();
    if (state_ == ExamInfo::ENDED) {
      info["trueNum"] = right_;
      info["falseNum"] = wrong_;
    }

    return {{"rs", 0}, {"info", info}};
  }

  Json answer(const Json& request) {
    if (state_ != ExamInfo::RUNNING || !isAdmitted()) return {{"rs", NOT_NOW}};
    if (request["sort"] != sort_ || answered_ == sort_) return {{"rs", TOO_LATE}};

    if (answered_ == 0) world_.player.did(Player::SIT_PALACE_EXAM, 0);
    answered_ = sort_;

    int64_t used = rules().num("answerTime") - left();
    Row question = ConfigDataManager::find(ConfigData::SeniorQuConfig, questions_[size_t(sort_) - 1]);
    bool isRight = request["result"] == question.num("trueAnswerId");
    if (isRight) {
      ++right_;
      points_ += pointsFor(int(used));
    } else {
      ++wrong_;
    }

    time_ += int(used);
    return {{"rs", isRight ? 0 : 1}, {"integral", points_}, {"answerTime", time_}};
  }

  Json ranking() const { return rankingOf(world_, results()); }
  int takeReward() {
    if (reward_ != ExamInfo::WAITS) return NOTHING;
    world_.player.add(prizes());
    reward_ = ExamInfo::TAKEN;
    return 0;
  }

 private:
  bool isAdmitted() const {  // a player whose level is too low for the ranking has nothing to win
    Row ranking = ConfigDataManager::find(ConfigData::CurrentRankingConfig, rules().num("rankingID"));
    return world_.player.attr(PlayerPowerDefine::POWER_level) >= ranking.num("levelcondition");
  }
  static int pointsFor(int seconds) { return 10 + (rules().num("answerTime") - seconds) / 3; }
  int64_t left() const { return asked_ + rules().num("answerTime") - world_.now(); }
  Sitters results() const {
    Sitters all{{world_.player.name(), points_, time_}};
    for (const Cast::Person& person : world_.cast.others()) {
      Sitter& sitter = all.emplace_back(person.name);
      for (int sort = 1; sort < sort_; ++sort) {
        const int question = exam_ * 100 + sort;  // rivals know other answers in the next exam
        const int seconds = timeFor(person.name, question);
        sitter.time += seconds;
        if (knows(person.name, question)) sitter.points += pointsFor(seconds);
      }
    }
    return ranked(all);
  }

  std::vector<RewardItem> prizes() const { return prizesOf(rules().num("rankingID"), ownOf(world_, results()).rank); }

  void next() {
    if (answered_ != sort_) time_ += rules().num("answerTime");
    ++sort_;
    asked_ = world_.now();

    const Sitters all = results();
    Sitter best = all.empty() ? Sitter{} : all.front();
    if (best.name != first_.name || best.points != first_.points)
      world_.push(PalaceExamProxy::LEADER_CHANGED, {{"rs", 0}, {"name", best.name}, {"score", best.points}});
    first_ = best;

    if (sort_ <= int(questions_.size())) {
      world_.after(rules().num("answerTime"), [this] { next(); });
      return;
    }
    state_ = ExamInfo::ENDED;
    if (!prizes().empty()) reward_ = ExamInfo::WAITS;
  }

  World& world_;
  static Row rules() { return rulesOf(ConfigData::SeniorExamConfig); }

  int exam_ = 0;  // how many exams there have been
  int state_ = ExamInfo::CLOSED;
  int sort_ = 0;  // the number of the present question, from 1 on
  int points_ = 0;
  int time_ = 0;      // how many seconds the player has taken
  int reward_ = 0;    // ExamInfo::WAITS or TAKEN; 0: there is none
  int answered_ = 0;  // the number of the question that he has answered last
  int right_ = 0, wrong_ = 0;
  bool isInHall_ = false;
  std::vector<int> questions_;
  int64_t opened_ = 0, asked_ = 0;  // when the exam was opened and the present question asked
  Sitter first_;
};

}  // namespace

void addExamRules(World& world) {
  auto junior = std::make_shared<ProvincialExam>(world);
  world.onActivity[kProvincial].push_back([junior](bool isOpen) { junior->open(isOpen); });
  world.on(ProvincialExamProxy::GET_STATE, [junior](const Json&) { return junior->state(); });
  world.on(ProvincialExamProxy::START, [junior](const Json&) { return junior->start(); });
  world.on(ProvincialExamProxy::ANSWER, [junior](const Json& request) { return junior->answer(request); });
  world.on(ProvincialExamProxy::GET_RANKING, [junior](const Json&) { return junior->ranking(); });
  world.on(ProvincialExamProxy::TAKE_REWARD, [junior](const Json&) { return Json{{"rs", junior->takeReward()}}; });
  world.on(ProvincialExamProxy::SKIP_QUESTION, [junior](const Json&) { return junior->endQuestion(); });

  auto senior = std::make_shared<PalaceExam>(world);
  world.onActivity[kPalace].push_back([senior](bool isOpen) { senior->open(isOpen); });
  world.on(PalaceExamProxy::GET_STATE, [senior](const Json&) { return senior->state(); });
  world.on(PalaceExamProxy::ANSWER, [senior](const Json& request) { return senior->answer(request); });
  world.on(PalaceExamProxy::GET_RANKING, [senior](const Json&) { return senior->ranking(); });
  world.on(PalaceExamProxy::TAKE_REWARD, [senior](const Json&) { return Json{{"rs", senior->takeReward()}}; });
}
