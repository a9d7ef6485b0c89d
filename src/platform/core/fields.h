// One line names what a plain struct shares with server messages, table cells and stored records:
//
//   struct AttrInfo { int typeid_ = 0; int64_t value = 0; FIELDS(typeid_, value) };
//
// A trailing underscore is dropped: the data's `typeid` is the member `typeid_`.
//
// Most files include hundreds of records and read few of them, so the line instantiates nothing by itself. members()
// gives a lambda since a struct within a function can have no templates: record.members()([](auto&... member) { ... }).
#pragma once
#include <string_view>
#include <vector>

#define FIELDS(...)                                                                 \
  static std::vector<std::string_view> names() { return fieldNames(#__VA_ARGS__); } \
  auto members() {                                                                  \
    return [this](auto visitor) { return visitor(__VA_ARGS__); };                   \
  }

std::vector<std::string_view> fieldNames(std::string_view list);

template <class T>
concept Record = requires { T::names(); };
