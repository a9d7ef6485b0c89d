#include "server/fight.h"
#include "game/proxy/army/team.h"

#include <random>

#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/war/battle_report.h"
#include "server/modules/army/power.h"

namespace {

enum Arm { SABRE = 1, RIDER, SPEAR, BOW };  // the hundreds of a model's number
constexpr int kLeft = 1, kRight = 2;        // the camps
constexpr int kAdviserModel = 1001, kAdviserPost = TeamSlot::ADVISER;
constexpr int BURNING = 1401, STUNNED = 1402, HEALED = 1409;  // rows of BuffConfig

struct OwnFights {
  std::set<int64_t> ids;  // reports of the player's own fights
};

int modelOf(int typeId) {
  if (typeId >= 1000) return ConfigDataManager::find(ConfigData::MonsterConfig, typeId).num("model");
  return ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId).num("model");
}

Row armOf(int model) {
  constexpr int beasts = 500, asStrongAs = 107;
  return ConfigDataManager::find(ConfigData::ArmKindsConfig, model > beasts ? asStrongAs : model);
}

// The fighting power of one man who has no bonuses.
double worthOf(Row arm) {
  auto nothing = [](int) { return 0.0; };
  return ArmyWorth::fightOf(ArmyWorth::powersOf(arm, nothing, {}, {}), arm.num("type"));
}

int otherCamp(int camp) { return camp == kLeft ? kRight : kLeft; }

double shareOf(const Player::Bonuses& bonuses, int attribute) {
  return double(lookUpOrEmpty(bonuses, attribute)) / 10000;
}

// A troop in the fight. Of the `sent` men, `num` still stand, and they share the health `hp`.
struct Fighter {
  int index = 0;  // camp * 10 + post
  int typeId = 0, model = 0, num = 0, sent = 0, heroId = 0;
  int armType = 0;            // `type` in ArmKindsConfig
  int64_t hp = 0, least = 0;  // least: with no more than this he leaves the field
  double hpOfOne = 1, attack = 0;
  double attackFactor = 1;          // as the fighting power counts his attack, so that the stronger side wins
  int critRate = 0, dodgeRate = 0;  // of 10000: what its arm does by itself
  Player::Bonuses bonuses = {};     // what its side and its post add
  int burns = 0;                    // for this many more rounds
  bool isStunned = false, hasStruck = false;

  Fighter(const Troop& troop, int camp, const Army& army)
      : index(camp * 10 + troop.post),
        typeId(troop.typeId),
        model(modelOf(troop.typeId)),
        num(troop.num),
        sent(troop.num),
        heroId(troop.heroId),
        bonuses(army.bonuses) {
    using Power = PlayerPowerDefine;
    constexpr int usualCrits = 1200, critsOfSpears = 4500, usualDodges = 500;
    constexpr int ofArms[] = {0, Power::POWER_infantryAtk, Power::POWER_cavalryAtk, Power::POWER_pikemanAtk,
                              Power::POWER_archerHpatk};  // some places on the map raise these
    for (auto [attribute, value] : troop.bonuses) bonuses[attribute] += value;

    int own = troop.typeId / 100;
    double strength = army.strength * troop.strength;
    Row arm = armOf(model);
    armType = arm.num("type");
    hpOfOne = std::max(1.0, arm.num("hpmax") * strength * (1 + share(Power::POWER_hpMaxRate)));
    attack = arm.num("atk") * strength * (1 + share(Power::POWER_atkRate)) * (1 + share(own <= BOW ? ofArms[own] : 0));
    attackFactor = ArmyWorth::attackFactor(armType);
    critRate = (model / 100 == SPEAR ? critsOfSpears : usualCrits) + arm.num("critRate");
    dodgeRate = usualDodges + arm.num("dodgeRate");

    if (army.health > 0) {
      hpOfOne = double(army.health) / std::max(1, num);
      least = army.leavesAt;
    }
    hp = whole();
  }

