#include "framework/remain_times.h"

#include "platform/core/clock.h"

int64_t RemainTimes::Entry::left() const { return std::max<int64_t>(0, remainTime - (Clock::now() - insertTime)); }

void RemainTimes::push(const std::string& key, int64_t seconds, const Handler<void()>& onEnd) {
  start(key, {seconds, Clock::now(), onEnd});
}

void RemainTimes::push(const std::string& key, int64_t seconds, int command, std::any data, Confirm confirm) {
  start(key, {seconds, Clock::now(), {}, command, std::move(data), std::move(confirm)});
}

void RemainTimes::start(const std::string& key, Entry entry) {
  remove(key);
  if (entry.remainTime != 0) entries_.emplace(key, std::move(entry));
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
  if (!isConnected) return unanswered;

  std::vector<Handler<void()>> ended;
  std::erase_if(entries_, [&ended](const auto& e) {
    const Entry& entry = e.second;
    const bool isOver = entry.command == 0 && entry.left() == 0;
    if (isOver) ended.push_back(entry.onEnd);
    return isOver;
  });

  for (auto& [key, entry] : entries_) {
    if (entry.command == 0) continue;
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
  // These may change the countdowns.
  for (const Handler<void()>& onEnd : ended) onEnd();
  for (const auto& [command, batch] : due) batch.confirm(batch.data);
  return unanswered;
}
