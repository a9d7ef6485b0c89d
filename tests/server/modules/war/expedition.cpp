#include "server/modules/war/expedition.h"

#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/battle_type.h"
#include "game/proxy/war/limit_exp_proxy.h"
#include "platform/core/clock.h"
#include "server/modules/social/mail.h"

namespace {

using enum LimitExpProxy::Command;

using Power = PlayerPowerDefine;
enum { NOT_HERE = -1, NO_FIGHTS = -2, SWEEPS = -3, NO_RETURNS = -4, NOTHING_WON = -5 };
constexpr int kEnergyToReturn = 5;

// The highest stage that each of the others has won, the strongest first.
int gradeOf(size_t place) { return std::max(1, 29 - int(place)); }

std::vector<RewardItem> rewardsOf(Row stage) {
  std::vector<RewardItem> all = {{GamePowerConfig::Resource, Power::POWER_exp, stage.num("exp")}};
  if (const auto& drops = stage.cells<RewardItem>("rewardshow"); !drops.empty()) all.push_back(drops[0]);
  Row layer = ConfigDataManager::table(ConfigData::XiyuSpConfig).find({{"layer", stage.num("sort")}});
  if (layer) append(all, fixedRewards(layer.cells<int>("reward")));
  return all;
}

}  // namespace

// A newcomer begins at the first stage.
Expedition::Expedition(World& world) : world_(world) {
  constexpr int experienced = 20;  // the level from which a player is no newcomer
  if (world.player.attr(Power::POWER_level) < experienced) {
    stage_ = 1;
    best_ = 0;
  }
  addRules();
}

std::vector<Row> Expedition::stages() {
  return ConfigDataManager::filter(ConfigData::AdventureEventConfig, {{"chapter", LimitExpProxy::ADVENTURE}});
}

int Expedition::sweepLeft() const {
  if (!sweepStart_) return 0;
  int64_t end = sweepStart_ + int64_t(best_ - sweepFrom_ + 1) * secondsAStage;
  return int(std::max<int64_t>(0, end - world_.now()));
}

int Expedition::stageNow() const {
  if (!sweepStart_) return stage_;
  const int swept = int((world_.now() - sweepStart_) / secondsAStage);
  return std::min(best_ + 1, sweepFrom_ + swept);
}

int Expedition::check(int stage) const {
  if (sweepStart_) return SWEEPS;
  if (toFight().num("ID") != stage) return NOT_HERE;
  return today().fights > 0 ? 0 : NO_FIGHTS;
}

Json Expedition::fight(const Json& request) {
  Row stage = toFight();
  constexpr int unharmed = 2;  // FightControlConfig has no losses for this branch
  const FightOrder order{
      .type = BattleType::explore,
      .subtype = unharmed,
      .left = playersArmy(world_, request["infos"], stage.num("heroBattle") != 0 ? Heroes::LEAD : Heroes::STAY),
      .right = monsters(stage.num("monstergroup")),
      .rewards = rewardsOf(stage)};

  return showFight(world_, order, request, [this](const FightResult& result) {
    const bool leadsOn = result.won && !isAtEnd();  // else the last stage could be won all day long
    if (leadsOn) {
      best_ = std::max(best_, stage_);
      ++stage_;
    } else {
      --today().fights;
    }
  });
}

Json Expedition::state() const {
  auto idOf = [this](int stage) { return stage < 1 ? 0 : stages()[size_t(std::min(stage, last()) - 1)].num("ID"); };
  Json ranks = Json::array();
  auto enter = [&ranks](const Cast::Person& person, int grade) {
    ranks.push_back({{"index", ranks.size() + 1}, {"name", person.name}, {"fight", person.capacity}, {"grade", grade}});
    return int(ranks.size());
  };

  const auto others = world_.cast.byPower();
  int own = 0;
  for (size_t i = 0; i < others.size(); ++i) {
    int grade = gradeOf(i);
    if (!own && grade <= best_) own = enter(world_.cast.self(), best_);
    enter(*others[i], grade);
  }

  return {{"rs", 0},
          {"id", idOf(stageNow())},
          {"maxId", idOf(best_)},
          {"ismop", sweepLeft() > 0 ? 1 : 0},
          {"moptime", sweepLeft()},
          {"atEnd", int(!sweepStart_ && isAtEnd())},
          {"fightCount", today().fights},
          {"backCount", today().returns},
          {"myIndexInfo", {{"index", own}, {"grade", best_}}},
          {"allIndexInfo", ranks},
          {"firstPass", first_},
          {"nearPass", latest_}};
}

