// The one rule for names that players give: to themselves, their legion, its jobs and their teams. A name that breaks
// it is refused and stays in the box as it was typed: nothing is corrected unseen.
//
//   if (!mayBeNamedOrSay(box.text(), {2, 5, 219})) return;
#pragma once
#include <string_view>

struct NameLength {
  int least = 2, most = 5;  // characters
  int advice = 219;         // the text that tells them: 名字须为2到5个字
};

enum class NameFault {
  NONE,
  SIGN,    // it has a character that names may not have
  LENGTH,  // it is too short or too long
  BANNED,  // it has a banned word, or sounds like the game's staff
};
NameFault faultOf(std::string_view name, const NameLength& length = {});

bool mayBeNamedOrSay(std::string_view name, const NameLength& length = {});
