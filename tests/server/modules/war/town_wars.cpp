// The wars over towns. Each lasts an hour. The player's legion takes a town as soon as a team of his has beaten its
// guards. If none has, or if others want a town of his legion, a battle decides at the end of that hour.
#include <fmt/format.h>

#include "framework/in_range.h"
#include "framework/look_up.h"
#include "game/battle_type.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "server/modules/social/chat.h"
#include "server/modules/social/mail.h"
#include "server/modules/social/news.h"
#include "server/modules/social/reports.h"
#include "server/modules/war/city_war.h"
#include "server/modules/war/towns.h"

namespace {

using enum CityWarProxy::Command;

struct TownWars {
  using enum TownInfo::Status;
  enum Side { ATTACK = 1, DEFENCE };
  enum Refusal { NOTHING = -1, NOT_OWN = -2, TOO_OFTEN = -3, TOO_LITTLE = -4 };
  static constexpr int offers = 4, mostTrades = 10;  // offers of each town, and trades there in a day

  explicit TownWars(World& of) : world(of) {}
  World& world;
  Towns& towns = world.shared.of<Towns>();

  struct Today {
    std::map<int, int> trades;  // in each town, since it was taken
    int declared = 0;           // wars that the player's legion has declared
  };
  Today& today() const { return world.player.today.of<Today>(); }

  std::map<int, Json> reports;  // the last battle of each town
  int told = 0;                 // how many wars of his legion the player was told of

  static constexpr int warsADay = 3;           // that a legion can declare
  static constexpr int looksAgainAfter = 300;  // seconds, to see whether the player is back
  static constexpr int warLasts = 3600;
  static constexpr int64_t leastToAttack = 100'000;  // the fighting power that a team needs

  std::string own() const { return world.player.legionName(); }
  std::string holder(int id) const { return towns.holderOf(id); }
  bool isOwn(int id) const { return !own().empty() && holder(id) == own(); }
  int64_t warLeft(int id) const { return std::max<int64_t>(0, lookUpOrEmpty(towns.wars, id).ends - world.now()); }
  bool isAttacker(int id) const { return warLeft(id) > 0 && towns.wars.at(id).by == own(); }
  static std::string nameOf(int id) {
    return std::string(ConfigDataManager::find(ConfigData::TownWarConfig, id).text("stateName"));
  }
  void take(int id, const std::string& by) {
    const std::string last = std::exchange(towns.holders[id], by);
    today().trades.erase(id);
    tellAll(world, News::TOWN_TAKEN, {by, nameOf(id), last});
  }
  void tellHeld(int id, const std::string& against) {
    tellAll(world, News::TOWN_HELD, {holder(id).empty() ? "守军" : holder(id), nameOf(id), against});
  }

  Json info(Row town) const {
    int id = town.num("ID");
    return {{"townId", id},
            {"townStatus", warLeft(id) > 0 ? AT_WAR : OPEN},
            {"x", town.num("dataX")},
            {"y", town.num("dataY")},
            {"legionName", holder(id)}};
  }
  Json tiles() const {
    Json all = Json::array();
    for (Row town : ConfigDataManager::table(ConfigData::TownWarConfig)) {
      int64_t left = warLeft(town.num("ID"));
      Json army = team(town.num("ID"));
      all.push_back({{"x", town.num("dataX")},
                     {"y", town.num("dataY")},
                     {"tileType", int(WorldTileType::CityWar)},
                     {"townInfo",
                      {{"townId", town.num("ID")},
                       {"stateStatus", left > 0 ? AT_WAR : OPEN},
                       {"nextStateTime", left},
                       {army["type"] == ATTACK ? "attackNum" : "defendNum", army["totalTeamNum"]},
                       {"legionName", holder(town.num("ID"))}}}});
    }
    return all;
  }
  Json team(int id) const {
    int64_t capacity = 0;
    auto teams = teamsAt(world, ConfigDataManager::find(ConfigData::TownWarConfig, id));
    for (const Json& team : teams) capacity += team["capacity"].get<int64_t>();
    return {{"type", isOwn(id) ? DEFENCE : ATTACK},
            {"totalCapacity", capacity},
            {"totalTeamNum", teams.size()},
            {"selfTeamNum", teams.size()}};
  }

