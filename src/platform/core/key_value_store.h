// The few values that outlive the client: texts and whole numbers by key. What is set is on disk a frame later, in a text
// file that a person can read. A damaged file gives what can be read of it and is kept beside the new one.
#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "platform/core/handler.h"
#include "platform/core/scheduler.h"

class KeyValueStore : public Owner {
 public:
  static KeyValueStore& settings();  // what the player and the screens keep: it may lie where others can write
  static KeyValueStore& versions();  // of the files that were fetched: nobody else may say what is installed

  std::string getText(const std::string& key) const;  // empty when there is none
  void setText(const std::string& key, const std::string& value);
  int64_t getInteger(const std::string& key, int64_t otherwise = 0) const;
  void setInteger(const std::string& key, int64_t value);
  void remove(const std::string& key);
  void flush();  // now

 protected:
  explicit KeyValueStore(const std::string& file);
  ~KeyValueStore() { flush(); }

 private:
  void writeLater(double seconds);
  const std::string file_;
  std::map<std::string, std::string> all_;
  bool changed_ = false;
  Scheduler::Id nextWrite_ = 0;
};
