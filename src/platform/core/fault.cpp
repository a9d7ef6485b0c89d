#include "platform/core/fault.h"

#include "platform/core/log.h"

namespace {
std::vector<std::string> faults;
}

void reportFault(const std::string& what) {
  logger::error("FAULT {}", what);
  if (faults.size() < 1000) faults.push_back(what);
}

std::vector<std::string> takeFaults() { return std::exchange(faults, {}); }
