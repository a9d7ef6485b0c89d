#include "server/modules/legion/legions.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/activity_list.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/legion/legion_task_proxy.h"
#include "server/activities.h"
#include "server/ranking.h"

namespace {

using Power = PlayerPowerDefine;

// Which deeds count for a legion's tasks (LegionTaskConfig) and for its activity (LegActMissionConfig).
constexpr std::pair<int, Player::Deed> kTaskDeeds[] = {
    {1, Player::FIGHT_BANDITS}, {2, Player::GATHER},      {3, Player::DONATE},       {4, Player::DONATE_TO_SCIENCE},
    {5, Player::HELP_BUILDING}, {6, Player::GARRISON},    {7, Player::LEGION_TRIAL}, {8, Player::LEGION_SHOP},
    {9, Player::LEGION_WAR},    {10, Player::FIGHT_BOSS}, {11, Player::WIN_ARENA},   {12, Player::BEAT_REBELS}};
constexpr std::pair<int, Player::Deed> kMissionDeeds[] = {{1, Player::DONATE},       {1, Player::DONATE_TO_SCIENCE},
                                                          {2, Player::LEGION_TRIAL}, {3, Player::LEGION_SHOP},
                                                          {4, Player::GARRISON},     {5, Player::LEGION_WAR}};

constexpr Player::Deed kConquests[] = {Player::TAKE_TOWN, Player::TAKE_LORD_CITY, Player::TAKE_IMPERIAL_CITY};

// Adds spoils, which the legion's officers share out.
void store(LegionCamp::Hall& hall, int item, int num) {
  auto stock = std::ranges::find(hall.spoils, item, &std::pair<int, int>::first);
  if (stock == hall.spoils.end()) {
    hall.spoils.emplace_back(item, num);
  } else {
    stock->second += num;
  }
}

Json lookOf(const Cast::Person& who) {
  return who.as({"name", "iconId", "pendantId", "level", "vipLevel", "capacity"});
}

constexpr int64_t kUsualActivity = 300;  // activity of a legion's members, for each of its levels

// The level of activity that LegionActiveConfig gives for this many points.
int activityLevelOf(int64_t activity) {
  int level = 0;
  for (Row row : ConfigDataManager::table(ConfigData::LegionActiveConfig)) {
    level = row.num("level");
    if (activity < row.num("activeneed")) break;
  }
  return level;
}

}  // namespace

Legions::Legions(World& in) : world(in), player(in.player) {
  if (Legion* legion = own()) {
    enter(*legion);
    world.activities->earnGift(ActivityDefine::LEGION_JOIN_CONDITION);
    member(playerId())->update({{"joinTimeEnough", 1}});
    for (int i = 0; i < 3; ++i) letApply();
    for (int i = 0; i < 5; ++i) hall.waiting[i] = 12'000 * (i + 2);
  }
  live();
}

bool Legions::meetsTerms(const Legion& legion) const {
  return player.attr(Power::POWER_level) >= legion.leastLevel &&
         player.attr(Power::POWER_highestCapacity) >= legion.leastCapacity;
}

int Legions::mostMembers(int level) {
  return ConfigDataManager::find(ConfigData::LegionConfig, level).num("personNum");
}

Json Legions::shortInfos() {
  std::vector<std::pair<int64_t, const Legion*>> order;
  for (const Legion& legion : world.cast.legions()) order.emplace_back(world.cast.powerOf(legion), &legion);
  std::ranges::stable_sort(order, std::greater(), &std::pair<int64_t, const Legion*>::first);

  Json list = Json::array();
  for (const auto& [capacity, legion] : order) {
    list.push_back({{"id", legion->id},
                    {"name", legion->name},
                    {"rank", list.size() + 1},
                    {"level", legion->level},
                    {"curNum", world.cast.sizeOf(*legion)},
                    {"maxNum", mostMembers(legion->level)},
                    {"capacity", capacity},
                    {"oomph", legion == own() ? activityLevel() : activityLevelOf(kUsualActivity * legion->level)},
                    {"applyState", applied.contains(legion->id) ? 1 : 0},
                    {"isCanJoin", meetsTerms(*legion) ? 1 : 0}});
  }
  return list;
}

// ---- in and out

