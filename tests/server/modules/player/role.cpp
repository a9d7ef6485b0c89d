// The role: its login, name and face, and the points that grow back.
#include "framework/config_data_manager.h"
#include "game/given_name.h"
#include "game/global_config.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/clock.h"
#include "server/modules/player/honours.h"
#include "server/modules/social/chat.h"
#include "server/modules/social/mail.h"

namespace {

using enum RoleProxy::Command;

using Power = PlayerPowerDefine;

int64_t mostProsperity(const Player& player) { return player.attr(Power::POWER_boomUpLimit); }

bool isRuined(const Player& player) {
  return RoleProxy::calcBoomState(player.attr(Power::POWER_boom), mostProsperity(player)).isLow;
}

struct EnergyBought : std::map<int, int> {};  // how often energy was bought today, by attribute

int64_t mostOf(const Player& player, int attribute) {
  if (attribute == Power::POWER_boom) return mostProsperity(player);
  return attribute == Power::POWER_energy ? RoleProxy::energyMax : GlobalConfig::maxCrusadeEnergy;
}

int secondsForOne(const Player& player, int attribute) {
  constexpr int ofEnergy = 1800, ofCrusade = 3600, ofProsperity = 60, inRuins = 90;
  if (attribute == Power::POWER_boom) return isRuined(player) ? inRuins : ofProsperity;
  return attribute == Power::POWER_energy ? ofEnergy : ofCrusade;
}

// Points grow back one after another while there is room. Returns the seconds to the next one, kGranted if one has just
// grown back, and 0 if there is no room.
constexpr int kGranted = -1;

int regrow(Player& player, int attribute, int64_t now) {
  int64_t& next = player.regrowth[attribute];
  if (player.attr(attribute) >= mostOf(player, attribute)) {
    next = 0;
    return 0;
  }
  if (next > now) return int(next - now);

  const bool isDue = next != 0;
  if (isDue) player.add(attribute, 1);
  const int seconds = secondsForOne(player, attribute);
  next = now + seconds;
  return isDue ? kGranted : seconds;
}

// Whether the player may wear a face or pendant. Some are for nobles, others were won.
bool mayWear(Player& player, TableName table, int id, PlayerPart won) {
  constexpr int ofEvents = 3;
  Row row = ConfigDataManager::find(table, id);
  if (!row) return true;  // a picture that the player has made

  const auto& need = row.cells<int>("useneed");
  if (need.size() > 1 && player.attr(need[0]) < need[1]) return false;
  const Json& has = player.part(won);
  return row.num("type") != ofEvents || (has.is_array() && std::ranges::find(has, Json(id)) != has.end());
}

}  // namespace

