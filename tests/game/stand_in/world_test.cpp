// The world behind the stand-in server goes on by itself.
#include "server/world.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/world/road_proxy.h"

#include <gmock/gmock.h>

#include "game/global_config.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/receive.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "server/modules/city/production.h"

namespace {

using testing::ElementsAre;
using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

constexpr int kDay = 86'400;

class WorldTest : public testing::Test {
 protected:
  WorldTest() { Clock::stepByHand(1'700'000'000); }
  ~WorldTest() override {
    resetServices();
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }

  static Json ask(World& world, int command, const Json& request = Json::object()) {
    return world.handle(command, request).front().second;
  }
  static Json logIn(World& world) { return ask(world, LOGIN_SNAPSHOT); }
  static int64_t count(int command, const World::Messages& messages) {
    return std::ranges::count(messages, command, [](const auto& message) { return message.first; });
  }
};

// ---- events

TEST_F(WorldTest, whatIsDueHappensInItsOrderAndAtItsTime) {
  World world("player");
  const int64_t start = Clock::now();
  std::vector<std::pair<std::string, int64_t>> happened;
  auto note = [&](const char* what) { happened.emplace_back(what, world.now() - start); };
  world.after(30, [&] { note("late"); });
  world.after(10, [&] {
    note("first");
    world.after(5, [&] { note("chained"); });
  });
  const int dropped = world.after(12, [&] { note("dropped"); });
  world.after(10, [&] { note("second"); });
  world.cancel(dropped);

  world.poll();
  EXPECT_TRUE(happened.empty());

  Clock::step(29.5);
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

// ---- what the client hears

TEST_F(WorldTest, theTimeOnlineAddsUpOverAllLoginsOfADay) {
  World world("player");
  auto secondsOnlineAtLogin = [&world] { return logIn(world)["actorInfo"]["totalOnlineTime"].get<int>(); };
  auto giveSignOfLife = [&world] { ask(world, BuildingProxy::ASK_FOR_RESOURCES); };
  EXPECT_EQ(secondsOnlineAtLogin(), 0);

  Clock::step(60);
  giveSignOfLife();  // the last one of a link that is lost then
  Clock::step(3600);
  EXPECT_EQ(secondsOnlineAtLogin(), 60);

  Clock::step(30);
  giveSignOfLife();
  EXPECT_EQ(secondsOnlineAtLogin(), 90);

  Clock::step(3600);
  giveSignOfLife();  // the link has lasted, but his phone has slept
  EXPECT_EQ(secondsOnlineAtLogin(), 90);

  world.beginDay();
  EXPECT_EQ(secondsOnlineAtLogin(), 0);
}

// A login tells what a held city gives. A player who was away is told of its loss.
TEST_F(WorldTest, aHeldCityHelpsUntilItFalls) {
  World world("veteran");
  auto countHonours = [](const Json& snapshot) {
    constexpr int firstHonour = 13002;  // what cities give has rows of BuffShowConfig from here on
    return std::ranges::count_if(snapshot["itemBuffInfo"],
                                 [](const Json& buff) { return buff["itemId"] >= firstHonour; });
  };
  EXPECT_EQ(countHonours(logIn(world)), 2);
  const int64_t damageBefore = world.player.attr(Power::POWER_damadd);

  constexpr int untilTheWarIsOver = 910;
  Clock::step(untilTheWarIsOver);
  world.poll();

  const Json after = logIn(world);
  EXPECT_EQ(countHonours(after), 0);
  EXPECT_EQ(std::ranges::count_if(after["mails"], [](const Json& mail) { return mail["title"] == "襄阳失守"; }), 1);
  EXPECT_LT(world.player.attr(Power::POWER_damadd), damageBefore);
}

TEST_F(WorldTest, whatAnEventGaveIsToldAfterWhatItSaid) {
  constexpr int speedUp = 3134;  // a row of ItemConfig
  World world("player");
  world.poll();
  world.after(3, [&] {
    world.player.add({Kind::Item, speedUp, 2});
    world.push(ItemProxy::BROADCAST_PUBLISHED, Json::object());
  });

  Clock::step(3);
  const auto told = world.poll();

  ASSERT_EQ(told.size(), 2u);
  EXPECT_EQ(told[0].first, ItemProxy::BROADCAST_PUBLISHED);
  EXPECT_EQ(told[1].first, THINGS_DELIVERED);
  EXPECT_EQ(told[1].second["itemList"][0]["typeid"], speedUp);
}

// Each gain is shown once, with its own number, whatever else the rule pays, takes and gives.
TEST_F(WorldTest, eachGainIsToldWithTheWayInWhichItIsShown) {
  constexpr int speedUp = 3134, infantry = 101;
  World world("player");
  Player& player = world.player;
  player.add(Power::POWER_gold, 100);
  logIn(world);  // the day begins with gifts of its own
  const int64_t goldBefore = player.attr(Power::POWER_gold);
  auto payAndGive = [&player] {
    player.add(Power::POWER_gold, -100);
    player.won({{Kind::Item, speedUp, 2}});
    player.add({Kind::Resource, Power::POWER_gold, 150});
    player.book({{Kind::Soldier, infantry, 5}});
  };

  enum { RISES = 1, FLIES = 3, UNSEEN = 4 };  // `gettype`
  struct Delivery {
    int shown = 0;
    int64_t gold = -1;  // how much he has then; -1: the message doesn't tell
    bool operator==(const Delivery&) const = default;
  };
  auto deliveriesIn = [](const World::Messages& messages) {
    std::vector<Delivery> deliveries;
    for (const auto& [command, message] : messages) {
      if (command != THINGS_DELIVERED) continue;
      Delivery delivery{message["gettype"]};
      for (const Json& attribute : message["diffs"])
        if (attribute["typeid"] == Power::POWER_gold) delivery.gold = attribute["value"];
      deliveries.push_back(delivery);
    }
    return deliveries;
  };

  constexpr int anyCommand = 999'999;
  world.on(anyCommand, [&payAndGive](const Json&) {
    payAndGive();
    return Json{{"rs", 0}};
  });
  EXPECT_EQ(deliveriesIn(world.handle(anyCommand, Json::object())),
            (std::vector<Delivery>{{UNSEEN, goldBefore - 100}, {FLIES, goldBefore + 50}, {UNSEEN}}));

  world.after(0, payAndGive);
  EXPECT_EQ(deliveriesIn(world.poll()),
            (std::vector<Delivery>{{UNSEEN, goldBefore - 50}, {RISES, goldBefore + 100}, {UNSEEN}}))
      << "what comes by itself covers no screen";
}

// ---- the player

TEST_F(WorldTest, everyKindOfRewardHasItsOwnPlace) {
  const struct {
    int kind, typeId;
    const char* list;
    const char* typeField;
    // Some things have a record each, whose type becomes this when they are gone. Others have a count, which becomes 0.
    std::optional<int> typeWhenGone;
  } cases[] = {{Kind::Item, 1034, "itemList", "typeid", {}},
               {Kind::Soldier, 101, "soldierList", "typeid", {}},
               {Kind::HeroFragment, 3, "heroPieceInfos", "typeid", {}},
               {Kind::HeroTreasureFragment, 3, "treasurePieceInfos", "typeid", {}},
               {Kind::OrdnanceFragment, 3, "odpInfos", "typeid", {}},
               {Kind::Hero, 24, "heros", "heroId", 0},
               {Kind::General, 11, "equipinfos", "typeid", 0},
               {Kind::Ordnance, 1101, "odInfos", "typeid", 0},
               {Kind::Counsellor, 12, "adviserInfos", "typeId", 0},
               {Kind::HeroTreasure, 12, "treasureInfos", "typeid", -1}};
  for (const auto& [kind, typeId, list, typeField, typeWhenGone] : cases) {
    SCOPED_TRACE(list);
    Player player(Json{{"actorInfo", {{"attrInfos", Json::array()}}}});
    player.takeChanges();

    player.add({kind, typeId, 2});
    EXPECT_EQ(player.held(kind, typeId), 2);
    const Json given = player.takeChanges().back().second[list];
    EXPECT_EQ(given.size(), typeWhenGone ? 2u : 1u);
    EXPECT_EQ(given[0][typeField], typeId);

    EXPECT_FALSE(player.pay({{kind, typeId, 3}}));
    EXPECT_TRUE(player.pay({{kind, typeId, 2}}));
    const Json taken = player.takeChanges().back().second[list];
    EXPECT_EQ(taken[0][typeWhenGone ? typeField : "num"], typeWhenGone.value_or(0));
    EXPECT_EQ(player.held(kind, typeId), 0);
  }
}

TEST_F(WorldTest, takesThingsOfNoUseBeforeThoseThatAreWorn) {
  constexpr int adviser = 12, inOffice = 5, withoutOffice = 6;
  Player player(Json{{"actorInfo", {{"attrInfos", Json::array()}}},
                     {"adviserinfos",
                      {{{"id", std::to_string(inOffice)}, {"typeId", adviser}, {"lv", 2}, {"pos", 3}},
                       {{"id", withoutOffice}, {"typeId", adviser}, {"pos", 0}}}}});

  player.add({Kind::Counsellor, adviser, -5});

  EXPECT_EQ(player.held(Kind::Counsellor, adviser), 1);
  ASSERT_TRUE(player.holdings.change(Kind::Counsellor, inOffice));
  EXPECT_FALSE(player.holdings.change(Kind::Counsellor, withoutOffice));
}

TEST_F(WorldTest, knowsPlayersByTheirAccount) {
  EXPECT_EQ(World::playerFileOf("veteran"), "veteran");
  EXPECT_EQ(World::playerFileOf("veteran_1"), "veteran");  // with the publisher's channel
  EXPECT_EQ(World::playerFileOf("veterans"), "player");
  EXPECT_EQ(World::playerFileOf(""), "player");
}

TEST_F(WorldTest, logsEachOfItsPlayersIn) {
  for (const char* account : {"newcomer", "beginner", "settler", "player", "veteran"}) {
    World world(account);
    const Json snapshot = logIn(world);
    EXPECT_NO_THROW(fromJson(Schemas::typeName(LOGIN_SNAPSHOT, Way::S2C), snapshot)) << account;
  }
}

// ---- activities and other players

TEST_F(WorldTest, opensAndEndsEveryActivityWithinMinutesAndFourAtMostAtOnce) {
  World world("veteran");
  std::set<bool> heard;
  world.onActivity[int(ServerAction::REBELS)].push_back([&heard](bool isOpen) { heard.insert(isOpen); });

  std::map<int, int> states, changes;  // by kind
  for (int second = 0; second < 1800; second += 10) {
    for (const auto& [command, message] : world.poll()) {
      if (command != BattleActivityProxy::ACTIVITIES_CHANGED) continue;
      for (const Json& info : message["infos"]) {
        const int kind = info["type"];
        if (states[kind] != info["state"]) ++changes[kind];
        states[kind] = info["state"];
      }
      const auto isOpen = [](const auto& kindAndState) { return kindAndState.second == ServerActivityInfo::OPEN; };
      EXPECT_LE(std::ranges::count_if(states, isOpen), 4);
    }

    const Json snapshot = logIn(world);
    for (const Json& info : snapshot["serverActivityInfo"])
      ASSERT_EQ(info["state"], states[info["type"]]) << "a login tells something else";
    Clock::step(10);
  }
  EXPECT_EQ(changes.size(), 7u);
  for (auto [kind, times] : changes) EXPECT_GE(times, 2) << kind;
  EXPECT_THAT(heard, ElementsAre(false, true));

  Clock::step(kDay);
  EXPECT_EQ(count(BattleActivityProxy::ACTIVITIES_CHANGED, world.poll()), 1)
      << "of a day that nobody saw, only the last state is told";
}

// A client that stays open asks for what begins next when its time has come, and hears of nothing else.
TEST_F(WorldTest, tellsWhenTheLimitedActivitiesReturn) {
  World world("veteran");
  const Json next = logIn(world)["actorInfo"];

  Clock::step(next["nextLimtOpenTime"]);

  const Json begun = ask(world, LimitedActivities::BEGUN)["activityInfo"];
  EXPECT_TRUE(begun.lookUp("activityId", next["nextLimtOpenId"]));
}

TEST_F(WorldTest, hasStrangersOnTheRoadAtAnyTime) {
  World world("player");
  auto marches = [&world] { return ask(world, RoadProxy::GET_MARCHES)["teamInfoList"]; };
  const Json before = marches();
  EXPECT_GE(before.size(), 5u);
  Clock::step(10);
  EXPECT_NE(marches(), before);
  for (int i = 0; i < 10; ++i) {
    EXPECT_EQ(marches().size(), before.size());
    for (const Json& march : marches()) EXPECT_LT(march["alreadyTime"], march["totalTime"]);
    Clock::step(97);
  }

  // Only a player who looks at the map hears when an army turns round.
  constexpr int enters = 0, leaves = 1;
  EXPECT_EQ(count(RoadProxy::MARCH_CHANGED, world.poll()), 0);
  world.handle(SystemProxy::WATCH_SCENE, {{"type", enters}, {"scene", GlobalConfig::WORLD_MAP}});
  Clock::step(kDay);
  EXPECT_EQ(count(RoadProxy::MARCH_CHANGED, world.poll()), int(before.size()))
      << "each army tells of its last turn alone";
  world.handle(SystemProxy::WATCH_SCENE, {{"type", leaves}, {"scene", GlobalConfig::WORLD_MAP}});
  Clock::step(1000);
  EXPECT_EQ(count(RoadProxy::MARCH_CHANGED, world.poll()), 0);
}

}  // namespace
