// Whatever may bring a hero asks first whether the hall has room for him. When it is full, the player is asked whether he
// wants to go there and make some; `leave` then closes the screen that he comes from.
#pragma once
#include "platform/core/handler.h"

bool hasHeroHallRoom(const Handler<void()>& leave = {});
