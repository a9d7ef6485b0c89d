#include "platform/core/per_run.h"

namespace {
std::vector<PerRunBase*>& live() {
  static auto* all = new std::vector<PerRunBase*>;  // outlives every service
  return *all;
}
}  // namespace

void PerRunBase::built() { live().push_back(this); }

void endRun() {
  while (!live().empty()) {  // a service may use, and so build, another one while it ends
    PerRunBase* newest = live().back();
    live().pop_back();
    newest->drop();
  }
}
