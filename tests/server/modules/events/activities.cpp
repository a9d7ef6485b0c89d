#include "server/activities.h"

#include "framework/config_data_manager.h"
#include "game/global_config.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "server/modules/events/turns.h"
#include "server/modules/player/gifts.h"
#include "server/modules/player/honours.h"
#include "server/ranking.h"

namespace {

using enum ActivityProxy::Command;

using Effect = ActivityInfo::Effect;
using Button = ActivityInfo::Button;
enum Refusal { SHORT = -1, ENDED = -2, TAKEN = -3, NEEDS_VIP = -4 };

constexpr int kBegun = 1;  // `rs` of the lists of what has begun: there 0 means "not yet"

// The large buttons of an activity. The first one often leads to another screen.
constexpr size_t kInvestButton = 1, kRankButton = 1;

std::vector<RewardItem> pricesOf(const Json& row) {
  std::vector<RewardItem> all;
  for (const Json& price : row.value("disprice", Json::array()))
    all.push_back({price["power"], price["typeId"], price["num"]});
  return all;
}

std::vector<RewardItem> rewardsOf(const Json& row) {
  std::vector<RewardItem> all;
  for (const Json& reward : row.value("rewards", Json::array()))
    all.push_back({reward["power"], reward["typeid"], reward["num"]});
  return all;
}

void setButton(Json& activity, size_t button, int type) {
  constexpr const char* names[] = {"", "立刻前往", "立刻领取", "已领取", "立刻购买"};  // by Button::Type
  if (button < activity["buttons"].size()) activity["buttons"][button].update({{"type", type}, {"name", names[type]}});
}

// The player's place among all others. A newcomer is paid for it when he has been here for a day.
void rankByPower(const World& world, Json& activity) {
  constexpr int64_t aDay = 86'400;
  constexpr int grown = 20;  // the level from which he is no newcomer
  const Player& player = world.player;
  int64_t own = player.attr(PlayerPowerDefine::POWER_highestCapacity);
  int place =
      1 + int(std::ranges::count_if(world.cast.others(), [own](const auto& person) { return person.capacity > own; }));

  activity["already"] = place;
  if (activity["buttons"][kRankButton]["type"] == Button::TAKEN) return;

  bool isNew = player.attr(PlayerPowerDefine::POWER_level) < grown &&
               world.now() - player.info.value("roleCreateTime", int64_t{0}) < aDay;
  setButton(activity, kRankButton, isNew ? Button::GONE : Button::REWARD);

  constexpr int lastOfRow[] = {1, 2, 3, 10, 50, 100};  // the last place that each row rewards
  int before = 0;
  for (size_t i = 0; i < std::min(std::size(lastOfRow), activity["effectInfos"].size()); ++i) {
    bool isHis = before < place && place <= lastOfRow[i];
    activity["effectInfos"][i]["rewardState"] = int(isHis && !isNew);
    before = lastOfRow[i];
  }
}

Json recordsOf(const LimitActivity& activity) {
  Json record = activity.records();
  return record.is_array() ? record : Json::array({record});
}

// These gifts go by the same days as the daily ones. When the world begins, those of earlier days have been taken, or
// wait, as the daily ones do. Today's comes with the login.
void passDays(Json& gifts, Json& rows) {
  const int days = gifts["allDay"];  // 0: all of them are over
  const Json& waiting = gifts["canGet"];
  for (Json& row : rows) {
    const int day = row["sort"];
    if (days > 0 && day >= days) return;
    row["iscanget"] = std::ranges::find(waiting, Json(day)) == waiting.end() ? Effect::TAKEN : Effect::REWARD;
  }
}

// Some activities are over for a player who has taken everything.
bool isDone(const Json& info) {
  auto isOpen = [](const Json& row) {
    int state = row["iscanget"];
    return state == Effect::REWARD || state == Effect::OFFER || state == Effect::AHEAD;
  };
  auto canPress = [](const Json& button) { return button["type"] == Button::REWARD || button["type"] == Button::BUY; };
  return info.value("endjudge", 0) == 1 && std::ranges::none_of(info["effectInfos"], isOpen) &&
         std::ranges::none_of(info["buttons"], canPress);
}

struct Today {
  std::map<int, Json> infos;  // activities that begin anew each day
  int64_t online = 0;         // seconds online until the last login
};

int invest(Player& player, Json& fund) {
  constexpr int investment = 500, vipLevelNeeded = 2;
  if (player.attr(PlayerPowerDefine::POWER_vipLevel) < vipLevelNeeded) return NEEDS_VIP;
  if (!player.payGold(investment)) return SHORT;
  for (size_t i = 0; i < fund["buttons"].size(); ++i)
    if (fund["buttons"][i]["type"] == Button::REWARD) setButton(fund, i, Button::GONE);
  return 0;
}

// The bar of a recharge shows the way to the next reward.
void aimHigher(Json& activity) {
  if (activity["uitype"] != ActivityInfo::RECHARGE) return;
  for (const Json& row : activity["effectInfos"]) {
    activity["total"] = row["condition1"];
    if (row["condition1"] > activity["already"]) return;
  }
}

}  // namespace

