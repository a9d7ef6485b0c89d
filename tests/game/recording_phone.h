// A phone that writes down what it is asked for, and answers what the test says.
#pragma once
#include <fmt/format.h>

#include <map>
#include <utility>
#include <vector>

#include "framework/value.h"
#include "platform/core/phone_bridge.h"

struct RecordingPhone final : PhoneBridge {
  explicit RecordingPhone(Phone is) : kind(is) { setCurrent(this); }
  ~RecordingPhone() override { setCurrent(nullptr); }

  Phone phone() const override { return kind; }
  std::optional<bool> call(const char* method, const Argument& argument) override {
    note(method, argument);
    auto answer = flags.find(method);
    return answer == flags.end() ? std::optional(true) : answer->second;
  }
  std::optional<std::string> ask(const char* method, const Argument& argument) override {
    note(method, argument);
    auto answer = texts.find(method);
    return answer == texts.end() ? std::nullopt : std::optional(answer->second);
  }
  void note(std::string text, const Argument& argument) {
    if (auto* flag = std::get_if<bool>(&argument)) text += *flag ? " true" : " false";
    if (auto* number = std::get_if<int>(&argument)) text += fmt::format(" {}", *number);
    if (auto* words = std::get_if<std::string>(&argument)) text += " " + *words;
    calls.push_back(text);
  }
  // The record that the last call carried.
  Value record() const { return jsonDecode(calls.back().substr(calls.back().find('{'))); }
  std::vector<std::string> takeCalls() { return std::exchange(calls, {}); }

  Phone kind;
  std::vector<std::string> calls;                    // "setMaxRecorderTime 30"
  std::map<std::string, std::optional<bool>> flags;  // true unless told otherwise; nothing = fails
  std::map<std::string, std::string> texts;
};