void Legions::addMember(const Cast::Person& who, int job, int64_t devotedEachWeek) {
  constexpr int weeks = 12;
  const auto devotedThisWeek = int64_t(double(devotedEachWeek) * partOfWeek());
  const bool isAway = members.size() % 3 == 2;
  const int64_t secondsAway = isAway ? int64_t(members.size()) * 5400 : 0;

  Json record = lookOf(who);
  record.update({{"id", who.playerId},
                 {"job", job},
                 {"isOnline", secondsAway},  // 0: he is online
                 {"devote", devotedEachWeek * weeks},
                 {"devotoWeek", devotedThisWeek},
                 {"welfareTimes", 0},
                 {"joinTimeEnough", int(devotedEachWeek > 0)}});

  thisWeek().devoted[who.playerId] = devotedThisWeek;
  thisWeek().active[who.playerId] = devotedThisWeek;
  members.push_back(record);
}

void Legions::enter(Legion& legion) {
  if (auto known = left_.extract(legion.id)) {
    static_cast<LegionCamp&>(*this) = std::move(known.mapped());
  } else {
    begin(legion);
  }

  const Cast::Person& self = world.cast.self();
  addMember(self, legion.leader == &self ? LEADER : MEMBER);
  members.back().update({{"isOnline", 0}, {"devote", player.attr(Power::POWER_contribute)}});
}

// Fills the player's new legion. One that he has founded has nothing yet.
void Legions::begin(Legion& legion) {
  static_cast<LegionCamp&>(*this) = {};
  jobNames = {{1, ""}, {2, ""}, {3, ""}, {4, ""}};
  hall.techs[1] = {};  // the first science, at level 0
  world.cast.meetMembers(legion);
  const auto others = world.cast.othersOf(legion.name);
  if (others.empty()) return;

  if (legion.level >= 3) jobNames[1] = "先锋";
  if (legion.level >= 6) jobNames[2] = "军师";
  hall = {
      .build = 60LL * legion.level, .science = std::max(1, legion.level - 2), .welfare = std::max(1, legion.level - 3)};
  hall.activity = kUsualActivity * legion.level;
  for (int tech = 1; tech <= hall.science; ++tech) hall.techs[tech] = {std::max(0, hall.science - tech), 40};

  constexpr int64_t most = 900, least = 40, step = 50;
  int64_t devoted = most;
  for (const Cast::Person* who : others) {
    constexpr int vanguard = 1;  // the first of the legion's own jobs
    int job = MEMBER;
    if (members.size() == 3 && !jobNames[vanguard].empty()) job = vanguard;
    if (members.size() <= 1) job = DEPUTY;
    if (who == legion.leader) job = LEADER;
    addMember(*who, job, devoted);
    devoted = std::max(least, devoted - step);
  }
  members.back()["joinTimeEnough"] = 0;  // the last one has come just now
  constexpr int oldLevel = 8;
  if (legion.level >= oldLevel) seemOld(legion);
}

// Gives the legion a past: spoils, what its members have done today, news and calls for help.
void Legions::seemOld(const Legion& legion) {
  for (const Json& item : world.data.legions["spoils"]) store(hall, item[0], item[1]);
  for (int i = 0; i < 5; ++i) today().legions[legion.id].missions[i] = 30 - 5 * i;

  Today::All& day = today().legions[legion.id];
  constexpr int done = 26, worth = 10;
  for (size_t i = 0; i < done; ++i)
    day.by[members[i * i % members.size()]["id"]] += worth;  // some did more than others
  day.performance = done * worth;
  thisWeek().performance[legion.id] = usualPerformance(legion);

  for (Json entry : world.data.legions["news"]) {
    entry["time"] = world.now() - entry["ago"].get<int64_t>();
    entry.erase("ago");
    for (const char* who : {"info1", "info2"}) {
      if (entry.contains(who) && entry[who].is_number())
        entry[who] = Json{{"name", members[entry[who].get<size_t>() % members.size()]["name"]}};
    }
    news.push_back(entry);
  }

  constexpr int armyBase = 12;
  callFor(members[1], BuildingTypeConfig::BARRACK, 3600);
  callFor(members[2], armyBase, 5400);
}