  // What a held town does for each member, as TownWarBuffConfig says it.
  void help(Player::Bonuses& sum) const {
    using Power = PlayerPowerDefine;
    static const std::map<int, Player::Bonuses> gives = {
        {1, {{Power::NOR_POWER_taelyield, 5}, {Power::NOR_POWER_foodyield, 5}}},
        {2, {{Power::NOR_POWER_cityspeedrate, 10}, {Power::NOR_POWER_speedRate, 500}}}};
    for (const auto& [id, legion] : towns.holders) {
      if (!isOwn(id)) continue;
      for (int group : ConfigDataManager::find(ConfigData::TownWarConfig, id).cells<int>("buffGroundID"))
        for (auto [attribute, value] : lookUpOrEmpty(gives, group)) sum[attribute] += value;
    }
  }
  int held() const { return towns.heldBy(own()); }
  // What helps those who storm a town or defend it, by TownWarFightBuffConfig. A legion that holds some towns already
  // storms others more weakly, as TownWarDebuffConfig says.
  Player::Bonuses support(Row town, Side side) const {
    using Power = PlayerPowerDefine;
    static const std::map<int, std::pair<int, int>> gives = {
        {1, {Power::POWER_pikemanAtk, 1000}},  {2, {Power::POWER_cavalryAtk, 1000}},
        {3, {Power::POWER_archerHpatk, 1000}}, {4, {Power::POWER_infantryAtk, 1000}},
        {5, {Power::POWER_hitRate, 800}},      {6, {Power::POWER_dodgeRate, 800}},
        {7, {Power::POWER_critRate, 800}},     {8, {Power::POWER_damder, 800}}};
    constexpr int weaker[] = {0, 1000, 2000, 4000};

    Player::Bonuses sum{{Power::POWER_damadd, side == DEFENCE ? 0 : -weaker[std::min(held(), mostWeakening)]}};
    for (int buff : town.cells<int>(side == DEFENCE ? "defFightBuff" : "actFightBuff"))
      if (const auto* gift = lookUp(gives, buff)) sum[gift->first] += gift->second;
    return sum;
  }

  // The client finds the player's own fights by his name.
  void renamePlayer(const std::string& from, const std::string& to) {
    auto change = [&](Json& team) {
      if (team["playerName"] == from) team["playerName"] = to;
    };
    for (auto& [id, report] : reports) {
      for (const char* list : {"attackTeamList", "defendTeamList"}) std::ranges::for_each(report[list], change);
      for (Json& fight : report["townFightInfoList"]) {
        change(fight["attackTeam"]);
        change(fight["defendTeam"]);
      }
    }
  }

  static constexpr int mostWeakening = 3;  // more towns than these weaken no further

