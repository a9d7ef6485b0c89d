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
    auto answer = boolAnswers.find(method);
    return answer == boolAnswers.end() ? std::optional(true) : answer->second;
  }
  std::optional<std::string> ask(const char* method, const Argument& argument) override {
    note(method, argument);
    auto answer = textAnswers.find(method);
    return answer == textAnswers.end() ? std::nullopt : std::optional(answer->second);
  }

  void note(std::string text, const Argument& argument) {
    if (auto* flag = std::get_if<bool>(&argument)) text += *flag ? " true" : " false";
    if (auto* number = std::get_if<int>(&argument)) text += fmt::format(" {}", *number);
    if (auto* words = std::get_if<std::string>(&argument)) text += " " + *words;
    calls.push_back(text);
  }
  // The JSON record that the last call carried.
  Value lastRecord() const { return jsonDecode(calls.back().substr(calls.back().find('{'))); }
  std::vector<std::string> takeCalls() { return std::exchange(calls, {}); }

  Phone kind;
  std::vector<std::string> calls;  // with their arguments: "setMaxRecorderTime 30"
  // What each method answers; none: the call fails. Methods that aren't listed answer true.
  std::map<std::string, std::optional<bool>> boolAnswers{{"isReLoginView", false}};  // true would let nobody log in
  std::map<std::string, std::string> textAnswers;  // methods that aren't listed answer nothing
};
