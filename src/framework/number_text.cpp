#include "framework/number_text.h"

#include <cmath>

#include <fmt/format.h>

#include "framework/string_utils.h"
#include "platform/core/read_number.h"

std::string numberText(double n) {
  constexpr double exact = 1e14;  // below it a whole number has at most 14 digits
  bool whole = n > -exact && n < exact && n == std::floor(n);
  return whole ? std::to_string(int64_t(n)) : fmt::format("{:.14g}", n);
}

std::optional<double> takeNumber(std::string_view& text) {
  const char* begin = text.data();
  const char* end = begin + text.size();
  std::from_chars_result read{begin, std::errc::invalid_argument};
  double number = 0;

  if (text.starts_with("0x") || text.starts_with("0X")) {
    uint64_t hex = 0;
    read = std::from_chars(begin + 2, end, hex, 16);
    number = double(hex);
  } else if (!text.empty() && (text[0] == '.' || (text[0] >= '0' && text[0] <= '9'))) {
    read = readNumber(begin, end, number);
  }

  if (read.ec != std::errc()) return {};
  text.remove_prefix(size_t(read.ptr - begin));
  return number;
}

std::optional<double> textNumber(std::string_view text) {
  text = StringUtils::trim(text);
  bool minus = text.starts_with('-');
  if (minus) text.remove_prefix(1);
  auto number = takeNumber(text);
  if (!number || !text.empty()) return {};
  return minus ? -*number : *number;
}
