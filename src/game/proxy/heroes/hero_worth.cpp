// What a hero is worth, by the tables: his attributes, the experience that he gives, his fighting power and command.
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/army/army_worth.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/role_proxy.h"

namespace {

// The order is that of HeroProxy::Attrs.
constexpr struct {
  const char* text;
  const char *baseColumn, *growthColumn;
  int icon;
  bool isPerMan;          // each man whom the hero commands has it
  int treasureAttribute;  // what treasures give it: for attributes per man in 1/10000 of them, else an amount
} kAttributes[] = {
    {"血量", "hpMax", "hpMaxgrow", 6, true, SoldierDefine::POWER_hpMaxRate},
    {"命中", "hitRate", "hitRategrow", 8, false, SoldierDefine::POWER_hitRate},
    {"暴击", "criRate", "criRategrow", 10, false, SoldierDefine::POWER_critRate},
    {"攻击", "atk", "atkgrow", 5, true, SoldierDefine::POWER_atkRate},
    {"闪避", "dodgeRate", "dodRategrow", 9, false, SoldierDefine::POWER_dodgeRate},
    {"抗暴", "defRate", "defRategrow", 11, false, SoldierDefine::POWER_defRate},
};

// HeroLevelConfig has a column of experience for each colour. It begins with the colour's letter: wexpneed, gexpneed
// ...
int experience(int level, int color, const char* columnEnding) {
  constexpr std::string_view letters = "wgbpo";
  if (color < 1 || color > int(letters.size())) return 0;
  const std::string column = letters[size_t(color) - 1] + std::string(columnEnding);
  return ConfigDataManager::find(ConfigData::HeroLevelConfig, level).num(column);
}

double menPerTroop() { return double(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_command)); }

// What the hero's screens show of an attribute. The tables tell life and attack for one man, in hundredths.
double shownValue(size_t attribute, double value) {
  return kAttributes[attribute].isPerMan ? value * menPerTroop() / 100 : value;
}

int highestLevelNow(int heroId) {
  return HeroProxy::highestLevel(heroId, proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level));
}

}  // namespace

HeroProxy::Attrs HeroProxy::getAttrsPerMan(const HeroInfo& hero) {
  Row kind = getHeroConfigInfo(hero.heroId);
  Row star = getStarConfig(hero, hero.heroStar);
  Attrs attrs;
  for (size_t i = 0; i < attrs.size(); ++i) {
    const auto& attribute = kAttributes[i];
    const double ofLevel = double(kind.num(attribute.growthColumn)) * hero.heroLv;
    attrs[i] = {attribute.text, kind.num(attribute.baseColumn) + ofLevel + star.num(attribute.baseColumn)};
  }
  return attrs;
}

HeroProxy::Attrs HeroProxy::getHeroAllAttr(const HeroInfo& hero) {
  Attrs attrs = getAttrsPerMan(hero);
  for (size_t i = 0; i < attrs.size(); ++i) attrs[i].base = shownValue(i, attrs[i].base);
  return attrs;
}

HeroProxy::Attrs HeroProxy::getAttrsWithTreasures(const HeroInfo& hero, int position) {
  const auto treasures = proxy<HeroTreasureProxy>().getOnePostAddTreasureAttTable(position);
  Attrs attrs = getHeroAllAttr(hero);
  for (size_t i = 0; i < attrs.size(); ++i) {
    const double ofTreasures = double(lookUpOrEmpty(treasures, kAttributes[i].treasureAttribute));
    attrs[i].base += kAttributes[i].isPerMan ? attrs[i].base * ofTreasures / 10000 : ofTreasures;
  }
  return attrs;
}

HeroProxy::LevelUp HeroProxy::getHeroLvUpAttr(const HeroInfo& hero, int64_t addExp) {
  LevelUp up{getHeroAllAttr(hero)};
  Row kind = getHeroConfigInfo(hero.heroId);
  int color = kind.num("color");
  int highest = highestLevelNow(hero.heroId);
  if (addExp <= 0) return up;

  int64_t expLeft = addExp + hero.heroExp;
  for (int level = hero.heroLv; level < highest; ++level) {
    int need = experience(level, color, "expneed");
    if (need <= 0 || need > expLeft) break;
    expLeft -= need;
    ++up.levels;
  }

  for (size_t i = 0; i < up.attrs.size(); ++i)
    up.attrs[i].add = shownValue(i, double(kind.num(kAttributes[i].growthColumn)) * up.levels);
  return up;
}

