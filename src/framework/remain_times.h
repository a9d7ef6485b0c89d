// Countdowns in whole seconds of the device's clock, by key. One without a command goes when it has run out, and calls
// a function then, if it has one. One with a command asks the server to confirm its end, again every 3 seconds until it
// is set anew or removed; countdowns of one command that are due at the same time share a request.
#pragma once
#include <any>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/core/handler.h"

class RemainTimes {
 public:
  using Confirm = std::function<void(const std::vector<std::any>& data)>;

  // 0 seconds removes the countdown; a time below 0 has run out already.
  void push(const std::string& key, int64_t seconds, const Handler<void()>& onEnd = {});
  // `confirm` sends the request, and gets the `data` of all countdowns that share it. Those of one command have the same
  // `confirm`.
  void push(const std::string& key, int64_t seconds, int command, std::any data, Confirm confirm);
  void remove(const std::string& key);
  int64_t get(const std::string& key) const;  // 0 without such a key
  void clear();

  // To be called once a second. Without a link nothing is called: all that has run out waits for it. Returns the commands
  // asked ten times or more.
  std::vector<int> update(bool isConnected);

 private:
  struct Entry {
    int64_t remainTime;  // seconds that were left at insertTime
    int64_t insertTime;  // Unix time
    Handler<void()> onEnd = {};
    int command = 0;  // 0: none, the countdown goes when it has run out
    std::any data = {};
    Confirm confirm = {};
    int64_t syncTime = 0;  // when the server was asked last
    int syncCount = 0;     // how often it was asked

    int64_t left() const;  // seconds that are left now
  };
  void start(const std::string& key, Entry entry);

  std::map<std::string, Entry> entries_;
};
