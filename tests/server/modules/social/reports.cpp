#include "server/modules/social/reports.h"

#include "framework/look_up.h"
#include "game/battle_type.h"
#include "game/proxy/army/team.h"
#include "game/proxy/legion/legion_task_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/world_layout.h"
#include "server/modules/army/way.h"
#include "server/modules/legion/legions.h"
#include "server/modules/social/mail.h"
#include "server/modules/world/cities.h"

namespace {

using Mail = MailShortInfo;
using Power = PlayerPowerDefine;

constexpr int kFirstResource = Power::POWER_tael, kResourceKinds = 5;

int targetType(const MarchGoal& goal) {
  if (goal.type == MarchTarget::REBELS) return Mail::REBELS;
  if (goal.type == MarchTarget::TOWN_PVE || goal.type == MarchTarget::TOWN_PVP) return Mail::TOWN;
  if (goal.type == MarchTarget::PLAYER) return Mail::CITY;
  return goal.who ? Mail::HELD_POINT : Mail::POINT;
}

int kindOf(const MarchGoal& goal) {  // for the field isPerson
  if (goal.type == MarchTarget::REBELS) return MailReportInfos::REBELS;
  if (goal.type == MarchTarget::TOWN_PVE || goal.type == MarchTarget::TOWN_PVP) return MailReportInfos::TOWN;
  return goal.who ? MailReportInfos::PLAYER : MailReportInfos::POINT;
}

Row pointAt(WorldTile at) { return WorldLayout::getTileByPos(at.x, at.y).config(); }

int iconAt(const World& world, const MarchGoal& goal, WorldTile at) {
  if (goal.type == MarchTarget::PLAYER) return (goal.who ? cityLook(*goal.who) : cityLook(world.player)).icon;
  return goal.type == MarchTarget::RESOURCE ? pointAt(at).num("icon") : goal.icon;
}

Json summaryOf(const MarchGoal& goal, int kind, const std::string& title) {
  Json mail{{"type", int(Mail::REPORT)},
            {"mailType", kind},
            {"extracted", int(Mail::NOTHING)},
            {"title", title},
            {"name", goal.name},
            {"targetType", targetType(goal)},
            {"level", std::max(0, goal.level)},
            {"loyaltyCount", goal.richness}};
  if (goal.who && goal.type != MarchTarget::PLAYER) mail["defendName"] = goal.who->name;
  return mail;
}

Json headOf(const World& world, const MarchGoal& goal, WorldTile at, int64_t ago) {
  return {{"aim", goal.who ? goal.who->name : ""},
          {"name", goal.name},
          {"level", goal.who ? goal.who->level : std::max(0, goal.level)},
          {"posX", at.x},
          {"posY", at.y},
          {"time", world.now() - ago},
          {"legionName", goal.who ? goal.who->legionName() : ""}};
}

// Reports count the five resources by themselves, beside all else that was won.
bool isCounted(const RewardItem& thing) {
  const int kind = thing.typeid_ - kFirstResource;
  return thing.power == GamePowerConfig::Resource && kind >= 0 && kind < kResourceKinds;
}

Json countsOf(const std::vector<RewardItem>& things) {
  std::array<int64_t, kResourceKinds> counts{};
  for (const RewardItem& thing : things)
    if (isCounted(thing)) counts[size_t(thing.typeid_ - kFirstResource)] += thing.num;
  return {{"posCount", counts}};
}

// Without attributes of the role such as experience, which are no goods.
Json otherGoods(const std::vector<RewardItem>& things) {
  Json others = Json::array();
  for (const RewardItem& thing : things) {
    if (thing.power != GamePowerConfig::Resource || thing.typeid_ >= kFirstResource + kResourceKinds)
      others.push_back(thing);
  }
  return others;
}

std::string legionOf(const World& world, const std::string& name) {
  const Cast::Person* who = world.cast.find(name);
  return who ? who->legionName() : "";
}

Json sideOf(const World& world, const Army& army, const std::vector<Troop>& standing) {
  Json side{{"name", army.name},
            {"teamCapacity", powerOf(army)},
            {"ftTeam", legionOf(world, army.name)},
            {"lostInfo", lossesOf(army, standing)}};
  if (army.adviser) side["fightSr"] = {{"typeid", army.adviser}, {"level", army.adviserStar}};
  if (army.warBook) side["warBookFight"] = warBookOf(army);
  return side;
}

// A fight over a town is reported to the player as a battle, for which others of his legion stood ready.
Json townOf(const World& world, const Fought& fought) {
  constexpr size_t mostIdle = 6;
  TownBattle battle{
      .town = ConfigDataManager::find(ConfigData::TownWarConfig, {{"dataX", fought.at.x}, {"dataY", fought.at.y}}),
      .attackers = legionOf(world, fought.attacker.name),
      .fights = {*fought.result},
      .isTaken = fought.result->won,
      .ended = world.now() - fought.ago};
  battle.idle = world.cast.othersOf(battle.attackers);
  battle.idle.resize(std::min(battle.idle.size(), mostIdle));
  return battle.report();
}

// Adds a line to the legion's news: who has attacked the player, and what a defeat has cost.
void tellLegion(World& world, const Fought& fought, bool hasWon) {
  if (world.player.legionName().empty()) return;
  int64_t lost = 0;
  for (const RewardItem& thing : fought.gains) lost += std::max<int64_t>(0, -thing.num);

  legionsOf(world).report({{"bigtype", LegionNewsInfo::ARMY},
                           {"smalltype", 1},
                           {"info1", {{"name", world.player.name()}}},
                           {"info2", fought.goal.who->as({"name", "legionName"})},
                           {"result", int(hasWon)},
                           {"loseNum", lost}});
}

Json citiesOf(const World& world, const Fought& fought, int icon) {
  bool isAttack = fought.role == Fought::ATTACK;
  const Cast::Person* who = fought.goal.who;
  const CityLook own = cityLook(world.player);
  constexpr int lowest = 0;  // guards and rebels have no city: they are shown with the smallest
  const CityLook other = who ? cityLook(*who) : CityLook{.icon = cityIcon(lowest)};
  const CityLook& attacker = isAttack ? own : other;
  const CityLook& defender = isAttack ? other : own;

  Json cities{{"attackIcon", attacker.icon},
              {"attackCurrBoom", attacker.boom},
              {"attackTotalBoom", attacker.boomUpLimit},
              {"defentIcon", icon},
              {"defenPox", fought.at.x},
              {"defenPoy", fought.at.y},
              {"myName", isAttack ? fought.attacker.name : fought.defender.name},
              {"oName", isAttack ? fought.defender.name : fought.attacker.name}};

  if (icon >= ReportCities::firstCity) {
    // As it was before the fight: the player's own prosperity has been lowered already, that of others never is.
    const int64_t boomBefore = defender.boom + (isAttack ? 0 : fought.boomLost);
    cities.update({{"defentCurrBoom", boomBefore},
                   {"defentAddBoom", -fought.boomLost},
                   {"defentTotalBoom", defender.boomUpLimit}});
  }
  return cities;
}

}  // namespace

