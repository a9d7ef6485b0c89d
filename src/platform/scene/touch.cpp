#include "platform/scene/touch.h"

void Touch::began(int, Vec2) {}
void Touch::moved(int, Vec2) {}
void Touch::ended(int, Vec2) {}
void Touch::cancelled(int) {}
Node* Touch::taker(Vec2) { return nullptr; }
