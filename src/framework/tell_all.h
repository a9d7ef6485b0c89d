// For tests that check whether a screen is out of date, and so would look different after it was told of changes: sends
// the listener all events without a payload that it listens for, except one.
#pragma once

class Owner;
struct AnyEvent;

void tellAllExcept(Owner& listener, const AnyEvent& one);