Json TownBattle::report() const {
  auto side = [](const Army& army, const std::vector<Troop>& standing, const std::string& legion) {
    return Json{{"playerName", army.name},
                {"legionName", legion},
                {"percent", percentLeft(army, standing)},
                {"teamId", army.team}};
  };
  Json all = Json::array(), attacked = Json::array(), defended = Json::array(), ready = Json::array();

  for (const FightResult& fight : fights) {
    attacked.push_back(side(fight.order().left, fight.left, attackers));
    defended.push_back(side(fight.order().right, fight.right, defenders));
    all.push_back({{"attackTeam", attacked.back()},
                   {"defendTeam", defended.back()},
                   {"wins", int(fight.won)},
                   {"battleId", fight.id}});
  }

  for (const Cast::Person* who : idle) {
    ready.push_back(who->as({"legionName", "capacity"}));
    ready.back().update({{"sort", ready.size()}, {"playerName", who->name}});
  }

  return {{"townId", town.num("ID")},
          {"x", town.num("dataX")},
          {"y", town.num("dataY")},
          {"endTime", ended},
          {"result", int(isTaken)},
          {"winLegionName", isTaken ? attackers : defenders},
          {"attackTeamNum", attacked.size()},
          {"attackTotalNum", attacked.size() + ready.size()},
          {"defendTeamNum", defended.size()},
          {"defendTotalNum", defended.size()},
          {"defendIsMonster", int(defenders.empty())},
          {"townFightInfoList", all},
          {"attackTeamList", attacked},
          {"defendTeamList", defended},
          {"attackIdleTeamList", ready}};
}