Activities::Activities(World& world) : world_(world) {
  for (Json& activity : world.data.activities) {
    if (activity["info"]["uitype"] == ActivityInfo::FIRST_RECHARGE) {
      Json& gift = activity["info"]["effectInfos"][0];
      gift["rewards"] = Json::array();  // as the recharge page promises
      for (const RewardItem& reward : GlobalConfig::FirstRechargeReward) gift["rewards"].push_back(reward);
      if (world.player.attr(PlayerPowerDefine::POWER_vipExp) == 0) continue;
      gift["iscanget"] = int(Effect::TAKEN);  // whoever has paid before has taken it
      setButton(activity["info"], 0, Button::TAKEN);
    } else if (activity.contains("byLogin")) {
      passDays(world.player.part(DAILY_GIFTS), activity["info"]["effectInfos"]);
    }
  }

  for (Json& activity : world.data.activities) {
    activity["start"] = world.now() + activity.value("opens", 0);
    if (activity.contains("lasts")) awaitEnd(activity);
  }

  addRegularRules();
  addLimitedRules();
}

// ---- regular ones

Json& Activities::infoOf(Json& activity) const {
  if (activity["info"]["uitype"] == ActivityInfo::RANKING) rankByPower(world_, activity["info"]);
  Json& info = activity["info"];
  if (info.value("resettime", 0) != 1) return info;
  Json& today = world_.player.today.of<Today>().infos[info["activityId"]];
  if (today.is_null()) today = info;
  return today;
}

int64_t Activities::onlineTime() const {
  const Period& today = world_.player.today;
  return world_.player.today.of<Today>().online + world_.now() - std::max(login_, today.since());
}

// Each day with a login brings the next reward of the activities that go `byLogin`.
void Activities::countLogin() {
  std::vector<int> changed;
  for (Json& activity : world_.data.activities) {
    if (!activity.contains("byLogin")) continue;
    Json* next = activity["info"]["effectInfos"].lookUp("iscanget", Effect::AHEAD);
    if (!next) continue;
    (*next)["iscanget"] = Effect::REWARD;
    changed.push_back(activity["info"]["activityId"]);
  }
  tell(changed);
}

Json Activities::told(Json& activity) const {
  Json info = infoOf(activity);
  for (Json& row : info["effectInfos"])
    if (row.value("conditiontype", 0) == Effect::ONLINE_TODAY) row["condition1"] = onlineTime();
  if (activity.contains("lasts")) {
    const int64_t start = activity["start"];
    const int64_t end = endOf(activity);
    info.update({{"startTime", start}, {"endTime", end}, {"lestime", std::max<int64_t>(1, end - world_.now())}});
  }
  return info;
}

