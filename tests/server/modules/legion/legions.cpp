#include "server/modules/legion/legions.h"

#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"

namespace {

using Power = PlayerPowerDefine;

// Which deeds count for its tasks (LegionTaskConfig) and for its activity (LegActMissionConfig).
constexpr std::pair<int, Player::Deed> taskDeeds[] = {
    {1, Player::FIGHT_BANDITS}, {2, Player::GATHER},      {3, Player::DONATE},       {4, Player::DONATE_TO_SCIENCE},
    {5, Player::HELP_BUILDING}, {6, Player::GARRISON},    {7, Player::LEGION_TRIAL}, {8, Player::LEGION_SHOP},
    {9, Player::LEGION_WAR},    {10, Player::FIGHT_BOSS}, {11, Player::WIN_ARENA},   {12, Player::BEAT_REBELS}};
constexpr std::pair<int, Player::Deed> missionDeeds[] = {{1, Player::DONATE},       {1, Player::DONATE_TO_SCIENCE},
                                                         {2, Player::LEGION_TRIAL}, {3, Player::LEGION_SHOP},
                                                         {4, Player::GARRISON},     {5, Player::LEGION_WAR}};

}  // namespace

Legions::Legions(World& in) : world(in), player(in.player) {
  const Json& data = world.data["legions"];
  for (const Cast::Legion& one : world.cast.legions()) {
    const Json& terms = data["cast"][one.name];
    Legion legion{one.legionId, one.name, one.leaderName, 101, one.level, 0, 0, terms[0], terms[1], terms[2], terms[3]};
    for (const Cast::Person* person : world.cast.membersOf(one.name)) {
      ++legion.members, legion.capacity += person->capacity;
      if (person->name == one.leaderName) legion.leaderIcon = person->iconId;
    }
    all.push_back(legion);
  }
  int64_t id = 8'589'934'600;
  for (const Json& one : data["others"])
    all.push_back(
        {std::to_string(++id), one[0], one[1], one[2], one[3], one[4], one[5], one[6], one[7], one[8], one[9]});
  if (const Legion* legion = own()) {
    fill(*legion);
    offerGift();
    for (Json& one : members)
      if (one["job"] == LEADER) one["job"] = DEPUTY;
    member(playerId())->at("job") = LEADER;
    own()->leader = player.info["name"], own()->leaderIcon = player.info["iconId"];
  }
  live();
}

Legions::Legion* Legions::find(const std::string& id) {
  auto found = std::ranges::find(all, id, &Legion::id);
  return found == all.end() ? nullptr : &*found;
}
bool Legions::isMet(const Legion& legion) const {
  return player.attr(Power::POWER_level) >= legion.leastLevel &&
         player.attr(Power::POWER_highestCapacity) >= legion.leastCapacity;
}
int Legions::mostMembers(int level) {
  return ConfigDataManager::find(ConfigData::LegionConfig, level).num("personNum");
}

Json Legions::shortInfos() const {
  std::vector<const Legion*> order;
  for (const Legion& legion : all) order.push_back(&legion);
  std::ranges::stable_sort(order, std::greater(), &Legion::capacity);
  Json list = Json::array();
  for (const Legion* one : order)
    list.push_back({{"id", one->id},
                    {"name", one->name},
                    {"rank", list.size() + 1},
                    {"level", one->level},
                    {"curNum", one->members},
                    {"maxNum", mostMembers(one->level)},
                    {"capacity", one->capacity},
                    {"oomph", one == own() ? activityLevel() : std::min(3, one->level / 4)},
                    {"applyState", applied.contains(one->id) ? 1 : 0},
                    {"isCanJoin", isMet(*one) ? 1 : 0}});
  return list;
}

// in and out ----------------------------------------------------------------------------------------------------

void Legions::addMember(const Json& who, int job) {
  Json one{{"pendantId", 1},  {"vipLevel", 0},     {"isOnline", 0},      {"devote", 0},
           {"devotoWeek", 0}, {"welfareTimes", 0}, {"joinTimeEnough", 1}};
  one.update(who);
  one["job"] = job;
  members.push_back(one);
  if (Legion* legion = own()) legion->members = int(members.size());
}

