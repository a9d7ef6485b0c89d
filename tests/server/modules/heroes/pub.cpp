// The tavern: banquets and feasts, and what its tokens buy.
#include <array>
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "platform/core/chance.h"
#include "server/world.h"

namespace {

using Kind = GamePowerConfig;

using enum PubProxy::Command;

enum Refusal { SHORT = -1, NONE_LEFT = -2 };
constexpr int kDrawsAtOnce = 9;
constexpr int kDoubledEvery = 3;  // nines: at the feast each third one doubles the soldiers

struct House {
  int ninesDrawn = 0;
  int untilDoubled() const { return kDoubledEvery - ninesDrawn % kDoubledEvery; }  // 1: the next one is doubled
};
struct Today {
  struct Draws {
    int free = 0;
    int ones = 0, nines = 0;  // bought for gold
  };
  std::map<Pub, Draws> draws;
  std::map<int, int> exchanges;
};

// A row of tavern.json as messages tell of it.
Json asReward(const Json& cell) { return {{"power", cell[0]}, {"typeid", cell[1]}, {"num", cell[2]}}; }

// The price in gold after this many draws that were bought today.
int priceOf(Pub pub, bool isNine, int bought) {
  int group = ConfigDataManager::find(ConfigData::PubDrawConfig, int(pub)).num(isNine ? "preci2" : "preci1");
  for (Row band : ConfigDataManager::filter(ConfigData::PubPreciConfig, {{"tepy", group}}))
    if (band.num("min") <= bought + 1 && bought + 1 <= band.num("max")) return band.num("preci");
  return 0;
}

Today::Draws& today(Player& player, Pub pub) { return player.today.of<Today>().draws[pub]; }

int freeLeft(Player& player, Pub pub) {
  return ConfigDataManager::find(ConfigData::PubDrawConfig, int(pub)).num("freemax") - today(player, pub).free;
}

// How many draws gold buys in a day.
int mostOf(const Player& player, bool isNine) {
  constexpr int ones = 10, nines = 4;  // for each VIP level, and as many again for everybody
  return (isNine ? nines : ones) * (1 + int(player.attr(PlayerPowerDefine::POWER_vipLevel)));
}

Json infoOf(Player& player, Pub pub, const House& house) {
  const Today::Draws& bought = today(player, pub);
  Json limit{{"oneLotteryTime", mostOf(player, false) - bought.ones},
             {"nineLotteryTime", mostOf(player, true) - bought.nines},
             {"nextOneTime", bought.ones + 1},
             {"nextNimeTime", bought.nines + 1}};
  if (pub == Pub::BANQUET) return {{"banquetFreeTime", freeLeft(player, pub)}, {"banquetInfo", limit}};
  return {{"feastFreeTime", freeLeft(player, pub)}, {"banquetInfo", limit}, {"doubleTime", house.untilDoubled()}};
}

// Pays gold for a draw, or for the token that stands for one. Returns 0 or a refusal.
int payGold(Player& player, Pub pub, bool isNine) {
  int& bought = isNine ? today(player, pub).nines : today(player, pub).ones;
  if (bought >= mostOf(player, isNine)) return NONE_LEFT;
  if (!player.payGold(priceOf(pub, isNine, bought))) return SHORT;
  ++bought;
  return 0;
}

// A draw costs a token or gold, if none is free. Returns 0 or a refusal.
int pay(Player& player, Pub pub, bool isNine) {
  if (!isNine && freeLeft(player, pub) > 0) {
    ++today(player, pub).free;
    return 0;
  }
  if (player.pay({{Kind::Item, PubProxy::tokenOf(pub), isNine ? kDrawsAtOnce : 1}})) return 0;
  return payGold(player, pub, isNine);
}

// The prizes come in an order. The first round goes as the list does: a new player's first draws bring him heroes. Each
// further one brings the same prizes in another order.
struct Deck {
  bool isFirst = true;
  std::vector<Json> left = {};
  Json next(const Json& all) {
    if (left.empty()) {
      left = all;
      std::ranges::reverse(left);
      if (!isFirst) Chance::shuffle(left);
      isFirst = false;
    }
    Json prize = std::move(left.back());
    left.pop_back();
    return prize;
  }
};

// Recruits are of the best grade that the player's barracks train, so a draw doesn't outweigh all his training.
int recruitOf(const Player& player, int typeId) {
  constexpr int eachArm = 100;
  int best = typeId / eachArm * eachArm + 1;
  while (Row next = ConfigDataManager::find(ConfigData::ArmProductConfig, best + 1)) {
    const auto& need = next.cells<int>("Lvneed");
    if (need.size() < 2 || player.highestLevel(need[0]) < need[1]) break;
    ++best;
  }
  return best;
}

}  // namespace