  // A team that comes to a town of its own legion stays for its defence.
  bool findGoal(WorldTile at, MarchGoal& goal) {
    Row town = ConfigDataManager::find(ConfigData::TownWarConfig, {{"dataX", at.x}, {"dataY", at.y}});
    if (!town || own().empty()) return false;
    goal.name = std::string(town.text("stateName"));

    if (isOwn(town.num("ID"))) {
      goal.type = MarchTarget::TOWN_PVP;
      goal.stays = March::LEGION_FIGHT;
      return true;
    }

    if (!isAttacker(town.num("ID"))) return false;
    goal.type = MarchTarget::TOWN_PVE;
    goal.fightType = BattleType::free_town;
    goal.guards = guards(town);
    goal.leastPower = leastToAttack;
    goal.support = support(town, ATTACK);
    goal.onFought = [this, town = town.num("ID")](const FightResult& result) { return decide(town, result); };
    return true;
  }
  static Army guards(Row town) {
    constexpr int weakest = 1001;  // a row of MonsterConfig
    constexpr int eachLevel = 25;  // men
    Army army{.name = "守军"};
    for (int post = 1; post <= 3; ++post)
      army.troops.push_back({post, weakest + post - 1, (town.num("legionLevel") + 4) * eachLevel});
    return army;
  }
  // A team of the player's has attacked a town, and some of his fellows with it. Returns what the team takes home.
  std::vector<RewardItem> decide(int id, const FightResult& result) {
    constexpr size_t fighting = 4;
    Row town = ConfigDataManager::find(ConfigData::TownWarConfig, id);
    TownBattle battle{.town = town, .attackers = own(), .isTaken = result.won, .ended = world.now()};

    for (const Cast::Person* fellow : world.cast.othersOf(own())) {
      if (battle.fights.size() == fighting) {
        battle.idle.push_back(fellow);
        continue;
      }
      FightResult other = fight({.type = BattleType::free_town, .left = typicalArmy(*fellow), .right = guards(town)});
      keepReport(world, other);
      battle.fights.push_back(other);
    }
    battle.fights.push_back(result);
    reports[id] = battle.report();

    if (!result.won) return {};
    towns.wars.erase(id);
    take(id, own());

    std::vector<RewardItem> loot{{GamePowerConfig::Item, CityWarProxy::tradeToken, 3}};
    for (Row reward : ConfigDataManager::filter(ConfigData::TownWarPointRewardConfig,
                                                {{"rewardGroup", town.num("pointRewardGroupID")}})) {
      if (!isInRange(reward, "legionLv", world.player.info.value("legionLevel", 1))) continue;
      for (const RewardItem& item : reward.cells<RewardItem>("pointReward")) loot.push_back(item);
    }
    return loot;
  }

  // Every few hours another legion declares a war over one of his legion's towns. It waits until the player is about.
  void beWanted(int64_t seconds = 6 * 3600) {
    world.after(seconds, [this] {
      if (world.isAway()) return beWanted(looksAgainAfter);
      for (Row town : ConfigDataManager::table(ConfigData::TownWarConfig)) {
        if (int id = town.num("ID"); isOwn(id) && warLeft(id) == 0) {
          besiege(id);
          break;
        }
      }
      beWanted();
    });
  }
  void besiege(int id) { begin(id, rival()); }
  void begin(int id, const std::string& by) {
    towns.wars[id] = {by, world.now() + warLasts};
    tellAll(world, News::TOWN_WAR, {by, nameOf(id), holder(id)});
    world.after(warLasts, [this, id] {
      auto war = towns.wars.find(id);  // none: the player has taken the town meanwhile
      if (war == towns.wars.end() || warLeft(id) > 0) return;
      const std::string& by = war->second.by;
      if (by == own() || isOwn(id)) {
        storm(id, by);
      } else {
        tellHeld(id, by);
      }
    });
  }
  // The war's time is over, and a battle decides it. Three of the attackers' best meet the player's teams, and behind
  // them as many of those who hold the town, or its guards. If one of them gets past all, the attackers win.
  void storm(int id, const std::string& attackers) {
    Row town = ConfigDataManager::find(ConfigData::TownWarConfig, id);
    TownBattle battle{.town = town, .attackers = attackers, .defenders = holder(id), .ended = world.now()};
    auto strongest = [this](const std::string& legion) {
      constexpr size_t mostArmies = 3;
      std::deque<Army> armies;
      for (const Cast::Person* member : world.cast.othersOf(legion))
        if (armies.size() < mostArmies) armies.push_back(typicalArmy(*member));
      return armies;
    };

    const bool isFree = battle.defenders.empty();
    std::deque<Army> behind = isFree ? std::deque{guards(town)} : strongest(battle.defenders);

    for (Army& attacker : strongest(attackers)) {
      battle.isTaken = true;
      auto goOn = [&](const FightResult& result) {
        battle.fights.push_back(result);
        attacker.troops = result.left;
        battle.isTaken = result.won;
      };

      for (const FightResult& result : meetTeams(world, town, attacker, BattleType::town, support(town, DEFENCE)))
        goOn(result);
      while (battle.isTaken && !behind.empty()) {
        FightResult result = fight(
            {.type = isFree ? BattleType::free_town : BattleType::town, .left = attacker, .right = behind.front()});
        keepReport(world, result);
        goOn(result);
        if (result.won) behind.pop_front();
      }
      if (battle.isTaken) break;
    }

    reports[id] = battle.report();
    if (battle.isTaken) {
      take(id, attackers);
    } else {
      tellHeld(id, attackers);
    }
    tellEnd(nameOf(id), attackers, battle.isTaken);
  }
  void tellEnd(const std::string& place, const std::string& attackers, bool isTaken) {
    std::string title = place + (isTaken ? "失守" : "守住了");
    std::string text = attackers + (isTaken ? "攻占了" + place + "。盟主可在世界地图上向其宣战，与盟友一起收复。"
                                            : "进攻" + place + "，已被盟友们击退。");
    if (attackers == own()) {
      title = isTaken ? "攻占" + place : place + "未能攻下";
      text = isTaken ? "对" + place + "的宣战已结束，盟友们攻占了此城。"
                     : "对" + place + "的宣战已结束，盟友们未能攻下此城。盟主可再次宣战，届时可亲自派部队出战。";
    }
    mailNews(world, title, text);
  }
  std::string rival() const {
    for (const Cast::Legion* legion : world.cast.great())
      if (legion != world.cast.ownLegion()) return legion->name;
    return {};
  }

