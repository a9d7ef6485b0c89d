// The activity shop with its three sellers: one has a few goods at a discount, one runs a black market whose goods can be
// paid with coupons from a scratch card, and one sells special goods.
#pragma once
#include <set>

#include "framework/table.h"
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
  int shoperID = 0;    // which seller stands there now; requests to buy name him
  int remainTime = 0;  // seconds
  int state = NONE;
  std::optional<int> coupons = {};  // none before the card was scratched
  std::vector<ShopGoods> itemInfoList = {};
  FIELDS(typeId, shoperID, remainTime, state, coupons, itemInfoList)
};
// The popup of the purchase closes, unless the player wanted more pieces than there are.
struct ShopBuyResult {
  std::optional<int> stock = {};  // in that case: how many pieces are left
};

namespace AppEvent {
inline constexpr Event<> PROXY_ACTIVITY_SHOP_UPDATE;
inline constexpr Event<ShopBuyResult> PROXY_ACTIVITY_SHOP_BUY_RESULT;
}  // namespace AppEvent

class ActivityShopProxy final : public BasicProxy {
 public:
  ActivityShopProxy();

  static Row shopOf(int activityId);                                         // the row of ShopLimiteActiveConfig
  bool isTold(ShopSeller::Kind kind) const { return told_.contains(kind); }  // the server has said who sells what
  // A seller of an activity, as last heard; one without goods before that, or if the server has told of none.
  const ShopSeller& getSeller(int activityId, ShopSeller::Kind kind) const;
  int64_t getTimeLeft(int activityId, ShopSeller::Kind kind) const;

  void askSellers(int activityId) const;  // asks for the discounts and the black market
  void askSpecial() const { query<GET_SPECIAL>(); }
  bool scratch(int activityId);
  bool buy(int activityId, ShopSeller::Kind kind, int goods, int num);

 private:
  // What the server is asked.
  enum Command {
    GET_SPECIAL = 230039,
    BUY_SPECIAL = 230040,
    GET_DISCOUNTS = 410000,
    GET_BLACK_MARKET = 410001,
    BUY = 410003,
    SCRATCH = 410004
  };

  void onRefused() override { askSpecial(); }  // the others are asked after each purchase
  // A purchase whose answer is lost may have taken coupons: what the sellers offer is asked for anew.
  void forgetRequests() override {
    sellers_.clear();
    told_.clear();
  }

  struct Purchase {
    int activityId = 0, goods = 0, num = 0;
    ShopSeller::Kind kind{};
  };
  using Key = std::pair<int, int>;  // kind and id
  static int idOf(int activityId, ShopSeller::Kind kind);
  static std::string timeKey(const Key& key);
  void store(ShopSeller::Kind kind, int id, const ShopSeller& seller);
  void storeAll(ShopSeller::Kind kind, const std::vector<ShopSeller>& sellers);
  void deduct(const Purchase& purchase);
  void tell(const ShopBuyResult& result) const;

  std::map<Key, ShopSeller> sellers_;
  std::set<ShopSeller::Kind> told_;
};
