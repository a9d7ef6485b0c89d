// Heroes: placed, fed, raised, recruited and resolved; what their treasures' slots cost. All prices are in the
// client's tables.
#include "framework/config_data_manager.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "server/modules/heroes/formations.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;

using enum HeroProxy::Command;

enum Refusal { NO_SUCH = -1, SHORT = -2, AT_ITS_TOP = -5, TOO_LOW = -6 };

// Pays a price. With `withSuper`, pieces that fit every hero make up for missing ones of the hero's own.
bool pay(Player& player, std::vector<RewardItem> price, bool withSuper = false) {
  int64_t super = 0;
  for (RewardItem& cost : price) {
    if (!withSuper || cost.power != Kind::HeroFragment) continue;
    int64_t held = std::min(player.held(cost.power, cost.typeid_), cost.num);
    super += cost.num - held;
    cost.num = held;
  }
  if (super > 0) price.push_back({Kind::HeroFragment, HeroProxy::INSTEAD_HERO_PEICE_ID, super});
  return player.payOrBuy(price);
}

HeroInfo infoOf(const Json& hero) {
  return {.heroId = hero["heroId"], .heroLv = hero.value("heroLv", 1), .heroStar = hero.value("heroStar", 0)};
}

Json* heroOf(Player& player, const Json& id) { return player.holdings.change(Kind::Hero, number(id)); }

// Puts a hero into the lineup, in place of the one who stood there; 0 takes him out of it.
void place(Player& player, Json& hero, int position) {
  if (position != 0) {
    for (const auto& [id, other] : player.holdings.all(Kind::Hero))
      if (other.value("heroPosition", 0) == position) (*player.holdings.change(Kind::Hero, id))["heroPosition"] = 0;
  }
  hero["heroPosition"] = position;
}

// Experience beyond the highest level that his lord's level allows is kept for the next ones. What a level needs depends
// on the hero's colour: it has a column for each, wexpneed to oexpneed.
void gainExperience(Json& hero, int64_t exp, int highest) {
  exp += hero.value("heroExp", 0);
  Row kind = HeroProxy::getHeroConfigInfo(hero["heroId"]);
  std::string column = std::string(1, "wgbpo"[kind.num("color") - 1]) + "expneed";

  int level = hero["heroLv"];
  for (; level < highest; ++level) {
    int need = ConfigDataManager::find(ConfigData::HeroLevelConfig, level).num(column);
    if (exp < need) break;
    exp -= need;
  }

  hero["heroLv"] = level;
  hero["heroExp"] = level < kind.num("lvmax") ? exp : 0;
}

// A record can hold several experience cards.
void useUp(Player& player, Json& record, int num) {
  const int left = record.value("num", 1) - num;
  if (left > 0) {
    record["num"] = left;
  } else {
    player.holdings.remove(Kind::Hero, number(record["heroDbId"]));
  }
}

// Trains a hero with other heroes and experience cards, which are used up.
int feed(Player& player, Json& hero, const Json& uses) {
  int64_t exp = 0;
  int highest = HeroProxy::highestLevel(hero["heroId"], player.attr(PlayerPowerDefine::POWER_level));
  if (hero["heroLv"] >= highest) return AT_ITS_TOP;

  std::map<int64_t, int> eaten;
  for (const Json& use : uses) {
    const Json* food = heroOf(player, use["heroId"]);
    const int num = use["num"];
    int& all = eaten[number(use["heroId"])];
    all += num;
    if (!food || food == &hero || food->value("heroPosition", 0) != 0 || num < 1 || food->value("num", 1) < all)
      return NO_SUCH;
  }

  for (auto [id, num] : eaten) {
    Json& food = *heroOf(player, id);
    exp += int64_t(HeroProxy::getEachEatenExp(infoOf(food))) * num;
    useUp(player, food, num);
  }
  gainExperience(hero, exp, highest);
  return 0;
}

int starUp(Player& player, Json& hero, bool withSuper) {
  int star = hero.value("heroStar", 0) + 1;
  Row next = ConfigDataManager::find(ConfigData::HeroStarConfig, {{"heroID", int(hero["heroId"])}, {"star", star}});
  if (!next) return AT_ITS_TOP;
  if (hero["heroLv"] < next.num("lvneed")) return TOO_LOW;
  if (!pay(player, next.cells<RewardItem>("itemneed"), withSuper)) return SHORT;

  hero["heroStar"] = star;
  hero["strategicsInfo"].push_back({{"strategicsId", next.num("tegicsopen")}, {"strategicsLv", 1}});
  return 0;
}

