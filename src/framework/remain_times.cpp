#include "framework/remain_times.h"

#include "platform/core/clock.h"

int64_t RemainTimes::Entry::left() const { return std::max<int64_t>(0, remainTime - (Clock::now() - insertTime)); }

void RemainTimes::push(const std::string& key, int64_t seconds, int command, std::any data, Confirm confirm) {
  if (seconds == 0) {
    remove(key);
  } else {
    entries_.insert_or_assign(key, Entry{seconds, Clock::now(), command, std::move(data), std::move(confirm)});
  }
}

void RemainTimes::remove(const std::string& key) { entries_.erase(key); }
void RemainTimes::clear() { entries_.clear(); }

int64_t RemainTimes::get(const std::string& key) const {
  auto entry = entries_.find(key);
  return entry == entries_.end() ? 0 : entry->second.left();
}

std::vector<int> RemainTimes::update(bool isConnected) {
  constexpr int askAgain = 3;  // s
  constexpr int tooOften = 10;
  struct Batch {
    Confirm confirm;
    std::vector<std::any> data;
  };
  std::map<int, Batch> due;
  std::vector<int> unanswered;

  std::erase_if(entries_, [](const auto& e) { return e.second.command == 0 && e.second.left() == 0; });
  if (!isConnected) return unanswered;

  for (auto& [key, entry] : entries_) {
    bool isDue = entry.syncCount == 0 ? entry.left() == 0 : Clock::now() - entry.syncTime >= askAgain;
    if (isDue) {
      entry.syncTime = Clock::now();
      ++entry.syncCount;
      Batch& batch = due[entry.command];
      batch.confirm = entry.confirm;
      if (entry.data.has_value()) batch.data.push_back(entry.data);
    }
    if (entry.syncCount >= tooOften) unanswered.push_back(entry.command);
  }
  for (const auto& [command, batch] : due) batch.confirm(batch.data);  // may change the countdowns
  return unanswered;
}