Json* Activities::find(int activityId) {
  for (Json& activity : world_.data.activities)
    if (activity["info"]["activityId"] == activityId && !isWithdrawn(activityId)) return &infoOf(activity);
  return nullptr;
}

bool Activities::isWithdrawn(int activityId) const {
  for (const Json& activity : world_.data.activities)
    if (activity["info"]["activityId"] == activityId) return !isListed(activity);
  for (const Running& activity : limited_) {
    if (activity.activityId == activityId)
      return world_.now() < activity.start || world_.now() >= activity.end + shownOver;
  }
  return true;
}

int64_t Activities::endOf(const Json& activity) {
  return activity["start"].get<int64_t>() + activity["lasts"].get<int64_t>();
}

bool Activities::isListed(const Json& activity) const {
  return activity["start"] <= world_.now() && (!activity.contains("lasts") || world_.now() < endOf(activity)) &&
         !isDone(activity["info"]);
}

Json Activities::listed() {
  Json all = Json::array();
  for (Json& activity : world_.data.activities)
    if (isListed(activity)) all.push_back(told(activity));
  return all;
}

// Mails the player the reward for his place, if he was online while the ranking ran and hasn't taken it.
void Activities::closeRegular(Json& activity) {
  const Json& info = infoOf(activity);
  for (const Json& row : info["effectInfos"])
    if (row.value("rewardState", 0) == 1 && activity["start"] <= heard_)
      mailUntaken(world_, info["name"], rewardsOf(row));
}

// A day after its end a regular activity comes round again, as it was at first.
void Activities::awaitEnd(Json& activity) {
  constexpr int64_t aDay = 86'400;
  world_.after(endOf(activity) - world_.now(), [this, &activity, first = activity["info"]] {
    closeRegular(activity);
    activity["info"] = first;
    world_.player.today.of<Today>().infos.erase(first["activityId"]);
    activity["start"] = world_.now() + aDay;
    awaitEnd(activity);

    Json all{{"rs", 0}, {"activitys", listed()}};
    sayNext(all, REGULAR);
    world_.pushState(RegularActivities::REGULAR_LIST, all);
  });
}

void Activities::sayNext(Json& answer, Kind kind, const std::string& prefix) const {
  int id = 0;
  int64_t next = 0;
  auto consider = [&](int activityId, int64_t start) {
    if (start > world_.now() && (next == 0 || start < next)) {
      next = start;
      id = activityId;
    }
  };

  if (kind == LIMITED) {
    for (const Running& activity : limited_)
      consider(activity.activityId, isListed(activity) ? activity.end + shownOver + rests : activity.start);
  } else {
    for (const Json& activity : world_.data.activities) consider(activity["info"]["activityId"], activity["start"]);
  }

  answer[prefix + "Id"] = id;
  answer[prefix + "Time"] = id == 0 ? 0 : next - world_.now();
}