void reportFight(World& world, const Fought& fought) {
  const MarchGoal& goal = fought.goal;
  bool isAttack = fought.role == Fought::ATTACK;
  bool hasWon = isAttack == fought.result->won;
  Json mail = summaryOf(goal, fought.role, isAttack ? "攻打" + goal.name : goal.name + "来犯");
  mail["typeState"] = hasWon ? 0 : 1;

  Json head = headOf(world, goal, fought.at, fought.ago);
  if (!isAttack) head["name"] = world.player.name();
  head["result"] = hasWon ? 0 : 1;

  int icon = isAttack ? iconAt(world, goal, fought.at) : cityLook(world.player).icon;
  const bool isTown = kindOf(goal) == MailReportInfos::TOWN;  // its report has one list for all that was won
  Json report{
      {"mailType", int(fought.role)},
      {"isPerson", kindOf(goal)},
      {"loyaltyCount", goal.richness},
      {"reward", isTown ? Json(fought.gains) : otherGoods(fought.gains)},
      {"InfoPanel", head},
      {"resourcePanel", {{"type", int(ReportResources::FIGHT)}, {"info", countsOf(fought.gains)}, {"cityIcon", icon}}}};
  if (goal.type == MarchTarget::REBELS) report["rebelArmyIcon"] = 1;
  if (isAttack && goal.type == MarchTarget::RESOURCE)
    report["resourcePanel"]["resourceId"] = pointAt(fought.at).num("ID");
  if (int64_t id = fought.result->id) report.update({{"haveBattle", 1}, {"battleId", id}});

  bool isDefendersTurn = !fought.defender.troops.empty() && fought.defender.initiative > fought.attacker.initiative;
  report["lostSerPanel"] = {{"firstHand", int(isDefendersTurn)},
                            {"attackItem", sideOf(world, fought.attacker, fought.result->left)},
                            {"defentItem", sideOf(world, fought.defender, fought.result->right)}};
  if (isTown) report["townBattleReport"] = townOf(world, fought);
  if (fought.honour != 0) report["InfoPanel"]["honner"] = fought.honour;
  report["cityPanel"] = citiesOf(world, fought, icon);

  sendMail(world, mail, {{"infos", report}}, fought.ago);
  if (goal.who && !isAttack && fought.ago == 0) tellLegion(world, fought, hasWon);
}

void reportGathering(World& world, WorldTile at, const RewardItem& gathered, int64_t ago) {
  Row point = pointAt(at);
  MarchGoal goal{.type = MarchTarget::RESOURCE, .name = std::string(point.text("name")), .level = point.num("level")};
  Json mail = summaryOf(goal, Fought::ATTACK, goal.name + "采集归来");
  Json head = headOf(world, goal, at, ago);
  mail["typeState"] = Mail::GATHERED;
  head["result"] = ReportHead::NO_FIGHT;

  Json report{{"mailType", int(Fought::ATTACK)},
              {"isPerson", int(MailReportInfos::POINT)},
              {"InfoPanel", head},
              {"resourcePanel",
               {{"type", int(ReportResources::FIGHT)},
                {"info", countsOf({gathered})},
                {"resourceId", point.num("ID")},
                {"cityIcon", point.num("icon")}}}};
  sendMail(world, mail, {{"infos", report}}, ago);
}

std::string reportSpying(World& world, WorldTile at, int64_t ago) {
  constexpr int eachLevel = 5000;
  MarchGoal goal = goalAt(world, at);
  Json mail = summaryOf(goal, MailReportInfos::SPY, "侦察" + goal.name);
  Json head = headOf(world, goal, at, ago);
  if (!goal.guards.troops.empty())
    head["posSoldier"] = goal.type == MarchTarget::PLAYER ? "守城部队" : goal.guards.name;

  Json troops = Json::array();
  for (int post = 1; post <= Team::POSTS; ++post) {
    auto found = std::ranges::find(goal.guards.troops, post, &Troop::post);
    Troop troop = found == goal.guards.troops.end() ? Troop{post} : *found;
    troops.push_back({{"post", post}, {"typeid", troop.typeId}, {"num", troop.num}, {"heroTypeId", troop.heroId}});
  }
  troops.push_back({{"post", TeamSlot::ADVISER},
                    {"typeid", goal.guards.adviser},
                    {"num", goal.guards.adviser ? 1 : 0},
                    {"lv", goal.guards.adviserStar}});

  bool isCity = goal.type == MarchTarget::PLAYER;
  std::vector<RewardItem> held;
  for (int kind = 0; kind < kResourceKinds && isCity; ++kind)
    held.push_back({GamePowerConfig::Resource, kFirstResource + kind, int64_t(eachLevel + kind * 300) * goal.level});

  Json seen{{"type", int(isCity ? ReportResources::CITY : ReportResources::POINT)},
            {"info", countsOf(held)},
            {"cityIcon", iconAt(world, goal, at)}};
  if (!isCity) {
    constexpr int hour = 3600, gatheredPerLevel = 1000;
    seen["resourceId"] = pointAt(at).num("ID");
    seen["get"] = goal.who ? goal.who->level * gatheredPerLevel : 0;
    seen["speed"] = int64_t(gatheringSpeed(world.player, pointAt(at), goal.richness) * hour);
  }

  Json report{{"mailType", int(MailReportInfos::SPY)},
              {"isPerson", kindOf(goal)},
              {"loyaltyCount", goal.richness},
              {"InfoPanel", head},
              {"resourcePanel", seen},
              {"watchSerPanel", {{"teamCapacity", powerOf(goal.guards)}, {"info", troops}}}};
  return sendMail(world, mail, {{"infos", report}}, ago);
}

