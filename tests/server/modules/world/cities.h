// A player's city: what others see of it, and its way to another place.
#pragma once
#include "framework/config_data_manager.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/clock.h"
#include "server/world.h"

// What items make of the player's city in the eyes of others, by the types of BuffMessageConfig. It has one look at a
// time, and one disguise.
struct Guise {
  int first, last;
};
inline constexpr Guise LOOKS{28, 30}, DISGUISES{31, 35};

inline int guiseOf(int attribute, Guise among) {  // 0: none of them
  for (Row row : ConfigDataManager::table(ConfigData::BuffMessageConfig)) {
    if (int type = row.num("type"); type >= among.first && type <= among.last)
      if (std::ranges::count(row.cells<int>("power"), attribute) > 0) return type;
  }
  return 0;
}

inline const Player::Boost* guiseNow(const Player& player, Guise among) {
  auto works = [among](const Player::Boost& boost) {
    return boost.end > Clock::now() && guiseOf(boost.attribute, among) != 0;
  };
  auto found = std::ranges::find_if(player.boosts(), works);
  return found == player.boosts().end() ? nullptr : &*found;
}

// The boost that ends when an item with that attribute is used.
inline const Player::Boost* replacedBy(const Player& player, int attribute) {
  for (Guise among : {LOOKS, DISGUISES}) {
    if (guiseOf(attribute, among) != 0)
      if (const Player::Boost* other = guiseNow(player, among); other && other->attribute != attribute) return other;
  }
  return nullptr;
}

struct CityLook {
  int icon = 0;  // grows with the city's residence
  int64_t boom = 0, boomUpLimit = 0;
};

// In reports, icons below 50 mean resource points and 51 means ruins. Cities have the icons from 52 on.
inline int cityIcon(int level) { return 52 + level / 8; }

inline CityLook cityLook(const Player& player) {
  using Power = PlayerPowerDefine;
  constexpr int iconStep = 100;  // a city with the icon 55 has the icons 155, 255 and 355 in its other looks
  int icon = cityIcon(player.highestLevel(BuildingTypeConfig::COMMAND));
  if (const Player::Boost* look = guiseNow(player, LOOKS))
    icon += iconStep * (1 + guiseOf(look->attribute, LOOKS) - LOOKS.first);
  return {icon, player.attr(Power::POWER_boom), player.attr(Power::POWER_boomUpLimit)};
}

inline CityLook cityLook(const Cast::Person& who) {
  constexpr int64_t boom = 300;
  return {cityIcon(who.level), boom, boom};
}

inline constexpr PlayerPart ATTACKS_ON_OTHERS{"attackPlayerTimes"};  // how often the player has attacked others

// Whether nobody may attack the player: an item gives him a truce, or he is new and has attacked nobody yet.
inline bool isProtected(World& world) {
  Player& player = world.player;
  auto isTruce = [&world](const Player::Boost& boost) {
    return boost.attribute == PlayerPowerDefine::POWER_notFightState && boost.end > world.now();
  };
  if (std::ranges::any_of(player.boosts(), isTruce)) return true;

  Row rule = ConfigDataManager::find(ConfigData::MiscellanyConfig, 1);
  const Json& attacks = player.part(ATTACKS_ON_OTHERS);
  return world.now() - player.info.value("roleCreateTime", int64_t{0}) <= rule.num("protectTime") &&
         player.highestLevel(BuildingTypeConfig::COMMAND) < rule.num("protectLevel") &&
         (attacks.is_null() || attacks == 0);
}

// Ends the truce of a player who attacks others or what they hold, also the one that newcomers have.
inline void endProtection(World& world) {
  world.player.endBoost(PlayerPowerDefine::POWER_notFightState);
  Json& times = world.player.part(ATTACKS_ON_OTHERS);
  times = (times.is_null() ? 0 : times.get<int>()) + 1;
  world.push(MarchProxy::ATTACKS_COUNTED, {{"rs", 0}, {"times", times}});
}

// What others see of some cities beside their size: a truce, a disguise, a lord's skill.
inline Json marksOf(const World& world, const Cast::Person& who) {
  return world.data.cast["looks"].value(who.name, Json::object());
}

// A truce bars the way into a city, unless the player uses an item: one for armies, another for spies, as
// WorldHandleCostConfig says. `isForced`: he wants to use it.
enum class Passes { ARMY = 1, SPY };

inline bool payForWay(World& world, WorldTile at, Passes what, bool isForced) {
  const Cast::Person* who = world.cast.at(at);
  if (!who || marksOf(world, *who).value("protect", 0) == 0) return true;
  Row cost = ConfigDataManager::find(ConfigData::WorldHandleCostConfig, {{"type", int(what)}});
  return isForced && world.player.pay(cost.cells<RewardItem>("forceCost"));
}

// A lord's skill can hold a player: until it ends, his city stays where it is, and his army in it.
inline bool isHeld(const World& world, const Cast::Person& who) { return marksOf(world, who).value("banMove", 0) == 1; }
struct HeldCities {
  std::map<std::string, int64_t> until;  // by the name of the city's owner
};

inline void holdCity(World& world, const Cast::Person& who, int64_t seconds) {
  const int64_t until = world.now() + seconds;
  world.shared.of<HeldCities>().until[who.name] = until;
  world.data.cast["looks"][who.name]["banMove"] = 1;
  world.after(seconds, [&world, name = who.name, until] {
    if (world.shared.of<HeldCities>().until[name] == until) world.data.cast["looks"][name].erase("banMove");
  });
}

// Moves the player's city. Rules that keep what belongs to its place hear of it through World::onMoved.
inline void moveCity(World& world, WorldTile to) {
  Json& info = world.player.info;
  const WorldTile from = world.player.home();
  info["worldTileX"] = to.x;
  info["worldTileY"] = to.y;
  world.push(RoleProxy::CITY_MOVED, {{"worldTileX", to.x}, {"worldTileY", to.y}});
  for (const auto& listener : world.onMoved) listener(from);
}