void Activities::addRegularRules() {
  world_.player.sources.push_back([this](Player::Bonuses& sum) {
    for (const Json& activity : world_.data.activities) {
      if (activity.contains("raises") && isListed(activity))
        for (const Json& raise : activity["raises"]) sum[raise[0]] += raise[1].get<int>();
    }
  });

  // The player's phone may fall asleep without closing the link: then he was online until he was last heard.
  world_.whileAway.push_back([this] {
    int64_t& before = world_.player.today.of<Today>().online;
    before += std::max<int64_t>(0, heard_ - std::max(login_, world_.player.today.since()));
    login_ = world_.now();
  });

  world_.beforeLogin.push_back([this] { login_ = heard_ = world_.now(); });
  world_.afterEach.push_back([this] { payRisen(); });
  world_.onFirstToday.push_back([this] { countLogin(); });
  world_.onDayOver.push_back([this] { endDay(); });

  world_.atLogin["activitys"] = [this] { return listed(); };
  world_.atLogin["actorInfo/totalOnlineTime"] = [this] { return onlineTime(); };
  for (std::string next : {"nextOpen", "nextLimtOpen"}) {
    for (std::string what : {"Id", "Time"}) {
      world_.atLogin["actorInfo/" + next + what] = [this, next, what] {
        Json answer;
        sayNext(answer, next == "nextLimtOpen" ? LIMITED : REGULAR, next);
        return answer[next + what];
      };
    }
  }

  world_.on(RegularActivities::BEGUN, [this](const Json&) {
    Json answer{{"rs", kBegun}, {"activityInfo", listed()}};
    sayNext(answer, REGULAR);
    return answer;
  });
  world_.on(ListedActivities::CHECK_END, [this](const Json& request) {
    Json gone = Json::array();
    for (int id : request["checkActivityIds"])
      if (isWithdrawn(id)) gone.push_back(id);
    return Json{{"activityIds", gone}};
  });

  auto payForTime = [this](int condition) {  // yields the time in seconds
    int64_t seconds = onlineTime();
    for (Json& activity : world_.data.activities) {
      for (Json& row : infoOf(activity)["effectInfos"]) {
        if (row.value("conditiontype", 0) == condition && row["iscanget"] == Effect::AHEAD &&
            row["condition2"] <= seconds)
          row["iscanget"] = Effect::REWARD;
      }
    }
    return seconds;
  };
  world_.on(GET_ONLINE_TIME,
            [payForTime](const Json&) { return Json{{"rs", 0}, {"totalOnlineTime", payForTime(Effect::ONLINE)}}; });
  world_.on(GET_ONLINE_TIME_TODAY, [payForTime](const Json& request) {
    return Json{{"rs", 0}, {"activityId", request["activityId"]}, {"time", payForTime(Effect::ONLINE_TODAY)}};
  });

  world_.on(GET_RANKS, [this](const Json&) {
    Json ranks = Json::array();
    for (Json& activity : world_.data.activities) {
      if (const Json& info = infoOf(activity); info["uitype"] == ActivityInfo::RANKING)
        ranks.push_back({{"activityid", info["activityId"]}, {"rank", info["already"]}});
    }
    return Json{{"rs", 0}, {"activityRankInfo", ranks}};
  });

  world_.on(CLAIM, [this](const Json& request) { return claim(request); });
}

Json Activities::claim(const Json& request) {
  Json* activity = find(request["activityId"]);
  if (!activity) return {{"rs", ENDED}};

  int kind = (*activity)["uitype"];
  int sort = request["sort"];
  Json done{{"rs", 0}, {"activityId", request["activityId"]}, {"effectId", request["effectId"]}};
  if (kind == ActivityInfo::INVESTMENT && sort < 0) {
    const int rs = invest(world_.player, *activity);
    return rs == 0 ? done : Json{{"rs", rs}};
  }

  // In a ranking the player's own place counts, which may be another one than when he last heard of it.
  Json& rows = (*activity)["effectInfos"];
  Json* row = kind == ActivityInfo::RANKING ? rows.lookUp("rewardState", 1) : rows.lookUp("sort", sort);
  if (!row) return {{"rs", TAKEN}};

  // Some rewards are taken with a large button, not in their rows: `rewardState` marks the row that it gives. The gift
  // for joining a legion can be taken in both ways.
  const bool isOnlyOnButton = kind == ActivityInfo::FIRST_RECHARGE || kind == ActivityInfo::RANKING;
  if ((*row)["iscanget"] == Effect::OFFER) {
    if ((*row)["limit"] >= (*row)["totalLimit"]) return {{"rs", TAKEN}};
    if (!world_.player.pay(pricesOf(*row))) return {{"rs", SHORT}};
    (*row)["limit"] = int((*row)["limit"]) + 1;
  } else if ((*row)["iscanget"] == Effect::REWARD || (isOnlyOnButton && row->value("rewardState", 0) == 1)) {
    if (kind != ActivityInfo::RANKING) (*row)["iscanget"] = Effect::TAKEN;  // in a ranking the button tells it
    const bool isOnButton = isOnlyOnButton || (*row)["rewardState"] == 1;
    (*row)["rewardState"] = 0;
    if (isOnButton) setButton(*activity, kind == ActivityInfo::RANKING ? kRankButton : 0, Button::TAKEN);
  } else {
    return {{"rs", TAKEN}};
  }

  world_.player.add(rewardsOf(*row));
  world_.player.did(Player::TAKE_GIFT, request["activityId"]);
  return done;
}

