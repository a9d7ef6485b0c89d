// Judges payments: the server may take only what the pressed button has told.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/agreed_price.h"
#include "platform/core/until_restart.h"

class StandInServer;

// The prices that the player has agreed to, by the command that he has sent. There are several if he has sent it again
// before the answer came. Null: the button named no price, so nothing may be taken.
inline UntilRestart<std::map<int, std::vector<std::shared_ptr<const AgreedPrice>>>> agreedPrices;

// Whether the player has sent this command by a press, and to do something, not only to look.
inline bool hasOrdered(int command) { return agreedPrices->contains(command); }

// A payment in gold or goods that differs from what the pressed button had told.
struct Mispaid {
  int command;
  std::string told, paid;
  bool isLess = false;  // less was taken than the button had told, and nothing else
};

class PaymentJudge {
 public:
  PaymentJudge();
  void judgeFrame(StandInServer& server);                                     // to be called with each frame
  std::vector<Mispaid> takeMispaid() { return std::exchange(mispaid_, {}); }  // since the last call

 private:
  std::vector<Mispaid> mispaid_;
};
