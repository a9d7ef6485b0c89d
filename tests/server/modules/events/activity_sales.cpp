// The limited activities that sell: the shop with its three sellers, the VIP boxes, the red packet's offer; and the
// packages that other members of the legion share.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, SOLD_OUT = -2, ENDED = -3 };
constexpr int shopId = 813, boxId = 804, packetId = 803, shareId = 802, effect = 1;

void give(World& world, const std::vector<int>& fixRewards) {
  for (int id : fixRewards)
    for (const RewardItem& gift : ConfigDataManager::find(ConfigData::FixRewardConfig, id).cells<RewardItem>("reward"))
      world.player.add(gift);
}

// ---- the shop

struct Seller {
  enum Kind { DISCOUNT = 1, BLACK_MARKET, SPECIAL };
  enum State { COUPONS = 1, OPEN, CLOSED };
  struct Goods {
    int id = 0, left = 0, bought = 0;
  };
  Kind kind;
  std::vector<Goods> goods = {};
  int64_t until = 0;
  int state = 0, instance = 0;
  std::optional<int> coupons = {};

  void stock(int group, int each) {
    goods.clear();
    for (Row row : ConfigDataManager::filter(ConfigData::ShopRewardConfig, {{"rewardID", group}}))
      goods.push_back({row.num("ID"), each});
  }
  Json list() const {
    Json all = Json::array();
    for (const Goods& one : goods)
      all.push_back({{"shopItemCfgId", one.id}, {"num", one.left}, {"buyNum", one.bought}});
    return all;
  }
  Json info(const World& world) const {
    Json all{{"typeId", effect},
             {"type", int(kind)},
             {"shoperID", instance},
             {"remainTime", until - world.now()},
             {"itemInfoList", list()}};
    if (state != 0) all["state"] = state;
    if (coupons) all["coupons"] = *coupons;
    return all;
  }
  int buy(World& world, int id, int num) {
    auto one = std::ranges::find(goods, id, &Goods::id);
    if (one == goods.end() || num < 1 || (state != 0 && state != OPEN)) return ENDED;
    Row row = ConfigDataManager::find(ConfigData::ShopRewardConfig, id);
    if (one->left < num) return SOLD_OUT;
    if (kind == DISCOUNT && one->bought + num > row.num("personBuyLimite")) return SHORT;
    int64_t price = int64_t(row.num("saleCost")) * num, covered = std::min<int64_t>(price, coupons.value_or(0));
    if (!world.player.payGold(price - covered)) return SHORT;
    if (coupons) *coupons -= int(covered);
    one->left -= num, one->bought += num;
    RewardItem given = row.cell<RewardItem>("commodity");
    given.num *= num;
    world.player.add(given);
    return 0;
  }
};

void addShop(World& world) {
  static constexpr int64_t day = 86'400, phases[] = {1800, 7200, 1800};  // of the black market
  struct Shop {
    Seller discount{Seller::DISCOUNT}, market{Seller::BLACK_MARKET}, special{Seller::SPECIAL};
  };
  auto shop = std::make_shared<Shop>();
  shop->discount.stock(effect, 20);
  shop->special.stock(60 + effect, 8);
  shop->market.until = world.now();
  auto settle = [&world, shop] {
    Seller& market = shop->market;
    for (; market.until <= world.now(); market.until += phases[market.state - 1]) {
      market.state = market.state % 3 + 1;
      if (market.state == Seller::CLOSED) market.coupons.reset();
      if (market.state == Seller::COUPONS) market.stock(30 + effect, 6), ++market.instance;
    }
    for (Seller* seller : {&shop->discount, &shop->special})
      while (seller->until <= world.now()) seller->until = std::max(world.now(), seller->until) + day;
  };
  world.activities->add({.activityId = shopId,
                         .uitype = ActivityDefine::LIMIT_ACTIVITY_SHOP_ID,
                         .name = "洛阳闹市",
                         .info = "奇珍异宝，限时特卖",
                         .bgIcon = 13,
                         .effectId = effect});
  world.on(410000, [&world, shop, settle](const Json&) {
    settle();
    return Json{{"rs", 0}, {"sellerDiscount", Json::array({shop->discount.info(world)})}};
  });
  world.on(410001, [&world, shop, settle](const Json&) {
    settle();
    return Json{{"rs", 0}, {"blackMarketInfo", Json::array({shop->market.info(world)})}};
  });
  world.on(410003, [&world, shop, settle](const Json& request) {
    settle();
    Seller& seller = request["type"] == int(Seller::DISCOUNT) ? shop->discount : shop->market;
    if (request["shoperID"] != seller.instance) return Json{{"rs", ENDED}};
    return Json{{"rs", seller.buy(world, request["itemCfgId"], request["num"])}};
  });
  world.on(410004, [shop, settle](const Json& request) {
    settle();
    Seller& market = shop->market;
    if (market.state != Seller::COUPONS || market.coupons) return Json{{"rs", ENDED}};
    market.coupons = 30 + 10 * (market.instance % 3);
    return Json{{"rs", 0}, {"typeId", request["typeId"]}, {"coupons", *market.coupons}};
  });
  world.on(230039, [&world, shop, settle](const Json&) {
    settle();
    Json seller{
        {"activityId", shopId}, {"remainTime", shop->special.until - world.now()}, {"itemInfos", shop->special.list()}};
    return Json{{"rs", 0}, {"shoperInfos", Json::array({seller})}};
  });
  world.on(230040, [&world, shop, settle](const Json& request) {
    settle();
    int id = request["goodsId"], rs = shop->special.buy(world, id, request["num"]);
    auto goods = std::ranges::find(shop->special.goods, id, &Seller::Goods::id);
    return Json{{"rs", rs},
                {"activityId", shopId},
                {"goodsId", id},
                {"num", goods == shop->special.goods.end() ? 0 : goods->left}};
  });
}