// Tells a player who is no newcomer any more that he can take the reward for his place.
void Activities::tellOfPlace(Json& ranking) {
  if (ranking["info"]["buttons"][kRankButton]["type"] != Button::GONE) return;
  const Json& rankedNow = infoOf(ranking);
  const int id = rankedNow["activityId"];
  if (rankedNow["buttons"][kRankButton]["type"] == Button::REWARD && !isWithdrawn(id)) tell({id});
}

// What a player gets for having risen. The fund pays only if he has invested, the gifts for levels are for everybody.
void Activities::payRisen() {
  int64_t level = world_.player.attr(PlayerPowerDefine::POWER_level);
  for (Json& activity : world_.data.activities) {
    Json& info = activity["info"];
    if (info["uitype"] == ActivityInfo::RANKING) tellOfPlace(activity);
    bool hasInvested =
        info["uitype"] == ActivityInfo::INVESTMENT && info["buttons"][kInvestButton]["type"] == Button::GONE;
    if (!hasInvested && !activity.contains("byLevel")) continue;

    bool isNew = false;
    for (Json& row : info["effectInfos"]) {
      if (row["iscanget"] == Effect::AHEAD && row["condition1"] <= level) {
        row["iscanget"] = Effect::REWARD;
        isNew = true;
      }
    }
    if (isNew) tell({info["activityId"]});
  }
}

void Activities::tell(const std::vector<int>& ids) {
  Json changed = Json::array();
  for (int id : ids)
    if (const Json* activity = find(id)) changed.push_back(*activity);  // one that is over is told when it returns
  if (!changed.empty()) world_.push(PROGRESS_MADE, {{"activityInfo", changed}});
}

// Each of these gifts can be earned only once.
void Activities::earnGift(int condition) {
  for (Json& activity : world_.data.activities) {
    Json& info = activity["info"];
    if (info.value("conditiontype", 0) != condition || info["buttons"][0]["type"] != Button::GO) continue;
    setButton(info, 0, Button::REWARD);
    info["effectInfos"][0].update({{"iscanget", int(Effect::REWARD)}, {"rewardState", 1}});
    tell({info["activityId"]});
  }
}

void Activities::recharged(int64_t gold) {
  std::vector<int> changed;
  for (Json& entry : world_.data.activities) {
    Json& activity = infoOf(entry);
    int kind = activity["uitype"];
    if (!find(activity["activityId"])) continue;

    if (kind == ActivityInfo::RECHARGE) {
      activity["already"] = int64_t(activity["already"]) + gold;
      for (Json& row : activity["effectInfos"]) {
        if (row["iscanget"] == Effect::AHEAD && row["condition1"] <= activity["already"])
          row["iscanget"] = Effect::REWARD;
      }
      aimHigher(activity);
    } else if (kind == ActivityInfo::FIRST_RECHARGE && activity["buttons"][0]["type"] == Button::GO) {
      setButton(activity, 0, Button::REWARD);
      activity["effectInfos"][0]["rewardState"] = 1;
    } else {
      continue;
    }

    changed.push_back(activity["activityId"]);
  }
  tell(changed);
}

// ---- limited ones

void Activities::add(const LimitActivity& activity) {
  const std::string number = std::to_string(activity.activityId);
  if (lookUp(limited_, activity.activityId, &Running::activityId))
    throw std::logic_error("two activities are number " + number);
  limited_.push_back({activity, world_.data.limitedActivities.at(number), world_.now(), world_.now() + usualLength});
  awaitEnd(limited_.back());

  if (!activity.records) return;
  world_.atLogin[activity.snapshotField] = [this, id = activity.activityId] {
    const Running& running = *lookUp(limited_, id, &Running::activityId);
    return isListed(running) ? recordsOf(running) : Json();
  };
}