void Legions::fill(const Legion& legion) {
  members.clear();
  applications.clear();
  jobNames = {{1, legion.level >= 3 ? "先锋" : ""}, {2, legion.level >= 6 ? "军师" : ""}, {3, ""}, {4, ""}};
  news.clear();
  calls.clear();
  today() = {};
  thisWeek() = {};
  hall = {
      .build = 60LL * legion.level, .science = std::max(1, legion.level - 2), .welfare = std::max(1, legion.level - 3)};
  hall.activity = 300LL * legion.level;
  for (int tech = 1; tech <= hall.science; ++tech) hall.techs[tech] = {std::max(0, hall.science - tech), 40};

  const Json& data = world.data["legions"];
  int64_t devote = 900;
  for (const Cast::Person* who : world.cast.membersOf(legion.name)) {
    Json one = who->as({"name", "iconId", "pendantId", "level", "vipLevel", "capacity"});
    one["id"] = who->playerId;
    one["devote"] = devote * 12, one["devotoWeek"] = devote;
    one["isOnline"] = members.size() % 3 == 2 ? int64_t(members.size()) * 5400 : 0;
    bool isLeader = who->name == legion.leader;
    addMember(one, isLeader ? LEADER : members.size() == 1 ? DEPUTY : members.size() == 3 ? 1 : MEMBER);
    devote -= 70;
  }
  // The others of a legion that the cast doesn't fill.
  size_t wanted = members.empty() ? size_t(legion.members) : members.size() + data["mates"].size();
  if (members.empty() && legion.leader != player.info["name"])
    addMember({{"id", std::to_string(++lastId_)},
               {"name", legion.leader},
               {"iconId", legion.leaderIcon},
               {"level", 30 + legion.level},
               {"capacity", legion.capacity / 6},
               {"devote", 3000},
               {"devotoWeek", 300}},
              LEADER);
  for (const Json& mate : data["mates"]) {
    if (members.size() >= wanted) break;
    addMember({{"id", std::to_string(++lastId_)},
               {"name", mate[0]},
               {"iconId", mate[1]},
               {"level", mate[2]},
               {"capacity", mate[3]},
               {"devote", devote * 3},
               {"devotoWeek", std::max<int64_t>(10, devote / 2)},
               {"isOnline", members.size() % 4 == 1 ? 90 : 0},
               {"joinTimeEnough", mate[0] == "邢道荣" ? 0 : 1}},
              MEMBER);
    devote = std::max<int64_t>(60, devote - 60);
  }
  addMember({{"id", playerId()},
             {"name", player.info["name"]},
             {"iconId", player.info["iconId"]},
             {"pendantId", player.info.value("pendantId", 1)},
             {"level", player.attr(Power::POWER_level)},
             {"vipLevel", player.attr(Power::POWER_vipLevel)},
             {"capacity", player.attr(Power::POWER_highestCapacity)}},
            legion.leader == player.info["name"] ? LEADER : MEMBER);
  for (const Json& one : members) thisWeek().devoted[one["id"]] = one["devotoWeek"];

  if (legion.level < 8) return;
  for (const Json& one : data["spoils"]) hall.spoils.emplace_back(one[0], one[1]);
  for (int i = 0; i < 5; ++i) hall.waiting[i] = 12'000 * (i + 2), today().missions[i] = 30 - 5 * i;
  // Who leaves and comes back doesn't find it again.
  if (std::exchange(world.data["yielded"][legion.id], true) == true) std::ranges::fill(hall.waiting, 0);
  for (size_t i = 0; i < 3; ++i) {
    const Json& who = data["applicants"][i];
    applications.push_back(
        {{"id", std::to_string(++lastId_)}, {"name", who[0]}, {"level", who[2]}, {"capacity", who[3]}});
  }
  today().performance = 260, thisWeek().performance = 1480;
  int64_t now = world.now();
  auto name = [&](size_t i) { return Json{{"name", members[i % members.size()]["name"]}}; };
  news = {
      {{"time", now - 300}, {"bigtype", 2}, {"smalltype", 1}, {"info1", name(1)}, {"dungoeId", 7}},
      {{"time", now - 900},
       {"bigtype", 1},
       {"info1", name(0)},
       {"info2", {{"name", "曹操"}, {"legionName", "许都虎卫"}}},
       {"result", 1}},
      {{"time", now - 2000},
       {"bigtype", 1},
       {"info1", name(2)},
       {"info2", {{"name", "白衣书生"}}},
       {"result", 0},
       {"loseNum", 12340}},
      {{"time", now - 3600},
       {"bigtype", 2},
       {"smalltype", 9},
       {"info1", name(3)},
       {"info2", name(0)},
       {"itemNameAndNum", "银匣*2"}},
      {{"time", now - 5000}, {"bigtype", 2}, {"smalltype", 7}, {"info1", name(4)}, {"job", "军师"}},
      {{"time", now - 7200},
       {"bigtype", 3},
       {"honorType", 1},
       {"meleeBattleRank", 2},
       {"itemNameAndNum", "建筑加速令*5"}},
      {{"time", now - 86400}, {"bigtype", 3}, {"honorType", 2}, {"occupyTownNum", 3}, {"itemNameAndNum", "银匣*3"}}};
  call({{"name", members[1]["name"]},
        {"icon", members[1]["iconId"]},
        {"playerId", members[1]["id"]},
        {"buildtype", 9},
        {"time", 3600}});
  call({{"name", members[2]["name"]},
        {"icon", members[2]["iconId"]},
        {"playerId", members[2]["id"]},
        {"buildtype", 12},
        {"time", 5400}});
}