  int64_t whole() const { return std::llround(hpOfOne * sent); }  // the health before anybody fell
  int camp() const { return index / 10; }
  int post() const { return index % 10; }
  int arm() const { return model / 100; }
  bool stands() const { return hp > least; }
  double share(int attribute) const { return shareOf(bonuses, attribute); }
  // Heals by this amount, or hurts if it is below 0. Returns by how much the health has changed.
  int64_t addHealth(int64_t amount) {
    int64_t before = std::exchange(hp, std::clamp(hp + amount, least, whole()));
    num = std::min(sent, int(std::ceil(double(hp) / hpOfOne)));
    return hp - before;
  }
};

bool isStronger(int arm, int against) {
  return (arm == SABRE && against == SPEAR) || (arm == SPEAR && against == RIDER) || (arm == RIDER && against == BOW) ||
         (arm == BOW && against == SABRE);
}

bool isOnMap(int type) {
  return type == BattleType::world || type == BattleType::world_def || type == BattleType::palyerRes;
}

// What a side's bonuses are worth in this place and against this enemy.
struct Side {
  double dealsMore = 0, takesLess = 0;  // parts of the usual damage
  double odds = 1;                      // a factor for the damage that it deals

  Side(const FightOrder& order, int camp) {
    using Power = PlayerPowerDefine;
    using Own = UntoldPower;
    const bool isAttack = camp == kLeft;
    const Player::Bonuses& own = (isAttack ? order.left : order.right).bonuses;
    const Army& foe = isAttack ? order.right : order.left;
    bool isAgainstPlayer = foe.playerId != "0";
    bool isForCity = order.type == BattleType::world_def || order.type == BattleType::town ||
                     order.type == BattleType::free_town || order.type == BattleType::lord_city ||
                     order.type == BattleType::emperor_city;

    dealsMore = shareOf(own, isAgainstPlayer ? Power::POWER_pvpDamAdd : Power::POWER_pveDamAdd);
    takesLess = shareOf(own, isAgainstPlayer ? Power::POWER_pvpDamDer : Power::POWER_pveDamDer);
    if (isOnMap(order.type)) {
      dealsMore += shareOf(own, Power::POWER_worlddamadd);
      takesLess += shareOf(own, Power::POWER_worlddamder);
    }
    if (isForCity) {
      dealsMore += shareOf(own, isAttack ? Own::SIEGE_DEALS_MORE : Own::HOME_DEALS_MORE);
      takesLess += shareOf(own, isAttack ? Own::SIEGE_TAKES_LESS : Own::HOME_TAKES_LESS);
    }

    // In these fights the player reads the guards' power as the one that he is advised to have: with it he mostly wins,
    // whatever his men.
    constexpr double ofAdvisedPower = 1.6;
    constexpr int advised[] = {BattleType::level,  BattleType::explore, BattleType::kill,     BattleType::rebels,
                               BattleType::legion, BattleType::world,   BattleType::free_town};
    bool isAdvised = order.right.playerId == "0" && std::ranges::find(advised, order.type) != std::end(advised);
    if (isAdvised) odds = isAttack ? ofAdvisedPower : 1 / ofAdvisedPower;
  }
};

// A small bonus counts in full; even a large one never makes anything certain.
int chanceOf(int usual, double more, int most) {
  constexpr double whole = 10000;
  double room = more < 0 ? usual : most - usual;
  return int(usual + (more < 0 ? -room : room) * (1 - std::exp(-std::abs(more) * whole / room)));
}

// What happens, as the report tells it. Each `index` is that of a Fighter.
struct Change {
  int index = 0;            // who is changed
  int buff = 0, lasts = 0;  // what works on him, and for how many more rounds
  bool isOfHealth = false;
  int64_t hp = 0, delta = 0;  // his health now, and what it was changed by
  int num = 0;
};
struct Blow {
  int index = 0, num = 0;  // who was struck, and how many of his men still stand
  HurtType type = {};
  int64_t damage = 0;
};
struct Round {
  int index = 0, skill = 0;  // who acts, and how that looks: by his model's number, or 0 when he does nothing
  std::vector<Blow> blows = {};
  std::vector<Change> start = {}, hit = {}, end = {};
};

class Battlefield {
 public:
  explicit Battlefield(const FightOrder& order) : order_(order), random_(1 + seedOf(order)) {
    for (const Troop& t : order.left.troops) add(t, kLeft);
    for (const Troop& t : order.right.troops) add(t, kRight);
    std::ranges::sort(fighters_, {}, &Fighter::index);
  }

