// For tests that check whether a screen is out of date: sends the listener all events without a payload that it listens
// for, except one that would change something.
#pragma once

class Owner;
struct AnyEvent;

void tellAll(Owner& listener, const AnyEvent& but);
