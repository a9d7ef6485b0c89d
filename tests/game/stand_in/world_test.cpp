// The world behind the stand-in server goes on by itself.
#include "server/world.h"

#include <gmock/gmock.h>

#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"

namespace {

using testing::ElementsAre;
using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

class WorldTest : public testing::Test {
 protected:
  WorldTest() { Clock::stepByHand(1'700'000'000); }
  ~WorldTest() override { resetServices(); }
};

TEST_F(WorldTest, letsHappenWhatIsDueInItsOrderAndAtItsTime) {
  World world("player");
  std::vector<std::pair<std::string, int64_t>> happened;
  int64_t start = Clock::now();
  auto note = [&](const char* what) { happened.emplace_back(what, world.now() - start); };
  world.after(30, [&] { note("late"); });
  world.after(10, [&] {
    note("first");
    world.after(5, [&] { note("chained"); });
  });
  int dropped = world.after(12, [&] { note("dropped"); });
  world.after(10, [&] { note("second"); });
  world.cancel(dropped);
  world.poll();
  EXPECT_TRUE(happened.empty());
  Clock::step(29.5);  // a single poll for all of this
  world.poll();
  EXPECT_THAT(happened, ElementsAre(std::pair{"first", 10}, std::pair{"second", 10}, std::pair{"chained", 15}));
  EXPECT_EQ(world.now(), start + 29);
}

// Rules also use code that asks the clock.
TEST_F(WorldTest, whatAnEventBeginsEndsInTimeHoweverLateItIsPolled) {
  World world("player");
  const int64_t start = Clock::now();
  world.after(60, [&] { world.player.boost({.attribute = Power::NOR_POWER_taelyield, .value = 20}, 600); });
  world.after(100, [&] { throw std::runtime_error("a mistake in a rule"); });
  Clock::step(300);
  world.poll();
  EXPECT_THAT(takeFaults(), ElementsAre(testing::HasSubstr("a mistake in a rule")));
  EXPECT_EQ(world.player.boosts().back().end, start + 60 + 600);
  EXPECT_EQ(Clock::now(), start + 300);
}

TEST_F(WorldTest, countsAllLoginsOfADay) {
  World world("player");
  auto online = [&world] {
    return world.handle(20000, Json::object()).front().second["actorInfo"]["totalOnlineTime"].get<int>();
  };
  EXPECT_EQ(online(), 0);
  Clock::step(60);
  world.handle(280015, Json::object());  // the last word of a lost link
  Clock::step(3600);
  EXPECT_EQ(online(), 60);
  Clock::step(30);
  world.handle(280015, Json::object());
  EXPECT_EQ(online(), 90);
  Clock::step(3600);
  world.handle(280015, Json::object());  // his phone has slept, and the link has lasted
  EXPECT_EQ(online(), 90);
  world.beginDay();
  EXPECT_EQ(online(), 0);
}

// A login tells what a held city gives. A player who was away is told of its loss.
TEST_F(WorldTest, aHeldCityHelpsUntilItFalls) {
  World world("veteran");
  auto login = [&world] { return world.handle(20000, Json::object()).front().second; };
  auto honours = [](const Json& snapshot) {
    return std::ranges::count_if(snapshot["itemBuffInfo"], [](const Json& one) { return one["itemId"] > 13000; });
  };
  auto losses = [](const Json& snapshot) {
    return std::ranges::count_if(snapshot["mails"], [](const Json& mail) { return mail["title"] == "襄阳失守"; });
  };
  Json before = logIn();
  EXPECT_EQ(honours(before), 2);
  int64_t damage = world.player.attr(PlayerPowerDefine::POWER_damadd);
  Clock::step(910);
  world.poll();
  Json after = logIn();
  EXPECT_EQ(honours(after), 0);
  EXPECT_EQ(losses(after), 1);
  EXPECT_LT(world.player.attr(PlayerPowerDefine::POWER_damadd), damage);
}

TEST_F(WorldTest, tellsWhatAnEventGave) {
  World world("player");
  world.poll();
  world.after(3, [&] {
    world.player.add({Kind::Item, 3134, 2});
    world.push(30104, Json::object());
  });
  Clock::step(3);
  auto said = world.poll();
  ASSERT_EQ(said.size(), 2u);
  EXPECT_EQ(said[0].first, 30104);
  EXPECT_EQ(said[1].first, 20007);
  EXPECT_EQ(said[1].second["itemList"][0]["typeid"], 3134);
}

// Each gain is shown once, with its own number, whatever else the rule pays, takes and gives.
TEST_F(WorldTest, tellsOfEachGainHowItIsShown) {
  constexpr int any = 999'999, unseen = 4, flies = 3, rises = 1, token = 3134;
  World world("player");
  auto& player = world.player;
  player.add(Power::POWER_gold, 100);
  world.handle(20000, Json::object());  // the day begins with gifts of its own
  const int64_t gold = player.attr(Power::POWER_gold);
  auto give = [&player] {
    player.add(Power::POWER_gold, -100);
    player.won({{Kind::Item, token, 2}});
    player.add({Kind::Resource, Power::POWER_gold, 150});
    player.book({{Kind::Soldier, 101, 5}});
  };
  world.on(any, [&give](const Json&) {
    give();
    return Json{{"rs", 0}};
  });
  struct Told {
    int how = 0;
    int64_t gold = -1;
    bool operator==(const Told&) const = default;
  };
  auto told = [](const auto& said) {
    std::vector<Told> all;
    for (const auto& [command, message] : said) {
      if (command != 20007) continue;
      Told one{message["gettype"]};
      for (const Json& attribute : message["diffs"])
        if (attribute["typeid"] == Power::POWER_gold) one.gold = attribute["value"];
      all.push_back(one);
    }
    return all;
  };
  EXPECT_EQ(told(world.handle(any, Json::object())),
            (std::vector<Told>{{unseen, gold - 100}, {flies, gold + 50}, {unseen}}));
  world.after(0, give);
  EXPECT_EQ(told(world.poll()), (std::vector<Told>{{unseen, gold - 50}, {rises, gold + 100}, {unseen}}))
      << "what comes by itself covers no screen";
}

TEST_F(WorldTest, keepsEveryKindOfRewardInItsOwnPlace) {
  struct Case {
    int kind, typeId;
    const char* list;
    const char* type;
    int gone;  // what tells that none is left; -2: the count is 0
  } cases[] = {{Kind::Soldier, 101, "soldierList", "typeid", -2},
               {Kind::HeroFragment, 3, "heroPieceInfos", "typeid", -2},
               {Kind::HeroTreasureFragment, 3, "treasurePieceInfos", "typeid", -2},
               {Kind::OrdnanceFragment, 3, "odpInfos", "typeid", -2},
               {Kind::Counsellor, 12, "adviserInfos", "typeId", 0},
               {Kind::HeroTreasure, 12, "treasureInfos", "typeid", -1}};
  for (const Case& one : cases) {
    SCOPED_TRACE(one.list);
    Player player(Json{{"actorInfo", {{"attrInfos", Json::array()}}}});
    player.takeChanges();
    player.add({one.kind, one.typeId, 2});
    EXPECT_EQ(player.held(one.kind, one.typeId), 2);
    Json given = player.takeChanges().back().second[one.list];
    EXPECT_EQ(given.size(), one.gone == -2 ? 1u : 2u);
    EXPECT_EQ(given[0][one.type], one.typeId);
    EXPECT_FALSE(player.pay({{one.kind, one.typeId, 3}}));
    EXPECT_TRUE(player.pay({{one.kind, one.typeId, 2}}));
    Json taken = player.takeChanges().back().second[one.list];
    EXPECT_EQ(taken[0][one.gone == -2 ? "num" : one.type], one.gone == -2 ? 0 : one.gone);
    EXPECT_EQ(player.held(one.kind, one.typeId), 0);
  }
}

TEST_F(WorldTest, takesThingsOfNoUseBeforeThoseThatAreWorn) {
  Player player(
      Json{{"actorInfo", {{"attrInfos", Json::array()}}},
           {"adviserinfos",
            {{{"id", "5"}, {"typeId", 12}, {"lv", 2}, {"pos", 3}}, {{"id", 6}, {"typeId", 12}, {"pos", 0}}}}});
  player.add({Kind::Counsellor, 12, -5});
  EXPECT_EQ(player.held(Kind::Counsellor, 12), 1);
  ASSERT_TRUE(player.holdings.change(Kind::Counsellor, 5));
  EXPECT_FALSE(player.holdings.change(Kind::Counsellor, 6));
}

TEST_F(WorldTest, knowsPlayersByTheirAccount) {
  EXPECT_EQ(World::playerFileOf("veteran"), "veteran");
  EXPECT_EQ(World::playerFileOf("veteran_1"), "veteran");  // with the publisher's channel
  EXPECT_EQ(World::playerFileOf("veterans"), "player");
  EXPECT_EQ(World::playerFileOf(""), "player");
}

TEST_F(WorldTest, logsEachOfItsPlayersIn) {
  for (const char* account : {"player", "veteran"}) {
    World world(account);
    Json snapshot = world.handle(20000, Json::object()).front().second;
    EXPECT_NO_THROW(fromJson(Schemas::typeName(20000, Way::S2C), snapshot)) << account;
  }
}

TEST_F(WorldTest, opensAndEndsEveryActivityWithinMinutesAndFourAtMostAtOnce) {
  World world("veteran");
  int heard = 0;
  world.onActivity[206].push_back([&](bool isOpen) { heard += isOpen ? 1 : 100; });
  std::map<int, int> state, changes;
  for (int second = 0; second < 1800; second += 10) {
    for (const auto& [command, message] : world.poll()) {
      if (command != 310000) continue;
      for (const Json& info : message["infos"]) {
        int kind = info["type"];
        changes[kind] += state[kind] != info["state"];
        state[kind] = info["state"];
      }
      EXPECT_LE(std::ranges::count(state, 1, [](const auto& entry) { return entry.second; }), 4);
    }
    Json snapshot = world.handle(20000, Json::object()).front().second;  // a login tells the same at any time
    for (const Json& info : snapshot["serverActivityInfo"]) ASSERT_EQ(info["state"], state[info["type"]]);
    Clock::step(10);
  }
  EXPECT_EQ(changes.size(), 7u);
  for (auto [kind, times] : changes) EXPECT_GE(times, 2) << kind;
  EXPECT_GE(heard, 101);
  Clock::step(86400);  // after a day that nobody saw, only its last state is told
  auto told = world.poll();
  EXPECT_EQ(std::ranges::count(told, 310000, [](const auto& one) { return one.first; }), 1);
}

// A client that stays open asks for what begins next when its time has come, and hears of nothing else.
TEST_F(WorldTest, tellsWhenTheLimitedActivitiesReturn) {
  World world("veteran");
  const Json next = world.handle(20000, Json::object()).front().second["actorInfo"];
  Clock::step(next["nextLimtOpenTime"]);
  const Json begun = world.handle(230011, Json::object()).front().second["activityInfo"];
  EXPECT_TRUE(std::ranges::any_of(
      begun, [&](const Json& activity) { return activity["activityId"] == next["nextLimtOpenId"]; }));
}

TEST_F(WorldTest, hasStrangersOnTheRoadAtAnyTime) {
  World world("player");
  auto lines = [&] { return world.handle(80100, Json::object()).front().second["teamInfoList"]; };
  auto turns = [&] {
    auto said = world.poll();
    return std::ranges::count_if(said, [](const auto& message) { return message.first == 80101; });
  };
  Json before = lines();
  EXPECT_GE(before.size(), 5u);
  Clock::step(10);
  EXPECT_NE(lines(), before);
  for (int i = 0; i < 10; ++i, Clock::step(97))
    for (const Json& line : lines()) EXPECT_LT(line["alreadyTime"], line["totalTime"]);
  EXPECT_EQ(turns(), 0);  // nothing is told while the map is closed
  world.handle(30105, {{"type", 0}, {"scene", 3}});
  Clock::step(86400);
  EXPECT_EQ(turns(), int(before.size()));  // each army's turn is told once, however often it turned
  world.handle(30105, {{"type", 1}, {"scene", 3}});
  Clock::step(1000);
  EXPECT_EQ(turns(), 0);
}

}  // namespace
