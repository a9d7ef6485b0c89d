// One line names what a plain struct shares with server messages, table cells and stored records:
//
//   struct AttrInfo { int typeid_ = 0; int64_t value = 0; FIELDS(typeid_, value) };
//
// A trailing underscore is dropped: the data's `typeid` is the member `typeid_`.
#pragma once
#include <algorithm>
#include <array>
#include <string_view>
#include <tuple>

#define FIELDS(...)                                                                                  \
  static constexpr auto names() { return fields::split<fields::count(#__VA_ARGS__)>(#__VA_ARGS__); } \
  auto members() { return std::tie(__VA_ARGS__); }                                                   \
  auto members() const { return std::tie(__VA_ARGS__); }

namespace fields {

constexpr size_t count(std::string_view s) { return size_t(std::count(s.begin(), s.end(), ',')) + 1; }

template <size_t N>
constexpr std::array<std::string_view, N> split(std::string_view s) {
  std::array<std::string_view, N> out;
  for (auto& name : out) {
    name = s.substr(0, s.find(','));
    s.remove_prefix(std::min(s.size(), name.size() + 1));
    while (name.front() == ' ') name.remove_prefix(1);
    if (name.back() == '_') name.remove_suffix(1);
  }
  return out;
}

}  // namespace fields

template <class T>
concept Record = requires(T t) {
  t.members();
};