bool Activities::isOpen(int activityId) const {
  const Running* found = lookUp(limited_, activityId, &Running::activityId);
  return found && found->start <= world_.now() && world_.now() < found->end;
}

bool Activities::wasOnlineDuring(int activityId) const {
  const Running* found = lookUp(limited_, activityId, &Running::activityId);
  return found && found->start <= heard_;
}

void Activities::plan(int activityId, int64_t begins, int64_t lasts) {
  Running* found = lookUp(limited_, activityId, &Running::activityId);
  if (!found) throw std::invalid_argument("no limited activity " + std::to_string(activityId));
  if (begins > 0 && isListed(*found)) {
    if (isOpen(activityId)) payRanking(*found);
    close(*found);
  }

  found->start = world_.now() + begins;
  found->end = found->start + lasts;
  awaitEnd(*found);

  Json all{{"rs", 0}, {"activitys", Json::array()}};
  for (const Running& activity : limited_)
    if (isListed(activity)) all["activitys"].push_back(told(activity));
  sayNext(all, LIMITED);
  world_.push(LimitedActivities::LIMITED_LIST, all);
  world_.push(LimitedActivities::BEGUN, begun());
}

void Activities::close(const Running& activity) {
  std::vector<RewardItem> left;
  for (const auto& part : {activity.takeRestOfDay, activity.mailedAtEnd})
    if (part) append(left, part());
  mailUntaken(world_, activity.looks["name"], left);
  if (activity.beginAnew) activity.beginAnew();
}

// Mails what the player hasn't taken of the activities that begin anew each day.
void Activities::endDay() {
  std::vector<RewardItem> left;
  for (const Running& activity : limited_)
    if (activity.takeRestOfDay && isListed(activity)) append(left, activity.takeRestOfDay());
  for (const auto& [id, info] : world_.player.today.of<Today>().infos) {
    for (const Json& row : info["effectInfos"])
      if (row["iscanget"] == Effect::REWARD && !isWithdrawn(id)) append(left, rewardsOf(row));
  }
  mailUntaken(world_, "每日活动", left);
}

// At an activity's end its ranking is paid, a minute later it is withdrawn, and after a while it begins anew.
void Activities::awaitEnd(Running& activity) {
  world_.cancel(activity.withdrawal);
  activity.withdrawal = world_.after(activity.end + shownOver - world_.now(), [this, id = activity.activityId] {
    Running& over = *lookUp(limited_, id, &Running::activityId);
    close(over);
    over.start = world_.now() + rests;
    over.end = over.start + usualLength;
    awaitEnd(over);
  });

  if (activity.rankId == 0) return;
  world_.cancel(activity.payday);
  activity.payday = world_.after(activity.end - world_.now(), [this, id = activity.activityId] {
    payRanking(*lookUp(limited_, id, &Running::activityId));
  });
}

void Activities::payRanking(const Running& activity) {
  constexpr int winners = 3, pendantOfFirst = 119;  // 118 for the second
  if (activity.rankId == 0) return;
  const int rank = rankingOf(activity)["myRankInfo"]["rank"];
  mailPlace(world_, activity.looks["name"], activity.rankId, rank);
  if (rank >= 1 && rank <= winners) winPendant(world_, pendantOfFirst + 1 - rank);
}

void Activities::changePrices(int percent) {
  for (Json& activity : world_.data.activities) {
    for (Json* info : std::set{&activity["info"], &infoOf(activity)}) {  // often the same one
      for (Json& row : (*info)["effectInfos"]) {
        for (Json& price : row["disprice"])
          price["num"] = std::max<int64_t>(1, price["num"].get<int64_t>() * percent / 100);
      }
    }
  }

  Json all{{"rs", 0}, {"activitys", listed()}};
  sayNext(all, REGULAR);
  world_.pushState(RegularActivities::REGULAR_LIST, all);
}