void Legions::join(const std::string& id) {
  Legion& legion = *world.cast.legionById(id);
  applied.clear();
  player.info.update({{"legionId", id}, {"legionName", legion.name}, {"legionLevel", legion.level}});
  world.cast.updateSelf(player);

  const auto lowerHalf = int64_t(uint32_t(std::stoll(id)));  // the attribute has no room for more
  player.add(Power::POWER_LegionId, lowerHalf - player.attr(Power::POWER_LegionId));
  player.add(Power::POWER_legionLevel, legion.level - player.attr(Power::POWER_legionLevel));

  enter(legion);
  reportDeed(LegionNewsInfo::JOINED, {{"info1", {{"name", player.name()}}}});
  world.activities->earnGift(ActivityDefine::LEGION_JOIN_CONDITION);
  world.push(RoleProxy::LEGION_NAME_CHANGED, {{"name", legion.name}});
}

void Legions::leave() {
  const std::string id = player.info["legionId"];
  const std::string name = player.legionName();
  const bool wasLeader = job() == LEADER;
  std::vector<RewardItem> waiting;
  if (wasLeader)
    for (const auto& take : mailedWhenDissolved) ::append(waiting, take());

  std::erase_if(members, [this](const Json& member) { return member["id"] == playerId(); });
  std::erase_if(calls, [this](const Json& call) { return call["playerId"] == playerId(); });
  if (wasLeader) {
    world.cast.dissolve(id);
  } else {
    left_[id] = static_cast<LegionCamp&>(*this);
  }

  static_cast<LegionCamp&>(*this) = {};
  player.info.update({{"legionId", "0"}, {"legionName", ""}, {"legionLevel", 0}});
  world.cast.updateSelf(player);
  player.add(Power::POWER_LegionId, -player.attr(Power::POWER_LegionId));
  player.add(Power::POWER_legionLevel, -player.attr(Power::POWER_legionLevel));

  for (const auto& learn : world.onLegionLeft) learn(name, wasLeader);
  mailUntaken(world, name, waiting);
  world.push(RoleProxy::LEGION_NAME_CHANGED, {{"name", ""}});
}

// ---- members

Json* Legions::member(const std::string& id) {
  auto found = std::ranges::find_if(members, [&](const Json& member) { return member["id"] == id; });
  if (found == members.end()) return nullptr;
  (*found)["devotoWeek"] = thisWeek().devoted[id];
  return &*found;
}

int Legions::jobOf(const std::string& id) {
  const Json* record = isIn() ? member(id) : nullptr;
  return record ? record->value("job", 0) : 0;
}

void Legions::updateMembers() {
  if (Json* self = member(playerId())) self->update(lookOf(world.cast.self()));
  for (Json& member : members) member["devotoWeek"] = thisWeek().devoted[member["id"]];

  auto rank = [&](const char* by, const char* place) {
    std::ranges::stable_sort(members,
                             [&](const Json& a, const Json& b) { return a[by].get<int64_t>() > b[by].get<int64_t>(); });
    for (size_t i = 0; i < members.size(); ++i) members[i][place] = i + 1;
  };
  rank("devote", "devoterank");
  rank("capacity", "capityrank");
}

Json Legions::membersNow() {
  updateMembers();
  return members;
}

Json Legions::mineInfo() {
  const Legion& legion = *own();
  Json jobs = Json::array();
  for (const auto& [index, name] : jobNames) {
    auto hasJob = [&](const Json& member) { return member["job"] == index; };
    jobs.push_back({{"index", index}, {"name", name}, {"curNum", std::ranges::count_if(members, hasJob)}});
  }

  return {{"name", legion.name},
          {"level", legion.level},
          {"rank", shortInfos().lookUp("id", legion.id)->at("rank")},
          {"buildDegree", hall.build},
          {"curNum", members.size()},
          {"maxNum", mostMembers(legion.level)},
          {"leaderName", legion.leader->name},
          {"mineJob", job()},
          {"joinType", legion.joinType},
          {"joinCond1", legion.leastLevel},
          {"joinCond2", legion.leastCapacity},
          {"notice", legion.notice},
          {"affiche", affiche},
          {"customJobInfos", jobs},
          {"myContribute", player.attr(Power::POWER_contribute)}};
}

