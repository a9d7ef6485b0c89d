// For tests that ask whether a screen is out of date: whatever its owner hears of that carries nothing has just happened,
// but for one event that would change something.
#pragma once

class Owner;
struct AnyEvent;

void tellAll(Owner& listener, const AnyEvent& but);
