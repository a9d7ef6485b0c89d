// The tavern: banquets and feasts, and what its tokens buy.
#include <array>
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "platform/core/chance.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;

enum Refusal { SHORT = -1, NONE_LEFT = -2 };
constexpr int nine = 9, paidOnes = 50, paidNines = 20;  // that gold buys in a day
constexpr int doubledNine = 3;                          // at the feast every third nine doubles the soldiers
constexpr int shownByItself = 4;  // a delivery that the client doesn't announce: the cards show it

struct Tavern {
  struct House {
    int free = 0;
    int ones = 0, nines = 0;  // bought today
    int ninesDrawn = 0;
    int untilDoubled() const { return doubledNine - ninesDrawn % doubledNine; }  // 1: the next one
  };
  std::array<House, 2> houses;
  std::map<int, int> exchanges;
};

Json asReward(const Json& cell) { return {{"power", cell[0]}, {"typeid", cell[1]}, {"num", cell[2]}}; }
int tokenOf(Pub pub) { return PubProxy::tokenOf(pub); }

int priceOf(Pub pub, bool isNine, int bought) {
  int group = ConfigDataManager::find(ConfigData::PubDrawConfig, int(pub)).num(isNine ? "preci2" : "preci1");
  for (Row band : ConfigDataManager::filter(ConfigData::PubPreciConfig, {{"tepy", group}}))
    if (band.num("min") <= bought + 1 && bought + 1 <= band.num("max")) return band.num("preci");
  return 0;
}

Json infoOf(Pub pub, const Tavern::House& house) {
  Json limit{{"oneLotteryTime", paidOnes - house.ones},
             {"nineLotteryTime", paidNines - house.nines},
             {"nextOneTime", house.ones + 1},
             {"nextNimeTime", house.nines + 1}};
  if (pub == Pub::BANQUET) return {{"banquetFreeTime", house.free}, {"banquetInfo", limit}};
  return {{"feastFreeTime", house.free}, {"banquetInfo", limit}, {"doubleTime", house.untilDoubled()}};
}

int pay(Player& player, Pub pub, Tavern::House& house, bool isNine) {
  if (!isNine && house.free > 0) return --house.free, 0;
  if (player.pay({{Kind::Item, tokenOf(pub), isNine ? nine : 1}})) return 0;
  int& bought = isNine ? house.nines : house.ones;
  if (bought >= (isNine ? paidNines : paidOnes)) return NONE_LEFT;
  if (!player.payGold(priceOf(pub, isNine, bought))) return SHORT;
  return ++bought, 0;
}

// The first round goes as the list does: a new player's first draws bring him heroes. Each further one brings the same
// prizes in another order.
struct Deck {
  bool isFirst = true;
  std::vector<Json> left = {};
  Json next(const Json& all) {
    if (left.empty()) {
      left.assign(all.rbegin(), all.rend());
      if (!std::exchange(isFirst, false)) Chance::shuffle(left);
    }
    Json one = std::move(left.back());
    left.pop_back();
    return one;
  }
};

}  // namespace

void addTavernRules(World& world) {
  auto tavern = std::make_shared<Tavern>();
  for (Pub pub : {Pub::BANQUET, Pub::FEAST})
    tavern->houses[size_t(pub) - 1].free = ConfigDataManager::find(ConfigData::PubDrawConfig, int(pub)).num("freemax");

  auto house = [tavern](Pub pub) -> Tavern::House& { return tavern->houses[size_t(pub) - 1]; };
  auto field = [](Pub pub) { return pub == Pub::BANQUET ? "banquetInfo" : "feastInfo"; };
  auto info = [house, field](Pub pub) {
    return [=](const Json&) { return Json{{"rs", 0}, {field(pub), infoOf(pub, house(pub))}}; };
  };
  world.on(450000, info(Pub::BANQUET));
  world.on(450001, info(Pub::FEAST));

  auto buy = [&world, house](Pub pub) {
    return [=, &world](const Json&) {
      if (house(pub).ones >= paidOnes) return Json{{"rs", NONE_LEFT}};
      if (!world.player.payGold(priceOf(pub, false, house(pub).ones))) return Json{{"rs", SHORT}};
      ++house(pub).ones;
      world.player.add({Kind::Item, tokenOf(pub), 1});
      world.player.deliveredAs = shownByItself;
      return Json{{"rs", 0}};
    };
  };
  world.on(450002, buy(Pub::BANQUET));
  world.on(450003, buy(Pub::FEAST));

  auto decks = std::make_shared<std::map<Pub, Deck>>();
  auto draw = [&world, house, field, decks](Pub pub, bool isNine) {
    return [=, &world](const Json&) {
      if (int rs = pay(world.player, pub, house(pub), isNine); rs != 0) return Json{{"rs", rs}};
      const Json& all = world.data["tavern"][pub == Pub::BANQUET ? "banquet" : "feast"];
      Json rewards = Json::array();
      bool isDoubled = pub == Pub::FEAST && isNine && house(pub).untilDoubled() == 1;
      if (isNine) ++house(pub).ninesDrawn;
      for (int i = 0; i < (isNine ? nine : 1); ++i) {
        Json one = (*decks)[pub].next(all);
        if (isDoubled && one[0] == Kind::Soldier) one[2] = 2 * one[2].get<int>();
        world.player.add({one[0], one[1], one[2]});
        rewards.push_back(asReward(one));
      }
      world.player.did(Player::DRAW, 0, isNine ? nine : 1);
      world.player.deliveredAs = shownByItself;
      return Json{{"rs", 0}, {field(pub), infoOf(pub, house(pub))}, {"reward", isNine ? rewards : rewards[0]}};
    };
  };
  world.on(450004, draw(Pub::BANQUET, false));
  world.on(450005, draw(Pub::BANQUET, true));
  world.on(450006, draw(Pub::FEAST, false));
  world.on(450007, draw(Pub::FEAST, true));

  auto shop = [tavern](int rs) {
    Json all{{"rs", rs}, {"drinkOrderTimeInfo", Json::array()}};
    for (auto [typeId, times] : tavern->exchanges)
      all["drinkOrderTimeInfo"].push_back({{"typeId", typeId}, {"changeTime", times}});
    return all;
  };
  world.on(450008, [&world, tavern, shop](const Json& request) {
    Row row = ConfigDataManager::find(ConfigData::DrinkChangeConfig, int(request["typeId"]));
    int& times = tavern->exchanges[request["typeId"]];
    if (!row || (row.num("daymax") > 0 && times >= row.num("daymax"))) return shop(NONE_LEFT);
    if (!world.player.pay(row.cells<RewardItem>("consume"))) return shop(SHORT);
    for (const RewardItem& one : row.cells<RewardItem>("target")) world.player.add(one);
    ++times;
    return shop(0);
  });
  world.on(450011, [shop](const Json&) { return shop(0); });

  auto notices = [&world](const char* list) {
    return [&world, list](const Json&) {
      Json all{{"rs", 0}, {list, Json::array()}};
      for (const Json& one : world.data["tavern"]["notices"])
        all[list].push_back({{"name", one[0]}, {"reward", asReward(one[1])}});
      return all;
    };
  };
  world.on(450009, notices("banquetNotice"));
  world.on(450010, notices("feastNotice"));
}
