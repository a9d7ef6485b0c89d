// The player's fighting power: that of the strongest team that he ever had at home.
#include "server/modules/army/power.h"
#include "game/proxy/army/team.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

#include "framework/config_data_manager.h"
#include "game/function_id.h"
#include "game/proxy/city/military_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/equip_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "server/modules/city/institute.h"
#include "server/modules/heroes/formations.h"
#include "server/modules/player/learning.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

bool isChance(int attribute) {
  return (attribute >= Power::POWER_hitRate && attribute <= Power::POWER_defRate) ||
         attribute == Power::POWER_critdam || attribute == Power::POWER_tenacity;
}

// The best adviser who is free to lead a team: his kind and his stars.
std::pair<int, int> bestAdviser(const Player& player) {
  constexpr int levelNeeded = 24;  // below it the client, too, fills teams without an adviser
  std::pair<int, int> best;
  if (player.attr(Power::POWER_level) < levelNeeded) return best;

  int highest = 0;
  for (const auto& [id, adviser] : player.holdings.all(Kind::Counsellor)) {
    int typeId = adviser["typeId"];
    int stars = adviser.value("lv", 0);
    bool isFree = adviser.value("pos", 0) == 0;
    int rank = isFree ? ConsigliereProxy::getLvDataOrBase(typeId, stars).num("fightrank") : 0;
    if (rank > highest) {
      highest = rank;
      best = {typeId, stars};
    }
  }
  return best;
}

}  // namespace

OwnPower::OwnPower(Player& player) : player_(player) {
  for (const Json& formation : player.part(FORMATIONS))
    formations_[formation["formationId"]] = formation["formationLv"];
  for (const Json& talent : player.part(TALENTS))
    talents_.push_back({talent["talentId"], talent["talentLv"], talent["talentState"]});
}

int64_t OwnPower::ofStrongestTeam() const {
  auto [adviser, stars] = bestAdviser(player_);
  int most = cap(adviser, stars);
  if (most <= 0) return 0;

  std::map<int, int> soldiers;
  for (Row kind : ConfigDataManager::table(ConfigData::ArmKindsConfig))
    if (int64_t held = player_.held(Kind::Soldier, kind.num("ID"))) soldiers[kind.num("ID")] = int(held);

  std::map<int, double> worth;
  for (auto [typeId, num] : soldiers) worth[typeId] = ofSoldier(typeId);
  TeamSlots stacks = ArmyWorth::bestStacks(soldiers, most, [&worth](int typeId) { return worth[typeId]; });

  double sum = ofLeaders(adviser, stars);
  for (size_t i = 0; i < std::min(stacks.size(), openPosts().size()); ++i)
    sum += worth[stacks[i].typeid_] * stacks[i].num;
  return int64_t(sum * ArmyWorth::postFactor);
}

double OwnPower::ofTeam(const Army& army, Heroes heroes) const {
  double sum = ofLeaders(army.adviser, army.adviserStar, heroes);
  for (const Troop& troop : army.troops) sum += ofSoldier(troop.typeId) * troop.num;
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
    if (need.size() == 2 && player_.highestLevel(need[0]) >= need[1]) open.push_back(post);
  }
  return open;
}

double OwnPower::ofLeaders(int adviser, int stars, Heroes heroes) const {
  double each = adviser ? ArmyWorth::adviserFightPerMan(adviser, stars) : 0;
  double sum = 0;
  for (int post : openPosts()) {
    sum += (heroes == Heroes::LEAD ? ArmyWorth::heroFightPerMan(heroOf(post)) : 0) +
           ArmyWorth::treasureFightPerMan(treasuresOf(post).shown) + each;
  }
  return sum * cap(adviser, stars);
}