  // Whoever holds land is ranked by its size: a lord city counts for some towns.
  Json ranks() const {
    constexpr int town = 150, lordCity = 500;
    const Json held = world.ask(LordCityProxy::GET_CITIES, Json::object())["cityInfos"];
    std::vector<std::pair<int, const Cast::Legion*>> byArea;
    for (const Cast::Legion& legion : world.cast.legions()) {
      const auto ofLegion =
          std::ranges::count(held, legion.name, [](const Json& city) { return city["legionName"].get<std::string>(); });
      if (int area = town * towns.heldBy(legion.name) + lordCity * int(ofLegion)) byArea.emplace_back(area, &legion);
    }
    std::ranges::stable_sort(byArea, std::greater(),
                             [](const auto& entry) { return std::pair(entry.first, entry.second->level); });

    auto king = [](const Cast::Person& who) {
      return Json{{"name", who.name}, {"headIcon", who.iconId}, {"playerId", who.playerId}};
    };

    Json all = Json::array();
    for (auto [area, legion] : byArea) {
      Json vices = Json::array();
      for (const Cast::Person* member : world.cast.membersOf(legion->name))
        if (member != legion->leader && vices.size() < 2) vices.push_back(king(*member));
      all.push_back({{"rank", all.size() + 1},
                     {"legionName", legion->name},
                     {"townKingInfo", king(*legion->leader)},
                     {"viceKingInfoList", vices},
                     {"totalArea", area}});
    }
    return {{"rs", 0}, {"townRankInfoList", all}};
  }

  static int ratioOf(int town, int offer) { return 80 + (town * 7 + offer * 23) % 90; }  // percent of the usual rate
  Json offersOf(int id) {
    if (!isOwn(id)) return {{"rs", NOT_OWN}};
    Json all = Json::array();
    for (int offer = 1; offer <= offers; ++offer) all.push_back({{"exchangeRatio", ratioOf(id, offer)}});
    return {
        {"rs", 0}, {"exchangeInfoList", all}, {"curTownTradeNum", today().trades[id]}, {"maxTownTradeNum", mostTrades}};
  }
  Json trade(int id, int offer) {
    struct Good {
      int power = 0, typeid_ = 0;
      FIELDS(power, typeid_)
    };

    Row row = ConfigDataManager::find(ConfigData::TradeConfig,
                                      ConfigDataManager::find(ConfigData::TownWarConfig, id).num("tradeId"));
    if (!row || offer < 1 || offer > offers || !isOwn(id)) return {{"rs", NOT_OWN}};
    if (today().trades[id] >= mostTrades) return {{"rs", TOO_OFTEN}};

    const Good& paid = row.cell<Good>("resource");
    const Good& got = row.cells<Good>("tradeResource" + std::to_string(offer)).at(0);
    int64_t amount = int64_t(row.num("tradeNum")) * world.player.info.value("legionLevel", 0);
    if (!world.player.pay({{paid.power, paid.typeid_, amount}, {GamePowerConfig::Item, CityWarProxy::tradeToken, 1}}))
      return {{"rs", TOO_LITTLE}};
    world.player.add({got.power, got.typeid_, amount * ratioOf(id, offer) / 100});
    return {{"rs", 0}, {"curTownTradeNum", ++today().trades[id]}, {"maxTownTradeNum", mostTrades}};
  }

