// Treasures: worn, purified, resolved, and made of fragments. All prices are in the client's tables. What their slots
// cost is a rule of the heroes.
#include "game/function_id.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "platform/core/chance.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;

using enum HeroTreasureProxy::Command;

enum Refusal { NOT_POSSIBLE = -1, SHORT = -2, NO_GOLD = -3 };
constexpr int kMostAttributes = 4;

Json* treasureOf(Player& player, const Json& id) { return player.holdings.change(Kind::HeroTreasure, number(id)); }

Row kindOf(const Json& treasure) {
  return HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure["typeid"].get<int>());
}

// Puts a treasure on at a post, or takes it off for a `postId` of 0.
int wear(Player& player, const Json& request) {
  Json* treasure = treasureOf(player, request["treasuredId"]);
  if (!treasure) return NOT_POSSIBLE;

  int position = request["postId"];
  int part = kindOf(*treasure).num("part");
  for (const auto& [id, other] : player.holdings.all(Kind::HeroTreasure)) {
    if (position != 0 && other.value("postId", 0) == position && kindOf(other).num("part") == part)
      (*treasureOf(player, id))["postId"] = 0;
  }
  (*treasure)["postId"] = position;
  return 0;
}

// Rolls the attributes anew. Levels rise more often than they fall. Now and then an attribute changes its kind, often
// to one that is there already.
void roll(Json& treasure) {
  constexpr int steps[] = {1, 0, 2, -1, 1, 1, 0};
  constexpr int kinds = 8;
  constexpr float changes = 0.3f, follows = 0.5f;
  size_t count = size_t(std::min(kindOf(treasure).num("color"), kMostAttributes));
  Json& all = treasure["baseInfo"];
  while (all.size() < count) all.push_back({{"typeid", int(all.size()) + 1}, {"level", 0}});

  for (Json& attribute : all) {
    int step = steps[Chance::pick(0, int(std::size(steps)) - 1)];
    attribute["level"] = std::clamp(int(attribute["level"]) + step, 1, HeroTreasureProxy::TOP_LEVEL);
    if (!Chance::happens(changes)) continue;
    if (Chance::happens(follows)) {
      const size_t neighbour = size_t(Chance::pick(0, int(count) - 1));
      attribute["typeid"] = int(all[neighbour]["typeid"]);
    } else {
      attribute["typeid"] = Chance::pick(1, kinds);
    }
  }
}

// A result with four attributes of a kind is remembered, once.
void remember(Json& treasure) {
  const Json& all = treasure["baseInfo"];
  int kind = all[0]["typeid"];
  if (all.size() < kMostAttributes ||
      std::ranges::any_of(all, [&](const Json& attribute) { return attribute["typeid"] != kind; }))
    return;

  int last = 0;
  for (const Json& result : treasure["bestInfos"]) {
    if (result["typeid"] == kind) return;
    last = std::max(last, int(result["number"]));
  }
  treasure["bestInfos"].push_back({{"typeid", kind}, {"number", last + 1}});
}

int purify(Player& player, const Json& request) {
  constexpr int lowest = 3;  // quality
  constexpr int forGold = 1;
  Json* treasure = treasureOf(player, request["treasuredId"]);
  if (!treasure || treasure->value("postId", 0) == 0 || kindOf(*treasure).num("color") < lowest) return NOT_POSSIBLE;

  if (request["type"] == forGold) {
    if (!player.payGold(HeroTreasureProxy::getGoldPrice())) return NO_GOLD;
  } else {
    TreasureInfo info;
    for (const Json& attribute : treasure->value("baseInfo", Json::array()))
      info.baseInfo.push_back({attribute["typeid"], attribute["level"]});
    if (!player.pay({HeroTreasureProxy::getMaterialPrice(info)})) return SHORT;
  }

  roll(*treasure);
  remember(*treasure);
  return 0;
}

// A remembered result comes back with its attributes at their top level, as the client offers it.
int restore(Player& player, const Json& request) {
  Json* treasure = treasureOf(player, request["treasuredId"]);
  if (!treasure) return NOT_POSSIBLE;
  for (const Json& result : treasure->value("bestInfos", Json::array())) {
    if (result["number"] != request["bestId"]) continue;
    (*treasure)["baseInfo"] =
        std::vector(kMostAttributes, Json{{"typeid", result["typeid"]}, {"level", HeroTreasureProxy::TOP_LEVEL}});
    return 0;
  }
  return NOT_POSSIBLE;
}

int resolve(Player& player, const Json& ids) {
  std::set<int64_t> treasures;
  for (const Json& id : ids) {
    Json* treasure = treasureOf(player, id);
    if (!treasure || treasure->value("postId", 0) != 0) return NOT_POSSIBLE;
    treasures.insert(number(id));
  }

  for (int64_t id : treasures) {
    player.add(kindOf(*treasureOf(player, id)).cells<RewardItem>("resolve"));
    player.holdings.remove(Kind::HeroTreasure, id);
  }
  return 0;
}

// All that comes back is given at once: the player sees the same sum as in the preview.
int resolveFragments(Player& player, const Json& request) {
  constexpr int allOfKind = 2;
  std::vector<RewardItem> fragments, gives;
  for (const Json& typeId : request["typeid"]) {
    int64_t num = request["type"] == allOfKind ? player.held(Kind::HeroTreasureFragment, typeId) : 1;
    if (num < 1) return NOT_POSSIBLE;
    fragments.push_back({Kind::HeroTreasureFragment, typeId, num});
    for (const RewardItem& item :
         HeroTreasureProxy::getDataFromTreasurePieceConfig(typeId).cells<RewardItem>("remouldItemFour"))
      gives.push_back({item.power, item.typeid_, item.num * num});
  }

  if (!player.pay(fragments)) return NOT_POSSIBLE;
  player.add(gives);
  return 0;
}

int compound(Player& player, int typeId) {
  Row row = HeroTreasureProxy::getDataFromTreasurePieceConfig(typeId);
  if (!row || !player.pay({{Kind::HeroTreasureFragment, typeId, row.num("num")}})) return NOT_POSSIBLE;
  player.add({Kind::HeroTreasure, row.num("compound"), 1});
  return 0;
}

// A player who may wear treasures from now on finds one to begin with.
void welcome(Player& player, bool& wasWelcomed) {
  constexpr int blade = 105;
  int level = levelOf(FunctionId::TREASURES);
  if (wasWelcomed || player.attr(PlayerPowerDefine::POWER_level) < level) return;
  wasWelcomed = true;
  if (player.holdings.all(Kind::HeroTreasure).empty()) player.add({Kind::HeroTreasure, blade, 1});
}

}  // namespace

void addTreasureRules(World& world) {
  Player& player = world.player;
  bool wasWelcomed = false;
  welcome(player, wasWelcomed);
  world.afterEach.push_back([&player, wasWelcomed]() mutable { welcome(player, wasWelcomed); });

  world.on(PUT_ON, [&player](const Json& request) { return result(wear(player, request)); });
  world.on(PURIFY, [&player](const Json& request) { return result(purify(player, request)); });
  world.on(RESTORE, [&player](const Json& request) { return result(restore(player, request)); });
  world.on(RESOLVE, [&player](const Json& request) { return result(resolve(player, request["treasuredId"])); });
  world.on(RESOLVE_PIECES, [&player](const Json& request) { return result(resolveFragments(player, request)); });
  world.on(COMPOUND, [&player](const Json& request) { return result(compound(player, request["typeid"])); });
}