void addRoleRules(World& world) {
  Player& player = world.player;
  world.whileAway.push_back([&world, &player] {
    for (auto [attribute, next] :
         {std::pair{Power::POWER_boom, "boomRefTime"}, std::pair{Power::POWER_energy, "energyRefTime"},
          std::pair{Power::POWER_crusadeEnergy, "crusadeEnergyTime"}}) {
      const int64_t& due = player.regrowth[attribute];
      while (due != 0 && due <= world.now()) regrow(player, attribute, due);
      player.info[next] = regrow(player, attribute, world.now());
    }
  });

  world.on(NetChannel::LOGIN_SNAPSHOT, [&world, &player](const Json&) {
    for (const auto& settle : world.beforeLogin) settle();

    Json snapshot = player.snapshot();
    for (const auto& [place, state] : world.atLogin) {
      Json now = state();
      if (now.is_null()) {
        snapshot.erase(place);
      } else {
        snapshot.fieldAt(place) = std::move(now);
      }
    }
    return snapshot;
  });

  world.on(CREATE_ROLE, [&world, &player](const Json& request) {
    constexpr int firstWoman = 201, taken = -1, unfit = -2, wrongLength = -3;
    const std::string name = request["name"];
    const NameFault fault = faultOf(name);
    if (fault != NameFault::NONE) return Json{{"rs", fault == NameFault::LENGTH ? wrongLength : unfit}};
    if (isNameTaken(world, name)) return Json{{"rs", taken}};

    player.info["name"] = name;
    player.info["roleCreateTime"] = Clock::now();
    if (request["sex"] == RoleProxy::WOMAN) {
      player.info["iconId"] = firstWoman;
      world.push(CHANGE_PORTRAIT, {{"rs", 0}, {"iconId", firstWoman}});
    }

    constexpr int haste = 3134, chest = 2052;
    const std::string advice =
                          "主公初临此地，百废待兴。先扩建官邸，再招兵买马；武将可往酒馆寻访，日后军师府还能招揽军师。",
                      warning = "官邸升到10级后再无新手保护，请早日布置城防。薄礼一份，望主公笑纳。";
    mailPrizes(world, "恭迎主公", advice + warning,
               {{GamePowerConfig::Item, chest, 1},
                {GamePowerConfig::Item, haste, 2},
                {GamePowerConfig::Resource, Power::POWER_gold, 20}});
    return Json{{"rs", 0}, {"name", name}, {"roleCreateTime", player.info["roleCreateTime"]}};
  });

  world.on(CHANGE_PORTRAIT, [&player](const Json& request) {  // his face or his pendant
    constexpr int notOwned = -1;
    Json answer{{"rs", 0}};
    if (!mayWear(player, ConfigData::HeadPortraitConfig, request["iconId"], PlayerPart("headHas")) ||
        !mayWear(player, ConfigData::PendantConfig, request["pendantId"], PENDANTS))
      return Json{{"rs", notOwned}};

    for (const char* field : {"iconId", "pendantId"})
      if (request[field] != 0) answer[field] = player.info[field] = request[field];
    if (answer.contains("iconId")) player.did(Player::CHANGE_HEAD);
    return answer;
  });

  world.on(TAKE_NEWCOMERS_GIFT, [&player](const Json&) {
    constexpr auto item = GamePowerConfig::Item;  // the client shows these four, whatever comes
    if (player.info.value("newGift", 0) == 0)
      player.addWelcomeGift({{item, 1001, 1}, {item, 1010, 1}, {item, 1019, 1}, {item, 4014, 3}});
    player.info["newGift"] = 1;
    return Json{{"rs", 0}};
  });

  world.on(ASK_FOR_BOOM, [&player](const Json&) {
    return Json{{"rs", 0}, {"boomRefTime", regrow(player, Power::POWER_boom, Clock::now())}};
  });
  world.on(ASK_FOR_ENERGY, [&player](const Json&) {
    return Json{{"rs", 0}, {"energyRefTime", regrow(player, Power::POWER_energy, Clock::now())}};
  });
  world.on(ASK_FOR_CRUSADE_ENERGY, [&player](const Json&) {
    // This answer's field has the same name as that of ASK_FOR_ENERGY.
    return Json{{"rs", 0}, {"energyRefTime", regrow(player, Power::POWER_crusadeEnergy, Clock::now())}};
  });

  // Each purchase of a day costs `dearer` gold more than the one before it.
  auto sell = [&world, &player](int command, int attribute, const char* price, int dearer) {
    auto priceNow = [&player, attribute, dearer] { return dearer * (1 + player.today.of<EnergyBought>()[attribute]); };
    world.atLogin[std::string("actorInfo/") + price] = priceNow;
    world.on(command, [&player, attribute, priceNow](const Json&) {
      constexpr int noGold = -1, points = 5;
      if (!player.payGold(priceNow())) return Json{{"rs", noGold}};
      ++player.today.of<EnergyBought>()[attribute];
      player.add(attribute, points);
      return Json{{"rs", 0}};
    });
  };
  sell(BUY_ENERGY, Power::POWER_energy, "engryprice", 5);
  sell(BUY_CRUSADE_ENERGY, Power::POWER_crusadeEnergy, "crusadeEnergyPrice", 10);
}