  void tellWars() {
    int wars = 0;
    for (const auto& [id, war] : towns.wars) wars += warLeft(id) > 0 && (isAttacker(id) || isOwn(id));
    if (wars == told) return;
    told = wars;
    world.pushState(WAR_COUNT_CHANGED, {{"num", wars}});
  }
  Json legions(int id) const {  // who has declared the war
    if (warLeft(id) == 0) return Json::array();
    return Json::array({{{"legionName", towns.wars.at(id).by}}});
  }
  Json look(const Json& request) const {
    constexpr int unknown = -1;
    Row town = ConfigDataManager::find(ConfigData::TownWarConfig,
                                       {{"dataX", request["x"].get<int>()}, {"dataY", request["y"].get<int>()}});
    if (!town) return {{"rs", unknown}};

    int id = town.num("ID");
    return {{"rs", 0},
            {"townInfo", info(town)},
            {"deBuffId", isOwn(id) ? 0 : std::min(held(), mostWeakening)},
            {"fightBuffIdList", town.cells<int>(isOwn(id) ? "defFightBuff" : "actFightBuff")},
            {"nextStateTime", warLeft(id)},
            {"marchTime", marchTime(world, town)},
            {"townLegionList", legions(id)},
            {"buffIdList", town.cells<int>("buffGroundID")},
            {"teamInfo", team(id)},
            {"minAttackCapacity", leastToAttack}};
  }

  // Other legions take one town after the other, until each town has its legion.
  void othersTakeOne() {
    constexpr int pause = 900;
    world.after(pause, [this] {
      const auto legions = world.cast.great();
      for (Row town : ConfigDataManager::table(ConfigData::TownWarConfig)) {
        int id = town.num("ID");
        if (!holder(id).empty() || warLeft(id) > 0) continue;
        const std::string& by = legions[size_t(id) % legions.size()]->name;
        take(id, by == own() ? legions[size_t(id + 1) % legions.size()]->name : by);
        break;
      }
      othersTakeOne();
    });
  }
  void attack(int id) {
    ++today().declared;
    begin(id, own());
  }
  // While the player is about and doesn't lead his legion, its leader declares the wars: each over the town that asks
  // for the lowest legion level, and of these the nearest.
  void followLeader(int64_t seconds = 1800) {
    world.after(seconds, [this] {
      if (world.isAway()) return followLeader(looksAgainAfter);
      const Cast::Legion* legion = world.cast.ownLegion();
      if (legion && !world.cast.leadsLegion() && today().declared < warsADay) declareFor(*legion);
      followLeader();
    });
  }
  void declareFor(const Cast::Legion& legion) {
    Row next;
    auto effort = [this](Row town) { return std::pair(town.num("legionLevel"), marchTime(world, town)); };
    for (Row town : ConfigDataManager::table(ConfigData::TownWarConfig)) {
      const int id = town.num("ID");
      if (isAttacker(id)) return;
      if (warLeft(id) == 0 && !isOwn(id) && town.num("legionLevel") <= legion.level &&
          (!next || effort(town) < effort(next)))
        next = town;
    }

    if (!next) return;
    attack(next.num("ID"));
    sayInChannel(world, chatLine(world, legion.leader->name, ChatChannel::LEGION,
                                 fmt::format("已向{}（{},{}）宣战，各位速速发兵！", next.text("stateName"),
                                             next.num("dataX"), next.num("dataY"))));
  }
  void leaveLegion(const std::string& legion, bool isGone) {
    if (!isGone) return;
    std::erase_if(towns.wars, [&](const auto& war) { return war.second.by == legion || holder(war.first) == legion; });
    std::erase_if(towns.holders, [&](const auto& held) {
      const bool isFree = held.second == legion;
      if (isFree) tellAll(world, News::TOWN_FREE, {"", nameOf(held.first), legion});
      return isFree;
    });
  }
  Json declare(int id) {
    constexpr int noLegion = -1, noMore = -2, tooLow = -3, notLeader = -4, notOpen = -5;
    if (own().empty()) return {{"rs", noLegion}};
    if (!world.cast.leadsLegion()) return {{"rs", notLeader}};
    if (world.player.info.value("legionLevel", 0) <
        ConfigDataManager::find(ConfigData::TownWarConfig, id).num("legionLevel"))
      return {{"rs", tooLow}};
    if (isOwn(id) || warLeft(id) > 0) return {{"rs", notOpen}};
    if (today().declared >= warsADay) return {{"rs", noMore}};

    attack(id);
    return {{"rs", 0},
            {"townId", id},
            {"townStatus", AT_WAR},
            {"nextStateTime", warLasts},
            {"townLegionList", legions(id)},
            {"teamInfo", team(id)}};
  }
};

}  // namespace