  void play() {
    // Far more than a fight needs. Against the world boss an army has only a short time.
    const size_t mostRounds = isTimed() ? 16 : 40;
    const int first = order_.right.initiative > order_.left.initiative ? kRight : kLeft;

    int camp = first;
    while (stands(kLeft) && stands(kRight) && rounds_.size() < mostRounds) {
      Fighter* next = nextOf(camp);
      if (!next) next = nextOf(otherCamp(camp));
      if (next) {
        camp = otherCamp(next->camp());
        next->hasStruck = true;
        act(*next);
      } else {
        for (Fighter& f : fighters_) f.hasStruck = false;
        camp = first;
      }
    }
  }

  bool isTimed() const { return order_.type == BattleType::world_boss; }
  bool stands(int camp) const {
    return std::ranges::any_of(fighters_, [camp](const Fighter& f) { return f.camp() == camp && f.stands(); });
  }
  const std::vector<Fighter>& fighters() const { return fighters_; }
  const std::vector<Round>& rounds() const { return rounds_; }
  int percent(HurtType type) const { return lookUpOrEmpty(blows_, type) * 100 / std::max(1, hits_); }

 private:
  static uint32_t seedOf(const FightOrder& order) {
    uint32_t seed = uint32_t(order.type);
    for (const Army* army : {&order.left, &order.right})
      for (const Troop& t : army->troops) seed = seed * 31 + uint32_t(t.typeId * 7 + t.num);
    return seed;
  }
  bool chance(int of10000) { return int(random_() % 10000) < of10000; }

  const Army& army(int camp) const { return camp == kLeft ? order_.left : order_.right; }
  const Side& side(const Fighter& fighter) const { return fighter.camp() == kLeft ? left_ : right_; }
  void add(const Troop& troop, int camp) {
    if (troop.num > 0 && troop.post >= 1 && troop.post <= Team::POSTS) fighters_.emplace_back(troop, camp, army(camp));
  }

  // The camps take turns, the vanguard first, then post after post. Nobody strikes again before all have done it.
  Fighter* nextOf(int camp) {
    Fighter* next = nullptr;
    for (Fighter& f : fighters_) {
      if (f.camp() != camp || !f.stands() || f.hasStruck) continue;
      if (f.armType == army(camp).vanguard) return &f;
      if (!next) next = &f;
    }
    return next;
  }

  // Riders strike one troop, sabres a row, spears a file, bows all. What stands in front covers what is behind.
  std::vector<Fighter*> targetsOf(const Fighter& striker) {
    std::vector<Fighter*> foes;
    for (Fighter& f : fighters_)
      if (f.camp() != striker.camp() && f.stands()) foes.push_back(&f);
    std::ranges::sort(foes, {}, &Fighter::index);

    Fighter* first = foes.front();
    for (Fighter* foe : foes)  // but riders reach any troop that they are good against
      if (striker.arm() == RIDER && isStronger(RIDER, foe->arm())) first = foe;

    std::erase_if(foes, [&](const Fighter* foe) {
      const bool isSameRow = (foe->post() - 1) / 3 == (first->post() - 1) / 3;
      const bool isSameFile = foe->post() % 3 == first->post() % 3;
      if (striker.arm() == BOW) return false;
      if (striker.arm() == SABRE) return !isSameRow;
      return striker.arm() == SPEAR ? !isSameFile : foe != first;
    });
    return foes;
  }

  void act(Fighter& fighter) {
    constexpr int actsOfAdvice = 3;  // after each third act of his army its adviser helps
    Round round{fighter.index, fighter.model};

    if (fighter.isStunned) {
      fighter.isStunned = false;
      round.skill = 0;
      round.start.push_back({fighter.index, STUNNED});
    } else {
      strike(fighter, targetsOf(fighter), round);
    }
    burn(fighter, round);
    rounds_.push_back(std::move(round));

    const int camp = fighter.camp();
    if (army(camp).adviser == 0) return;
    ++acts_[camp];
    if (acts_[camp] % actsOfAdvice == 0 && stands(otherCamp(camp))) advise(camp);
  }