void addPastReports(World& world) {
  const bool isInFirstGuide = world.player.info.value("newGift", 1) == 0;
  if (isInFirstGuide) return;  // a new player's first fights are ahead of him

  constexpr int hour = 3600, reach = 12;
  constexpr int rebelGroup = 8201, townGuards = 3001;  // of MonsterGroupConfig
  constexpr int summons = 4014, jade = 4045;           // 寻访令, 将星玉
  const Player& player = world.player;
  const WorldTile home = player.home();
  Cast::Person self = world.cast.self();
  self.capacity = std::max<int64_t>(20'000, self.capacity);  // even a weak player has had an army
  Army own = typicalArmy(self);
  for (const auto& [id, hero] : player.holdings.all(GamePowerConfig::Hero)) {
    Troop* led = lookUp(own.troops, hero.value("heroPosition", 0), &Troop::post);
    if (led) led->heroId = hero["heroId"];
  }

  auto fightOut = [&world](Fought fought) {
    FightResult result = fight({.type = BattleType::world_def, .left = fought.attacker, .right = fought.defender});
    keepReport(world, result);
    fought.result = &result;
    reportFight(world, fought);
  };

  auto loot = [](int sign) {  // -1: what the player has lost
    std::vector<RewardItem> all;
    for (int kind = 0; kind < kResourceKinds; ++kind)
      all.push_back({GamePowerConfig::Resource, kFirstResource + kind, int64_t(sign) * (4200 - kind * 650)});
    return all;
  };

  std::optional<WorldTile> point;
  for (int x = home.x - reach; x < home.x + reach && !point; ++x) {
    for (int y = home.y - reach; y < home.y + reach && !point; ++y)
      if (WorldLayout::getTileByPos(x, y) && !WorldLayout::isLockPos(x, y) && !world.cast.at({x, y})) point = {x, y};
  }

  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, 1);
  MarchGoal besieged{.type = MarchTarget::TOWN_PVE, .name = std::string(town.text("stateName"))};
  Army guards = monsters(townGuards);
  fightOut({.at = {town.num("dataX"), town.num("dataY")},
            .goal = besieged,
            .attacker = own,
            .defender = guards,
            .gains = {{GamePowerConfig::Item, summons, 3}},
            .ago = 20 * hour});

  MarchGoal rebels{.type = MarchTarget::REBELS, .name = "黄巾叛军", .level = 20};
  fightOut({.at = {home.x + 6, home.y + 3},
            .goal = rebels,
            .attacker = own,
            .defender = monsters(rebelGroup),
            .gains = {{GamePowerConfig::Item, summons, 2}, {GamePowerConfig::Item, jade, 1}},
            .ago = 9 * hour});

  if (point)
    reportGathering(world, *point, {GamePowerConfig::Resource, pointAt(*point).num("restype"), 26'800}, 7 * hour);

  if (const Cast::Person* who = world.cast.find("关羽");
      who && legionOf(world, self.name) != legionOf(world, who->name)) {
    fightOut({.role = Fought::DEFENCE,
              .at = home,
              .goal = {.type = MarchTarget::PLAYER, .name = who->name, .level = who->level, .who = who},
              .attacker = typicalArmy(*who),
              .defender = own,
              .gains = loot(-1),
              .boomLost = 15,
              .ago = 5 * hour});
  }

  if (const Cast::Person* who = world.cast.find("流寇阿三")) {
    MarchGoal robber{.type = MarchTarget::PLAYER, .name = who->name, .level = who->level, .who = who};
    fightOut({.role = Fought::DEFENCE,
              .at = home,
              .goal = robber,
              .attacker = typicalArmy(*who),
              .defender = own,
              .ago = 4 * hour});
    reportSpying(world, who->city, 3 * hour);
    fightOut({.at = who->city,
              .goal = robber,
              .attacker = own,
              .defender = typicalArmy(*who),
              .gains = loot(1),
              .boomLost = 20,
              .ago = 2 * hour});
  }

  if (point) reportSpying(world, *point, hour);
}