void OwnPower::lead(Army& army, Heroes heroes) const {
  int men = 0;
  for (Troop& troop : army.troops) {
    men += troop.num;
    if (heroes == Heroes::LEAD) troop.heroId = heroOf(troop.post).heroId;
    equip(troop, heroes);
  }
  readWarBook(army);

  Row adviser = ConsigliereProxy::getLvDataOrBase(army.adviser, army.adviserStar);
  army.initiative = adviser.num("firstnum");
  if (heroes == Heroes::LEAD) {
    army.initiative += int(player_.attr(Power::POWER_initiative));
    for (int post : openPosts()) {
      army.initiative +=
          HeroProxy::getFirstnumFromData(heroOf(post)) + int(treasuresOf(post).shown[Power::POWER_initiative]);
    }
  }
  army.vanguard = vanguard();

  for (int id : {Power::POWER_hitRate,          Power::POWER_dodgeRate,       Power::POWER_critRate,
                 Power::POWER_defRate,          Power::POWER_pveDamAdd,       Power::POWER_pveDamDer,
                 Power::POWER_pvpDamAdd,        Power::POWER_pvpDamDer,       Power::POWER_damadd,
                 Power::POWER_damder,           Power::POWER_worlddamadd,     Power::POWER_worlddamder,
                 Power::POWER_critdam,          Power::POWER_tenacity,        UntoldPower::BATTLE_EXPERIENCE,
                 UntoldPower::EXPERIENCE,       UntoldPower::MAP_LOSSES,      UntoldPower::SIEGE_DEALS_MORE,
                 UntoldPower::SIEGE_TAKES_LESS, UntoldPower::HOME_DEALS_MORE, UntoldPower::HOME_TAKES_LESS})
    if (int64_t value = player_.attr(id)) army.bonuses[id] += value;

  for (int skill : adviser.cells<int>("skillID")) {
    constexpr int experience = 85;  // the number that experience has in these skills
    const auto& effect = ConfigDataManager::find(ConfigData::CounsellorSkillConfig, skill).cells<int>("effect");
    if (effect.size() == 2)
      army.bonuses[effect[0] == experience ? UntoldPower::BATTLE_EXPERIENCE : effect[0]] += effect[1];
  }

  for (auto [attribute, value] : adviser.cells<AttrCell>("property"))
    if (isChance(attribute)) army.bonuses[attribute] += value;  // the others are in the fighting power already

  // The army fights as strongly as its shown power says. With few men it has only a part of what their leaders add.
  if (men == 0) return;
  constexpr double enough = 0.25;  // of the men that could be there
  double part = std::min(1.0, men / (enough * std::max(1, room(army))));
  double shown = ofTeam(army, heroes) / double(std::max<int64_t>(1, powerOf(army)));
  army.strength *= 1 + (shown - 1) * part;
}

// The arm that the war book's formation lets strike before the others.
int OwnPower::vanguard() const {
  for (const TalentInfo& talent : talents_) {
    if (talent.talentState == TalentInfo::IN_USE &&
        TalentProxy::getWarBookConfById(talent.talentId).num("talentActivate") == 1)
      return TalentProxy::getWarBookUpgradeByIdLv(talent.talentId, talent.talentLv).num("orderID");
  }
  return 0;
}

// Bonuses that only this post and its soldiers have. Most aren't in the fighting power that a sortie shows.
void OwnPower::equip(Troop& troop, Heroes heroes) const {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, troop.typeId);
  const ArmyWorth::Bonus worn = equipment(troop.post);
  Treasures treasures = treasuresOf(troop.post);
  if (double usual = ofSoldier(troop.typeId); usual > 0)
    troop.strength = (ofSoldier(troop.typeId, worn) + ArmyWorth::treasureFightPerMan(treasures.fromSlots)) / usual;

  std::vector all{worn, institute(kind.num("type")), ArmyWorth::talentBonus(talents_, kind)};
  for (const auto* gives : {&treasures.shown, &treasures.fromSlots}) all.emplace_back(gives->begin(), gives->end());
  if (heroes == Heroes::LEAD) all.push_back(ArmyWorth::chancesOf(heroOf(troop.post)));
  for (const ArmyWorth::Bonus& bonus : all) {
    for (auto [attribute, value] : bonus)
      if (isChance(attribute)) troop.bonuses[attribute] += int64_t(value);
  }

  if (heroes != Heroes::LEAD) return;
  constexpr int lastInFront = 3;
  for (int post : openPosts()) {
    for (auto [attribute, value] : ArmyWorth::giftBonus(heroOf(post), kind, troop.post <= lastInFront))
      troop.bonuses[attribute] += int64_t(value);
  }
}

// The formation that the army's arms make: each wants certain arms and no others.
void OwnPower::readWarBook(Army& army) const {
  if (player_.attr(Power::POWER_level) < levelOf(FunctionId::TALENTS)) return;
  std::set<int> arms;
  for (const Troop& troop : army.troops)
    arms.insert(ConfigDataManager::find(ConfigData::ArmKindsConfig, troop.typeId).num("type"));

  auto talentLevel = [this](int talent) {
    auto known = std::ranges::find(talents_, talent, &TalentInfo::talentId);
    return known == talents_.end() ? 0 : known->talentLv;
  };

  for (Row book : ConfigDataManager::table(ConfigData::WarBookFightConfig)) {
    const auto& wanted = book.cells<int>("soldier1");
    if (std::set<int>(wanted.begin(), wanted.end()) != arms) continue;
    army.warBook = book.num("ID");
    army.warBookLevels = {talentLevel(book.num("skill1")), talentLevel(book.num("skill2"))};
    return;
  }
}

SoldierPowerList OwnPower::powers(int typeId, const ArmyWorth::Bonus& more) const {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);
  int arm = kind.num("type");
  return ArmyWorth::powersOf(
      kind, [this](int id) { return double(player_.attr(id)); },
      std::vector{parts(arm), institute(arm), ArmyWorth::talentBonus(talents_, kind), more}, formations_);
}

double OwnPower::ofSoldier(int typeId, const ArmyWorth::Bonus& more) const {
  return ArmyWorth::fightOf(powers(typeId, more),
                            ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId).num("type"));
}

int64_t OwnPower::load(int typeId) const { return int64_t(powers(typeId)[Power::POWER_load]); }