  void strike(Fighter& striker, const std::vector<Fighter*>& targets, Round& round) {
    const double part = striker.attackFactor / double(targets.size());
    int64_t dealt = 0, spare = 0;
    for (Fighter* target : targets) {
      const HurtType type = blowAt(*target, striker);
      const int64_t damage = damageTo(*target, striker, type, part);
      ++hits_;
      ++blows_[type];
      const int64_t felt = -target->addHealth(-damage);
      dealt += felt;
      spare += damage - felt;
      round.blows.push_back({target->index, target->num, type, damage});
    }

    // What is left of a blow hits the next troop: so a few strong posts are worth as much as many weak ones.
    if (isTimed()) spare = 0;
    for (Fighter& next : fighters_) {
      if (spare > 0 && next.camp() != striker.camp() && next.stands()) {
        const int64_t felt = -next.addHealth(-spare);
        dealt += felt;
        spare -= felt;
        round.blows.push_back({next.index, next.num, HurtType::NormalHurt, felt});
      }
    }

    if (targets.back()->stands()) useSkills(striker, *targets.back(), dealt, round);
  }

  HurtType blowAt(const Fighter& target, const Fighter& striker) {
    using Power = PlayerPowerDefine;
    constexpr int mostDodges = 5000, mostCrits = 9000;
    const double evades = target.share(Power::POWER_dodgeRate) - striker.share(Power::POWER_hitRate);
    const double pierces = striker.share(Power::POWER_critRate) - target.share(Power::POWER_defRate);
    if (chance(chanceOf(target.dodgeRate, evades, mostDodges))) return HurtType::DodgeHurt;
    if (chance(chanceOf(striker.critRate, pierces, mostCrits))) return HurtType::CritHurt;
    return isStronger(striker.arm(), target.arm()) ? HurtType::RefrainHurt : HurtType::NormalHurt;
  }

  int64_t damageTo(const Fighter& target, const Fighter& striker, HurtType type, double part) {
    using Power = PlayerPowerDefine;
    constexpr double leastTaken = 0.1;
    // Blows grow stronger with each round, so that the fight comes to an end. One that is timed ends anyway.
    const double fierce = 3 * (isTimed() ? 1 : std::pow(1.12, double(rounds_.size())));
    const double dealsMore = side(striker).dealsMore + striker.share(Power::POWER_damadd);
    const double takesLess = side(target).takesLess + target.share(Power::POWER_damder);

    double force = 1;
    if (type == HurtType::DodgeHurt) force = 0;
    if (type == HurtType::CritHurt)
      force = std::max(1.0, 1.7 + (striker.share(Power::POWER_critdam) - target.share(Power::POWER_tenacity)));
    if (type == HurtType::RefrainHurt) force = 1.4;

    const double luck = 0.9 + 0.02 * double(random_() % 11);
    return int64_t(striker.attack * striker.num * fierce * part * force * luck * side(striker).odds * (1 + dealsMore) *
                   std::max(leastTaken, 1 - takesLess));
  }

  // What the arms do by themselves, and what the levels of the war book's skills add to it. Chances are of 10000.
  void useSkills(Fighter& striker, Fighter& target, int64_t dealt, Round& round) {
    auto chanceWith = [&](int usual, Skill which) { return chance(usual + 500 * skill(striker, which)); };
    if (!chance(1000 * skill(target, Skill::DISPEL))) {
      if (striker.arm() == BOW && target.burns == 0 && chanceWith(4000, Skill::BURN)) {
        target.burns = 2;
        round.hit.push_back({target.index, BURNING, target.burns});
      } else if (striker.arm() == RIDER && chanceWith(2000, Skill::STUN)) {
        target.isStunned = true;
        round.hit.push_back({target.index, STUNNED, 1});
      }
    }

    // Each level heals 0.5% of the striker's whole health, or turns 2% of the blow against him.
    int64_t change = striker.whole() * skill(striker, Skill::HEAL) / 200 - dealt * skill(target, Skill::REFLECT) / 50;
    if (striker.arm() == SABRE && chanceWith(4000, Skill::LIFE_STEAL)) change += dealt / 4;
    if (change < 0 || (change > 0 && striker.num < striker.sent)) {
      change = std::max(change, striker.least + 1 - striker.hp);  // nobody falls by his own blow
      round.end.push_back(addHealth(striker, change));
    }
  }