HeroProxy::Attrs HeroProxy::getHeroStarUpAttr(const HeroInfo& hero) {
  Attrs attrs = getHeroAllAttr(hero);
  Row now = getStarConfig(hero, hero.heroStar);
  Row next = getStarConfig(hero, hero.heroStar + 1);
  if (!next) return attrs;
  for (size_t i = 0; i < attrs.size(); ++i)
    attrs[i].add = shownValue(i, next.num(kAttributes[i].baseColumn) - now.num(kAttributes[i].baseColumn));
  return attrs;
}

int HeroProxy::getNextLvExp(const HeroInfo& hero) {
  return heroIsMaxLv(hero) ? 0 : experience(hero.heroLv, getHeroConfigInfo(hero.heroId).num("color"), "expneed");
}

int HeroProxy::getEachEatenExp(const HeroInfo& hero) {
  Row kind = getHeroConfigInfo(hero.heroId);
  if (kind.num("type") == EXP_CARD) return kind.num("eatedExp");
  return kind.num("type") == HERO ? experience(hero.heroLv, kind.num("color"), "expoffer") : 0;
}

std::string HeroProxy::getIconPath(int slot) {
  return "images/littleIcon/" + std::to_string(kAttributes[size_t(slot)].icon) + ".png";
}

double HeroProxy::calculateHeroFight(const HeroInfo& hero, Id adviser) {
  return ArmyWorth::heroFightPerMan(hero) * proxy<TroopPowerProxy>().getPostCap(adviser);
}

double HeroProxy::getHeroFight(int position, Id adviser) const {
  const HeroInfo* hero = getHeroInfoWithPos(position);
  return hero ? calculateHeroFight(*hero, adviser) : 0;
}

int HeroProxy::getFirstnumFromData(const HeroInfo& hero) {
  int sum = getStarConfig(hero, hero.heroStar).num("firstValueShow");
  for (int talent : getHeroConfigInfo(hero.heroId).cells<int>("talent"))
    sum += ConfigDataManager::find(ConfigData::HeroGiftConfig, talent).num("firstnum");
  return sum;
}

int HeroProxy::getFirstnum(int position) const {
  const HeroInfo* hero = getHeroInfoWithPos(position);
  return hero ? getFirstnumFromData(*hero) : 0;
}

int HeroProxy::getHeroCommandNumWithData(const HeroInfo& hero) {
  // A star's row tells the attributes that all stars up to it give, but only the command that it adds itself.
  int sum = getHeroConfigInfo(hero.heroId).num("command");
  for (int star = 1; star <= hero.heroStar; ++star) {
    Row row = getStarConfig(hero, star);
    if (!row) break;
    sum += row.num("command");
  }
  return sum;
}

int HeroProxy::getHerosCommand() const {
  int sum = 0;
  for (int position = 1; position <= ITEM_COUNT; ++position)
    if (const HeroInfo* hero = getHeroInfoWithPos(position)) sum += getHeroCommandNumWithData(*hero);
  return sum;
}

bool HeroProxy::heroIsMaxLv(const HeroInfo& hero) { return hero.heroLv >= getHeroConfigInfo(hero.heroId).num("lvmax"); }

int HeroProxy::highestLevel(int heroId, int64_t lordLevel) {
  int highestOfKind = getHeroConfigInfo(heroId).num("lvmax");
  for (Row interval : ConfigDataManager::table(ConfigData::IntervalTempConfig)) {
    if (interval.num("minValue") <= lordLevel && lordLevel <= interval.num("maxValue"))
      return std::min<int>(highestOfKind, interval.num("effectValue"));
  }
  return highestOfKind;
}

bool HeroProxy::isCanGrow(const HeroInfo& hero) { return hero.heroLv < highestLevelNow(hero.heroId); }
