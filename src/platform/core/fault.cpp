#include "platform/core/fault.h"

#include <algorithm>
#include <utility>

#include "platform/core/log.h"

namespace {
std::vector<std::string> faults;
void (*faultListener)(const std::string&) = nullptr;
}  // namespace

void reportFault(const std::string& what) {
  constexpr size_t mostFaults = 1000;
  logger::error("FAULT {}", what);
  if (faults.size() == mostFaults || std::ranges::find(faults, what) != faults.end()) return;
  faults.push_back(what);
  if (faultListener) faultListener(what);
}

void onFault(void (*listener)(const std::string& what)) { faultListener = listener; }

std::vector<std::string> takeFaults() { return std::exchange(faults, {}); }
