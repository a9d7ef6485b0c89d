// The products that the stores sell, by price. `chargeType` says what the player gets for the money: gold
// (GameConfig::chargeTypeNormal), or the card or gift pack of that number. To the stores, cards are gift packs, too.
#pragma once
#include <optional>
#include <string>

// Values of RunState::chargePlatId.
namespace ChargePlatform {
inline constexpr int IOS = 187, ANDROID = 87;
}

class ChargeGoods {
 public:
  static constexpr int goldPerYuan = 10;

  // `amount` is in yuan. `platform` is ChargePlatform::IOS for an iPhone, else RunState::platformChanleId. Without one
  // any product will do.
  static std::string getChargeProductName(int amount, int chargeType, std::optional<int> platform = {});
  static std::string getChargeProductId(int amount, int chargeType, int platform);  // empty: no such product
  static std::string getChargeProductGroup(int platform);                           // all ids, joined by commas
};
