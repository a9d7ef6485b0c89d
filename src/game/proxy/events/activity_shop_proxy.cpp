#include "game/proxy/events/activity_shop_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/events/limited_activity_proxy.h"

namespace {

constexpr int kSoldOut = -2;

struct SellerRequest {
  int typeId = 0;
  FIELDS(typeId)
};
struct Discounts {
  int rs = 0;
  std::vector<ShopSeller> sellerDiscount;
  FIELDS(rs, sellerDiscount)
};
struct BlackMarkets {
  int rs = 0;
  std::vector<ShopSeller> blackMarketInfo;
  FIELDS(rs, blackMarketInfo)
};
struct SpecialSeller {
  int activityId = 0, remainTime = 0;
  std::vector<ShopGoods> itemInfos;
  FIELDS(activityId, remainTime, itemInfos)
};
struct SpecialSellers {
  int rs = 0;
  std::vector<SpecialSeller> shoperInfos;
  FIELDS(rs, shoperInfos)
};
struct BuyRequest {
  int type = 0, itemCfgId = 0, num = 0, shoperID = 0;
  FIELDS(type, itemCfgId, num, shoperID)
};
struct SpecialRequest {
  int activityId = 0, goodsId = 0, num = 0;
  FIELDS(activityId, goodsId, num)
};
struct SpecialBought {
  int rs = 0, activityId = 0, goodsId = 0, num = 0;
  FIELDS(rs, activityId, goodsId, num)
};
struct Scratched {
  int rs = 0, typeId = 0, coupons = 0;
  FIELDS(rs, typeId, coupons)
};

}  // namespace

ActivityShopProxy::ActivityShopProxy() {
  onGranted<GET_DISCOUNTS>([this](const Discounts& answer) { storeAll(ShopSeller::DISCOUNT, answer.sellerDiscount); });
  onGranted<GET_BLACK_MARKET>(
      [this](const BlackMarkets& answer) { storeAll(ShopSeller::BLACK_MARKET, answer.blackMarketInfo); });
  onGranted<GET_SPECIAL>([this](const SpecialSellers& answer) {
    told_.insert(ShopSeller::SPECIAL);
    for (const SpecialSeller& seller : answer.shoperInfos) {
      if (int id = idOf(seller.activityId, ShopSeller::SPECIAL)) {
        store(ShopSeller::SPECIAL, id,
              {.typeId = id, .remainTime = seller.remainTime, .itemInfoList = seller.itemInfos});
      }
    }
    MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE);
  });

  // A purchase's answer tells neither how many goods are left nor what the coupons have come to. The seller's record
  // does, but the player may buy again before it comes.
  onMessage<BUY>([this](const ResultAnswer& answer, const Purchase& purchase) {
    if (answer.rs == 0) deduct(purchase);
    tell(answer.rs == kSoldOut ? ShopBuyResult{.stock = 0} : ShopBuyResult{});
    askSellers(purchase.activityId);
  });
  onMessage<BUY_SPECIAL>([this](const SpecialBought& answer) {
    if (answer.rs != 0 && answer.rs != kSoldOut) return;  // the popup stays open, unlike with the other sellers

    int id = idOf(answer.activityId, ShopSeller::SPECIAL);
    if (ShopSeller* seller = lookUp(sellers_, {ShopSeller::SPECIAL, id})) {
      if (ShopGoods* goods = lookUp(seller->itemInfoList, answer.goodsId, &ShopGoods::shopItemCfgId))
        goods->num = answer.num;
    }
    tell(answer.rs == kSoldOut ? ShopBuyResult{.stock = answer.num} : ShopBuyResult{});
    MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE);
  });

  // After a refusal the scratch card is as it was.
  onGranted<SCRATCH>([this](const Scratched& answer) {
    if (ShopSeller* seller = lookUp(sellers_, {ShopSeller::BLACK_MARKET, answer.typeId}))
      seller->coupons = answer.coupons;
    MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE);
  });
}

