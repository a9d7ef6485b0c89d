// What makes the player stronger or quicker on the stand-in server, and where it shows.
#include <gmock/gmock.h>

#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/gear/equip_proxy.h"
#include "platform/core/clock.h"
#include "platform/core/per_run.h"
#include "server/fight.h"
#include "server/modules/army/way.h"
#include "server/modules/city/production.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

class StrengthTest : public testing::Test {
 protected:
  ~StrengthTest() override { endRun(); }

  Json ask(int command, const Json& request) { return world.handle(command, request).front().second; }

  static Json team() {
    Json slots{{{"post", 9}, {"typeid", 517}, {"num", 1}}};
    for (int post = 1; post <= 6; ++post)
      slots.push_back({{"post", post}, {"typeid", 100 * (1 + post % 4) + 4}, {"num", 1000}});
    return slots;
  }
  // Fights against monsters and for cities, attacked and defended; what the city yields; how long things take.
  Json measure() {
    world.handle(20008, {{"name", "赵云"}});  // any message: what follows from the last change is settled
    Json yields, times;
    for (int id = Power::POWER_tael_Capacity; id <= Power::POWER_warehouse_Yield; ++id)
      yields.push_back(player.attr(id));
    int64_t gold = player.attr(Power::POWER_gold);
    world.beginDay();
    yields.push_back(player.attr(Power::POWER_gold) - gold);

    times.push_back(upgradeTime(player, Types::COMMAND, 30));
    for (auto [building, product] : {std::pair{Types::SCIENCE, 2}, {Types::BARRACK, 101}, {Types::REFORM, 102}})
      times.push_back(orderTime(player, {building, 1, 10}, {product, 1000}));
    times.push_back(marchSeconds(player, {1, 1}));
    times.push_back(gatheringSpeed(player, ConfigDataManager::find(ConfigData::ResourcePointConfig, 1009), 0));

    Json fights;
    Army own = ownArmy(player, team()), lord = playersArmy(*world.cast.byPower()[2]);
    Army monsters{.name = "流寇", .troops = {{1, 105, 3000}, {2, 205, 3000}, {4, 405, 3000}}};
    RewardItem experience{Kind::Resource, Power::POWER_exp, 100'000};
    for (const FightOrder& order :
         {FightOrder{BattleType::level, 0, own, monsters, {experience}, {experience}},
          FightOrder{BattleType::world_def, 0, own, lord}, FightOrder{BattleType::world_def, 0, lord, own}})
      fights.push_back(fight(order).report);
    return {yields, times, fights};
  }

  struct ByHand {
    ByHand() { Clock::stepByHand(1'700'000'000); }
  } clock;
  World world{"veteran"};
  Player& player = world.player;
};

TEST_F(StrengthTest, everythingThatIsRaisedShowsSomewhere) {
  auto records = [this](const char* part) -> Json& { return player.part(part); };
  auto expectMore = [this](const std::string& what, int id, const std::function<void()>& raise) {
    Json before = measure();
    raise();
    EXPECT_NE(measure(), before) << what << " " << id;
  };

  for (Row science : ConfigDataManager::table(ConfigData::MuseumConfig))
    expectMore("science", science.num("ID"), [&] { player.learn(science.num("scienceType")); });

  player.add({Kind::Item, 4012, 1'000'000});
  for (Row skill : ConfigDataManager::table(ConfigData::SkillConfig))
    expectMore("skill", skill.num("ID"), [&] {
      EXPECT_EQ(ask(120001, {{"skillId", skill.num("ID")}, {"type", 0}})["rs"], 0);
    });

  for (Row post : ConfigDataManager::table(ConfigData::InteriorConfig)) {
    ask(260008, {{"pos", post.num("ID")}});
    expectMore("post", post.num("ID"), [&] {
      for (const auto& [id, adviser] : std::map(player.holdings.all(Kind::Counsellor)))
        if (adviser.value("pos", 0) == 0 &&
            ask(260007, {{"id", std::to_string(id)}, {"pos", post.num("ID")}})["rs"] == 0)
          return;
      FAIL() << "nobody is free";
    });
  }

  // Members give until it rises, however many days that takes.
  player.add(Power::POWER_gold, 1'000'000'000);
  auto giveUntil = [&](int command, int id, const std::function<bool(const Json&)>& isEnough) {
    for (int i = 0; i < 10'000; ++i) {
      Json answer = ask(command, {{"techId", id}, {"power", 200}});
      if (answer["rs"] != 0) world.beginDay();
      if (isEnough(ask(220010, Json::object())["techInfo"])) return;
    }
    FAIL() << "never enough";
  };
  constexpr int needed = 12;  // of the hall of sciences, for the last of them
  while (ask(220010, Json::object())["techInfo"]["techLv"] < needed) {
    giveUntil(220008, 0, [](const Json& info) { return info["allBuild"] >= info["buildNeed"]; });
    ask(220010, {{"opt", 1}});
  }
  for (Row science : ConfigDataManager::table(ConfigData::LegionScienceConfig)) {
    int id = science.num("ID");
    auto levelIn = [id](const Json& info) {
      for (const Json& one : info["subTech"])
        if (one["subTechId"] == id) return one["subTechLv"].get<int>();
      return 0;
    };
    int before = levelIn(ask(220010, Json::object())["techInfo"]);
    expectMore("legion science", id,
               [&] { giveUntil(220009, id, [&](const Json& info) { return levelIn(info) > before; }); });
  }

  for (Row talent : ConfigDataManager::table(ConfigData::WarBookTalent))
    expectMore("war book", talent.num("ID"), [&] {
      Json& all = records("talentInfo");
      for (Json& one : all)
        if (one["talentId"] == talent.num("ID"))
          return void(one.update({{"talentLv", one["talentLv"].get<int>() + 1}, {"talentState", 0}}));
      all.push_back({{"talentId", talent.num("ID")}, {"talentLv", 1}, {"talentState", 0}});
    });
  for (const auto& [id, hero] : std::map(player.holdings.all(Kind::Hero)))
    for (size_t i = 0; hero.value("heroPosition", 0) != 0 && i < hero["strategicsInfo"].size(); ++i)
      if (Json level = hero["strategicsInfo"][i]["strategicsLv"]; level < 10)
        expectMore("art", hero["strategicsInfo"][i]["strategicsId"], [&] {
          (*player.holdings.change(Kind::Hero, id))["strategicsInfo"][i]["strategicsLv"] = level.get<int>() + 1;
        });
  for (const auto& [id, piece] : std::map(player.holdings.all(Kind::General)))
    if (piece.value("position", 0) != 0 && EquipProxy::getLevelRow(piece["quality"], piece["level"].get<int>() + 1))
      expectMore("piece", int(id),
                 [&] { (*player.holdings.change(Kind::General, id))["level"] = piece["level"].get<int>() + 1; });
}

TEST_F(StrengthTest, boostsOfOneAttributeAddUpEachToItsEnd) {
  auto yield = [this] { return player.attr(Power::POWER_wood_Yield); };
  int64_t usual = yield();
  player.boost({.item = 3161, .attribute = Power::NOR_POWER_woodyield, .value = 100}, 3600);
  int64_t doubled = yield();
  player.boost({.item = 3085, .attribute = Power::NOR_POWER_woodyield, .value = 20}, 3 * 3600);
  int64_t most = yield();
  EXPECT_GT(doubled, usual);
  EXPECT_GT(most, doubled);

  // Who comes back late gets of each as long as it lasted.
  player.add(Power::POWER_wood, -player.attr(Power::POWER_wood));
  Clock::step(2 * 3600);
  player.settle(Clock::now());
  EXPECT_NEAR(double(player.attr(Power::POWER_wood)), double(most + yield()), 2);
  EXPECT_EQ(yield() - usual, most - doubled);
  Clock::step(2 * 3600);
  player.settle(Clock::now());
  EXPECT_EQ(yield(), usual);
}

TEST_F(StrengthTest, aTeamIsOnTheRoadWhatItWasWhenItWasFormed) {
  Army formed = playersArmy(world, team());
  ASSERT_EQ(ask(80001, {{"team", team()}, {"x", 124}, {"y", 47}, {"force", 1}})["rs"], 0);
  Json login = ask(20000, Json::object());
  for (const Json& sent : login["list"]) {
    if (sent["x"] != 124 || sent["y"] != 47) continue;
    Army marching = ownArmy(player, sent["fightInfos"]);
    EXPECT_EQ(sent["initiative"], formed.first);
    EXPECT_EQ(marching.adviser, 517);
    EXPECT_EQ(powerOf(marching), powerOf(formed));
    EXPECT_EQ(marching.troops[0].heroId, formed.troops[0].heroId);
    return;
  }
  FAIL() << "nobody is on the road";
}

}  // namespace
