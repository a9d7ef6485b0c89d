// What the player has asked for, paid perhaps, while the link was lost before the answer. The server may have given it to
// him all the same: after the next login, on another day as well, he is told what he holds more than before.
#pragma once

void rememberHeld();     // an answer is lost with the link, or the end of a fight that he was watching
void showMissedGains();  // he is back in his city