void Legions::join(const std::string& id) {
  const Legion& legion = *find(id);
  applied.clear();
  player.info.update({{"legionId", id}, {"legionName", legion.name}, {"legionLevel", legion.level}});
  player.add(Power::POWER_LegionId, int64_t(uint32_t(std::stoll(id))) - player.attr(Power::POWER_LegionId));
  player.add(Power::POWER_legionLevel, legion.level - player.attr(Power::POWER_legionLevel));
  fill(legion);
  report({{"bigtype", 2}, {"smalltype", 3}, {"info1", {{"name", player.info["name"]}}}});
  offerGift();
  world.push(20201, {{"name", legion.name}});
}
// Once, whichever legion it is.
void Legions::offerGift() {
  enum { AHEAD = 1, READY };
  for (Json& activity : world.data["activities"]) {
    Json& info = activity["info"];
    if (info.value("conditiontype", 0) != ActivityDefine::LEGION_JOIN_CONDITION || info["buttons"][0]["type"] != AHEAD)
      continue;
    info["buttons"][0]["type"] = READY;
    info["effectInfos"][0].update({{"iscanget", 1}, {"rewardState", 1}});
    world.push(230007, {{"activityInfo", Json::array({info})}});
  }
}
void Legions::leave() {
  if (job() == LEADER)
    std::erase_if(all, [&](const Legion& one) { return one.id == player.info["legionId"]; });
  else if (Legion* legion = own())
    legion->members = std::max(0, legion->members - 1);
  members.clear();
  player.info.update({{"legionId", "0"}, {"legionName", ""}, {"legionLevel", 0}});
  player.add(Power::POWER_LegionId, -player.attr(Power::POWER_LegionId));
  player.add(Power::POWER_legionLevel, -player.attr(Power::POWER_legionLevel));
  world.push(20201, {{"name", ""}});
}

// members -------------------------------------------------------------------------------------------------------

Json* Legions::member(const std::string& id) {
  auto found = std::ranges::find_if(members, [&](const Json& one) { return one["id"] == id; });
  if (found == members.end()) return nullptr;
  (*found)["devotoWeek"] = thisWeek().devoted[id];
  return &*found;
}
int Legions::job() {
  const Json* own = member(playerId());
  return own ? own->at("job").get<int>() : 0;
}
Json Legions::membersNow() {
  if (Json* own = member(playerId()))
    own->update({{"name", player.info["name"]},
                 {"capacity", player.attr(Power::POWER_highestCapacity)},
                 {"level", player.attr(Power::POWER_level)}});
  for (Json& one : members) one["devotoWeek"] = thisWeek().devoted[one["id"]];
  auto rank = [&](const char* by, const char* place) {
    std::ranges::stable_sort(members,
                             [&](const Json& a, const Json& b) { return a[by].get<int64_t>() > b[by].get<int64_t>(); });
    for (size_t i = 0; i < members.size(); ++i) members[i][place] = i + 1;
  };
  rank("devote", "devoterank");
  rank("capacity", "capityrank");
  return members;
}
Json Legions::mineInfo() {
  const Legion& legion = *own();
  Json jobs = Json::array();
  for (const auto& [index, name] : jobNames)
    jobs.push_back({{"index", index}, {"name", name}, {"curNum", std::ranges::count_if(members, [&](const Json& one) {
                                                         return one["job"] == index;
                                                       })}});
  int rank = 0;
  for (const Json& one : shortInfos())
    if (one["id"] == legion.id) rank = one["rank"];
  return {{"name", legion.name},
          {"level", legion.level},
          {"rank", rank},
          {"buildDegree", hall.build},
          {"curNum", members.size()},
          {"maxNum", mostMembers(legion.level)},
          {"leaderName", legion.leader},
          {"mineJob", job()},
          {"joinType", legion.joinType},
          {"joinCond1", legion.leastLevel},
          {"joinCond2", legion.leastCapacity},
          {"notice", legion.notice},
          {"affiche", affiche},
          {"customJobInfos", jobs},
          {"myContribute", player.attr(Power::POWER_contribute)}};
}
void Legions::tellApplications() {
  if (isOfficer()) world.pushState(220205, {{"rs", 0}, {"num", applications.size()}});
}

