// Whatever may bring a hero asks first whether the hall has room for him. When it is full, the player is asked whether he
// wants to go there and make some.
#pragma once

bool hasHeroHallRoom();
