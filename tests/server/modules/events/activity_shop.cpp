// The shop with its three sellers.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "game/proxy/events/activity_shop_proxy.h"
#include "server/activities.h"

namespace {

using enum ActivityShopProxy::Command;

enum Refusal { SHORT = -1, SOLD_OUT = -2, NOT_NOW = -3, ENDED = -4 };
constexpr int kActivityId = 813, kEffect = 1;
constexpr int kDiscounts = 1, kMarketGoods = 31, kSpecialGoods = 61;  // groups of ShopRewardConfig

struct Seller {
  using enum ShopSeller::Kind;
  using enum ShopSeller::State;
  struct Goods {
    int id = 0, left = 0, bought = 0;
  };
  ShopSeller::Kind kind;
  std::vector<Goods> goods = {};
  int64_t until = 0;                // when new goods come, or the black market goes on to its next state
  int state = 0;                    // 0: always open
  int instance = 0;                 // how often new goods have come
  std::optional<int> coupons = {};  // gold that they still pay; none: the player has no ticket

  void stock(int group, int each) {
    goods.clear();
    for (Row row : ConfigDataManager::filter(ConfigData::ShopRewardConfig, {{"rewardID", group}}))
      goods.push_back({row.num("ID"), each});
  }
  Json list() const {
    Json all = Json::array();
    for (const Goods& offer : goods)
      all.push_back({{"shopItemCfgId", offer.id}, {"num", offer.left}, {"buyNum", offer.bought}});
    return all;
  }

  Json info(const World& world) const {
    Json all{{"typeId", kEffect},
             {"type", int(kind)},
             {"shoperID", instance},
             {"remainTime", until - world.now()},
             {"itemInfoList", list()}};
    if (state != 0) all["state"] = state;
    if (coupons) all["coupons"] = *coupons;
    return all;
  }

  int buy(World& world, int id, int num) {
    auto offer = std::ranges::find(goods, id, &Goods::id);
    if (!world.activities->isOpen(kActivityId)) return ENDED;
    if (offer == goods.end() || num < 1 || (state != 0 && state != OPEN)) return NOT_NOW;

    Row row = ConfigDataManager::find(ConfigData::ShopRewardConfig, id);
    if (offer->left < num) return SOLD_OUT;
    if (kind == DISCOUNT && offer->bought + num > row.num("personBuyLimite")) return SHORT;

    int64_t price = int64_t(row.num("saleCost")) * num;
    int64_t covered = std::min<int64_t>(price, coupons.value_or(0));
    if (!world.player.payGold(price - covered)) return SHORT;

    if (coupons) *coupons -= int(covered);
    offer->left -= num;
    offer->bought += num;

    RewardItem given = row.cell<RewardItem>("commodity");
    given.num *= num;
    world.player.add(given);
    return 0;
  }
};

}  // namespace

void addActivityShopRules(World& world) {
  static constexpr int64_t day = 86'400;
  static constexpr int64_t phases[] = {1800, 7200, 1800};  // how many seconds each state of the black market lasts
  struct Shop {
    Seller discount{Seller::DISCOUNT}, market{Seller::BLACK_MARKET}, special{Seller::SPECIAL};
  };
  auto shop = std::make_shared<Shop>();
  shop->market.until = world.now();

  auto settle = [&world, shop] {
    Seller& market = shop->market;
    for (; market.until <= world.now(); market.until += phases[market.state - 1]) {
      market.state = market.state % 3 + 1;
      if (market.state == Seller::CLOSED) market.coupons.reset();
      if (market.state == Seller::COUPONS) {
        market.stock(kMarketGoods, 6);
        ++market.instance;
      }
    }

    auto stockDaily = [&world](Seller& seller, int group, int each) {
      if (seller.until > world.now()) return;
      seller.until = world.now() + day;
      seller.stock(group, each);
    };
    stockDaily(shop->discount, kDiscounts, 20);
    stockDaily(shop->special, kSpecialGoods, 8);
  };

  world.activities->add(
      {.activityId = kActivityId, .uitype = ActivityDefine::LIMIT_ACTIVITY_SHOP_ID, .effectId = kEffect});

  world.on(GET_DISCOUNTS, [&world, shop, settle](const Json&) {
    settle();
    return Json{{"rs", 0}, {"sellerDiscount", Json::array({shop->discount.info(world)})}};
  });

  world.on(GET_BLACK_MARKET, [&world, shop, settle](const Json&) {
    settle();
    return Json{{"rs", 0}, {"blackMarketInfo", Json::array({shop->market.info(world)})}};
  });

  world.on(BUY, [&world, shop, settle](const Json& request) {
    settle();
    Seller& seller = request["type"] == int(Seller::DISCOUNT) ? shop->discount : shop->market;
    if (request["shoperID"] != seller.instance) return Json{{"rs", NOT_NOW}};
    return Json{{"rs", seller.buy(world, request["itemCfgId"], request["num"])}};
  });

  world.on(SCRATCH, [&world, shop, settle](const Json& request) {
    settle();
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};

    Seller& market = shop->market;
    if (market.state != Seller::COUPONS || market.coupons) return Json{{"rs", NOT_NOW}};
    market.coupons = 30 + 10 * (market.instance % 3);
    return Json{{"rs", 0}, {"typeId", request["typeId"]}, {"coupons", *market.coupons}};
  });

  world.on(GET_SPECIAL, [&world, shop, settle](const Json&) {
    settle();
    Json seller{{"activityId", kActivityId},
                {"remainTime", shop->special.until - world.now()},
                {"itemInfos", shop->special.list()}};
    return Json{{"rs", 0}, {"shoperInfos", Json::array({seller})}};
  });

  world.on(BUY_SPECIAL, [&world, shop, settle](const Json& request) {
    settle();
    const int id = request["goodsId"];
    const int rs = shop->special.buy(world, id, request["num"]);
    auto goods = std::ranges::find(shop->special.goods, id, &Seller::Goods::id);
    return Json{{"rs", rs},
                {"activityId", kActivityId},
                {"goodsId", id},
                {"num", goods == shop->special.goods.end() ? 0 : goods->left}};
  });
}