// What rises by levels: the army's formations, and the arts of a hero.
struct Learnable {
  const char *id, *level;  // fields of what the player has learnt
  TableName table;
  const char* key;  // its column with the same id
};
constexpr Learnable kFormations{"formationId", "formationLv", ConfigData::FormationLvConfig, "FormationID"};
constexpr Learnable kArts{"strategicsId", "strategicsLv", ConfigData::StrategicsLvConfig, "StrategicsID"};

int raise(Player& player, const Learnable& kind, Json& learnt, int id) {
  Json* record = learnt.lookUp(kind.id, id);
  if (!record) return NO_SUCH;
  int now = (*record)[kind.level];
  if (!ConfigDataManager::find(kind.table, {{kind.key, id}, {"lv", now + 1}})) return AT_ITS_TOP;
  Row row = ConfigDataManager::find(kind.table, {{kind.key, id}, {"lv", now}});
  if (!pay(player, row.cells<RewardItem>("lvupneed"))) return SHORT;
  (*record)[kind.level] = now + 1;
  return 0;
}

// Barracks teach a formation when they have reached the level that its description names. Returns the new ones.
Json learnFormations(Player& player) {
  Json& known = player.part(FORMATIONS);
  Json learnt = Json::array();
  int barracks = player.highestLevel(BuildingTypeConfig::BARRACK);
  for (Row formation : ConfigDataManager::table(ConfigData::FormationsConfig)) {
    std::string need(formation.text("info"));
    if (barracks < std::stoi(need.substr(need.find_first_of("0123456789")))) continue;

    int id = formation.num("ID");
    if (known.lookUp("formationId", id)) continue;
    learnt.push_back({{"formationId", id}, {"formationLv", 1}});
    known.push_back(learnt.back());
  }
  return learnt;
}

int compound(Player& player, int piece) {
  Row row = ConfigDataManager::find(ConfigData::HeroPieceConfig, piece);
  int hero = row.num("compound");
  if (hero == 0 || player.held(Kind::Hero, hero) > 0) return NO_SUCH;
  if (!player.pay({{Kind::HeroFragment, piece, row.num("num")}})) return SHORT;
  player.add({Kind::Hero, hero, 1});
  return 0;
}

// What the player gets back for a hero that he resolves.
std::vector<RewardItem> returnsOf(const Json& hero) {
  return ConfigDataManager::find(ConfigData::DecomposeConfig,
                                 {{"heroID", int(hero["heroId"])}, {"star", hero.value("heroStar", 0)}})
      .cells<RewardItem>("remouldback");
}

// How far each wish has grown, by post and slot. Wishes are forgotten overnight.
struct Wishes : std::map<std::pair<int, int>, int> {};

Json wishesOf(Player& player, int post) {
  Json all = Json::array();
  for (auto [postAndSlot, wish] : player.today.of<Wishes>())
    if (postAndSlot.first == post) all.push_back({{"postId", postAndSlot.second}, {"wish", wish}});
  return all;
}

// The slot's level within the record of its post.
Json& levelOf(Json& post, int slot) {
  Json& all = post["treasurePostLevelInfo"];
  if (Json* known = all.lookUp("postId", slot)) return (*known)["level"];
  all.push_back({{"postId", slot}, {"level", 0}});
  return all.back()["level"];
}

// One attempt to raise a slot, or several. The wish grows with each one until the slot rises.
Json advance(Player& player, const Json& request) {
  constexpr int wishGrows = -3, severalTries = 0, mostTries = 10;
  const int slot = request["treasurePostId"];
  const int postId = request["postId"];
  Json* post = player.holdings.change(Holdings::TreasurePosts, postId);
  if (!post) post = &player.holdings.addRecord(Holdings::TreasurePosts, {{"postId", postId}});

  Json& level = levelOf(*post, slot);
  int& wish = player.today.of<Wishes>()[std::pair{postId, slot}];
  Row next = ConfigDataManager::find(ConfigData::TreasureClassConfig,
                                     {{"treasurePart", slot}, {"rank", level.get<int>() + 1}});
  if (!next) return {{"rs", AT_ITS_TOP}};

  int times = 0;
  int full = next.num("fullblessing");
  const int tries = request["typeId"] == severalTries ? mostTries : 1;
  for (; times < tries && wish < full; ++times) {
    if (!player.pay(next.cells<RewardItem>("useprops"))) break;
    wish = std::min(full, wish + next.num("fallrate"));
  }

  bool rises = wish >= full;
  if (rises) {
    level = level.get<int>() + 1;
    wish = 0;
  }

  (*post)["treasurePostWishInfo"] = wishesOf(player, postId);  // also drops those of yesterday
  if (times == 0) return {{"rs", SHORT}};
  player.did(Player::RAISE_TREASURES);
  return {{"rs", rises ? 0 : wishGrows}, {"time", times}};
}

}  // namespace

