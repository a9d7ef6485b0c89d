// Ordnance: made of pieces, worn, improved, evolved and resolved. All prices are in the client's tables.
#include "framework/config_data_manager.h"
#include "game/proxy/gear/parts_proxy.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;

using enum PartsProxy::Command;

// The client's text for a number depends on the request.
enum Refusal { NOT_POSSIBLE = -1, SHORT = -2, TOO_LOW = -2, IS_WORN = -2, AT_LIMIT = -3 };

Json* partOf(Player& player, const Json& id) { return player.holdings.change(Kind::Ordnance, number(id)); }
Row kindOf(const Json& part) { return ConfigDataManager::find(ConfigData::OrdnanceConfig, part["typeid"].get<int>()); }
Row pieceRow(const Json& typeId) { return ConfigDataManager::find(ConfigData::OrdnancePieceConfig, typeId.get<int>()); }

Row strengthenRow(const Json& part) {
  return ConfigDataManager::find(ConfigData::OrdnanceStrConfig,
                                 {{"quality", part["quality"].get<int>()}, {"level", part["strgthlv"].get<int>()}});
}

Row remouldRow(const Json& part) {
  return ConfigDataManager::find(ConfigData::OrdnanceRemConfig, {{"part", part["part"].get<int>()},
                                                                 {"quality", part["quality"].get<int>()},
                                                                 {"remouldLv", part["remoulv"].get<int>()}});
}

// A price or a return of strengthening: the parts for the last places are dearer.
std::vector<RewardItem> strengthenCells(const Json& part, const char* cheap, const char* dear) {
  constexpr int lastCheapPlace = 4;
  return strengthenRow(part).cells<RewardItem>(part["part"] <= lastCheapPlace ? cheap : dear);
}

// Brings up to date the strength of each part, which the client shows beside its bonuses.
void rate(Player& player) {
  constexpr int atFirst = 50, perStrengthen = 8, perRemould = 40;
  for (const auto& [id, part] : player.holdings.all(Kind::Ordnance)) {
    int quality = part["quality"];
    int strength = quality * (atFirst + perStrengthen * int(part["strgthlv"]) + perRemould * int(part["remoulv"]));
    if (part.value("strength", 0) != strength) (*player.holdings.change(Kind::Ordnance, id))["strength"] = strength;
  }
}

// Makes a part of its pieces. Universal ones make up for those that are missing.
int compound(Player& player, const Json& typeId) {
  constexpr int makesPart = 1;
  Row row = pieceRow(typeId);
  if (row.num("type") != makesPart) return NOT_POSSIBLE;

  int64_t held = player.held(Kind::OrdnanceFragment, typeId);
  int64_t own = std::min<int64_t>(held, row.num("num"));
  if (!player.pay({{Kind::OrdnanceFragment, typeId, own},
                   {Kind::OrdnanceFragment, PartsProxy::UNIVERSAL_PIECE, row.num("num") - own}}))
    return NOT_POSSIBLE;
  player.add({Kind::Ordnance, row.num("compound"), 1});
  return 0;
}

// All that comes back is given at once: the player sees the same sum as in the preview.
int resolvePieces(Player& player, const Json& request) {
  constexpr int allOfKind = 2, filings = 4018;
  std::vector<RewardItem> pieces;
  int64_t gives = 0;
  for (const Json& typeId : request["typeid"]) {
    int64_t num = request["type"] == allOfKind ? player.held(Kind::OrdnanceFragment, typeId) : 1;
    if (num < 1) return NOT_POSSIBLE;
    pieces.push_back({Kind::OrdnanceFragment, typeId, num});
    gives += num * pieceRow(typeId).num("remouldItemFour");
  }

  if (!player.pay(pieces)) return NOT_POSSIBLE;
  player.add({Kind::Item, filings, gives});
  return 0;
}

