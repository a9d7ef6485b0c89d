// Packs that are for sale for a time.
#pragma once
#include "game/proxy/basic_proxy.h"

struct GiftBagInfo {
  int activityDbId = 0;
  int durationTime = 0;  // seconds until it ends; 0: it stays
  int buyLimit = 0, alreadyBuy = 0;
  FIELDS(activityDbId, durationTime, buyLimit, alreadyBuy)
};
struct GiftBagDataInfo {
  std::vector<GiftBagInfo> giftBagInfos;
  int nextOpenTime = 0;  // seconds until the next one is for sale
  FIELDS(giftBagInfos, nextOpenTime)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_GIFTBAGINFOS_UPDATE{"proxy_giftbaginfos_update"};
}

class GiftBagProxy final : public BasicProxy {
 public:
  GiftBagProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  const std::vector<GiftBagInfo>& getGiftBagAllInfos() const { return bags_; }

 private:
  void setGiftBagInfos(const GiftBagDataInfo& data);
  void askAgain() { send<430001>(); }
  std::vector<GiftBagInfo> bags_;
};