void addHeroRules(World& world) {
  Player& player = world.player;

  for (const auto& [id, post] : player.holdings.all(Holdings::TreasurePosts)) {
    for (const Json& slot : post.value("treasurePostWishInfo", Json::array()))
      player.today.of<Wishes>()[std::pair{int(id), slot["postId"].get<int>()}] = slot["wish"];
  }
  world.atLogin["bastPostInfos"] = [&player] {
    Json all = Json::array();
    for (const auto& [id, post] : player.holdings.all(Holdings::TreasurePosts)) {
      all.push_back(post);
      all.back()["treasurePostWishInfo"] = wishesOf(player, int(id));
    }
    return all;
  };

  learnFormations(player);
  world.afterEach.push_back([&world] {
    if (Json learnt = learnFormations(world.player); !learnt.empty())
      world.push(FORMATIONS_CHANGED, {{"formationInfo", learnt}});
  });

  world.on(PLACE_HERO, [&player](const Json& request) {
    Json* hero = heroOf(player, request["heroId"]);
    if (!hero || HeroProxy::isExpCar(infoOf(*hero))) return result(NO_SUCH);
    place(player, *hero, request["position"]);
    return result(0);
  });
  world.on(TRAIN_HERO, [&player](const Json& request) {
    constexpr int levels = 1;
    Json* hero = heroOf(player, request["heroId"]);
    if (!hero) return result(NO_SUCH);
    int rs = request["upType"] == levels ? feed(player, *hero, request["useInfo"])
                                         : starUp(player, *hero, request["useSuper"] == 1);
    if (rs == 0) player.did(Player::RAISE_HERO);
    return result(rs);
  });
  world.on(RAISE_FORMATION, [&player](const Json& request) {
    int id = request["formationId"];
    return Json{{"rs", raise(player, kFormations, player.part(FORMATIONS), id)}, {"Id", id}};
  });
  world.on(RAISE_STRATEGICS, [&player](const Json& request) {
    Json* hero = heroOf(player, request["heroId"]);
    if (!hero) return result(NO_SUCH);
    return result(raise(player, kArts, (*hero)["strategicsInfo"], request["strategicsId"]));
  });
  world.on(MOVE_HEROES, [&player](const Json& request) {
    for (const Json& place : request["heroPositionInfo"]) {
      Json* hero = heroOf(player, place["heroId"]);
      if (!hero) return result(NO_SUCH);
      (*hero)["heroPosition"] = place["position"];
    }
    return result(0);
  });
  world.on(ADVANCE_TREASURE, [&player](const Json& request) { return advance(player, request); });
  world.on(TELL_POKEDEX_VISIT, [](const Json&) { return result(0); });

  world.on(COMPOUND_HERO, [&player](const Json& request) { return result(compound(player, request["typeId"])); });
  world.on(RESOLVE_HERO, [&player](const Json& request) {
    Json* hero = heroOf(player, request["id"]);
    if (!hero) return result(NO_SUCH);
    player.add(returnsOf(*hero));
    player.holdings.remove(Kind::Hero, number(request["id"]));
    return result(0);
  });
  world.on(PREVIEW_RESOLVE, [&player](const Json& request) {
    Json* hero = heroOf(player, request["id"]);
    if (!hero) return result(NO_SUCH);
    return Json{{"rs", 0}, {"cr", returnsOf(*hero)}};
  });
  world.on(SELL_EXP_CARD, [&player](const Json& request) {
    Json* card = heroOf(player, request["id"]);
    if (!card) return result(NO_SUCH);
    const auto& gives = HeroProxy::getHeroConfigInfo((*card)["heroId"]).cells<RewardItem>("decompose");
    useUp(player, *card, 1);
    player.add(gives);
    return result(0);
  });
}
