#include "platform/core/characters.h"

#include <cstdint>

namespace {
// How many bytes a character has that begins with this one; 0 if none does.
size_t sizeFrom(uint8_t first) {
  if (first < 0x80) return 1;
  if (first < 0xc2 || first >= 0xf5) return 0;
  if (first < 0xe0) return 2;
  return first < 0xf0 ? 3 : 4;
}
}  // namespace

char32_t takeCharacter(std::string_view& text) {
  constexpr char32_t replacement = 0xfffd;
  constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};  // of each size: lesser ones have to be written shorter
  const auto first = uint8_t(text[0]);
  const size_t size = sizeFrom(first);

  char32_t character = size == 1 ? first : first & (0x7fu >> size);
  bool isWhole = size > 0 && size <= text.size();
  for (size_t i = 1; isWhole && i < size; ++i) {
    isWhole = continuesCharacter(text[i]);
    character = character << 6 | (uint8_t(text[i]) & 0x3fu);
  }

  const bool isSurrogate = character >= 0xd800 && character < 0xe000;
  const bool isValid = isWhole && character >= least[size] && character < 0x110000 && !isSurrogate;
  text.remove_prefix(isValid ? size : 1);
  return isValid ? character : replacement;
}

std::vector<std::string_view> charactersOf(std::string_view text) {
  std::vector<std::string_view> all;
  for (std::string_view rest = text; !rest.empty(); text = rest) {
    takeCharacter(rest);
    all.push_back(text.substr(0, text.size() - rest.size()));
  }
  return all;
}
