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

void sendBuyResult(const ShopBuyResult& result) {
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_BUY_RESULT, result);
}

}  // namespace

ActivityShopProxy::ActivityShopProxy() {
  onGranted<GET_DISCOUNTS>([this](const Discounts& answer) { storeAll(ShopSeller::DISCOUNT, answer.sellerDiscount); });
  onGranted<GET_BLACK_MARKET>(
      [this](const BlackMarkets& answer) { storeAll(ShopSeller::BLACK_MARKET, answer.blackMarketInfo); });
  onGranted<GET_SPECIAL>([this](const SpecialSellers& answer) {
    receivedKinds_.insert(ShopSeller::SPECIAL);
    for (const SpecialSeller& seller : answer.shoperInfos) {
      const int typeId = sellerTypeOf(seller.activityId, ShopSeller::SPECIAL);
      if (typeId == 0) continue;
      store(ShopSeller::SPECIAL, typeId,
            {.typeId = typeId, .remainTime = seller.remainTime, .itemInfoList = seller.itemInfos});
    }
    MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE);
  });

  // A purchase's answer tells neither how many goods are left nor how many coupons. The seller's record does, but the
  // player may buy again before it comes.
  onMessage<BUY>([this](const ResultAnswer& answer, const Purchase& purchase) {
    if (answer.rs == 0) deduct(purchase);
    sendBuyResult(answer.rs == kSoldOut ? ShopBuyResult{.stock = 0} : ShopBuyResult{});
    askSellers(purchase.activityId);
  });
  onMessage<BUY_SPECIAL>([this](const SpecialBought& answer) {
    if (answer.rs != 0 && answer.rs != kSoldOut) return;  // the popup stays open, unlike with the other sellers

    int typeId = sellerTypeOf(answer.activityId, ShopSeller::SPECIAL);
    if (ShopSeller* seller = lookUp(sellers_, {ShopSeller::SPECIAL, typeId})) {
      if (ShopGoods* goods = lookUp(seller->itemInfoList, answer.goodsId, &ShopGoods::shopItemCfgId))
        goods->num = answer.num;
    }
    sendBuyResult(answer.rs == kSoldOut ? ShopBuyResult{.stock = answer.num} : ShopBuyResult{});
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
  ShopSeller* seller = lookUp(sellers_, {purchase.kind, sellerTypeOf(purchase.activityId, purchase.kind)});
  if (!seller) return;

  if (ShopGoods* goods = lookUp(seller->itemInfoList, purchase.goodsId, &ShopGoods::shopItemCfgId)) {
    goods->num -= purchase.num;
    goods->buyNum += purchase.num;
  }

  if (seller->coupons) {
    int price = ConfigDataManager::find(ConfigData::ShopRewardConfig, purchase.goodsId).num("saleCost");
    int64_t couponsLeft = *seller->coupons - int64_t(price) * purchase.num;
    seller->coupons = int(std::max<int64_t>(0, couponsLeft));
  }
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE);
}

int ActivityShopProxy::sellerTypeOf(int activityId, ShopSeller::Kind kind) {
  constexpr const char* columns[] = {"popularShopID", "blackMarketID", "saleMarketID"};  // by Kind, from 1
  return proxy<LimitedActivityProxy>().getRules(activityId).num(columns[kind - 1]);
}

std::string ActivityShopProxy::countdownKey(const SellerKey& key) {
  return "seller" + std::to_string(key.first) + "_" + std::to_string(key.second);
}

void ActivityShopProxy::store(ShopSeller::Kind kind, int typeId, const ShopSeller& seller) {
  ShopSeller& stored = sellers_[{kind, typeId}];
  const bool isSame = stored.shoperID == seller.shoperID;  // another seller brings a scratch card of his own
  const std::optional<int> couponsBefore = isSame ? stored.coupons : std::nullopt;
  stored = seller;
  if (!stored.coupons) stored.coupons = couponsBefore;  // the server leaves them out when they haven't changed
  if (stored.state == ShopSeller::CLOSED) stored.coupons.reset();

  // A newer server may sell goods that the tables lack. They would seem to cost nothing, so they are left out.
  std::erase_if(stored.itemInfoList, [](const ShopGoods& goods) {
    return !ConfigDataManager::find(ConfigData::ShopRewardConfig, goods.shopItemCfgId);
  });
  std::ranges::sort(stored.itemInfoList, {}, &ShopGoods::shopItemCfgId);

  pushRemainTime(countdownKey({kind, typeId}), seller.remainTime);
}

void ActivityShopProxy::storeAll(ShopSeller::Kind kind, const std::vector<ShopSeller>& sellers) {
  receivedKinds_.insert(kind);
  for (const ShopSeller& seller : sellers) store(kind, seller.typeId, seller);
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_SHOP_UPDATE);
}

const ShopSeller& ActivityShopProxy::getSeller(int activityId, ShopSeller::Kind kind) const {
  return lookUpOrEmpty(sellers_, {kind, sellerTypeOf(activityId, kind)});
}

int64_t ActivityShopProxy::getTimeLeft(int activityId, ShopSeller::Kind kind) const {
  return getRemainTime(countdownKey({kind, sellerTypeOf(activityId, kind)}));
}

void ActivityShopProxy::askSellers(int activityId) const {
  query<GET_DISCOUNTS>(SellerRequest{sellerTypeOf(activityId, ShopSeller::DISCOUNT)});
  query<GET_BLACK_MARKET>(SellerRequest{sellerTypeOf(activityId, ShopSeller::BLACK_MARKET)});
}

bool ActivityShopProxy::scratch(int activityId) {
  const bool isScratched = getSeller(activityId, ShopSeller::BLACK_MARKET).coupons.has_value();
  return !isScratched && request<SCRATCH>(SellerRequest{sellerTypeOf(activityId, ShopSeller::BLACK_MARKET)});
}

bool ActivityShopProxy::buy(int activityId, ShopSeller::Kind kind, int goodsId, int num) {
  if (kind == ShopSeller::SPECIAL) return request<BUY_SPECIAL>(SpecialRequest{activityId, goodsId, num});
  return requestWithContext<BUY>(Purchase{activityId, goodsId, num, kind},
                                 BuyRequest{kind, goodsId, num, getSeller(activityId, kind).shoperID});
}
