#include "platform/core/until_restart.h"

namespace {
std::vector<UntilRestartBase*>& live() {
  static auto* all = new std::vector<UntilRestartBase*>;  // outlives every service
  return *all;
}
}  // namespace

void UntilRestartBase::built() { live().push_back(this); }

void resetServices() {
  while (!live().empty()) {  // a service may use, and so build, another one while it ends
    UntilRestartBase* newest = live().back();
    live().pop_back();
    newest->drop();
  }
}
