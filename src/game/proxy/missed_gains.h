// When the link is lost before an answer, or the phone ends the client, the server may have granted the request all the
// same, perhaps for a payment. What the player has paid for with money may also come while he has no link. So after the
// next login, if it comes within a day, he is shown what he has more than before.
#pragma once
#include <cstdint>
#include <vector>

#include "framework/msg_center.h"
#include "game/game_power_config.h"

namespace AppEvent {
// The player looks at something else on his phone, which may end the client, or he is being logged out. So he may miss
// what is about to be shown.
inline constexpr Event<> PLAYER_LEAVES;
}  // namespace AppEvent

// Stores on the device what the player has now. To be called when an answer may not reach him any more, or when he may
// not see the end of the fight that he watches.
void rememberHoldings();
// The same while the player waits for nothing but a payment with money. He may cancel it, and is shown nothing unless
// he has paid.
void rememberHoldingsForPayment();
// Drops this record if it was stored at this time or later. The link has lasted since then, so no answer was lost.
void forgetHoldingsSince(int64_t time);

// Stores what the player has won and no screen has shown yet: the phone may end the client before one does.
void rememberUnseenPrizes(const std::vector<RewardItem>& won);
// Drops this record if it was stored at this time or later. The client has lasted since then, and still shows the
// prizes.
void forgetUnseenPrizesSince(int64_t time);

// Also introduces the heroes who have joined unseen. To be called when the player is back in his city or, while a guide
// leads him, on the map.
void showMissedGains();
