// Refusals that a model answers itself: the request layer says nothing to them, or this text instead of its own.
//
//   OwnAnswers::to(190001, {SERVER_DISAGREES});  // in the model's constructor: it asks for the whole list again
#pragma once
#include <cstdint>
#include <initializer_list>
#include <optional>

class OwnAnswers {
 public:
  static void to(int command, std::initializer_list<int> codes, int text = 0);
  static std::optional<int> textFor(int command, int64_t code);
};
