// Advisers: recruited, merged, raised, dismissed, and given posts. Prices and returns are in the client's tables.
#include <array>
#include <memory>
#include <span>

#include "framework/config_data_manager.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "server/modules/army/men.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;

using enum ConsigliereProxy::Command;

enum Refusal { NOT_FREE = -1, SHORT = -2, AT_HIS_TOP = -3, LOCKED = -4 };

// Where advisers are recruited: each house has a currency of its own.
struct House {
  const char* pool;  // the kinds of its advisers, in advisers.json: they come in turn
  int currency;
  size_t come = 0;  // how many have come
};
using Houses = std::array<House, 2>;
struct Recruited {
  int bought = 0, free = 0;
};
struct Today {
  std::map<int, Recruited> by;  // by currency
};
constexpr int kFreeDrawsADay = 1;

int64_t priceOf(Player& player, const House& house, int num) {
  const Recruited& today = player.today.of<Today>().by[house.currency];
  if (num == 1 && today.free < kFreeDrawsADay) return 0;

  auto prices = ConfigDataManager::filter(ConfigData::CounsellorPriceConfig, {{"pricetype", house.currency}});
  int64_t sum = 0;
  for (int i = 0; i < num; ++i) sum += prices[std::min(size_t(today.bought + i), prices.size() - 1)].num("price");
  return sum;
}

Json pricesOf(Player& player, const Houses& houses) {
  Json all = Json::array();
  for (const House& house : houses)
    all.push_back({{"onceprice", priceOf(player, house, 1)}, {"fiveprice", priceOf(player, house, 5)}});
  return all;
}

int qualityOf(const Json& adviser) { return ConsigliereProxy::getDataById(adviser["typeId"]).num("quality"); }
bool isFree(const Json& adviser) { return adviser.value("pos", 0) == 0; }

// The ids of the free advisers of this quality, those with the fewest stars first.
std::vector<int64_t> freeOf(const Player& player, int quality) {
  std::vector<std::pair<int, int64_t>> found;
  for (const auto& [id, adviser] : player.holdings.all(Kind::Counsellor))
    if (isFree(adviser) && qualityOf(adviser) == quality) found.emplace_back(adviser.value("lv", 0), id);

  std::ranges::sort(found);
  std::vector<int64_t> ids;
  for (auto [stars, id] : found) ids.push_back(id);
  return ids;
}

// The advisers who are merged go, and one of the next quality comes, each kind in turn.
int merge(Player& player, std::span<const int64_t> ids, int quality, size_t& merged) {
  for (int64_t id : ids) player.holdings.remove(Kind::Counsellor, id);
  auto kinds = ConfigDataManager::filter(ConfigData::CounsellorConfig, {{"quality", quality + 1}});
  int kind = kinds[merged % kinds.size()].num("ID");
  ++merged;
  player.won({{Kind::Counsellor, kind, 1}});
  return kind;
}

std::vector<RewardItem> costOf(int quality, int64_t merges) {
  auto cost = ConfigDataManager::find(ConfigData::CounsellorAdcostConfig, quality).cells<RewardItem>("need");
  for (RewardItem& item : cost) item.num *= merges;
  return cost;
}

int dismiss(Player& player, const std::set<int64_t>& ids) {
  if (ids.empty()) return NOT_FREE;
  for (int64_t id : ids) {
    const Json& adviser = player.holdings.all(Kind::Counsellor).at(id);
    player.add(
        ConsigliereProxy::getLvDataOrBase(adviser["typeId"], adviser.value("lv", 0)).cells<RewardItem>("resolve"));
    player.holdings.remove(Kind::Counsellor, id);
  }
  return 0;
}

int starUp(Player& player, Json* adviser) {
  if (!adviser || !isFree(*adviser)) return NOT_FREE;
  int star = adviser->value("lv", 0) + 1;
  Row next = ConsigliereProxy::getLvData((*adviser)["typeId"], star);
  if (!next) return AT_HIS_TOP;
  if (!player.payOrBuy(next.cells<RewardItem>("itemneed"))) return SHORT;
  (*adviser)["lv"] = star;
  return 0;
}

// An adviser who leads a team is away until the team is home.
void follow(Player& player) {
  constexpr int away = -1;
  std::set<int64_t> out;
  for (const Json& team : player.part(MARCHES)) {
    for (const Json& slot : team.value("fightInfos", Json::array()))
      if (slot.contains("adviserId")) out.insert(number(slot["adviserId"]));
  }

  for (const auto& [id, adviser] : player.holdings.all(Kind::Counsellor)) {
    int post = adviser.value("pos", 0);
    if (post <= 0 && (post == away) != out.contains(id))
      (*player.holdings.change(Kind::Counsellor, id))["pos"] = post == away ? 0 : away;
  }
}

int relieve(Player& player, int post) {
  for (const auto& [id, adviser] : player.holdings.all(Kind::Counsellor)) {
    if (adviser.value("pos", 0) == post) {
      (*player.holdings.change(Kind::Counsellor, id))["pos"] = 0;
      return 0;
    }
  }
  return NOT_FREE;
}

