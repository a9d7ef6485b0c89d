// Texts are UTF-8, in which a character takes one to four bytes. A stray byte counts as a character of its own.
#pragma once
#include <algorithm>
#include <string_view>
#include <vector>

char32_t takeCharacter(std::string_view& text);  // the first one, off the front; U+FFFD for a stray byte
std::vector<std::string_view> charactersOf(std::string_view text);
// What stands before the next `end`, or all of the text if there is none. Both are taken off the front.
inline std::string_view takeUntil(std::string_view& text, char end) {
  const std::string_view taken = text.substr(0, text.find(end));
  text.remove_prefix(std::min(text.size(), taken.size() + 1));
  return taken;
}
inline bool continuesCharacter(char c) { return (c & 0xc0) == 0x80; }  // a further byte of a character