int wear(Player& player, const Json& id) {
  Json* part = partOf(player, id);
  if (!part) return NOT_POSSIBLE;
  int place = (*part)["part"];
  int openlv = ConfigDataManager::find(ConfigData::OrdnancePartConfig, {{"part", place}}).num("openlv");
  if (player.attr(PlayerPowerDefine::POWER_level) < openlv) return TOO_LOW;

  for (const auto& [other, worn] : player.holdings.all(Kind::Ordnance)) {
    if (worn["position"] == 1 && worn["part"] == place && worn["type"] == (*part)["type"])
      (*player.holdings.change(Kind::Ordnance, other))["position"] = 0;
  }
  (*part)["position"] = 1;
  return 0;
}

int resolve(Player& player, const Json& ids) {
  std::set<int64_t> parts;
  for (const Json& id : ids) {
    Json* part = partOf(player, id);
    if (!part) return NOT_POSSIBLE;
    if ((*part)["position"] != 0) return IS_WORN;
    parts.insert(number(id));
  }

  for (int64_t id : parts) {
    Json part = *partOf(player, id);
    for (const auto& all : {strengthenCells(part, "onetofourresolve", "fivetoreightresolve"),
                            remouldRow(part).cells<RewardItem>("remould")})
      player.add(all);
    player.holdings.remove(Kind::Ordnance, id);
  }
  return 0;
}

// Luck is fair: of ten attempts at 70% seven succeed.
int strengthen(Player& player, const Json& request, int& luck) {
  constexpr int stone = 4019, perStone = 5, certain = 100;
  Json* part = partOf(player, request["id"]);
  if (!part || (*part)["strgthlv"] >= PartsProxy::HIGHEST_STRENGTHEN) return NOT_POSSIBLE;
  if (player.attr(PlayerPowerDefine::POWER_level) <= (*part)["strgthlv"]) return AT_LIMIT;

  int stones = request["num"];
  auto price = strengthenCells(*part, "onetofourneed", "fivetoreightneed");
  price.push_back({Kind::Item, stone, stones});
  if (!player.pay(price)) return SHORT;

  int base = strengthenRow(*part).num("rate") / 10;
  luck += base + stones * perStone + base * player.vip().num("StrengBaseRate") / 100;

  if (luck < certain) return PartsProxy::STRENGTHEN_FAILED;
  luck = std::min(luck - certain, certain - 1);
  (*part)["strgthlv"] = int((*part)["strgthlv"]) + 1;
  return 0;
}

int remould(Player& player, const Json& request) {
  constexpr int drawing = 4020, drawings = 5, loss = 3;
  Json* part = partOf(player, request["id"]);
  if (!part || (*part)["remoulv"] >= PartsProxy::HIGHEST_REMOULD) return NOT_POSSIBLE;

  bool isAdvanced = request["type"] == 1;
  auto price = remouldRow(*part).cells<RewardItem>("need");
  if (isAdvanced) price.push_back({Kind::Item, drawing, drawings});
  if (!player.pay(price)) return SHORT;

  (*part)["remoulv"] = int((*part)["remoulv"]) + 1;
  if (!isAdvanced) (*part)["strgthlv"] = std::max(0, int((*part)["strgthlv"]) - loss);
  return 0;
}

// The part goes, and a better one takes its place.
int evolve(Player& player, const Json& id) {
  Json* part = partOf(player, id);
  if (!part || kindOf(*part).num("isadvance") != 1 || (*part)["remoulv"] < PartsProxy::EVOLVING_REMOULD)
    return NOT_POSSIBLE;
  if (!player.pay(kindOf(*part).cells<RewardItem>("advanceitem"))) return SHORT;

  Row back = ConfigDataManager::find(ConfigData::AdvanceRemouldConfig, {{"part", (*part)["part"].get<int>()},
                                                                        {"quality", (*part)["quality"].get<int>()},
                                                                        {"remouldLv", (*part)["remoulv"].get<int>()}});
  player.add(back.cells<RewardItem>("reback"));

  Json better = *part;
  better.erase("id");
  better["typeid"] = kindOf(*part).num("advancetarget");
  better["quality"] = int(better["quality"]) + 1;
  better["remoulv"] = 0;
  player.holdings.remove(Kind::Ordnance, number(id));
  player.holdings.addRecord(Kind::Ordnance, better);
  return 0;
}

