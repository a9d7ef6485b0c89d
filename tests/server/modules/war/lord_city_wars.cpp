// Lord cities are at war while their activity is open: legions gather for the first half of it, then they fight.
#include "server/modules/war/city_war.h"

// Registers the handlers for city wars and the callback that starts and ends them. The activity
// callback sets a shared end time, and the replies work out the phase of the war from it on
// demand, so no timer moves a war from gathering to fighting. The end time and the votes sit
// behind shared pointers because the handlers outlive this call; the world is held by reference
// and must outlive them.
void addLordCityWarRules(World& world) {
  constexpr int activity = 205, warLasts = 420;
  enum State { TRUCE = 0, READY = 2, BATTLE = 3 };
  auto warUntil = std::make_shared<int64_t>(0);
  struct Vote {
    int64_t legion = 0, rewardedAt = 0;
  };
  auto votes = std::make_shared<std::map<int, Vote>>();  // the player's, by city, for the war to come
  // City ids count from 1 and index the legion list directly, so city 1 belongs to the first
  // legion. There is no bounds check: each id passed in needs a legion at that position.
  auto holder = [&world](int id) -> const Cast::Legion& { return world.cast.legions()[size_t(id - 1)]; };
  auto host = [=, &world](int id) {
    // With an opening at 1000 the war ends at 1420. At 1100, left is 320 and ready is 110; at
    // 1300, left is 120 and ready is 0, so timeLeft starts to count only once the gathering is
    // over.
    int64_t left = std::max<int64_t>(0, *warUntil - world.now()), ready = std::max<int64_t>(0, left - warLasts / 2);
    return Json{{"cityId", id},
                {"cityState", left > 0 ? 1 : 0},
                {"prepareTime", ready},
                {"timeLeft", ready > 0 ? 0 : left},
                {"startTime", nextOpening(world, activity)},
                {"hostLegion", holder(id).name},
                {"hostCommander", holder(id).leaderName}};
  };
  // The end time must be set before the pushes, since host reads it. Votes are cleared on opening,
  // not on closing, so they survive until the next war begins.
  world.onActivity[activity].push_back([=, &world](bool isOpen) {
    *warUntil = isOpen ? world.now() + warLasts : 0;
    if (isOpen) votes->clear();
    for (Row city : ConfigDataManager::table(ConfigData::CityBattleConfig))
      world.push(360043, {{"rechangeTime", 0}, {"host", host(city.num("ID"))}});
  });
  world.on(360010, [=](const Json&) {
    Json cities = Json::array();
    for (Row city : ConfigDataManager::table(ConfigData::CityBattleConfig)) {
      Json now = host(city.num("ID"));
      cities.push_back({{"cityId", city.num("ID")},
                        {"cityState", now["cityState"] == 0    ? TRUCE
                                      : now["prepareTime"] > 0 ? READY
                                                               : BATTLE},
                        {"startTime", now["startTime"]},
                        {"legionName", now["hostLegion"]}});
    }
    return Json{{"rs", 0}, {"cityInfos", cities}};
  });
  world.on(360011, [=](const Json& request) {
    constexpr int unknown = -1;
    // A city id without a config row is answered here, before host can index the legions with it.
    Row city = ConfigDataManager::find(ConfigData::CityBattleConfig, request["cityId"].get<int>());
    return city ? Json{{"rs", 0}, {"host", host(city.num("ID"))}} : Json{{"rs", unknown}};
  });
  world.on(360042, [](const Json&) {
    return Json{{"rs", 0}, {"infos", {{"attackTime", 0}, {"defendTime", 0}, {"rechangeTime", 0}, {"participate", 1}}}};
  });
  world.on(360017, [=, &world](const Json& request) {
    Json all = Json::array();
    for (const Cast::Legion& legion : world.cast.legions()) {
      int64_t capacity = 0;
      for (const Cast::Person* member : world.cast.membersOf(legion.name)) capacity += member->capacity;
      int64_t id = std::stoll(legion.legionId);
      all.push_back(
          {{"legionId", id}, {"legionName", legion.name}, {"capacity", capacity}, {"votes", 3 * legion.level}});
    }
    // Indexing adds an empty vote for a city not seen before; legion 0 then means that no vote was
    // cast.
    const Vote& own = (*votes)[request["cityId"]];
    return Json{{"rs", 0}, {"voteInfos", all}, {"voteLegionId", own.legion}, {"drawVoteTime", own.rewardedAt}};
  });
  world.on(360015, [votes](const Json& request) {
    constexpr int hasVoted = -1;
    Vote& own = (*votes)[request["cityId"]];
    if (own.legion != 0) return Json{{"rs", hasVoted}};
    const Json& legion = request["legionId"];
    // The legion id is accepted as text or as a number.
    own.legion = legion.is_string() ? std::stoll(legion.get<std::string>()) : legion.get<int64_t>();
    return Json{{"rs", 0}};
  });
  world.on(360018, [votes, &world](const Json& request) {
    constexpr int noVote = -1, isTaken = -2;
    Vote& own = (*votes)[request["cityId"]];
    if (own.legion == 0) return Json{{"rs", noVote}};
    // The time of the draw doubles as the taken mark, which allows one reward per city until the
    // votes are cleared.
    if (own.rewardedAt != 0) return Json{{"rs", isTaken}};
    own.rewardedAt = world.now();
    for (const RewardItem& item :
         ConfigDataManager::find(ConfigData::CityGuessConfig, 1).cells<RewardItem>("failReward"))
      world.player.add(item);
    return Json{{"rs", 0}};
  });
  // What the skill does to the other player is his own matter.
  world.on(360051, [](const Json& request) { return Json{{"rs", 0}, {"typeId", request["typeId"]}}; });
  world.on(360046, [](const Json&) { return Json{{"rs", 0}, {"myQualify", 1}, {"infos", Json::array()}}; });
}