void addTownWarRules(World& world) {
  auto wars = std::make_shared<TownWars>(world);
  Towns& towns = wars->towns;

  // One town has just fallen to others. The player's legion has two far from here, and there is war over one of them.
  constexpr int fallen = 24, held = 1, fought = 5;
  towns.holders[fallen] = "西凉铁骑";
  if (!wars->own().empty()) {
    for (int id : {held, fought}) towns.holders[id] = wars->own();
    wars->besiege(fought);
  }

  wars->othersTakeOne();
  wars->beWanted();
  wars->followLeader();

  world.onLegionRenamed.push_back([&towns](const std::string& from, const std::string& to) {
    for (auto& [town, holder] : towns.holders)
      if (holder == from) holder = to;
    for (auto& [town, war] : towns.wars)
      if (war.by == from) war.by = to;
  });
  world.onLegionLeft.push_back([wars](const std::string& legion, bool isGone) { wars->leaveLegion(legion, isGone); });
  world.player.onRenamed.push_back(
      [wars](const std::string& from, const std::string& to) { wars->renamePlayer(from, to); });
  world.player.sources.push_back([wars](Player::Bonuses& sum) { wars->help(sum); });

  MapState& map = world.shared.of<MapState>();
  map.tiles.push_back([wars] { return wars->tiles(); });
  map.goals.push_back([wars](WorldTile at, MarchGoal& goal) { return wars->findGoal(at, goal); });
  world.beforeLogin.push_back([wars] { wars->told = 0; });
  world.afterEach.push_back([wars] { wars->tellWars(); });

  world.on(GET_TOWN, [wars](const Json& request) { return wars->look(request); });
  world.on(DECLARE_WAR, [wars](const Json& request) { return wars->declare(request["townId"]); });
  world.on(GET_OWN_TOWNS, [wars](const Json&) {
    constexpr int most = TownWars::warsADay;
    Json towns = Json::array();
    for (Row town : ConfigDataManager::table(ConfigData::TownWarConfig))
      if (int id = town.num("ID"); wars->isOwn(id) || wars->isAttacker(id)) towns.push_back(wars->info(town));
    return Json{{"rs", 0}, {"townInfoList", towns}, {"remainTimes", most - wars->today().declared}, {"maxTimes", most}};
  });

  world.on(GET_BATTLE_REPORT, [wars](const Json& request) {
    auto known = wars->reports.find(request["townId"]);
    if (known == wars->reports.end()) return Json{{"rs", TownWars::NOTHING}};
    Json report = known->second;
    report["rs"] = 0;
    return report;
  });

  world.on(GET_RANKS, [wars](const Json&) { return wars->ranks(); });
  world.on(GET_TRADE_OFFERS, [wars](const Json& request) { return wars->offersOf(request["townId"]); });
  world.on(TRADE, [wars](const Json& request) { return wars->trade(request["townId"], request["exchangeId"]); });
  world.on(GET_TOWN_SIDES, [wars](const Json&) {
    Json states = Json::array();
    for (const auto& [id, legion] : wars->towns.holders)
      states.push_back({{"typeId", id}, {"state", wars->isOwn(id) ? TownSide::OWN : TownSide::ENEMY}});
    return Json{{"rs", 0}, {"townStateInfoList", states}};
  });
}