  // What the formation in the war book does, by the pictures that its row has for it.
  enum class Skill { STUN = 1, LIFE_STEAL, REFLECT, DISPEL, HEAL, BURN };
  using SkillLevels = std::map<Skill, int>;
  static SkillLevels skillsOf(const Army& army) {
    Row book = ConfigDataManager::find(ConfigData::WarBookFightConfig, army.warBook);
    if (!book) return {};
    return {{Skill(book.num("skill1Icon")), army.warBookLevels[0]},
            {Skill(book.num("skill2Icon")), army.warBookLevels[1]}};
  }
  int skill(const Fighter& fighter, Skill which) const {
    return lookUpOrEmpty(fighter.camp() == kLeft ? leftSkills_ : rightSkills_, which);
  }

  void burn(Fighter& fighter, Round& round) {
    if (fighter.burns == 0) return;
    Change change = addHealth(fighter, -fighter.whole() / 20);
    --fighter.burns;
    change.buff = BURNING;
    change.lasts = fighter.stands() ? fighter.burns : 0;
    round.end.push_back(change);
  }

  // Heals the troop that has lost most.
  void advise(int camp) {
    constexpr double nearlyWhole = 0.9;
    auto left = [](const Fighter& f) { return double(f.num) / f.sent; };
    Fighter* weakest = nullptr;
    for (Fighter& f : fighters_)
      if (f.camp() == camp && f.stands() && (!weakest || left(f) < left(*weakest))) weakest = &f;
    if (!weakest || left(*weakest) > nearlyWhole) return;

    Change help = addHealth(*weakest, weakest->whole() / 8);
    help.buff = HEALED;
    help.lasts = 1;
    rounds_.push_back(
        {.index = camp * 10 + kAdviserPost, .skill = kAdviserModel, .hit = {help}, .end = {{weakest->index, HEALED}}});
  }

  // Returns what the report tells of it.
  static Change addHealth(Fighter& fighter, int64_t amount) {
    int64_t delta = fighter.addHealth(amount);
    return {.index = fighter.index, .isOfHealth = true, .hp = fighter.hp, .delta = delta, .num = fighter.num};
  }

  const FightOrder& order_;
  const Side left_{order_, kLeft}, right_{order_, kRight};
  const SkillLevels leftSkills_ = skillsOf(order_.left), rightSkills_ = skillsOf(order_.right);
  std::minstd_rand random_;
  std::vector<Fighter> fighters_;
  std::vector<Round> rounds_;
  std::map<HurtType, int> blows_;  // how many of the `hits_` were of each type
  int hits_ = 0;
  std::map<int, int> acts_;  // by camp: how often it has acted, if it has an adviser
};

// ---- what the client is told of it

Json told(const Fighter& fighter) {
  constexpr int opening[] = {0, 1011, 1051, 1131, 1081};  // what an arm is known for, shown at the start
  constexpr int firstKnownGrade = 3;
  bool isMonster = fighter.typeId >= 1000;
  Row row = ConfigDataManager::find(isMonster ? ConfigData::MonsterConfig : ConfigData::ArmKindsConfig, fighter.typeId);

  Json attr{{"index", fighter.index},   {"hp", fighter.hp},           {"num", fighter.num},
            {"name", row.text("name")}, {"modelList", fighter.model}, {"heroId", fighter.heroId}};
  if (fighter.model % 100 >= firstKnownGrade && fighter.arm() <= BOW)
    attr["buffs"] = {{{"id", opening[fighter.arm()]}}};
  return {{"attr", attr}};
}

Json toldAdviser(const Army& army, int camp) {
  return {{"attr",
           {{"index", camp * 10 + kAdviserPost},
            {"num", 1},
            {"modelList", kAdviserModel},
            {"heroId", army.adviser},
            {"star", army.adviserStar}}}};
}

