// The button that takes a reward: ahead, ready, or taken.
//
//   showClaim(row.takeBtn, isTaken, isReached);
#pragma once

class Button;

void showClaim(Button& button, bool isTaken, bool isReached);