int Activities::rulesNumber(int activityId) const {
  const Running* found = lookUp(limited_, activityId, &Running::activityId);
  return found ? found->effectId : 0;
}

void Activities::changeRules(int activityId, int effectId) {
  if (Running* found = lookUp(limited_, activityId, &Running::activityId)) found->effectId = effectId;
  if (!isWithdrawn(activityId)) tellAgain(activityId);
}

void Activities::tellAgain(int activityId) {
  if (const Running* found = lookUp(limited_, activityId, &Running::activityId))
    world_.push(LimitedActivities::CHANGED, {{"activityInfo", told(*found)}});
}

Json Activities::told(const Running& activity) const {
  Json info = activity.looks;
  info.update({{"activityId", activity.activityId},
               {"uitype", activity.uitype},
               {"effectId", activity.effectId},
               {"rankId", activity.rankId},
               {"startTime", activity.start},
               {"endTime", activity.end},
               {"lestime", std::max<int64_t>(1, activity.end + shownOver - world_.now())}});
  if (activity.addDetails) activity.addDetails(info);
  return info;
}

// The others have up to three times the points that the ranking asks for. That fits all activities, since it asks for
// more points where one costs less.
Json Activities::rankingOf(const Running& activity) const {
  int64_t points = activity.points ? activity.points() : 0;
  Row rules = ConfigDataManager::find(ConfigData::CurrentRankingConfig, activity.rankId);
  const int64_t least = rules.num("ntegralcondition");
  const int64_t places = std::max(1, rules.num("number"));

  Scores scores;
  auto enter = [&](const std::string& name, int64_t level, int64_t score) {
    if (score >= least && level >= rules.num("levelcondition")) scores[name] = score;
  };
  int64_t ahead = 0;  // others who are better
  for (const Cast::Person* person : world_.cast.byPower()) {
    enter(person->name, person->level, least + 2 * least * (places - ahead) / places);
    ++ahead;
  }

  const std::string own = world_.cast.self().name;
  enter(own, world_.cast.self().level, points);

  Json list = Json::array(), mine{{"rank", 0}, {"rankValue", points}};
  for (const Place& place : ranked(world_, scores)) {
    Json info{{"rank", place.rank}, {"name", place.name}, {"level", place.level}, {"rankValue", place.score}};
    if (place.name == own) mine = info;
    if (place.rank <= rules.num("number")) list.push_back(info);
  }
  return {{"activityRankInfos", list}, {"myRankInfo", mine}};
}

// The limited activities that run, with what the player has in them.
Json Activities::begun() const {
  Json answer{{"rs", kBegun}, {"activityInfo", Json::array()}};
  for (const Running& activity : limited_) {
    if (!isListed(activity)) continue;
    answer["activityInfo"].push_back(told(activity));
    if (activity.records) answer[activity.snapshotField] = recordsOf(activity);
  }
  sayNext(answer, LIMITED);
  return answer;
}

void Activities::addLimitedRules() {
  world_.atLogin["limitActivitys"] = [this] { return begun()["activityInfo"]; };
  world_.on(LimitedActivities::BEGUN, [this](const Json&) { return begun(); });
  world_.on(ActivityRankProxy::GET_RANKING, [this](const Json& request) {
    const Running* found = lookUp(limited_, int(request["activityid"]), &Running::activityId);
    return found ? rankingOf(*found) : Json::object();
  });
}

// ---- draws of prizes

Row Draws::draw(int group) {
  const auto prizes = ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", group}});
  ++drawn_;
  return prizeOfTurn(prizes, drawn_, {.step = 5});
}

std::vector<RewardItem> Draws::forTurns(int group, int turns) {
  std::vector<RewardItem> won;
  for (int i = 0; i < turns; ++i) won.push_back(prize(draw(group)));
  return won;
}

Row Draws::win(int group) {
  Row row = draw(group);
  world_.player.won({prize(row)});
  return row;
}