Json told(const Change& change) {
  Json all{{"index", change.index}};
  if (change.buff != 0) all["buffs"] = {{{"id", change.buff}, {"lastRound", change.lasts}}};
  if (change.isOfHealth) {
    all["attrMaps"] = {
        {{"key", RoleBuffs::Change::HP}, {"value", change.hp}, {"delta", change.delta}, {"num", change.num}}};
  }
  return all;
}

Json told(const Round& round) {
  Json all{{"index", round.index}, {"skillId", round.skill}};
  for (const Blow& blow : round.blows) {
    all["targets"].push_back(
        {{"index", blow.index}, {"num", blow.num}, {"bloods", {{{"state", int(blow.type)}, {"delta", blow.damage}}}}});
  }
  for (auto [list, changes] : {std::pair{"startRoleBuffs", &round.start}, std::pair{"hitRoleBuffs", &round.hit},
                               std::pair{"endRoleBuffs", &round.end}})
    for (const Change& change : *changes) all[list].push_back(told(change));
  return all;
}

}  // namespace

struct FightResult::Course {
  FightOrder order;
  std::vector<Fighter> lineup;  // as it was before the first blow
  std::vector<Round> rounds = {};
  int sent = 0, lostPercent = 0, dodgePercent = 0, critPercent = 0;  // men of the left; blows of both
};

Json warBookOf(const Army& army) {
  if (!army.warBook) return {};
  return {
      {"warBookFightId", army.warBook}, {"skillLevel1", army.warBookLevels[0]}, {"skillLevel2", army.warBookLevels[1]}};
}

int menIn(const std::vector<Troop>& troops) {
  int men = 0;
  for (const Troop& troop : troops) men += troop.num;
  return men;
}

int percentLeft(const Army& army, const std::vector<Troop>& standing) {
  return int(menIn(standing) * 100LL / std::max(1, menIn(army.troops)));
}

Json lossesOf(const Army& army, const std::vector<Troop>& standing) {
  Json posts = Json::array();
  for (const Troop& troop : army.troops) {
    auto left = std::ranges::find(standing, troop.post, &Troop::post);
    posts.push_back({{"post", troop.post},
                     {"typeId", troop.typeId},
                     {"allNum", troop.num},
                     {"lostNum", troop.num - (left == standing.end() ? 0 : left->num)},
                     {"heroTypeId", troop.heroId}});
  }
  return posts;
}

int64_t powerOf(const Army& army) {
  double power = 0;
  for (const Troop& t : army.troops) power += worthOf(armOf(modelOf(t.typeId))) * t.num;
  return std::llround(power * ArmyWorth::postFactor * army.strength);
}

Army monsters(int group) {
  constexpr int firstHead = 105, heads = 8;
  Row row = ConfigDataManager::find(ConfigData::MonsterGroupConfig, group);
  Army army{
      .name = std::string(row.text("name")), .headIcon = firstHead + group % heads, .initiative = row.num("firstnum")};

  for (int post = 1; post <= Team::POSTS; ++post) {
    if (const auto& cell = row.cells<int>("position" + std::to_string(post)); cell.size() == 2)
      army.troops.push_back({post, cell[0], cell[1]});
  }

  army.warBook = row.num("iswarbook");
  army.warBookLevels.fill(row.num("warbooklv"));
  return army;
}

Army armyAsListed(Player& player, const Json& slots, Heroes heroes) {
  Army army{.name = player.name(), .headIcon = player.info["iconId"], .playerId = player.info["playerId"]};
  for (const Json& slot : slots) {
    int post = slot.value("post", 0);
    int typeId = slot.value("typeid", 0);
    int num = slot.value("num", 0);
    if (post == kAdviserPost) {
      army.adviser = typeId;
      army.adviserStar = slot.value("adviserLv", 0);
    }
    if (post >= 1 && post <= Team::POSTS && num > 0) army.troops.push_back({post, typeId, num});
  }

  OwnPower(player).lead(army, heroes);
  return army;
}

