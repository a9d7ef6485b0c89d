// The products that the stores sell, by price. Every purchase that is no plain pack of gold counts as a gift pack.
#pragma once
#include <optional>
#include <string>

namespace ChargePlatform {
inline constexpr int IOS = 187, ANDROID = 87;
}

class ChargeGoods {
 public:
  static constexpr int goldPerYuan = 10;
  // `amount` is in yuan. Without a platform the product of any platform will do.
  static std::string getChargeProductName(int amount, int chargeType, std::optional<int> platform = {});
  static std::string getChargeProductId(int amount, int chargeType, int platform);  // empty: no such product
  static std::string getChargeProductGroup(int platform);                           // all ids, with commas
};