void addPubRules(World& world) {
  Player& player = world.player;
  world.atLogin["actorInfo/tanbaoFrees"] = [&player] {
    return Json{freeLeft(player, Pub::BANQUET), freeLeft(player, Pub::FEAST)};
  };

  auto houses = std::make_shared<std::array<House, 2>>();
  auto house = [houses](Pub pub) -> House& { return houses->at(size_t(pub) - 1); };
  auto field = [](Pub pub) { return pub == Pub::BANQUET ? "banquetInfo" : "feastInfo"; };
  auto info = [&player, house, field](Pub pub) {
    return [=, &player](const Json&) { return Json{{"rs", 0}, {field(pub), infoOf(player, pub, house(pub))}}; };
  };
  world.on(ASK_BANQUET, info(Pub::BANQUET));
  world.on(ASK_FEAST, info(Pub::FEAST));

  auto buy = [&player](Pub pub) {
    return [=, &player](const Json&) {
      int rs = payGold(player, pub, false);
      if (rs == 0) player.won({{Kind::Item, PubProxy::tokenOf(pub), 1}});
      return result(rs);
    };
  };
  world.on(BUY_BANQUET_TOKEN, buy(Pub::BANQUET));
  world.on(BUY_FEAST_TOKEN, buy(Pub::FEAST));

  auto decks = std::make_shared<std::map<Pub, Deck>>();
  auto draw = [&world, house, field, decks](Pub pub, bool isNine) {
    return [=, &world](const Json&) {
      if (int rs = pay(world.player, pub, isNine); rs != 0) return Json{{"rs", rs}};

      const Json& all = world.data.tavern[pub == Pub::BANQUET ? "banquet" : "feast"];
      Json rewards = Json::array();
      bool isDoubled = pub == Pub::FEAST && isNine && house(pub).untilDoubled() == 1;
      if (isNine) ++house(pub).ninesDrawn;

      for (int i = 0; i < (isNine ? kDrawsAtOnce : 1); ++i) {
        Json prize = (*decks)[pub].next(all);
        if (prize[0] == Kind::Soldier) prize[1] = recruitOf(world.player, prize[1]);
        if (isDoubled && prize[0] == Kind::Soldier) prize[2] = 2 * prize[2].get<int>();
        world.player.won({{prize[0], prize[1], prize[2]}});
        rewards.push_back(asReward(prize));
      }

      world.player.didTimes(Player::DRAW, isNine ? kDrawsAtOnce : 1);
      return Json{
          {"rs", 0}, {field(pub), infoOf(world.player, pub, house(pub))}, {"reward", isNine ? rewards : rewards[0]}};
    };
  };
  world.on(DRAW_AT_BANQUET, draw(Pub::BANQUET, false));
  world.on(DRAW_NINE_AT_BANQUET, draw(Pub::BANQUET, true));
  world.on(DRAW_AT_FEAST, draw(Pub::FEAST, false));
  world.on(DRAW_NINE_AT_FEAST, draw(Pub::FEAST, true));

  auto shop = [&player](int rs) {
    Json all{{"rs", rs}, {"drinkOrderTimeInfo", Json::array()}};
    for (auto [typeId, times] : player.today.of<Today>().exchanges)
      all["drinkOrderTimeInfo"].push_back({{"typeId", typeId}, {"changeTime", times}});
    return all;
  };
  world.on(EXCHANGE, [&player, shop](const Json& request) {
    Row row = ConfigDataManager::find(ConfigData::DrinkChangeConfig, int(request["typeId"]));
    int& times = player.today.of<Today>().exchanges[request["typeId"]];
    if (!row || (row.num("daymax") > 0 && times >= row.num("daymax"))) return shop(NONE_LEFT);
    if (!player.pay(row.cells<RewardItem>("consume"))) return shop(SHORT);

    player.add(row.cells<RewardItem>("target"));
    ++times;
    return shop(0);
  });
  world.on(ASK_SHOP, [shop](const Json&) { return shop(0); });

  // What others have drawn: only heroes are worth telling, each of another player.
  auto notices = [&world](const char* draws, const char* list) {
    return [&world, draws, list](const Json&) {
      Json all{{"rs", 0}, {list, Json::array()}};
      for (const Json& prize : world.data.tavern[draws]) {
        if (HeroProxy::isHero({prize[0], prize[1]}))
          all[list].push_back({{"name", world.cast.others()[all[list].size()].name}, {"reward", asReward(prize)}});
      }
      return all;
    };
  };
  world.on(ASK_BANQUET_HISTORY, notices("banquet", "banquetNotice"));
  world.on(ASK_FEAST_HISTORY, notices("feast", "feastNotice"));
}
