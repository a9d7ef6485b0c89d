// What the player raises by himself: his level, his military rank, his command over soldiers and his prestige. And the
// prosperity of his city, which he may buy back.
#pragma once
#include "game/proxy/basic_proxy.h"

struct Promotion {
  enum Kind { LEVEL, MILITARY_RANK, PROSPERITY, COMMAND, PRESTIGE } kind{};
  // COMMAND: by how many soldiers each troop grows. PRESTIGE: the points that were gained.
  int gain = 0;
};

namespace AppEvent {
inline constexpr Event<Promotion> PROXY_PROMOTED;
}

class PromotionProxy final : public BasicProxy {
 public:
  static constexpr int COMMAND_TOKEN = 4013;  // the item

  PromotionProxy();

  // Each request is false while another one has no answer.
  bool levelUp() { return request<LEVEL_UP>(); }
  bool raiseMilitaryRank() { return request<RAISE_MILITARY_RANK>(); }
  bool buyProsperity() { return request<BUY_PROSPERITY>(); }
  bool raiseCommand(bool withGold);  // the attempt is paid for even if it fails
  bool takePrestige(int grantId);    // a row of PrestigeGiveConfig; the player may take one a day
  void askPrestigeState() const;     // whether today's prestige has been taken

  // Gold for the prosperity that is missing. In a ruined city it is dearer, and only as much is sold as ends the ruin.
  static int64_t priceOfProsperity(int64_t prosperity, int64_t mostProsperity);

  // What the server is asked.
  enum Command {
    RAISE_MILITARY_RANK = 20001,
    BUY_PROSPERITY = 20003,
    RAISE_COMMAND = 20004,
    TAKE_PRESTIGE = 20005,
    ASK_PRESTIGE_STATE = 20010,
    LEVEL_UP = 20808
  };

 private:
  void notifyScreens(Promotion::Kind kind, int gain = 0);
};
