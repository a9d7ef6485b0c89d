// The player's fighting power: that of the strongest team that he ever had at home.
#include "server/modules/army/power.h"

#include "framework/config_data_manager.h"
#include "game/proxy/city/military_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

// The best who is free to lead a team: his kind and his stars.
std::pair<int, int> bestAdviser(const Player& player) {
  constexpr int levelNeeded = 24;
  std::pair<int, int> best;
  if (player.attr(Power::POWER_level) < levelNeeded) return best;
  int highest = 0;
  for (const auto& [id, one] : player.holdings.all(Kind::Counsellor)) {
    int typeId = one["typeId"], stars = one.value("lv", 0);
    int rank = one.value("pos", 0) == 0 ? ConsigliereProxy::getLevelRow(typeId, stars).num("fightrank") : 0;
    if (rank > highest) highest = rank, best = {typeId, stars};
  }
  return best;
}

}  // namespace

OwnPower::OwnPower(Player& player) : player_(player) {
  for (const Json& one : player.part("formationInfo")) formations_[one["formationId"]] = one["formationLv"];
  for (const Json& one : player.part("talentInfo")) talents_.push_back({one["talentId"], one["talentLv"]});
}

int64_t OwnPower::ofStrongestTeam() const {
  auto [adviser, stars] = bestAdviser(player_);
  int most = cap(adviser, stars);
  if (most <= 0) return 0;
  std::map<int, int> soldiers;
  for (Row kind : ConfigDataManager::table(ConfigData::ArmKindsConfig))
    if (int64_t held = player_.held(Kind::Soldier, kind.num("ID"))) soldiers[kind.num("ID")] = int(held);
  std::map<int, double> worth;
  for (auto [typeId, num] : soldiers) worth[typeId] = soldier(typeId);
  TeamSlots stacks = ArmyWorth::bestStacks(soldiers, most, [&worth](int typeId) { return worth[typeId]; });
  double sum = ofLeaders(adviser, stars);
  for (size_t i = 0; i < std::min(stacks.size(), openPosts().size()); ++i)
    sum += worth[stacks[i].typeid_] * stacks[i].num;
  return int64_t(sum * ArmyWorth::postFactor);
}

double OwnPower::ofTeam(const Army& army, Heroes heroes) const {
  double sum = ofLeaders(army.adviser, army.adviserStar, heroes);
  for (const Troop& troop : army.troops) sum += soldier(troop.typeId) * troop.num;
  return sum * ArmyWorth::postFactor;
}
int OwnPower::room(const Army& army) const { return cap(army.adviser, army.adviserStar) * int(openPosts().size()); }

int OwnPower::cap(int adviser, int stars) const {
  return int(player_.attr(Power::POWER_command)) + ConsigliereProxy::getAdviserCommand(adviser, stars);
}
std::vector<int> OwnPower::openPosts() const {
  std::vector<int> open;
  for (int post = 1; post <= Team::POSTS; ++post) {
    const auto& need = ConfigDataManager::find(ConfigData::TroopsStartConfig, post).cells<int>("buildLv");
    if (need.size() == 2 && player_.highest(need[0]) >= need[1]) open.push_back(post);
  }
  return open;
}
double OwnPower::ofLeaders(int adviser, int stars, Heroes heroes) const {
  double each = adviser ? ArmyWorth::fightPerMan(adviser, stars) : 0, sum = 0;
  for (int post : openPosts()) sum += (heroes == Heroes::LEAD ? heroOf(post) : 0) + treasuresOf(post) + each;
  return sum * cap(adviser, stars);
}

double OwnPower::soldier(int typeId) const {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);
  int arm = kind.num("type");
  return ArmyWorth::fightOf(
      ArmyWorth::powersOf(
          kind, [this](int id) { return double(player_.attr(id)); },
          std::vector{parts(arm), institute(arm), ArmyWorth::talentBonus(talents_, kind)}, formations_),
      arm);
}
ArmyWorth::Bonus OwnPower::parts(int arm) const {
  constexpr int raised[] = {Power::POWER_hpMaxRate, Power::POWER_atkRate, Power::POWER_defend, Power::POWER_wreck};
  ArmyWorth::Bonus sums;
  for (const auto& [id, one] : player_.holdings.all(Kind::Ordnance)) {
    if (one["position"] == 0 || one["type"] != arm) continue;
    OrdnanceInfo part{.typeid_ = one["typeid"], .strgthlv = one["strgthlv"], .remoulv = one["remoulv"]};
    for (const PartsBonus& bonus : PartsProxy::getBonuses(part)) sums[raised[bonus.kind]] += double(bonus.amount);
  }
  return sums;
}
ArmyWorth::Bonus OwnPower::institute(int type) const {
  auto [building, index] = MilitaryProxy::building;
  if (player_.attr(Power::POWER_level) < BuildingConfig::place(building, index).num("condition")) return {};
  for (const Json& arm : player_.part("militaryInfo")) {
    if (arm["type"] != type) continue;
    int rank = arm["rank"], level = arm["level"];
    if (level == 0 && rank > 1) level = MilitaryProxy::getRankConfiInfo(type, --rank).num("levelMax");
    if (level > 0)
      return MilitaryProxy::getAttriTableByConfigInfo(MilitaryProxy::getLevelConfigInfo(type, level, rank));
  }
  return {};
}

// For each man of a post.
double OwnPower::heroOf(int post) const {
  double sum = 0;
  for (const auto& [id, one] : player_.holdings.all(Kind::Hero)) {
    if (one.value("heroPosition", 0) != post) continue;
    HeroInfo hero{.heroId = one["heroId"], .heroLv = one["heroLv"], .heroStar = one.value("heroStar", 0)};
    for (const Json& art : one.value("strategicsInfo", Json::array()))
      hero.strategicsInfo.push_back({art["strategicsId"], art["strategicsLv"]});
    sum += ArmyWorth::fightPerMan(hero);
  }
  return sum;
}
double OwnPower::treasuresOf(int post) const {
  std::map<int, int64_t> treasures;
  for (const auto& [id, one] : player_.holdings.all(Kind::HeroTreasure)) {
    if (one.value("postId", 0) != post) continue;
    Row row = HeroTreasureProxy::getDataFromTreasureBaseConfig(one["typeid"]);
    int level = levelOf(post, row.num("part"));
    for (const AttrCell& gives : row.cells<AttrCell>("property")) treasures[gives.id] += gives.value;
    for (const AttrCell& perLevel : row.cells<AttrCell>("rate")) treasures[perLevel.id] += perLevel.value * level;
    for (const Json& high : one.value("baseInfo", Json::array())) {
      AttrCell gives = HeroTreasureProxy::getHighAttInfoByBaseInfo({.typeid_ = high["typeid"], .level = high["level"]});
      treasures[gives.id] += gives.value;
    }
  }
  return ArmyWorth::fightPerMan(treasures);
}
int OwnPower::levelOf(int post, int part) const {
  const auto& posts = player_.holdings.all(Holdings::TreasurePosts);
  if (auto found = posts.find(post); found != posts.end())
    for (const Json& slot : found->second["treasurePostLevelInfo"])
      if (slot["postId"] == part) return slot["level"];
  return 0;
}

void addPowerRules(World& world) {
  auto count = [&player = world.player] {
    int64_t more = OwnPower(player).ofStrongestTeam() - player.attr(Power::POWER_highestCapacity);
    if (more > 0) player.add(Power::POWER_highestCapacity, more);
  };
  world.beforeLogin.push_back(count);
  world.afterEach.push_back(count);
}