void ActivityShopProxy::deduct(const Purchase& purchase) {
  ShopSeller* seller = lookUp(sellers_, {purchase.kind, idOf(purchase.activityId, purchase.kind)});
  if (!seller) return;

  if (ShopGoods* goods = lookUp(seller->itemInfoList, purchase.goods, &ShopGoods::shopItemCfgId)) {
    goods->num -= purchase.num;
    goods->buyNum += purchase.num;
  }

  int price = ConfigDataManager::find(ConfigData::ShopRewardConfig, purchase.goods).num("saleCost");
  if (seller->coupons) seller->coupons = int(std::max<int64_t>(0, *seller->coupons - int64_t(price) * purchase.num));
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE);
}

void ActivityShopProxy::tell(const ShopBuyResult& result) const {
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_BUY_RESULT, result);
}

Row ActivityShopProxy::shopOf(int activityId) { return proxy<LimitedActivityProxy>().getRules(activityId); }

int ActivityShopProxy::idOf(int activityId, ShopSeller::Kind kind) {
  constexpr const char* columns[] = {"popularShopID", "blackMarketID", "saleMarketID"};
  return shopOf(activityId).num(columns[kind - 1]);
}

std::string ActivityShopProxy::timeKey(const Key& key) {
  return "seller" + std::to_string(key.first) + "_" + std::to_string(key.second);
}

void ActivityShopProxy::store(ShopSeller::Kind kind, int id, const ShopSeller& seller) {
  ShopSeller& held = sellers_[{kind, id}];
  const bool isSame = held.shoperID == seller.shoperID;  // another seller brings a card of his own
  const std::optional<int> before = isSame ? held.coupons : std::nullopt;
  held = seller;
  if (!held.coupons) held.coupons = before;  // the server leaves them out when they haven't changed
  if (held.state == ShopSeller::CLOSED) held.coupons.reset();

  // A newer server may sell goods that the tables lack. They would seem to cost nothing, so they are left out.
  std::erase_if(held.itemInfoList, [](const ShopGoods& goods) {
    return !ConfigDataManager::find(ConfigData::ShopRewardConfig, goods.shopItemCfgId);
  });
  std::ranges::sort(held.itemInfoList, {}, &ShopGoods::shopItemCfgId);

  pushRemainTime(timeKey({kind, id}), seller.remainTime);
}

void ActivityShopProxy::storeAll(ShopSeller::Kind kind, const std::vector<ShopSeller>& sellers) {
  told_.insert(kind);
  for (const ShopSeller& seller : sellers) store(kind, seller.typeId, seller);
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE);
}

const ShopSeller& ActivityShopProxy::getSeller(int activityId, ShopSeller::Kind kind) const {
  return lookUpOrEmpty(sellers_, {kind, idOf(activityId, kind)});
}

int64_t ActivityShopProxy::getTimeLeft(int activityId, ShopSeller::Kind kind) const {
  return getRemainTime(timeKey({kind, idOf(activityId, kind)}));
}

void ActivityShopProxy::askSellers(int activityId) const {
  query<GET_DISCOUNTS>(SellerRequest{idOf(activityId, ShopSeller::DISCOUNT)});
  query<GET_BLACK_MARKET>(SellerRequest{idOf(activityId, ShopSeller::BLACK_MARKET)});
}

bool ActivityShopProxy::scratch(int activityId) {
  return !getSeller(activityId, ShopSeller::BLACK_MARKET).coupons &&
         request<SCRATCH>(SellerRequest{idOf(activityId, ShopSeller::BLACK_MARKET)});
}

bool ActivityShopProxy::buy(int activityId, ShopSeller::Kind kind, int goods, int num) {
  if (kind == ShopSeller::SPECIAL) return request<BUY_SPECIAL>(SpecialRequest{activityId, goods, num});
  return requestWithContext<BUY>(Purchase{activityId, goods, num, kind},
                                 BuyRequest{kind, goods, num, getSeller(activityId, kind).shoperID});
}