// what its members do -------------------------------------------------------------------------------------------

int Legions::activityLevel() const {
  int level = 0;
  for (Row row : ConfigDataManager::table(ConfigData::LegionActiveConfig)) {
    level = row.num("level");
    if (hall.activity < row.num("activeneed")) break;
  }
  return level;
}
void Legions::beActive(int mission) {
  Row row = ConfigDataManager::find(ConfigData::LegActMissionConfig, mission);
  int& done = today().missions[mission - 1];
  if (done >= row.num("max")) return;
  ++done;
  hall.activity += row.num("reward");
}
void Legions::yield() {
  for (int i = 0; i < 5; ++i) hall.waiting[i] += 2'000LL * activityLevel() * (i + 2);
}
void Legions::give(const std::string& who, int64_t contribute) {
  Json* giver = member(who);
  if (!giver) return;
  (*giver)["devote"] = giver->at("devote").get<int64_t>() + contribute;
  world.push(220018, {{"id", who}, {"devotoWeek", thisWeek().devoted[who] += contribute}});
}
void Legions::report(Json one) {
  constexpr size_t most = 60;
  one["time"] = world.now();
  news.push_front(std::move(one));
  if (news.size() > most) news.pop_back();
}

void Legions::call(Json one) {
  one["id"] = std::to_string(++lastId_);
  one["helpnum"] = one.value("helpnum", 0);
  one["end"] = world.now() + one["time"].get<int64_t>();
  one.erase("time");
  calls.push_back(one);
}

Json Legions::shown(const Json& call) const {
  Json one = call;
  const CityBuilding* building =
      call["playerId"] == playerId() ? player.find(call["buildtype"], call["index"]) : nullptr;
  one["time"] = (building ? building->end : call["end"].get<int64_t>()) - world.now();
  for (const char* inner : {"end", "index", "level"}) one.erase(inner);
  return one;
}

bool Legions::isAskedFor(int type, int index) const {
  return std::ranges::any_of(calls, [&](const Json& one) {
    return one["playerId"] == playerId() && one["buildtype"] == type && one.value("index", 0) == index;
  });
}
void Legions::forgetEnded() {
  std::erase_if(calls, [this](const Json& one) {
    if (one["playerId"] != playerId()) return false;
    const CityBuilding* building = player.find(one["buildtype"], one["index"]);
    return !building || building->end <= world.now() || building->level != one["level"];
  });
}
void Legions::helpOwn(int type, int index) {
  constexpr int64_t until = 8, cut = 60;
  CityBuilding* building = player.find(type, index);
  if (!isIn() || !building || building->end == 0) return;
  auto own = std::ranges::find_if(calls, [&](const Json& one) {
    return one["playerId"] == playerId() && one["buildtype"] == type && one.value("index", 0) == index;
  });
  int most = ConfigDataManager::find(ConfigData::LegionConfig, this->own()->level).num("helpNum");
  if (own == calls.end() || own->at("helpnum") >= most) return;
  world.after(until, [this, type, index, id = own->at("id")] {
    CityBuilding* helped = player.find(type, index);
    auto call = std::ranges::find_if(calls, [&](const Json& one) { return one["id"] == id; });
    if (call == calls.end() || !helped || helped->end <= world.now()) return;
    int times = call->at("helpnum").get<int>() + 1;
    const Json& mate = members[size_t(times) % members.size()];
    if (mate["id"] == playerId()) return;
    helped->end = std::max(world.now() + 1, helped->end - cut);
    call->update({{"helpnum", times}, {"helpname", mate["name"]}});
    world.push(280016, {{"buildingShortInfos", Json::array({{{"rs", 0},
                                                             {"buildingType", type},
                                                             {"index", index},
                                                             {"level", helped->level},
                                                             {"levelTime", helped->end - world.now()}}})}});
    world.push(220502, {{"infos", Json::array({shown(*call)})}});
    helpOwn(type, index);
  });
}

