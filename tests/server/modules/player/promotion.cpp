// What a player raises by himself: level, military rank, command, prestige; and the prosperity that he buys back.
#include "framework/config_data_manager.h"
#include "game/proxy/player/promotion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "server/world.h"

namespace {

using enum PromotionProxy::Command;

using Power = PlayerPowerDefine;

int raiseRank(Player& player) {
  constexpr int highest = -2, levelTooLow = -3, noSilver = -4;
  Row rank = ConfigDataManager::find(ConfigData::MilitaryRankConfig, int(player.attr(Power::POWER_militaryRank)));
  if (rank.num("captainLv") == 0) return highest;
  if (player.attr(Power::POWER_level) < rank.num("captainLv")) return levelTooLow;
  if (!player.pay({{GamePowerConfig::Resource, Power::POWER_tael, rank.num("crysneed")}})) return noSilver;

  player.add(Power::POWER_militaryRank, 1);
  return 0;
}

// In a ruined city, just enough prosperity is sold to end the ruin.
int buyProsperity(Player& player) {
  constexpr int full = -2, noGold = -3;
  const int64_t boom = player.attr(Power::POWER_boom);
  const int64_t cap = player.attr(Power::POWER_boomUpLimit);
  const RoleProxy::BoomState ruin = RoleProxy::calcBoomState(boom, cap);
  const int64_t missing = (ruin.isLow ? ruin.threshold : cap) - boom;
  if (missing <= 0) return full;
  if (!player.payGold(PromotionProxy::priceOfProsperity(boom, cap))) return noGold;

  player.add(Power::POWER_boom, missing);
  return 0;
}

// Not every attempt to raise command succeeds. Luck is fair: with one chance in three, every third one does.
int raiseCommand(Player& player, bool withGold, int& luck) {
  constexpr int highest = -1, levelTooLow = -2, noToken = -3, noGold = -4, failed = -5, sure = 1000;
  auto levelOf = [](int level) { return ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", level}}); };

  int level = int(player.attr(Power::POWER_commandLevel));
  Row now = levelOf(level);
  Row next = levelOf(level + 1);
  if (!next) return highest;
  if (player.attr(Power::POWER_level) < now.num("captainLv")) return levelTooLow;
  if (withGold && !player.payGold(now.num("price"))) return noGold;
  if (!withGold && !player.pay({{GamePowerConfig::Item, PromotionProxy::COMMAND_TOKEN, 1}})) return noToken;

  luck += now.num("rate");
  if (luck < sure) return failed;
  luck = 0;
  player.add(Power::POWER_commandLevel, 1);
  player.add(Power::POWER_command, next.num("command") - now.num("command"));
  return 0;
}

struct Today {
  bool isGranted = false;
  std::set<Player::Deed> contests = {};  // those that have brought him prestige today
};

void gainPrestige(Player& player, int64_t amount) {
  player.add(Power::POWER_prestige, amount);
  int64_t prestige = player.attr(Power::POWER_prestige);
  int64_t level = player.attr(Power::POWER_prestigeLevel);
  for (Row step : ConfigDataManager::table(ConfigData::PrestigeLvConfig)) {
    if (step.num("needmin") <= prestige && step.num("prestigelv") > level)
      player.add(Power::POWER_prestigeLevel, step.num("prestigelv") - player.attr(Power::POWER_prestigeLevel));
  }
}

// The prestige of great deeds: conquests bring it each time, the wars and exams of a day once.
class Fame {
 public:
  explicit Fame(Player& player) : player_(player) {}
  void count() {
    int64_t gained = 0;
    for (auto [deed, worth] : conquests) gained += worth * newly(deed);
    for (Player::Deed deed : contests) {
      const int64_t times = newly(deed);
      if (times <= 0) continue;
      const bool isFirstToday = player_.today.of<Today>().contests.insert(deed).second;
      if (isFirstToday) gained += forContest;
    }
    if (gained > 0) gainPrestige(player_, gained);
  }

 private:
  static constexpr std::pair<Player::Deed, int> conquests[] = {
      {Player::TAKE_TOWN, 50}, {Player::TAKE_LORD_CITY, 100}, {Player::TAKE_IMPERIAL_CITY, 100}};
  static constexpr Player::Deed contests[] = {Player::FIGHT_BOSS,       Player::LEGION_WAR,   Player::LORD_CITY_WAR,
                                              Player::FIGHT_FOR_THRONE, Player::FIGHT_REBELS, Player::SIT_EXAM,
                                              Player::SIT_PALACE_EXAM};
  static constexpr int forContest = 20;
  // How often the player has done this since the last call.
  int64_t newly(Player::Deed deed) {
    const int64_t now = player_.done(deed);
    return now - std::exchange(known_[deed], now);
  }
  Player& player_;
  std::map<int, int64_t> known_;  // how often each deed had been done at the last count
};

int takePrestige(Player& player, int grant) {
  constexpr int taken = -1, unknown = -2, tooDear = -3;
  Row row = ConfigDataManager::find(ConfigData::PrestigeGiveConfig, grant);
  if (!row) return unknown;
  if (player.today.of<Today>().isGranted) return taken;
  if (!player.pay(resources({row.cell<AttrCell>("price")}))) return tooDear;

  player.today.of<Today>().isGranted = true;
  gainPrestige(player, row.num("prestige"));
  return 0;
}

}  // namespace

void addPromotionRules(World& world) {
  Player& player = world.player;

  // The page that raises a rank congratulates the player at once. The city does so, too, after his next login.
  auto granted = std::make_shared<int>(0);
  world.on(RAISE_MILITARY_RANK, [&player, granted](const Json&) {
    int rs = raiseRank(player);
    if (rs == 0) *granted = int(player.attr(Power::POWER_militaryRank));
    return Json{{"rs", rs}};
  });
  world.beforeLogin.push_back([&world, granted] {
    if (int rank = std::exchange(*granted, 0))
      world.push(RoleProxy::MILITARY_RANK_GRANTED, {{"rs", 0}, {"preid", rank}});
  });

  world.on(BUY_PROSPERITY, [&player](const Json&) { return Json{{"rs", buyProsperity(player)}}; });
  world.on(RAISE_COMMAND, [&player, luck = std::make_shared<int>(0)](const Json& request) {
    return Json{{"rs", raiseCommand(player, request["type"] == 1, *luck)}};
  });
  world.on(TAKE_PRESTIGE, [&player](const Json& request) {
    int grant = request["type"];
    return Json{{"rs", takePrestige(player, grant)}, {"type", grant}};
  });

  auto state = [&player] { return int(player.today.of<Today>().isGranted); };
  world.on(ASK_PRESTIGE_STATE, [state](const Json&) { return Json{{"rs", 0}, {"state", state()}}; });
  world.atLogin["actorInfo/fameState"] = state;

  world.onDayOver.push_back([&player] {
    int rank = int(player.attr(Power::POWER_militaryRank));
    gainPrestige(player, ConfigDataManager::find(ConfigData::MilitaryRankConfig, rank).num("prestige"));
  });
  world.afterEach.push_back([fame = std::make_shared<Fame>(player)] { fame->count(); });

  world.on(LEVEL_UP, [&player](const Json&) {
    constexpr int tooEarly = -1;
    return Json{{"rs", player.raiseLevel() ? 0 : tooEarly}};
  });
}
