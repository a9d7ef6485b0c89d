#include "game/phone_event.h"

#include <mutex>
#include <utility>
#include <vector>

namespace {
std::mutex mutex;
std::vector<std::pair<std::string, std::string>> posted;  // functions and texts; they outlive a run
}  // namespace

void postPhoneCall(std::string function, std::string text) {
  std::lock_guard lock(mutex);
  posted.emplace_back(std::move(function), std::move(text));
}

void takeUpPhoneCalls() {
  std::vector<std::pair<std::string, std::string>> calls;
  {
    std::lock_guard lock(mutex);
    calls.swap(posted);
  }
  for (const auto& [function, text] : calls) onPhoneCall(function, text);
}
