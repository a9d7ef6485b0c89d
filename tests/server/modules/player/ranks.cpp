// The rankings of the whole server, and who holds its resource points.
#include "game/proxy/player/rank_proxy.h"
#include "server/world.h"

namespace {

using Power = PlayerPowerDefine;

struct Ranking {
  enum { POWER = 1, STARS = 3, HONOUR = 4, KILLS = 8, POPULARITY = 13 };
  int type = 0;
  int64_t (*of)(const Cast::Person& who);
  int64_t (*own)(const Player& player) = nullptr;  // what only his own data tell; none: he is ranked like all others
  bool isOfLegions = false;                        // their leaders stand for them
};
int64_t killsOf(const Cast::Person& who) { return who.capacity / 3; }
// Whatever a ranking counts grows with a player's fighting power.
constexpr Ranking kRankings[] = {
    {Ranking::POWER, [](const Cast::Person& who) { return who.capacity; }},
    {Ranking::STARS, [](const Cast::Person& who) { return int64_t(who.level) * 5 / 2 + who.capacity % 7; },
     [](const Player& player) { return player.done(Player::STAGE); }},
    {Ranking::HONOUR, [](const Cast::Person& who) { return who.capacity / 290; },
     [](const Player& player) { return player.attr(Power::POWER_honour); }},
    {Ranking::KILLS, killsOf, [](const Player& player) { return player.done(Player::KILL_SOLDIERS); }},
    {Ranking::POPULARITY, [](const Cast::Person& who) { return int64_t(who.level) * 37; }, nullptr, true},
};

Json ranks(const World& world) {
  Json lists = Json::array();
  for (const Ranking& ranking : kRankings) {
    std::vector<std::pair<int64_t, const Cast::Person*>> all;
    for (const Cast::Person* who : world.cast.all()) {
      if (ranking.isOfLegions && (!who->legion || who->legion->leader != who)) continue;
      const bool isOwn = who == &world.cast.self();
      if (int64_t value = isOwn && ranking.own ? ranking.own(world.player) : ranking.of(*who); value > 0)
        all.emplace_back(value, who);
    }
    std::ranges::stable_sort(all, std::greater(), &std::pair<int64_t, const Cast::Person*>::first);

    auto place = [](const Cast::Person& who, size_t rank, int64_t value) {
      Json row = who.as({"playerId", "name", "level", "legionName"});
      row.update({{"rank", rank}, {"rankValue", value}});
      return row;
    };

    constexpr size_t most = 100;
    Json list{{"typeId", ranking.type}, {"powerRankInfo", Json::array()}, {"myRank", place(world.cast.self(), 0, 0)}};
    for (size_t i = 0; i < all.size(); ++i) {
      const Json row = place(*all[i].second, i + 1, all[i].first);
      if (all[i].second == &world.cast.self()) list["myRank"] = row;
      if (i < most) list["powerRankInfo"].push_back(row);
    }
    lists.push_back(list);
  }
  return lists;
}

// The strongest players hold the points of the highest levels.
Json holders(const World& world) {
  constexpr int kinds[] = {1, 2, 4, 3, 5};  // of resource points
  Json points = Json::array();
  auto people = world.cast.byPower();
  constexpr size_t strongest = 12;
  people.resize(std::min(people.size(), strongest));

  size_t next = 0;
  for (int level = 9; level >= 7; --level) {
    for (int kind : kinds) {
      Json point{{"type", kind}, {"lv", level}, {"rankPlayerInfos", Json::array()}};
      for (size_t i = 0; i < 3 && !people.empty(); ++i) {
        point["rankPlayerInfos"].push_back(people[next % people.size()]->as({"name", "playerId"}));
        ++next;
      }
      points.push_back(point);
    }
  }
  return points;
}

}  // namespace

void addRankRules(World& world) {
  // A player who was no beginner when this world began has fought as much as the others have.
  world.afterEach.push_back([&world, isCounted = world.player.attr(Power::POWER_level) <= 1]() mutable {
    const int64_t kills = killsOf(world.cast.self());  // 0: his fighting power isn't summed up yet
    if (isCounted || kills <= 0) return;
    isCounted = true;
    world.player.didTimes(Player::KILL_SOLDIERS, kills);
  });
  world.atLogin["rankinfos"] = [&world] { return ranks(world); };
  world.on(RankProxy::ASK_RANKS, [&world](const Json&) { return Json{{"rs", 0}, {"rankListInfo", ranks(world)}}; });
  world.on(RankProxy::ASK_RESOURCE_RANKS,
           [&world](const Json&) { return Json{{"rs", 0}, {"worldResRankInfos", holders(world)}}; });
}
