// Countdowns in whole seconds of the device's clock, by key. One without a command is for display and goes when it
// has run out. One with a command asks the server to confirm its end, again every 3 seconds until it is set anew or
// removed; countdowns of one command that are due at the same time share a request.
#pragma once
#include <any>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

class RemainTimes {
 public:
  using Confirm = std::function<void(const std::vector<std::any>& data)>;

  // 0 seconds removes the countdown; a time below 0 has run out already. `confirm` sends the request, and gets the
  // `data` of all countdowns that share it. Those of one command have the same `confirm`.
  void push(const std::string& key, int64_t seconds, int command = 0, std::any data = {}, Confirm confirm = {});
  void remove(const std::string& key);
  int64_t get(const std::string& key) const;  // 0 without such a key
  void clear();

  // To be called once a second. Nothing is asked without a link. Returns the commands asked ten times or more.
  std::vector<int> update(bool isConnected);

 private:
  struct Entry {
    int64_t remainTime;  // seconds that were left at insertTime
    int64_t insertTime;  // Unix time
    int command;
    std::any data;
    Confirm confirm;
    int64_t syncTime = 0;  // when the server was asked last
    int syncCount = 0;     // how often it was asked

    int64_t left() const;  // seconds that are left now
  };
  std::map<std::string, Entry> entries_;
};