struct SparExchanges : std::map<int, int> {};  // how often each offer was taken today

int exchangeSpar(Player& player, int offer) {
  Row row = ConfigDataManager::find(ConfigData::OrdnanceShopConfig, offer);
  if (!row) return NOT_POSSIBLE;
  int& times = player.today.of<SparExchanges>()[offer];
  if (row.num("daymax") > 0 && times >= row.num("daymax")) return AT_LIMIT;
  if (!player.pay(row.cells<RewardItem>("consume"))) return SHORT;
  ++times;
  player.add(row.cells<RewardItem>("target"));
  return 0;
}

// When the workshop opens, the player finds a part in it, for the arm that it shows first.
void welcome(Player& player, bool& wasWelcomed) {
  int level = ConfigDataManager::find(ConfigData::BuildOpenConfig, {{"moduleName", "PartsModule"}}).num("condition");
  if (wasWelcomed || player.attr(PlayerPowerDefine::POWER_level) < level) return;
  wasWelcomed = true;

  int arm = PartsProxy::getSoldierBaseInfo().at(0).num("tankType");
  int part =
      ConfigDataManager::find(ConfigData::OrdnanceConfig, {{"part", 1}, {"quality", 2}, {"type", arm}}).num("ID");
  if (player.holdings.all(Kind::Ordnance).empty()) player.add({Kind::Ordnance, part, 1});
}

}  // namespace

void addOrdnanceRules(World& world) {
  constexpr PlayerPart EXCHANGES{"osuInfos"};
  Player& player = world.player;
  bool wasWelcomed = false;
  welcome(player, wasWelcomed);
  world.afterEach.push_back([&player, wasWelcomed]() mutable { welcome(player, wasWelcomed); });
  rate(player);

  for (const Json& used : player.part(EXCHANGES))
    player.today.of<SparExchanges>()[used["typeId"]] = used["exchangeTime"];
  world.atLogin[EXCHANGES] = [&player] {
    Json all = Json::array();
    for (auto [offer, times] : player.today.of<SparExchanges>())
      all.push_back({{"typeId", offer}, {"exchangeTime", times}});
    return all;
  };
  world.afterEach.push_back([&player] { rate(player); });

  world.on(COMPOUND, [&player](const Json& request) { return result(compound(player, request["typeid"])); });
  world.on(RESOLVE_PIECES, [&player](const Json& request) { return result(resolvePieces(player, request)); });
  world.on(EQUIP, [&player](const Json& request) { return result(wear(player, request["id"])); });
  world.on(TAKE_OFF, [&player](const Json& request) {
    Json* part = partOf(player, request["id"]);
    if (!part || (*part)["position"] == 0) return result(NOT_POSSIBLE);
    (*part)["position"] = 0;
    return result(0);
  });
  world.on(RESOLVE, [&player](const Json& request) { return result(resolve(player, request["id"])); });
  constexpr int luckAtFirst = 99;  // so the first attempt succeeds
  world.on(STRENGTHEN, [&player, luck = luckAtFirst](const Json& request) mutable {
    return result(strengthen(player, request, luck));
  });
  world.on(REMOULD, [&player](const Json& request) { return result(remould(player, request)); });
  world.on(EVOLVE, [&player](const Json& request) { return result(evolve(player, request["id"])); });
  world.on(EXCHANGE_SPAR, [&player](const Json& request) {
    return Json{{"rs", exchangeSpar(player, request["typeId"])}, {"typeId", request["typeId"]}};
  });
}
