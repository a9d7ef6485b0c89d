#include "platform/core/characters.h"

#include <cstdint>

char32_t takeCharacter(std::string_view& text) {
  auto byte = [&](size_t i) { return uint8_t(text[i]); };
  uint8_t first = byte(0);
  size_t size = first < 0x80 ? 1 : first < 0xc2 ? 0 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : first < 0xf5 ? 4 : 0;
  char32_t c = size == 1 ? first : first & (0x7fu >> size);
  for (size_t i = 1; i < size; ++i) {
    if (i == text.size() || !continues(text[i])) {
      size = 0;
    } else {
      c = c << 6 | (byte(i) & 0x3fu);
    }
  }
  constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
  bool sound = size && c >= least[size] && c < 0x110000 && (c < 0xd800 || c >= 0xe000);
  text.remove_prefix(sound ? size : 1);
  return sound ? c : 0xfffd;
}

std::vector<std::string_view> charactersOf(std::string_view text) {
  std::vector<std::string_view> all;
  for (std::string_view rest = text; !rest.empty(); text = rest) {
    takeCharacter(rest);
    all.push_back(text.substr(0, text.size() - rest.size()));
  }
  return all;
}