void Legions::count() {
  std::map<int, int64_t> now;
  for (auto [task, deed] : taskDeeds) now[deed] = player.done(deed);
  std::map<int, int64_t> before = std::exchange(counted_, now);
  if (before == now || !isIn()) return;
  for (auto [task, deed] : taskDeeds)
    for (int64_t i = before[deed]; i < now[deed]; ++i) did(task);
  for (auto [mission, deed] : missionDeeds)
    for (int64_t i = before[deed]; i < now[deed]; ++i) beActive(mission);
}
void Legions::did(int task) {
  Row row = ConfigDataManager::find(ConfigData::LegionTaskConfig, task);
  auto& [num, finish] = today().taskCounts[task];
  if (!row || !isIn() || finish >= row.num("limit")) return;
  constexpr int worth = 10;
  if (++num >= row.num("finishcond2")) {
    num = 0, ++finish;
    today().ownPerformance += worth;
    perform(worth);
  }
  world.pushState(590000, {{"rs", 0}, {"info", tasks()}});
}
void Legions::perform(int worth) {
  int before = today().performance, now = today().performance += worth;
  thisWeek().performance += worth;
  for (Row milestone : ConfigDataManager::table(ConfigData::LegionTaskPerformanceConfig)) {
    int need = milestone.num("performanceRequire");
    Row paid = ConfigDataManager::find(ConfigData::LegionTaskSalaryConfig,
                                       {{"rewardID", milestone.num("rewardID")}, {"positionID", job()}});
    if (need <= before || need > now || !paid) continue;
    player.add(paid.cell<RewardItem>("salary"));
    for (const RewardItem& more : paid.cells<RewardItem>("reward")) player.add(more);
  }
}
Json Legions::tasks() {
  Json list = Json::array(), ranks = Json::array();
  Today& today = this->today();
  for (Row row : ConfigDataManager::table(ConfigData::LegionTaskConfig)) {
    auto [num, finish] = today.taskCounts[row.num("ID")];
    list.push_back({{"id", row.num("ID")}, {"num", num}, {"finish", finish}});
  }
  std::vector<std::pair<int, const Json*>> order;
  for (const Json& one : members)
    order.emplace_back(one["id"] == playerId() ? today.ownPerformance : int(thisWeek().devoted[one["id"]] / 20), &one);
  std::ranges::stable_sort(order, std::greater(), &std::pair<int, const Json*>::first);
  for (const auto& [score, one] : order)
    ranks.push_back({{"rank", ranks.size() + 1},
                     {"name", one->at("name")},
                     {"level", one->at("level")},
                     {"capacity", one->at("capacity")},
                     {"performance", score}});
  return {{"taskList", list},
          {"dayNum", today.performance},
          {"weekNum", thisWeek().performance},
          {"myNum", today.ownPerformance},
          {"rank", mineInfo()["rank"]},
          {"rankInfo", ranks}};
}

// Something happens every now and then.
void Legions::live() {
  constexpr int64_t between = 40;
  world.after(between, [this] {
    if (isIn() && members.size() > 1) beBusy();
    live();
  });
}
void Legions::beBusy() {
  const Json& data = world.data["legions"];
  size_t turn = size_t(++turn_);
  Json& mate = members[turn * 5 % members.size()];
  if (mate["id"] == playerId()) return;
  switch (turn % 4) {
    case 0: {
      const Json& who = data["applicants"][turn / 4 % data["applicants"].size()];
      if (!isOfficer() || std::ranges::any_of(applications, [&](const Json& a) { return a["name"] == who[0]; }) ||
          std::ranges::any_of(members, [&](const Json& m) { return m["name"] == who[0]; }))
        return;
      applications.push_back(
          {{"id", std::to_string(++lastId_)}, {"name", who[0]}, {"level", who[2]}, {"capacity", who[3]}});
      return tellApplications();
    }
    case 1:
      hall.build += 3;
      beActive(1);
      perform(10);
      return give(mate["id"], 3);
    case 2: {
      call({{"name", mate["name"]},
            {"icon", mate["iconId"]},
            {"playerId", mate["id"]},
            {"buildtype", 9},
            {"time", 1800}});
      return world.push(220502, {{"infos", Json::array({shown(calls.back())})}});
    }
    default:
      return report(
          {{"bigtype", 2}, {"smalltype", 1}, {"info1", {{"name", mate["name"]}}}, {"dungoeId", 1 + turn % 7}});
  }
}
