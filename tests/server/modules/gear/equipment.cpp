// Generals and their equipment: worn, strengthened and exchanged; generals placed, fed and given souls.
#include "framework/config_data_manager.h"
#include "game/proxy/gear/equip_proxy.h"
#include "server/world.h"

namespace {

constexpr int kPieces = GamePowerConfig::General;  // what generals wear; they themselves are Holdings::Generals

using enum EquipProxy::Command;

enum Refusal { NO_SUCH = -1, SHORT = -2 };

// The other pieces are only used up to strengthen these.
bool canBeWorn(const Json& piece) { return piece.value("upproperty", 0) != 0; }

EquipInfo infoOf(const Json& piece) {
  return {.typeid_ = piece["typeid"], .type = piece["type"], .quality = piece["quality"], .level = piece["level"]};
}

// What the general at this position wears to raise this attribute; null: nothing.
Json* worn(Player& player, int position, int attribute) {
  for (const auto& [id, piece] : player.holdings.all(kPieces)) {
    if (piece.value("position", 0) == position && piece.value("upproperty", 0) == attribute)
      return player.holdings.change(kPieces, id);
  }
  return nullptr;
}

void putOn(Player& player, Json& piece, int position) {
  if (Json* before = worn(player, position, piece["upproperty"])) (*before)["position"] = 0;
  piece["position"] = position;
}

// Puts on for each attribute the piece that raises it most, unless the general wears a better one.
void wearBest(Player& player, int position) {
  for (int attribute : EquipProxy::ATTRIBUTES) {
    Json* before = worn(player, position, attribute);
    int64_t best = 0;
    double most = before ? EquipProxy::getBonus((*before)["quality"], (*before)["level"], attribute) : 0;
    for (const auto& [id, piece] : player.holdings.all(kPieces)) {
      if (piece.value("position", 0) == 0 && piece.value("upproperty", 0) == attribute) {
        if (double bonus = EquipProxy::getBonus(piece["quality"], piece["level"], attribute); bonus > most) {
          most = bonus;
          best = id;
        }
      }
    }
    if (best != 0) putOn(player, *player.holdings.change(kPieces, best), position);
  }
}

// Raises a record by the levels that the experience reaches. need(level) is what the next level takes, or 0 if there is
// none.
template <class F>
void rise(Json& record, const char* level, int64_t exp, F need) {
  exp += record.value("exp", 0);
  int now = record[level];
  for (int wanted = need(now); wanted > 0 && exp >= wanted; wanted = need(now)) {
    exp -= wanted;
    ++now;
  }
  record[level] = now;
  record["exp"] = need(now) > 0 ? exp : 0;
}

int strengthen(Player& player, const Json& request) {
  Json* piece = player.holdings.change(kPieces, number(request["id"]));
  if (!piece || !canBeWorn(*piece)) return NO_SUCH;

  int64_t exp = 0;
  std::set<int64_t> used;
  for (const Json& id : request["useids"]) {
    const Json* eaten = player.holdings.change(kPieces, number(id));
    if (!eaten || eaten == piece || eaten->value("position", 0) != 0) return NO_SUCH;
    const bool isNew = used.insert(number(id)).second;  // a request may name a piece twice
    if (isNew) exp += EquipProxy::getEatenExp(infoOf(*eaten));
  }

  for (int64_t id : used) player.holdings.remove(kPieces, id);
  int quality = (*piece)["quality"];
  rise(*piece, "level", exp, [&](int level) { return EquipProxy::getLevelRow(quality, level).num("expneed"); });
  return 0;
}

int feed(Player& player, const Json& request) {
  Json* general = player.holdings.change(Holdings::Generals, request["id"]);
  int item = request["useId"];
  const auto& effect = ConfigDataManager::find(ConfigData::ItemConfig, item).cells<std::vector<int>>("effect");
  if (!general || effect.empty() || effect[0].empty()) return NO_SUCH;

  if (!player.pay({{GamePowerConfig::Item, item, 1}})) return SHORT;
  int before = (*general)["generalLevel"];
  const int exp = effect[0][0];
  rise(*general, "generalLevel", exp, [](int level) {
    return ConfigDataManager::find(ConfigData::GeneralsExpConfig, level + 1)
               ? ConfigDataManager::find(ConfigData::GeneralsExpConfig, level).num("expneed")
               : 0;
  });

  Row kind = ConfigDataManager::find(ConfigData::GeneralsConfig, (*general)["generalId"].get<int>());
  (*general)["command"] = general->value("command", kind.num("command")) +
                          ((*general)["generalLevel"].get<int>() - before) * kind.num("comgrow");
  return 0;
}

// Raises one of a general's souls by the points that his levels have brought.
int raiseSoul(Player& player, const Json& request) {
  Json* general = player.holdings.change(Holdings::Generals, request["id"]);
  if (!general) return NO_SUCH;

  const int passedLevel = (*general)["generalLevel"].get<int>() - 1;  // a level's points come when he rises past it
  int points = ConfigDataManager::find(ConfigData::GeneralsExpConfig, passedLevel).num("potentialpoint");

  Json* wanted = nullptr;
  for (Json& soul : (*general)["generalSoul"]) {
    points -= soul["num"].get<int>();
    if (soul["id"] == request["soulid"]) wanted = &soul;
  }
  if (!wanted) return NO_SUCH;

  int price = ConfigDataManager::find(ConfigData::GeneralsSoulConfig, request["soulid"].get<int>()).num("pointneed");
  if (points < price) return SHORT;
  (*wanted)["generallevel"] = (*wanted)["generallevel"].get<int>() + 1;
  (*wanted)["num"] = (*wanted)["num"].get<int>() + price;
  return 0;
}

// A general joins the player for each post that he may fill. Clients hear of new generals only at a login, so each one
// comes one post early, to be there when his own opens.
void enlist(Player& player) {
  for (int post = 1; post <= EquipProxy::POSITIONS; ++post) {
    const auto& all = player.holdings.all(Holdings::Generals);
    if (player.attr(PlayerPowerDefine::POWER_level) < EquipProxy::getOpenLevel(post - 1) || int(all.size()) >= post)
      continue;

    int next = 1;
    while (all.contains(next)) ++next;
    Row kind = ConfigDataManager::find(ConfigData::GeneralsConfig, next);
    Json souls = Json::array();
    for (int soul : kind.cells<int>("soulID")) souls.push_back({{"id", soul}, {"generallevel", 0}, {"num", 0}});
    player.holdings.addRecord(Holdings::Generals, {{"generalId", next},
                                                   {"generalLevel", 1},
                                                   {"exp", 0},
                                                   {"position", 0},
                                                   {"potential", kind.num("potential")},
                                                   {"command", kind.num("command")},
                                                   {"generalSoul", souls}});
  }
}

}  // namespace

