// The few settings that outlive the client: texts and whole numbers by key. What is set is on disk within a frame or
// two; a crash or a full disk loses the last change at most.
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
