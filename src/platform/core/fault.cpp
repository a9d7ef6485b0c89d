#include "platform/core/fault.h"

#include "platform/core/log.h"

namespace {
std::vector<std::string> faults;
void (*listener)(const std::string&) = nullptr;
int missing = 0;
}  // namespace

void reportFault(const std::string& what) {
  logger::error("FAULT {}", what);
  if (listener && std::ranges::find(faults, what) == faults.end()) listener(what);
  if (faults.size() < 1000) faults.push_back(what);
}
void reportMissing(const std::string& what) {
  ++missing;
  reportFault(what);
}
int missingParts() { return missing; }
void onFault(void (*hears)(const std::string&)) { listener = hears; }

std::vector<std::string> takeFaults() { return std::exchange(faults, {}); }
