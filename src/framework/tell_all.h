// For tests: a screen was out of date if it looks different after this call. It sends the listener all events without a
// payload that it listens for, except one that is no news, such as the loss of the link.
#pragma once

class Owner;
struct AnyEvent;

void tellAllExcept(Owner& listener, const AnyEvent& exception);