ArmyWorth::Bonus OwnPower::parts(int arm) const {
  constexpr int raised[] = {Power::POWER_hpMaxRate, Power::POWER_atkRate, Power::POWER_defend, Power::POWER_wreck};
  ArmyWorth::Bonus sums;
  for (const auto& [id, record] : player_.holdings.all(Kind::Ordnance)) {
    if (record["position"] == 0 || record["type"] != arm) continue;
    OrdnanceInfo part{.typeid_ = record["typeid"], .strgthlv = record["strgthlv"], .remoulv = record["remoulv"]};
    for (const PartsBonus& bonus : PartsProxy::getBonuses(part)) sums[raised[bonus.kind]] += double(bonus.amount);
  }
  return sums;
}

ArmyWorth::Bonus OwnPower::institute(int arm) const {
  if (player_.attr(Power::POWER_level) < BuildingConfig::place(MilitaryProxy::building).num("condition")) return {};

  for (const Json& studied : player_.part(STUDIED_ARMS)) {
    if (studied["type"] != arm) continue;
    int rank = studied["rank"];
    int level = studied["level"];
    if (level == 0 && rank > 1) {  // a new rank begins with all that the last one gave
      --rank;
      level = MilitaryProxy::getRankConfiInfo(arm, rank).num("levelMax");
    }
    if (level > 0) return MilitaryProxy::getAttriTableByConfigInfo(MilitaryProxy::getLevelConfigInfo(arm, level, rank));
  }
  return {};
}

// What the general of a post and his equipment do for its men.
ArmyWorth::Bonus OwnPower::equipment(int post) const {
  std::vector<EquipInfo> worn;
  for (const auto& [id, piece] : player_.holdings.all(Kind::General)) {
    if (piece.value("position", 0) == post) {
      worn.push_back({.typeid_ = piece["typeid"],
                      .quality = piece["quality"],
                      .level = piece["level"],
                      .upproperty = piece.value("upproperty", 0)});
    }
  }

  std::optional<GeneralInfo> general;
  for (const auto& [id, record] : player_.holdings.all(Holdings::Generals)) {
    if (record.value("position", 0) != post) continue;
    general = {.generalId = record["generalId"]};
    for (const Json& soul : record.value("generalSoul", Json::array()))
      general->generalSoul.push_back({soul["id"], soul["generallevel"], soul["num"]});
  }

  constexpr double whole = 10000;
  ArmyWorth::Bonus all;
  for (auto [attribute, part] : EquipProxy::sumOf(worn, general ? &*general : nullptr))
    if (part != 0) all[attribute] = part * whole;
  return all;
}

HeroInfo OwnPower::heroOf(int post) const {
  for (const auto& [id, record] : player_.holdings.all(Kind::Hero)) {
    if (record.value("heroPosition", 0) != post) continue;
    HeroInfo hero{.heroId = record["heroId"], .heroLv = record["heroLv"], .heroStar = record.value("heroStar", 0)};
    for (const Json& art : record.value("strategicsInfo", Json::array()))
      hero.strategicsInfo.push_back({art["strategicsId"], art["strategicsLv"]});
    return hero;
  }
  return {};
}

OwnPower::Treasures OwnPower::treasuresOf(int post) const {
  Treasures treasures;
  for (const auto& [id, treasure] : player_.holdings.all(Kind::HeroTreasure)) {
    if (treasure.value("postId", 0) != post) continue;
    Row row = HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure["typeid"]);
    int level = slotLevel(post, row.num("part"));
    int percent = HeroTreasureProxy::getSlotRow(row.num("part"), level).num("lvrate");

    for (const AttrCell& gives : row.cells<AttrCell>("property")) treasures.shown[gives.id] += gives.value;
    for (const AttrCell& perLevel : row.cells<AttrCell>("rate")) treasures.shown[perLevel.id] += perLevel.value * level;

    for (const Json& purified : treasure.value("baseInfo", Json::array())) {
      AttrCell gives =
          HeroTreasureProxy::getHighAttInfoByBaseInfo({.typeid_ = purified["typeid"], .level = purified["level"]});
      treasures.shown[gives.id] += gives.value;
      treasures.fromSlots[gives.id] += gives.value * percent / 100;
    }
  }
  return treasures;
}

int OwnPower::slotLevel(int post, int part) const {
  const Json* worn = lookUp(player_.holdings.all(Holdings::TreasurePosts), post);
  const Json* slot = worn ? worn->at("treasurePostLevelInfo").lookUp("postId", part) : nullptr;
  return slot ? slot->at("level").get<int>() : 0;
}

void addPowerRules(World& world) {
  auto count = [&player = world.player] {
    int64_t more = OwnPower(player).ofStrongestTeam() - player.attr(Power::POWER_highestCapacity);
    if (more > 0) player.add(Power::POWER_highestCapacity, more);
  };
  world.beforeLogin.push_back(count);
  world.afterEach.push_back(count);
}