Army playersArmy(World& world, const Json& slots, Heroes heroes) {
  std::map<int, int64_t> atHome;
  Json filled = slots;
  for (Json& slot : filled) {
    int post = slot.value("post", 0);
    int typeId = slot.value("typeid", 0);
    if (post < 1 || post > Team::POSTS) continue;
    atHome.try_emplace(typeId, world.player.held(GamePowerConfig::Soldier, typeId));
    const int64_t num = std::clamp<int64_t>(slot.value("num", 0), 0, atHome[typeId]);
    atHome[typeId] -= num;
    slot["num"] = num;
  }

  return armyAsListed(world.player, filled, heroes);
}

Army typicalArmy(const Cast::Person& who) {
  constexpr int kinds = 4;
  constexpr int64_t grades[] = {50'000, 300'000, 1'000'000, 2'500'000, 6'000'000, 12'000'000, 24'000'000};
  int grade = 1 + int(std::ranges::count_if(grades, [&who](int64_t power) { return power <= who.capacity; }));

  Army army{.name = who.name, .headIcon = who.iconId, .playerId = who.playerId};
  for (int post = 1; post <= Team::POSTS; ++post) {
    int typeId = 100 * (1 + (post - 1) % kinds) + grade;
    double each = worthOf(armOf(typeId)) * ArmyWorth::postFactor;
    army.troops.push_back({post, typeId, std::max(1, int(double(who.capacity) / Team::POSTS / each))});
  }
  return army;
}

static Row ruleOf(const FightOrder& order) {
  return ConfigDataManager::find(ConfigData::FightControlConfig,
                                 {{"fighttype", order.type}, {"subtype", order.subtype}});
}

static int starsFor(int lostPercent) {
  if (lostPercent <= 30) return 3;
  return lostPercent <= 60 ? 2 : 1;
}

FightResult fight(const FightOrder& order) {
  Battlefield field(order);
  auto course = std::make_shared<FightResult::Course>(FightResult::Course{order, field.fighters()});
  field.play();
  FightResult result;
  result.won = field.stands(kLeft) && (field.isTimed() || !field.stands(kRight));

  const Row rule = ruleOf(order);
  // On the world map, seasons change how many of the lost can't be healed. As in the client's forecast (FightLoss), this
  // goes only for fights with a `lostShow`.
  auto healable = [&](const Army& army) {
    const bool isDeadlier = isOnMap(order.type) && rule.num("lostShow") > 0;
    const int dead = isDeadlier ? int(lookUpOrEmpty(army.bonuses, UntoldPower::MAP_LOSSES)) : 0;
    return std::clamp(rule.num("repairRate") - dead, 0, 10000);
  };
  const int healableLeft = healable(order.left);
  const int healableRight = healable(order.right);

  int sent = 0, stand = 0;
  for (const Fighter& fighter : field.fighters()) {
    bool isLeft = fighter.camp() == kLeft;
    if (isLeft) {
      sent += fighter.sent;
      stand += fighter.num;
    }
    (isLeft ? result.killedByRight : result.killed) += fighter.sent - fighter.num;
    if (!isLeft) result.hurt += fighter.whole() - fighter.hp;
    if (fighter.stands())
      (isLeft ? result.left : result.right).push_back({fighter.post(), fighter.typeId, fighter.num, fighter.heroId});

    int lost = int(int64_t(fighter.sent - fighter.num) * rule.num("lostRate") / 10000);
    int wounded = int(int64_t(lost) * (isLeft ? healableLeft : healableRight) / 10000);
    if (lost > 0) (isLeft ? result.lost : result.lostRight).push_back({fighter.typeId, lost, wounded});
  }

  int lostPercent = sent ? (sent - stand) * 100 / sent : 0;
  result.stars = result.won ? starsFor(lostPercent) : 0;

  const Player::Bonuses& more = order.left.bonuses;
  for (RewardItem reward : result.won ? order.rewards : order.consolation) {
    if (reward.power == GamePowerConfig::Resource && reward.typeid_ == PlayerPowerDefine::POWER_exp) {
      reward.num = reward.num * (100 + lookUpOrEmpty(more, UntoldPower::BATTLE_EXPERIENCE)) *
                   (100 + lookUpOrEmpty(more, UntoldPower::EXPERIENCE)) / 10000;
    }
    result.gains.push_back(reward);
  }

  course->rounds = field.rounds();
  course->sent = sent;
  course->lostPercent = lostPercent;
  course->dodgePercent = field.percent(HurtType::DodgeHurt);
  course->critPercent = field.percent(HurtType::CritHurt);
  result.course = course;
  return result;
}