// Somebody wants to join: first the applicants of world/legions.json. Nobody comes whom the legion's terms keep out.
void Legions::letApply() {
  constexpr size_t most = 20;
  constexpr int64_t strongest = 3'000'000;
  const Legion& legion = *own();
  auto mayCome = [&](const Cast::Person* who) {
    return who && !who->legion && who->level >= legion.leastLevel && who->capacity >= legion.leastCapacity &&
           std::ranges::none_of(applications,
                                [&](const Json& application) { return application["id"] == who->playerId; });
  };
  const bool hasRoom = int(members.size()) < mostMembers(legion.level) && applications.size() < most;
  if (!hasRoom || legion.leastCapacity > strongest) return;

  const Cast::Person* who = nullptr;
  for (const Json& name : world.data.legions["applicants"]) {
    const Cast::Person* applicant = world.cast.findOther(name);
    if (!who && mayCome(applicant)) who = applicant;
  }

  if (!who) {
    constexpr int64_t least = 30'000, step = 40'000;
    constexpr int64_t steps = 9;
    const int64_t more = least + step * int64_t(recruits_ % steps);
    who = &world.cast.makeUp(legion.leastCapacity + more, legion.leastLevel, "");
    ++recruits_;
  }

  if (legion.joinType == LegionMineInfo::FREE) return welcome(*who);
  applications.push_back(who->as({"name", "level", "capacity"}));
  applications.back()["id"] = who->playerId;
}

void Legions::welcome(const Cast::Person& who) {
  addMember(who, MEMBER);
  // This tells of a member whom the client doesn't know yet, so it asks for the whole list anew.
  world.push(LegionProxy::MEMBER_GAVE, {{"id", who.playerId}, {"devotoWeek", 0}});
  world.cast.setLegion(who.playerId, own()->name);
  reportDeed(LegionNewsInfo::JOINED, {{"info1", {{"name", who.name}}}});
}

void Legions::tellApplications() {
  if (isOfficer()) world.pushState(LegionProxy::GET_APPLICATION_COUNT, {{"rs", 0}, {"num", applications.size()}});
}

// ---- what its members do

int Legions::activityLevel() const { return activityLevelOf(hall.activity); }

void Legions::beActive(const std::string& who, int mission) {
  Row row = ConfigDataManager::find(ConfigData::LegActMissionConfig, mission);
  int& done = allToday().missions[mission - 1];
  if (done >= row.num("max")) return;
  ++done;
  hall.activity += row.num("reward");
  thisWeek().active[who] += row.num("reward");
}

void Legions::addDayYield() {
  if (isIn())
    for (int i = 0; i < 5; ++i) hall.waiting[i] += 2'000LL * activityLevel() * (i + 2);
}

// Each day the legion's activity drops, and the newcomers of the day before may get spoils.
void Legions::beginDay() {
  if (!isIn()) return;
  Row row = ConfigDataManager::find(ConfigData::LegionActiveConfig, {{"level", activityLevel()}});
  hall.activity = std::max<int64_t>(0, hall.activity - row.num("dailydeduct"));
  for (Json& member : members) member["joinTimeEnough"] = 1;
}

void Legions::countGift(const std::string& who, int64_t contribute) {
  Json* giver = member(who);
  if (!giver) return;
  (*giver)["devote"] = giver->at("devote").get<int64_t>() + contribute;
  int64_t& thisWeeks = thisWeek().devoted[who];
  thisWeeks += contribute;
  world.push(LegionProxy::MEMBER_GAVE, {{"id", who}, {"devotoWeek", thisWeeks}});
}

void Legions::report(Json entry) {
  constexpr size_t most = 60;
  entry["time"] = world.now();
  news.push_front(std::move(entry));
  if (news.size() > most) news.pop_back();
}

void Legions::reportDeed(int deed, Json entry) {
  entry.update({{"bigtype", LegionNewsInfo::PEOPLE}, {"smalltype", deed}});
  report(std::move(entry));
}

void Legions::reportWords(const std::string& text) { reportDeed(LegionNewsInfo::IN_WORDS, {{"buildup", text}}); }

void Legions::call(Json record) {
  std::erase_if(calls, [this](const Json& old) { return old["end"] <= world.now(); });

  record["id"] = std::to_string(++lastCallId_);
  record["helpnum"] = record.value("helpnum", 0);
  record["end"] = world.now() + record["time"].get<int64_t>();
  record.erase("time");
  calls.push_back(record);
}

