// The legion's shop, where its members exchange the contribution of their donations and the salary of its tasks.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"

namespace AppEvent {
inline constexpr Event<> PROXY_LEGION_SHOP_INFO_UPDATE;
}

class LegionShopProxy final : public BasicProxy {
 public:
  enum Currency { CONTRIBUTION = 1, SALARY };  // consumeType of LegionFixShopConfig
  static constexpr int salaryAttribute = 305;  // the role's attribute that holds the salary

  LegionShopProxy();
  void resetAttr() override;
  void resetCountSyncData() override;

  void askShop() const;
  bool isKnown() const { return exchangeCounts_.has_value(); }  // whether the server has sent the shop
  static int64_t getOwned(Currency currency);                   // how much of it the player has
  // How often the player has exchanged these goods today; none when they aren't offered. `goods` is a row of
  // LegionFixShopConfig.
  std::optional<int> getTodayNum(const Row& goods) const;
  bool exchange(const Row& goods);

  enum Command { GET_SHOP_OR_EXCHANGE = 220002 };

 private:
  struct Answer;
  void onRefused() override { askShop(); }
  void onShop(const Answer& answer);

  // How often the player has exchanged each offer today, by its row's ID. None until the server has sent the shop.
  std::optional<std::map<int, int>> exchangeCounts_;
  int legionLevel_ = 0;  // as the server last sent it with the shop
};