const FightOrder& FightResult::order() const { return course->order; }

double FightResult::partFallen() const {
  const int men = menIn(order().right.troops);
  return men > 0 ? double(killed) / double(men) : 1;
}

Json FightResult::report() const {
  const auto& [order, lineup, rounds, sent, lostPercent, dodgePercent, critPercent] = *course;
  const int ground = ruleOf(order).num("fightBg");
  Json battle{{"type", order.type},
              {"bgIcon", ground ? ground : 101},
              {"leftName", order.left.name},
              {"rightName", order.right.name},
              {"firstL", order.left.initiative},
              {"firstR", order.right.initiative},
              {"headIconL", order.left.headIcon},
              {"headIconR", order.right.headIcon},
              {"headIdL", order.left.playerId},
              {"headIdR", order.right.playerId},
              {"totalSoldierNum", sent},
              {"loseSoldierPercent", lostPercent},
              {"dodgePercent", dodgePercent},
              {"critPercent", critPercent},
              {"puppets", Json::array()},
              {"rounds", Json::array()},
              {"reward", {{"star", stars}, {"rewardInfo", gains}}}};

  for (const Fighter& fighter : lineup) battle["puppets"].push_back(told(fighter));
  if (order.left.adviser != 0) battle["puppets"].push_back(toldAdviser(order.left, kLeft));
  if (order.right.adviser != 0) battle["puppets"].push_back(toldAdviser(order.right, kRight));
  for (const Round& round : rounds) battle["rounds"].push_back(told(round));

  if (order.left.warBook) battle["warBookFightL"] = warBookOf(order.left);
  if (order.right.warBook) battle["warBookFightR"] = warBookOf(order.right);
  if (id != 0) battle["id"] = id;
  return {{"rc", won ? 0 : 1}, {"type", order.type}, {"battle", std::move(battle)}};
}

void countKills(World& world, const FightResult& result) {
  const Json& own = world.player.info["playerId"];
  int64_t kills = 0;
  if (result.order().right.playerId == own) kills = result.killedByRight;
  if (result.order().left.playerId == own) kills = result.killed;
  if (kills > 0) world.player.didTimes(Player::KILL_SOLDIERS, kills);
}

int64_t keepReport(World& world, FightResult& result) {
  constexpr int kept = 100;
  countKills(world, result);
  KeptFights& battles = world.shared.of<KeptFights>();
  result.id = battles.empty() ? 1 : battles.rbegin()->first + 1;
  battles[result.id].report = [result] { return result.report(); };

  // The player's own fights of today are counted apart, so that those of others never push them out.
  const Json& own = world.player.info["playerId"];
  std::set<int64_t>& ownOnes = world.player.today.of<OwnFights>().ids;
  const bool isOwn = result.order().left.playerId == own || result.order().right.playerId == own;
  if (isOwn) ownOnes.insert(result.id);

  auto isSame = [&](const auto& battle) { return ownOnes.contains(battle.first) == isOwn; };
  if (std::ranges::count_if(battles, isSame) > kept) {
    auto oldest = battles.extract(std::ranges::find_if(battles, isSame));
    oldest.mapped().end();  // if the player hasn't seen it, its losses and gains come now
  }
  return result.id;
}

Json showFight(World& world, const FightOrder& order, const Json& request,
               const std::function<void(const FightResult&)>& after) {
  constexpr int nobody = -1;
  if (order.left.troops.empty() || order.right.troops.empty()) return {{"rc", nobody}};
  return showFight(world, fight(order), request, after);
}

Json showFight(World& world, FightResult result, const Json& request,
               const std::function<void(const FightResult&)>& after) {
  const int64_t id = keepReport(world, result);
  world.shared.of<KeptFights>()[id].onSeen = [&world, result, after] {
    world.player.lose(result.lost);
    world.player.won(result.gains);
    if (after) after(result);
  };
  Json report = result.report();
  report["saveTraffic"] = request.value("saveTraffic", 0);
  return report;
}
