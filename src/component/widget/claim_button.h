// The button that takes a reward.
//
//   showClaim(row.takeBtn, claimOf(isReached, isTaken));
#pragma once
#include <string>

class Button;

enum class Claim { AHEAD, READY, TAKEN };  // AHEAD: not earned yet

inline Claim claimOf(bool isReached, bool isTaken = false) {
  if (isTaken) return Claim::TAKEN;
  return isReached ? Claim::READY : Claim::AHEAD;
}

struct ClaimTexts {
  int ahead = 18003;  // 未达成
  int ready = 18001;  // 领取
  int taken = 18000;  // 已领取
};
constexpr ClaimTexts greyClaim{.ahead = 18001};  // the button that can't be pressed yet says the same, in grey
std::string textOf(Claim claim, const ClaimTexts& texts = {});
void showClaim(Button& button, Claim claim, const ClaimTexts& texts = {});
