// Takes a number off the front of a text as std::from_chars does, which the phones' standard library lacks for fractions.
// The client sets no locale, so strtod reads 1.5 in every country.
#pragma once
#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <string>
#include <string_view>

template <class N>
std::from_chars_result readNumber(const char* begin, const char* end, N& number) {
  if constexpr (std::numeric_limits<N>::is_integer) {
    return std::from_chars(begin, end, number);
  } else {
    auto isPart = [](char c) { return std::string_view("0123456789.eE-+").find(c) != std::string_view::npos; };
    const std::string digits(begin, std::find_if_not(begin, end, isPart));
    char* stop = nullptr;
    const double read = std::strtod(digits.c_str(), &stop);
    if (stop == digits.c_str() || digits[0] == '+') return {begin, std::errc::invalid_argument};
    const char* rest = begin + (stop - digits.c_str());
    if (std::fabs(read) > double(std::numeric_limits<N>::max())) return {rest, std::errc::result_out_of_range};
    number = N(read);
    return {rest, std::errc()};
  }
}