void Legions::callFor(const Json& mate, int building, int64_t seconds) {
  call({{"name", mate.at("name")},
        {"icon", mate.at("iconId")},
        {"playerId", mate.at("id")},
        {"buildtype", building},
        {"time", seconds}});
}

Json Legions::shown(const Json& call) const {
  Json told = call;
  const CityBuilding* building =
      call["playerId"] == playerId() ? player.find(call["buildtype"], call["index"]) : nullptr;
  told["time"] = (building ? building->end : call["end"].get<int64_t>()) - world.now();
  for (const char* inner : {"end", "index", "level"}) told.erase(inner);
  return told;
}

const Json* Legions::ownCall(int buildingType, int index) const {
  for (const Json& call : calls)
    if (call["playerId"] == playerId() && call["buildtype"] == buildingType && call["index"] == index) return &call;
  return nullptr;
}

void Legions::forgetEnded() {
  std::erase_if(calls, [this](const Json& call) {
    if (call["playerId"] != playerId()) return false;
    const CityBuilding* building = player.find(call["buildtype"], call["index"]);
    return !building || building->end <= world.now() || building->level != call["level"];
  });
}

void Legions::helpOwn(int buildingType, int index) {
  constexpr int64_t helpedAfter = 8, secondsSaved = 60;
  CityBuilding* building = player.find(buildingType, index);
  if (!isIn() || !building || building->end == 0) return;

  const Json* asked = ownCall(buildingType, index);
  int most = ConfigDataManager::find(ConfigData::LegionConfig, own()->level).num("helpNum");
  if (!asked || asked->at("helpnum") >= most) return;

  world.after(helpedAfter, [this, buildingType, index, id = asked->at("id")] {
    CityBuilding* helped = player.find(buildingType, index);
    auto call = std::ranges::find_if(calls, [&](const Json& other) { return other["id"] == id; });
    if (call == calls.end() || !helped || helped->end <= world.now()) return;

    int times = call->at("helpnum").get<int>() + 1;
    const Json* mate = someMate(size_t(times));
    if (!mate) return;

    helped->end = std::max(world.now() + 1, helped->end - secondsSaved);
    call->update({{"helpnum", times}, {"helpname", mate->at("name")}});
    world.push(BuildingProxy::UPGRADES_CHANGED,
               {{"buildingShortInfos", Json::array({{{"rs", 0},
                                                     {"buildingType", buildingType},
                                                     {"index", index},
                                                     {"level", helped->level},
                                                     {"levelTime", helped->end - world.now()}}})}});
    world.push(LegionHelpProxy::CALLS_CHANGED, {{"infos", Json::array({shown(*call)})}});

    helpOwn(buildingType, index);
  });
}

void Legions::count() {
  std::map<int, int64_t> now;
  for (auto [task, deed] : kTaskDeeds) now[deed] = player.done(deed);
  for (Player::Deed deed : kConquests) now[deed] = player.done(deed);
  std::map<int, int64_t> before = std::exchange(counted_, now);
  if (before == now || !isIn()) return;

  for (auto [task, deed] : kTaskDeeds)
    for (int64_t i = before[deed]; i < now[deed]; ++i) did(task);
  for (auto [mission, deed] : kMissionDeeds)
    for (int64_t i = before[deed]; i < now[deed]; ++i) beActive(playerId(), mission);

  for (Player::Deed deed : kConquests) {
    const int64_t times = now[deed] - before[deed];
    if (times <= 0) continue;
    for (const Json& item : world.data.legions["booty"]) store(hall, item[0], item[1].get<int>() * int(times));
  }
}

void Legions::did(int task) {
  Row row = ConfigDataManager::find(ConfigData::LegionTaskConfig, task);
  auto& [num, finish] = today().taskCounts[task];
  if (!row || !hasTasks() || finish >= row.num("limit")) return;

  constexpr int worth = 10;
  ++num;
  if (num >= row.num("finishcond2")) {
    num = 0;
    ++finish;
    perform(playerId(), worth);
  }

  world.pushState(LegionTaskProxy::GET_TASKS, {{"rs", 0}, {"info", tasks()}});
}

bool Legions::hasTasks() const { return isIn() && own()->level >= LegionTaskProxy::getOpenLevel(); }