// ---- VIP boxes

void addBoxes(World& world) {
  auto bought = std::make_shared<std::map<int, int>>(std::map<int, int>{{101, 0}, {102, 0}, {103, 0}});
  auto info = [bought](int type) {
    return Json{{"activityId", boxId}, {"boxType", type}, {"boxTimes", bought->at(type)}};
  };
  world.activities->add({.activityId = boxId,
                         .uitype = ActivityDefine::LIMIT_ACTION_VIPBOX_ID,
                         .name = "贵族宝箱",
                         .info = "三色宝箱，贵族专享",
                         .bgIcon = 4,
                         .effectId = effect});
  world.atLogin.push_back([bought, info](Json& snapshot) {
    for (const auto& [type, times] : *bought) snapshot["vipBoxTimesInfo"].push_back(info(type));
  });
  world.onNewDay.push_back([bought] {
    for (auto& [type, times] : *bought) times = 0;
  });
  world.on(230014, [&world, bought, info](const Json& request) {
    int type = request["type"], num = request["num"];
    Row box = ConfigDataManager::find(ConfigData::VipBoxConfig, {{"effectgroup", effect}, {"type", type}});
    Row limits = ConfigDataManager::find(ConfigData::VipBoxLimitConfig, {{"type", type}});
    if (!world.activities->isOpen(boxId) || !box || num < 1) return Json{{"rs", ENDED}};
    int most = limits.num("vip" + std::to_string(world.player.attr(PlayerPowerDefine::POWER_vipLevel)) + "times");
    if ((*bought)[type] + num > most || !world.player.payGold(int64_t(box.num("price")) * num))
      return Json{{"rs", SHORT}};
    (*bought)[type] += num;
    RewardItem given = box.cells<RewardItem>("reward").at(0);
    given.num *= num;
    world.player.add(given);
    return Json{{"rs", 0}, {"vipBoxInfo", info(type)}};
  });
}

// ---- the red packet's offer

void addPacket(World& world) {
  auto coins = std::make_shared<int64_t>(800);
  world.activities->add({.activityId = packetId,
                         .uitype = ActivityDefine::LIMIT_ACTION_GIFTGOLD_ID,
                         .name = "红包大礼",
                         .info = "抢得红包，抵扣大礼",
                         .bgIcon = 3,
                         .effectId = effect,
                         .list = "redBagInfo",
                         .record = [coins] {
                           return Json{{"id", packetId}, {"num", *coins}};
                         }});
  world.on(230016, [&world, coins](const Json& request) {
    Row offer = ConfigDataManager::find(ConfigData::RedBagConfig, effect);
    int64_t price = offer.num("price"), covered = std::min<int64_t>(*coins, price * offer.num("discount") / 100);
    if (request["id"] != packetId || !world.activities->isOpen(packetId)) return Json{{"rs", ENDED}};
    if (!world.player.payGold(price - covered)) return Json{{"rs", SHORT}};
    *coins -= covered;
    give(world, offer.cells<int>("reward"));
    return Json{{"rs", 0}};
  });
  // Other players throw some of their coins to everybody.
  world.on(230018, [coins](const Json&) {
    constexpr int share = 60;
    *coins += share;
    return Json{{"rs", 0},
                {"bagid", packetId},
                {"getMoney", share},
                {"rbrInfo", {{{"name", "赵云"}, {"num", 35}}, {{"name", "孙尚香"}, {"num", 88}}}}};
  });
}

// ---- shared packages

void addShares(World& world) {
  constexpr int64_t lasts = 7200, next = 300;
  struct Package {
    int id;
    std::string player;
    int64_t end;
  };
  auto packages = std::make_shared<std::vector<Package>>(std::vector<Package>{
      {5, "赵云", world.now() + lasts}, {6, "关羽", world.now() + lasts / 2}, {6, "张飞", world.now() + lasts / 2}});
  world.activities->add({.activityId = shareId,
                         .uitype = ActivityDefine::LIMIT_ACTION_LEGIONSHARE_ID,
                         .name = "有福同享",
                         .info = "盟友充值，人人有礼",
                         .bgIcon = 2,
                         .effectId = effect});
  world.after(next, [&world, packages] {
    packages->push_back({3, "诸葛亮", world.now() + lasts});
    world.activities->retell(shareId);
  });
  world.on(230005, [&world, packages](const Json&) {
    std::erase_if(*packages, [&world](const Package& one) { return one.end <= world.now(); });
    Json all = Json::array();
    for (const Package& one : *packages)
      all.push_back({{"id", one.id}, {"player", one.player}, {"timeLeft", one.end - world.now()}});
    return Json{{"rs", 0}, {"legionShareInfo", all}};
  });
  world.on(230006, [&world, packages](const Json& request) {
    auto one = std::ranges::find(*packages, request["id"].get<int>(), &Package::id);
    if (one == packages->end()) return Json{{"result", -1}};
    give(world, ConfigDataManager::find(ConfigData::LegionShareConfig, one->id).cells<int>("reward"));
    packages->erase(one);
    return Json{{"result", 0}};
  });
}

}  // namespace

void addActivitySaleRules(World& world) {
  addShop(world);
  addBoxes(world);
  addPacket(world);
  addShares(world);
}
