// The activity shop with its three sellers: one has a few goods at a discount, one runs a black market whose goods can be
// paid with coupons from a scratch card, and one sells special goods.
#pragma once
#include <set>

#include "game/proxy/basic_proxy.h"

struct ShopGoods {
  int shopItemCfgId = 0;    // the row of ShopRewardConfig
  int num = 0, buyNum = 0;  // num: pieces left; buyNum: what the player has bought
  FIELDS(shopItemCfgId, num, buyNum)
};
struct ShopSeller {
  enum Kind { DISCOUNT = 1, BLACK_MARKET, SPECIAL };
  // How far the black market is. While it gives COUPONS, nothing is for sale.
  enum State { NONE, COUPONS, OPEN, CLOSED };
  int typeId = 0;      // the seller's row in the table of his kind
  int shoperID = 0;    // the person who sells there now; purchases name him
  int remainTime = 0;  // seconds
  int state = NONE;
  std::optional<int> coupons = {};  // none before the card was scratched
  std::vector<ShopGoods> itemInfoList = {};
  FIELDS(typeId, shoperID, remainTime, state, coupons, itemInfoList)
};
// How a purchase has ended. Its popup closes, unless the player wanted more pieces than there are.
struct ShopBuyResult {
  std::optional<int> stock = {};  // how many pieces are left, if he wanted more; otherwise none
};

namespace AppEvent {
inline constexpr Event<> PROXY_ACTIVITY_SHOP_UPDATE;
inline constexpr Event<ShopBuyResult> PROXY_ACTIVITY_SHOP_BUY_RESULT;
}  // namespace AppEvent

class ActivityShopProxy final : public BasicProxy {
 public:
  ActivityShopProxy();

  // Whether the server has sent the sellers of this kind.
  bool areSellersKnown(ShopSeller::Kind kind) const { return receivedKinds_.contains(kind); }
  // A seller of an activity, as the server has sent him last; one without goods if it has sent none.
  const ShopSeller& getSeller(int activityId, ShopSeller::Kind kind) const;
  int64_t getTimeLeft(int activityId, ShopSeller::Kind kind) const;

  void askSellers(int activityId) const;  // asks for the discounts and the black market
  void askSpecial() const { query<GET_SPECIAL>(); }
  bool scratch(int activityId);
  bool buy(int activityId, ShopSeller::Kind kind, int goodsId, int num);  // goodsId: a row of ShopRewardConfig

  // What the server is asked.
  enum Command {
    GET_SPECIAL = 230039,
    BUY_SPECIAL = 230040,
    GET_DISCOUNTS = 410000,
    GET_BLACK_MARKET = 410001,
    BUY = 410003,
    SCRATCH = 410004
  };

 private:
  void onRefused() override { askSpecial(); }  // the other two sellers are asked for after each purchase anyway
  // A purchase whose answer is lost may have taken coupons. So the screen has to ask for the sellers again.
  void forgetRequests() override {
    sellers_.clear();
    receivedKinds_.clear();
  }

  struct Purchase {
    int activityId = 0, goodsId = 0, num = 0;
    ShopSeller::Kind kind{};
  };
  using SellerKey = std::pair<int, int>;  // his kind and his typeId
  static int sellerTypeOf(int activityId, ShopSeller::Kind kind);
  static std::string countdownKey(const SellerKey& key);
  void store(ShopSeller::Kind kind, int typeId, const ShopSeller& seller);
  void storeAll(ShopSeller::Kind kind, const std::vector<ShopSeller>& sellers);
  void deduct(const Purchase& purchase);

  std::map<SellerKey, ShopSeller> sellers_;
  std::set<ShopSeller::Kind> receivedKinds_;
};
