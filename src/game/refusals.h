// A refused request's text comes from the table of errors, unless the model says otherwise in its constructor:
//
//   Refusals::keepQuiet(TAKE_REWARD, {SERVER_DISAGREES});  // it asks for the whole list again
//   Refusals::setText(FIND_PLAYER, {noSuchPlayer}, 4017);  // the number of a text
#pragma once
#include <cstdint>
#include <initializer_list>
#include <optional>

class Refusals {
 public:
  static void keepQuiet(int command, std::initializer_list<int> codes) { setText(command, codes, 0); }
  static void setText(int command, std::initializer_list<int> codes, int text);
  static std::optional<int> textFor(int command, int64_t code);  // 0: say nothing; none: what the table has
};
