// For tests that ask whether a screen is out of date: whatever its owner hears of that carries nothing has just happened.
#pragma once

class Owner;

void tellAll(Owner& listener);
