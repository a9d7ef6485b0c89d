// The few settings that outlive the client: texts and whole numbers by key. What is set is on disk a frame later, in a
// text file that a person can read. A damaged file gives what can be read of it and is kept beside the new one.
#pragma once
#include <cstdint>
#include <string>

class KeyValueStore {
 public:
  static std::string getText(const std::string& key);  // empty when there is none
  static void setText(const std::string& key, const std::string& value);
  static int64_t getInteger(const std::string& key, int64_t otherwise = 0);
  static void setInteger(const std::string& key, int64_t value);
  static void remove(const std::string& key);
  static void flush();  // now
};
