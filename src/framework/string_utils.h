// Texts as players see and type them: UTF-8, measured in characters or in width units (a character of several
// bytes is 1 unit wide, one of a single byte half a unit). No operation cuts a character in two; a byte that
// belongs to no character counts as one of its own.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/handler.h"

class StringUtils {
 public:
  // Short forms of large counts.
  static std::string formatNumberByK(double n);         // 999  1.0K  12.5M  -1.5K
  static std::string formatNumberByK3(double n);        // 999  1.25K  12.5K  125K  1.25M; below 0 in full
  static std::string formatNumberByK4(double n);        // the same, in full up to 9999
  static std::string formatNumberByGMKFloor(double n);  // 9999  99.0K  12.0M; the decimals are always 0
  static std::string formatNumberByK4Floor(double n);   // 999  1.234K  12.34K  123.4K  12345K; rounded down
  static std::string formatNumberByK4Ceil(double n);    // the same, rounded up
  // `held` in the short form `shorten`, to stand beside `needed` as in "17.9K/18.0K". It is rounded down, or 17960
  // would look like enough. Only what is enough may read like `needed`, as in "18.0K/18.0K" for 17960 of 17960.
  static std::string formatHeldAgainst(int64_t held, int64_t needed, std::string (*shorten)(double));
  static double getPreciseDecimal(double n, int digits = 0);  // rounded to that many decimals

  // split keeps empty pieces; splitString cuts at any of the separators and drops them; separate cuts into characters.
  static std::vector<std::string> split(std::string_view s, std::string_view separator);
  static std::vector<std::string> splitString(std::string_view s, std::string_view separators = "\t");
  static std::vector<std::string_view> separate(std::string_view s);

  static int utfstrlen(std::string_view s);                           // in characters
  static bool checkStringSize(std::string_view s, int min, int max);  // in characters

  static std::string formatShortContent(std::string_view s, double width);  // the beginning of s, in width units

  // Cuts a text from outside after ten screens full: whoever sends more doesn't want it read.
  static std::string cutIfEndless(std::string s);
  static std::string inOneRow(std::string s);        // with blanks for line breaks and the like
  static std::string_view trim(std::string_view s);  // a Chinese keyboard writes wide blanks, too
  static std::string toLowerCaseFirstOne(std::string s);
  static std::string getSymmetricStr(std::string_view s, double factor);  // "+#12#%" with 1.5 is "+18%"

  // Counts a shown number up to its target: `show` gets the first text at once, the last after steps * interval
  // milliseconds.
  static void rollToTargetNum(const Handler<void(const std::string&)>& show, double target, double start = 0,
                              int steps = 10, double interval = 20, const std::string& suffix = "");
};
