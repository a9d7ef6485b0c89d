// When the link is lost before an answer, the server may have granted the request all the same, perhaps for a payment.
// What the player has paid for with money may also come while he has no link. So after the next login, if it comes within
// a day, he is shown what he has more than before.
#pragma once

void rememberHeld();     // when an answer is lost with the link, or the end of a fight that he was watching
void forgetHeld();       // when the link has lasted, so that he hears of everything
void showMissedGains();  // when he is back in his city
