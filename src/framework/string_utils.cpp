#include "framework/string_utils.h"

#include <algorithm>
#include <cmath>

#include <fmt/core.h>

#include "framework/number_text.h"
#include "framework/timer_manager.h"
#include "platform/core/characters.h"

namespace {

struct Unit {
  double size;
  std::string_view letter;
};

Unit unitOf(double n, double smallestK) {
  if (n > 999'999'999) return {1e9, "G"};
  if (n > 999'999) return {1e6, "M"};
  if (n > smallestK) return {1e3, "K"};
  return {1, ""};
}

std::string threeFigures(double n, std::string_view letter) {
  int decimals = 2;
  if (n > 9) decimals = 1;
  if (n > 99) decimals = 0;
  return fmt::format("{:.{}f}{}", n, decimals, letter);
}

// Thousands with three decimals, one less for each further digit.
std::string thousands(double n, double (*round)(double)) {
  if (n > 999'999) return fmt::format("{:.0f}K", round(n / 1000));
  if (n > 99'999) return fmt::format("{:.1f}K", round(n / 100) / 10);
  if (n > 9'999) return fmt::format("{:.2f}K", round(n / 10) / 100);
  if (n > 999) return fmt::format("{:.3f}K", round(n) / 1000);
  return fmt::format("{:.0f}", round(n));
}

// The number that a short form stands for: 12500 for "12.5K".
double shortFormValue(const std::string& text) {
  const double n = std::stod(text);
  switch (text.back()) {
    case 'K':
      return std::round(n * 1e3);
    case 'M':
      return std::round(n * 1e6);
    case 'G':
      return std::round(n * 1e9);
    default:
      return n;
  }
}

}  // namespace

std::string StringUtils::formatNumberByK(double n) {
  if (n < 0) return "-" + formatNumberByK(-n);
  Unit unit = unitOf(n, 999);
  return unit.letter.empty() ? numberText(std::floor(n)) : fmt::format("{:.1f}{}", n / unit.size, unit.letter);
}

std::string StringUtils::formatNumberByK3(double n) {
  Unit unit = unitOf(n, 999);
  return unit.letter.empty() ? numberText(n) : threeFigures(n / unit.size, unit.letter);
}

std::string StringUtils::formatNumberByK4(double n) {
  Unit unit = unitOf(n, 9999);
  return unit.letter.empty() ? numberText(n) : threeFigures(n / unit.size, unit.letter);
}

std::string StringUtils::formatNumberByGMKFloor(double n) {
  Unit unit = unitOf(n, 9999);
  double whole = std::floor(n / unit.size);
  return unit.letter.empty() ? numberText(whole) : threeFigures(whole, unit.letter);
}

std::string StringUtils::formatNumberByK4Floor(double n) { return thousands(n, std::floor); }
std::string StringUtils::formatNumberByK4Ceil(double n) { return thousands(n, std::ceil); }

std::string StringUtils::formatHeldAgainst(int64_t held, int64_t needed, std::string (*shorten)(double)) {
  const std::string textOfNeeded = shorten(double(needed));
  std::string text = shorten(double(held));
  auto saysTooMuch = [&] {
    if (text == textOfNeeded) return held < needed;
    return shortFormValue(text) > double(held);
  };
  int64_t less = 1;
  while (saysTooMuch()) {
    text = shorten(double(held - less));
    less *= 2;
  }
  return text;
}

double StringUtils::getPreciseDecimal(double n, int digits) {
  return textNumber(fmt::format("{:.{}f}", n, std::max(digits, 0))).value_or(n);
}

std::vector<std::string> StringUtils::split(std::string_view s, std::string_view separator) {
  std::vector<std::string> pieces;
  for (size_t at = s.find(separator); at != s.npos && !separator.empty(); at = s.find(separator)) {
    pieces.emplace_back(s.substr(0, at));
    s.remove_prefix(at + separator.size());
  }
  pieces.emplace_back(s);
  return pieces;
}

std::vector<std::string> StringUtils::splitString(std::string_view s, std::string_view separators) {
  std::vector<std::string> pieces;
  for (;;) {
    s.remove_prefix(std::min(s.find_first_not_of(separators), s.size()));
    if (s.empty()) return pieces;
    std::string_view piece = s.substr(0, s.find_first_of(separators));
    pieces.emplace_back(piece);
    s.remove_prefix(piece.size());
  }
}

std::vector<std::string_view> StringUtils::separate(std::string_view s) { return charactersOf(s); }
int StringUtils::utfstrlen(std::string_view s) { return int(charactersOf(s).size()); }

bool StringUtils::checkStringSize(std::string_view s, int min, int max) {
  int size = utfstrlen(s);
  return size >= min && size <= max;
}

std::string StringUtils::formatShortContent(std::string_view s, double width) {
  std::string_view rest = s;
  double used = 0;
  while (!rest.empty() && used < width) {
    const char32_t character = takeCharacter(rest);
    used += character > 127 ? 1 : 0.5;
  }
  return std::string(s.substr(0, s.size() - rest.size()));
}

std::string StringUtils::cutIfEndless(std::string s) {
  constexpr size_t mostBytes = 30'000;
  if (s.size() <= mostBytes) return s;
  size_t end = mostBytes;
  while (end > 0 && continuesCharacter(s[end])) --end;
  return s.substr(0, end);  // a copy, so that the rest is given back
}

std::string StringUtils::inOneRow(std::string s) {
  std::ranges::replace_if(s, [](char c) { return uint8_t(c) < ' '; }, ' ');
  return s;
}

std::string_view StringUtils::trim(std::string_view s) {
  constexpr std::string_view blanks[] = {" ", "\t", "\n", "\r", "\v", "\f", "　"};
  auto first = [&] { return std::ranges::find_if(blanks, [s](auto blank) { return s.starts_with(blank); }); };
  auto last = [&] { return std::ranges::find_if(blanks, [s](auto blank) { return s.ends_with(blank); }); };
  for (auto blank = first(); blank != std::end(blanks); blank = first()) s.remove_prefix(blank->size());
  for (auto blank = last(); blank != std::end(blanks); blank = last()) s.remove_suffix(blank->size());
  return s;
}

std::string StringUtils::toLowerCaseFirstOne(std::string s) {
  if (!s.empty() && s[0] >= 'A' && s[0] <= 'Z') s[0] = char(s[0] - 'A' + 'a');
  return s;
}

std::string StringUtils::getSymmetricStr(std::string_view s, double factor) {
  std::string scaled;
  for (;;) {
    size_t begin = s.find('#');
    size_t end = begin == s.npos ? s.npos : s.find('#', begin + 1);
    if (end == s.npos) return scaled.append(s);
    auto number = textNumber(s.substr(begin + 1, end - begin - 1));
    scaled.append(s.substr(0, number ? begin : end));
    if (number) scaled += numberText(*number * factor);
    s.remove_prefix(number ? end + 1 : end);  // the last # may begin a real placeholder
  }
}

void StringUtils::rollToTargetNum(const Handler<void(const std::string&)>& show, double target, double start, int steps,
                                  double interval, const std::string& suffix) {
  double step = std::floor((target - start) / steps);
  auto tick = [=, shown = std::make_shared<int>(0)] {
    ++*shown;
    const bool isLast = *shown > steps;
    show(numberText(isLast ? target : start + step * *shown) + suffix);
  };
  tick();
  TimerManager::add(interval, handler(tick), steps);
}
