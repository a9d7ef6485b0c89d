#include "platform/core/phone_bridge.h"

namespace {
PhoneBridge desktop;
PhoneBridge* bridge = &desktop;
}  // namespace

PhoneBridge& PhoneBridge::current() { return *bridge; }
void PhoneBridge::setCurrent(PhoneBridge* to) { bridge = to ? to : &desktop; }
