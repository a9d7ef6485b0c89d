// Texts are UTF-8, in which a character takes one to four bytes. A stray byte counts as a character of its own.
#pragma once
#include <string_view>
#include <vector>

char32_t takeCharacter(std::string_view& text);  // the first one, off the front; U+FFFD for a stray byte
std::vector<std::string_view> charactersOf(std::string_view text);
inline bool continuesCharacter(char c) { return (c & 0xc0) == 0x80; }  // a further byte of a character
