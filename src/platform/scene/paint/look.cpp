#include "platform/scene/paint/look.h"

#include <charconv>

namespace paint {

namespace {

struct NamedTone {
  std::string_view name;
  Tone tone;
};
constexpr NamedTone kTones[] = {{"green", ink::jade},      {"red", ink::red},         {"yellow", ink::amber},
                                {"grey", ink::grey},       {"blue", ink::azure},      {"violet", ink::violet},
                                {"gold", ink::gold},       {"white", tone(0xffffff)}, {"black", ink::black},
                                {"brown", tone(0x8c5a26)}, {"paper", ink::paper},     {"wood", ink::wood}};

}  // namespace

bool isColour(std::string_view name) { return std::ranges::count(kTones, name, &NamedTone::name) > 0; }

bool Options::has(std::string_view word) const { return std::find(words.begin(), words.end(), word) != words.end(); }

Tone Options::tone(Tone otherwise) const {
  for (auto& word : words) {
    for (auto& known : kTones)
      if (word == known.name) return known.tone;
  }
  return otherwise;
}

std::string_view Options::text() const {
  for (std::string_view word : words) {
    if (word.size() > 1 && word.front() == '\'') return word.substr(1);
    if (std::ranges::any_of(word, [](char c) { return uint8_t(c) >= 0x80; })) return word;
  }
  return {};
}

// A server may ask for a picture by any number. Looks use it as a place in noise(), whose int would overflow far out.
int Options::number(int otherwise) const {
  constexpr int limit = 100'000;
  for (auto& word : words) {
    int value = 0;
    const char* end = word.data() + word.size();
    const auto read = std::from_chars(word.data(), end, value);
    const bool isNumber = read.ec == std::errc() && read.ptr == end;
    if (isNumber) return value % limit;
  }
  return otherwise;
}

const Look* lookNamed(std::string_view name) {
  for (auto looks : {frameLooks(), iconLooks(), signLooks(), letteringLooks(), lightLooks(), effectLooks(), clipLooks(),
                     thingLooks(), goodsLooks(), festiveLooks(), peopleLooks(), soldierLooks(), beastLooks(),
                     buildingLooks(), landscapeLooks(), stageLooks(), mapLooks()}) {
    for (auto& look : looks)
      if (look.name == name) return &look;
  }
  return nullptr;
}

Tone qualityTone(int quality) {
  constexpr Tone all[] = {tone(0x9a9286), tone(0x2f7d55), tone(0x2f6a9a), tone(0x7a4a9a),
                          tone(0xc98a24), tone(0xb23322), tone(0x5c5a58)};
  return all[std::clamp(quality, 1, 7) - 1];
}

}  // namespace paint
