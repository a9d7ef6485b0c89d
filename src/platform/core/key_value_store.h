// The few values that outlive the client: texts and whole numbers by key. What is set is on disk a frame later, in a text
// file that a person can read. A damaged file gives what can be read of it and is kept beside the new one. If the file
// would be too large to be read at the next start, the largest values are dropped.
#pragma once
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "platform/core/handler.h"
#include "platform/core/scheduler.h"

class KeyValueStore : public Owner {
 public:
  static KeyValueStore& settings();  // what the player and the screens keep
  static KeyValueStore& versions();  // of the files that were fetched

  std::string getText(const std::string& key) const;  // empty when there is none
  void setText(const std::string& key, const std::string& value);
  int64_t getInteger(const std::string& key, int64_t otherwise = 0) const;
  void setInteger(const std::string& key, int64_t value);
  void remove(const std::string& key);
  void flush();  // writes at once what is not on disk yet
  // Adds what another file holds, then keeps only the values that are wanted. Only for a store that has no
  // file yet: otherwise flush() would keep the values of its file instead.
  void takeOver(const std::string& file, bool (*isWanted)(std::string_view key, std::string_view value));

 protected:
  explicit KeyValueStore(const std::string& file);
  ~KeyValueStore() { flush(); }

 private:
  void dropLargest();
  void writeLater(double seconds);

  const std::string file_;
  std::map<std::string, std::string> values_;
  // The keys whose values were set or removed here since the last write. Of the others the file may hold newer values,
  // from a second client.
  std::set<std::string> unwritten_;
  Scheduler::Id nextWrite_ = 0;  // 0 while the file is up to date
};