void Legions::perform(const std::string& who, int worth) {
  if (!hasTasks()) return;
  allToday().by[who] += worth;

  const int before = allToday().performance;
  const int now = before + worth;
  allToday().performance = now;
  thisWeek().performance[own()->id] += worth;

  if (!world.wasHereToday()) return;
  for (Row milestone : ConfigDataManager::table(ConfigData::LegionTaskPerformanceConfig)) {
    int need = milestone.num("performanceRequire");
    Row paid = ConfigDataManager::find(ConfigData::LegionTaskSalaryConfig,
                                       {{"rewardID", milestone.num("rewardID")}, {"positionID", job()}});
    if (need <= std::max(before, today().paid) || need > now) continue;
    today().paid = need;
    if (!paid) continue;
    player.add({paid.cell<RewardItem>("salary")});
    player.add(paid.cells<RewardItem>("reward"));
  }
}

Json Legions::tasks() {
  Json list = Json::array(), ranks = Json::array();
  Today& today = this->today();
  for (Row row : ConfigDataManager::table(ConfigData::LegionTaskConfig)) {
    auto [num, finish] = today.taskCounts[row.num("ID")];
    list.push_back({{"id", row.num("ID")}, {"num", num}, {"finish", finish}});
  }

  const Json mates = membersNow();
  std::vector<std::pair<int, const Json*>> order;
  for (const Json& mate : mates) order.emplace_back(allToday().by[mate["id"]], &mate);
  std::ranges::stable_sort(order, std::greater(), &std::pair<int, const Json*>::first);
  for (const auto& [score, mate] : order) {
    ranks.push_back({{"rank", ranks.size() + 1},
                     {"name", mate->at("name")},
                     {"level", mate->at("level")},
                     {"capacity", mate->at("capacity")},
                     {"performance", score}});
  }

  int week = thisWeek().performance[own()->id];
  auto isAhead = [&](const Legion& other) { return &other != own() && usualPerformance(other) > week; };

  return {{"taskList", list},
          {"dayNum", allToday().performance},
          {"weekNum", week},
          {"myNum", allToday().by[playerId()]},
          {"rank", 1 + std::ranges::count_if(world.cast.legions(), isAhead)},
          {"rankInfo", ranks}};
}

double Legions::partOfWeek() const {
  constexpr double week = 7 * 86'400;
  const int64_t since = player.thisWeek.since();
  return since == 0 ? 1 : std::min(1.0, double(world.now() - since) / week);
}

int Legions::usualPerformance(const Legion& legion) const {
  constexpr int eachLevel = 120;
  return int(legion.level * eachLevel * partOfWeek());
}

// Lets something happen in the legion every now and then.
void Legions::live() {
  constexpr int64_t pause = 40;
  world.after(pause, [this] {
    if (isIn()) beBusy();
    live();
  });
}

const Json* Legions::someMate(size_t turn) const {
  std::vector<const Json*> mates;
  for (const Json& member : members)
    if (member["id"] != playerId()) mates.push_back(&member);
  return mates.empty() ? nullptr : mates[turn % mates.size()];
}

void Legions::beBusy() {
  enum { APPLICATION, DONATION, CALL, ATTACK, EVENTS };  // they take turns
  constexpr int donating = 1, worth = 10, contribute = 3;

  ++turn_;
  const size_t event = turn_ % EVENTS;
  if (event == APPLICATION) {
    letApply();
    return tellApplications();
  }

  const Json* mate = someMate(turn_ * 5);
  if (!mate) return;
  if (event == DONATION) {
    donate();
    beActive(mate->at("id"), donating);
    perform(mate->at("id"), worth);
    // A player who has been away hears of the tasks when he logs in.
    if (!world.isCatchingUp()) world.pushState(LegionTaskProxy::GET_TASKS, {{"rs", 0}, {"info", tasks()}});
    countGift(mate->at("id"), contribute);
  } else if (event == CALL) {
    callFor(*mate, BuildingTypeConfig::BARRACK, 1800);
    world.push(LegionHelpProxy::CALLS_CHANGED, {{"infos", Json::array({shown(calls.back())})}});
  } else if (const int stronghold = storm()) {
    reportDeed(LegionNewsInfo::ATTACKED, {{"info1", {{"name", mate->at("name")}}}, {"dungoeId", stronghold}});
  }
}