int appoint(Player& player, Json* adviser, int post) {
  Row row = ConfigDataManager::find(ConfigData::InteriorConfig, post);
  if (!row || player.attr(PlayerPowerDefine::POWER_level) < row.num("openlv")) return LOCKED;
  if (!adviser || !isFree(*adviser)) return NOT_FREE;
  if (qualityOf(*adviser) > ConsigliereProxy::BEST_MERGED) return NOT_FREE;  // the very best take no post

  relieve(player, post);
  (*adviser)["pos"] = post;
  return 0;
}

}  // namespace

void addAdviserRules(World& world) {
  Player& player = world.player;
  auto houses = std::make_shared<Houses>(
      Houses{House{"gold", PlayerPowerDefine::POWER_gold}, House{"silver", PlayerPowerDefine::POWER_tael}});
  auto merged = std::make_shared<size_t>(0);
  auto adviserOf = [&player](const Json& id) { return player.holdings.change(Kind::Counsellor, number(id)); };
  auto prices = [&player, houses] { return pricesOf(player, *houses); };

  world.atLogin["costInfos"] = prices;
  world.onNewDay.push_back([&world, prices] { world.pushState(PRICES_CHANGED, {{"rs", 0}, {"costInfos", prices()}}); });
  // An adviser in one of the posts earns gold.
  world.onDayOver.push_back(
      [&player] { player.add(PlayerPowerDefine::POWER_gold, player.attr(UntoldPower::DAILY_GOLD)); });
  follow(player);
  world.afterEach.push_back([&player] { follow(player); });

  // The client never asks for the prices, only tests do.
  world.on(PRICES_CHANGED, [prices](const Json&) { return Json{{"rs", 0}, {"costInfos", prices()}}; });
  world.on(RECRUIT, [&world, &player, houses, prices](const Json& request) {
    size_t kind = size_t(int64_t(request["type"]) - 1);
    int num = request["num"];
    if (kind >= houses->size() || (num != 1 && num != 5)) return result(NOT_FREE);
    House& house = (*houses)[kind];
    if (!player.pay({{Kind::Resource, house.currency, priceOf(player, house, num)}})) return result(SHORT);

    Recruited& today = player.today.of<Today>().by[house.currency];
    if (num == 1 && today.free < kFreeDrawsADay) {
      ++today.free;
    } else {
      today.bought += num;
    }

    Json come = Json::array();
    const Json& pool = world.data.advisers[house.pool];
    for (int i = 0; i < num; ++i) {
      come.push_back(pool[house.come % pool.size()]);
      ++house.come;
      player.won({{Kind::Counsellor, come.back(), 1}});
    }
    return Json{{"rs", 0}, {"type", kind + 1}, {"getids", come}, {"costInfos", prices()}};
  });

  world.on(ADVANCE, [&player, merged](const Json& request) {
    int quality = request["quilty"];
    std::set<int64_t> ids;
    for (const Json& id : request["ids"]) ids.insert(number(id));
    auto free = freeOf(player, quality);
    bool areFree = std::ranges::all_of(ids, [&](int64_t id) { return std::ranges::count(free, id) == 1; });
    if (quality > ConsigliereProxy::BEST_MERGED || ids.size() != ConsigliereProxy::MERGED || !areFree)
      return result(NOT_FREE);
    if (!player.payOrBuy(costOf(quality, 1))) return result(SHORT);
    return Json{{"rs", 0}, {"newid", merge(player, std::vector(ids.begin(), ids.end()), quality, *merged)}};
  });
  world.on(ADVANCE_ALL, [&player, merged](const Json& request) {
    int quality = request["quilty"];
    auto free = freeOf(player, quality);
    size_t merges = free.size() / ConsigliereProxy::MERGED;
    if (quality > ConsigliereProxy::BEST_MERGED || merges == 0) return result(NOT_FREE);
    if (!player.payOrBuy(costOf(quality, int64_t(merges)))) return result(SHORT);

    Json come = Json::array();
    for (size_t i = 0; i < merges; ++i) {
      come.push_back(merge(player, std::span(free).subspan(i * ConsigliereProxy::MERGED, ConsigliereProxy::MERGED),
                           quality, *merged));
    }
    return Json{{"rs", 0}, {"newids", come}};
  });

  world.on(STAR_UP,
           [&player, adviserOf](const Json& request) { return result(starUp(player, adviserOf(request["id"]))); });
  world.on(RESOLVE, [&player, adviserOf](const Json& request) {
    if (number(request["id"]) != 0) {
      Json* adviser = adviserOf(request["id"]);
      return result(adviser && isFree(*adviser) ? dismiss(player, {number(request["id"])}) : NOT_FREE);
    }
    std::set<int64_t> ids;
    for (const Json& quality : request["star"])
      for (int64_t id : freeOf(player, quality)) ids.insert(id);
    return result(dismiss(player, ids));
  });
  world.on(APPOINT, [&player, adviserOf](const Json& request) {
    return result(appoint(player, adviserOf(request["id"]), request["pos"]));
  });
  world.on(RELIEVE, [&player](const Json& request) { return result(relieve(player, request["pos"])); });
}
