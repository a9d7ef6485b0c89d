// Popular support: three rewards are on offer, each for a point of support. New offers are free a few times a day.
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/player/role_proxy.h"

struct SupportReward {
  int id = 0, quality = 1;
  RewardItem infos = {};
  FIELDS(id, quality, infos)
};

namespace AppEvent {
inline constexpr Event<> PROXY_SUPPORT_OFFERS;    // the player has refreshed the offers
inline constexpr Event<int> PROXY_SUPPORT_TAKEN;  // the offer at this place, from 0, was taken
}  // namespace AppEvent

class PopularSupportProxy final : public BasicProxy {
 public:
  static constexpr int OFFERS = 3;  // how many there are at a time
  PopularSupportProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  const std::vector<SupportReward>& getInfos() const { return offers_; }
  struct RefreshTimes {
    int free = 0;                 // free refreshes left today; below 0: how many were paid for
    int price = 0;                // what the first refresh costs that isn't free
    std::string offerPrice = {};  // what taking an offer costs, in words
    int cost() const;             // what the next refresh costs: each paid one makes it dearer by `price`
  };
  RefreshTimes getRefreshTimes() const;

  bool refresh() { return request<REFRESH>(); }
  bool take(int id);

  // What the server is asked.
  enum Command { REFRESH = 20600, TAKE = 20601 };

 private:
  void setOffers(std::vector<SupportReward> offers);
  std::vector<SupportReward> offers_;
  int refreshCount_ = 0;  // how often the player has refreshed the offers today
};
