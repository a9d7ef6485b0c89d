// Packs that are for sale for a time, for money.
#pragma once
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"

struct GiftBagInfo {
  int activityDbId = 0;
  int64_t startTime = 0;
  int sort = 0;
  int durationTime = 0;  // seconds until it ends; 0: it stays
  int buyLimit = 0, alreadyBuy = 0;
  int type = 0;                                             // names the pack in a payment
  int priceLimit = 0;                                       // the price in yuan
  std::vector<RewardItem> baseRewardList, extraRewardList;  // gold, and more gold
  std::vector<RewardItem> itemRewardList;
  int uitype = 0;    // its picture
  int discount = 0;  // tenths of the usual price that are left to pay; 0: the full price
  int isShow = 0;    // 1: shown without its time
  FIELDS(activityDbId, startTime, sort, durationTime, buyLimit, alreadyBuy, type, priceLimit, baseRewardList,
         extraRewardList, itemRewardList, uitype, discount, isShow)
  bool showsTime() const { return isShow != 1; }
};
struct GiftBagDataInfo {
  std::vector<GiftBagInfo> giftBagInfos;
  int nextOpenTime = 0;  // seconds until the next one is for sale
  FIELDS(giftBagInfos, nextOpenTime)
};
struct GiftBagOrder {
  int giftType = 0, priceLimit = 0;  // GiftBagInfo::type, and the price in yuan
  FIELDS(giftType, priceLimit)
  bool operator==(const GiftBagOrder&) const = default;
};
struct GiftBagGrant {
  GiftBagOrder order;  // as the player has pressed it
  int price = 0;       // the price in yuan that the server names now
};

namespace AppEvent {
inline constexpr Event<> PROXY_GIFTBAGINFOS_UPDATE;
inline constexpr Event<GiftBagGrant> PROXY_GIFTBAG_CAN_BUY;  // the pack can be paid for
}  // namespace AppEvent

class GiftBagProxy final : public BasicProxy {
 public:
  GiftBagProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  const std::vector<GiftBagInfo>& getGiftBagAllInfos() const { return bags_; }
  std::vector<GiftBagInfo> getGiftBagFilterInfos() const;  // the first 5, which are shown; on an iPhone the first 50
  int64_t getTimeLeft(int activityDbId) const { return getRemainTime(keyOf(activityDbId)); }
  // Asks whether the player may pay for the pack: PROXY_GIFTBAG_CAN_BUY.
  bool buy(const GiftBagInfo& bag);

  // What the server is asked, and what it tells by itself.
  enum Command { PACK_CHANGED = 430000, GET_PACKS = 430001, ORDER_PACK = 430002 };

 private:
  static std::string keyOf(int activityDbId) { return "oneGiftBag_RemainTime" + std::to_string(activityDbId); }
  void setGiftBagInfos(const GiftBagDataInfo& data);
  void askBags();
  void onRefused() override { askBags(); }
  void onBagEnded();

  std::vector<GiftBagInfo> bags_;  // in the order in which they are shown
};