std::vector<RewardItem> Expedition::endSweep() {
  std::vector<RewardItem> all;
  int reached = stageNow();
  for (int stage = sweepFrom_; stage < reached; ++stage) append(all, rewardsOf(stages()[size_t(stage - 1)]));
  stage_ = reached;
  sweepStart_ = 0;
  return summedUp(all);
}

void Expedition::mailSweep() {
  if (!sweepStart_ || sweepLeft() > 0) return;
  const std::string stage = std::to_string(best_);
  mailPrizes(world_, "扫荡收获", "主公的部队已扫荡至第" + stage + "关，沿途所获尽在于此。", endSweep());
}

// The first player who has come through, days ago, and then the latest ones.
void Expedition::addReplays() {
  constexpr int hour = 3600;
  constexpr int hoursAgo[] = {75, 2, 9, 26};
  auto people = world_.cast.byPower();
  for (size_t i = 0; i < std::min(std::size(hoursAgo), people.size()); ++i) {
    Row stage = stages()[size_t(gradeOf(i)) - 1];
    FightResult result = ::fight(
        {.type = BattleType::explore, .left = typicalArmy(*people[i]), .right = monsters(stage.num("monstergroup"))});

    Json pass{{"name", people[i]->name},
              {"lv", people[i]->level},
              {"time", TimeUtils::setTimestampToString(Clock::now() - hoursAgo[i] * hour)},
              {"battleId", keepReport(world_, result)}};
    if (i == 0) {
      first_ = pass;
    } else {
      latest_.push_back(pass);
    }
  }
}

void Expedition::addRules() {
  world_.beforeLogin.push_back([this] { mailSweep(); });
  world_.atLogin["mopptime"] = [this] { return sweepStart_ ? Json(sweepLeft()) : Json(); };
  world_.atLogin["actorInfo/fightCount"] = [this] { return today().fights; };
  world_.atLogin["actorInfo/backCount"] = [this] { return today().returns; };

  world_.on(GET_STATE, [this](const Json&) {
    if (first_.is_null()) addReplays();
    mailSweep();
    return state();
  });
  world_.on(GO_BACK, [this](const Json&) {
    if (sweepStart_) return Json{{"rs", SWEEPS}};
    if (today().returns <= 0 || world_.player.attr(Power::POWER_energy) < kEnergyToReturn)
      return Json{{"rs", NO_RETURNS}};

    world_.player.add(Power::POWER_energy, -kEnergyToReturn);
    --today().returns;
    stage_ = 1;
    return Json{{"rs", 0}};
  });

  world_.on(START_SWEEP, [this](const Json&) {
    if (sweepStart_) return Json{{"rs", SWEEPS}};
    if (stage_ > best_) return Json{{"rs", NOTHING_WON}};
    sweepStart_ = world_.now();
    sweepFrom_ = stage_;
    return Json{{"rs", 0}};
  });
  world_.on(STOP_SWEEP, [this](const Json&) {
    if (!sweepStart_) return Json{{"rs", NOTHING_WON}};
    auto rewards = endSweep();
    world_.player.won(rewards);
    return Json{{"rs", 0}, {"rewards", rewards}};
  });
  world_.on(GET_SWEEP_TIME, [this](const Json&) {
    constexpr int noSweep = -1;
    const int left = sweepStart_ ? sweepLeft() : noSweep;
    mailSweep();
    return Json{{"rs", 0}, {"moptime", left}};
  });
}