void addEquipmentRules(World& world) {
  constexpr int housePrice = 50, places = 20, resetPrice = 58;
  Player& player = world.player;
  world.beforeLogin.push_back([&player] { enlist(player); });

  world.on(STRENGTHEN, [&player](const Json& request) { return result(strengthen(player, request)); });
  world.on(WEAR, [&player](const Json& request) {
    constexpr int best = 2;
    int position = request["position"];
    if (player.attr(PlayerPowerDefine::POWER_level) < EquipProxy::getOpenLevel(position)) return result(NO_SUCH);
    if (request["type"] == best) {
      wearBest(player, position);
      return result(0);
    }

    Json* piece = player.holdings.change(kPieces, number(request["id"]));
    if (!piece || !canBeWorn(*piece)) return result(NO_SUCH);
    putOn(player, *piece, position);
    return result(0);
  });
  world.on(TAKE_OFF, [&player](const Json& request) {
    Json* piece = player.holdings.change(kPieces, number(request["id"]));
    if (!piece) return result(NO_SUCH);
    (*piece)["position"] = 0;
    return result(0);
  });
  world.on(EXCHANGE, [&player](const Json& request) {
    int first = request["posione"], second = request["positwo"];
    for (int kind : {Holdings::Generals, kPieces}) {
      for (const auto& [id, record] : player.holdings.all(kind)) {
        const int at = record.value("position", 0);
        if (at != 0 && (at == first || at == second))
          (*player.holdings.change(kind, id))["position"] = at == first ? second : first;
      }
    }
    return result(0);
  });
  world.on(ENLARGE_HOUSE, [&player](const Json&) {
    if (!player.payGold(housePrice)) return result(SHORT);
    player.add(PlayerPowerDefine::POWER_EQUIPCOUNT, places);
    return Json{{"rs", 0}, {"count", player.attr(PlayerPowerDefine::POWER_EQUIPCOUNT)}};
  });

  world.on(PLACE_GENERAL, [&player](const Json& request) {
    Json* general = player.holdings.change(Holdings::Generals, request["generalId"]);
    if (!general || player.attr(PlayerPowerDefine::POWER_level) < EquipProxy::getOpenLevel(request["position"]))
      return result(NO_SUCH);
    for (const auto& [id, other] : player.holdings.all(Holdings::Generals)) {
      if (other.value("position", 0) == request["position"])
        (*player.holdings.change(Holdings::Generals, id))["position"] = 0;
    }
    (*general)["position"] = request["position"];
    return result(0);
  });
  world.on(FEED_GENERAL, [&player](const Json& request) { return result(feed(player, request)); });
  world.on(RAISE_SOUL, [&player](const Json& request) {
    int rs = raiseSoul(player, request);
    if (rs != 0) return result(rs);
    return Json{{"rs", 0}, {"num", (*player.holdings.change(Holdings::Generals, request["id"]))["potential"]}};
  });
  world.on(RESET_SOULS, [&player](const Json& request) {
    Json* general = player.holdings.change(Holdings::Generals, request["id"]);
    if (!general) return result(NO_SUCH);
    if (!player.payGold(resetPrice)) return result(SHORT);
    for (Json& soul : (*general)["generalSoul"]) soul["generallevel"] = soul["num"] = 0;
    return result(0);
  });
}
