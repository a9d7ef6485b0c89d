// What the player raises by himself: his level, his military rank, his command over soldiers and his prestige. And the
// prosperity of his city, which he may buy back.
#pragma once
#include "game/proxy/basic_proxy.h"

struct Promotion {
  enum Kind { LEVEL, MILITARY_RANK, PROSPERITY, COMMAND, PRESTIGE } kind{};
  int gain = 0;  // soldiers a troop, or points of prestige
};

namespace AppEvent {
inline constexpr Event<Promotion> PROXY_PROMOTED;
}

class PromotionProxy final : public BasicProxy {
 public:
  static constexpr int COMMAND_TOKEN = 4013;  // the item

  PromotionProxy();

  // Each request is false while another one has no answer.
  bool levelUp() { return ask<20808>(); }
  bool raiseMilitaryRank() { return ask<20001>(); }
  bool buyProsperity() { return ask<20003>(); }
  bool raiseCommand(bool withGold);  // the attempt may fail
  bool takePrestige(int grant);      // one of PrestigeGiveConfig a day
  void askPrestigeState() const;     // whether today's has been taken

  // Gold for the prosperity that is missing. In a ruined city it is dearer, and only so much is sold as ends the ruin.
  static int64_t priceOfProsperity(int64_t boom, int64_t cap);

 private:
  void tell(Promotion::Kind kind, int gain = 0);
};
