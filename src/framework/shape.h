// What a plain type is made of, for the readers and writers of data that don't know the type itself. Made once for
// each type from its FIELDS line; so a file that declares a hundred records compiles no reader for any of them.
#pragma once
#include <algorithm>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "framework/id.h"
#include "platform/core/fields.h"
#include "platform/core/handler.h"  // None

class Value;

struct Shape {
  enum Kind : uint8_t { FLAG, INTEGER, REAL, TEXT, ID, VALUE, RECORD, LIST, OPTIONAL };
  struct Member {
    std::string_view name;
    size_t offset;
    const Shape& (*shape)();  // a call, since a record may hold a list of its own kind
  };

  Kind kind;
  std::vector<Member> members{};  // of a RECORD

  // Of an INTEGER. set() keeps the number within the limits of its type.
  int64_t (*get)(const void*) = nullptr;
  void (*set)(void*, int64_t) = nullptr;

  // Of a LIST or OPTIONAL. add() appends an element to the list, or gives the optional its value, and returns where
  // that lies. at() returns null past the end.
  const Shape& (*element)() = nullptr;
  void* (*add)(void*) = nullptr;
  const void* (*at)(const void*, size_t position) = nullptr;
};

template <class T>
const Shape& shapeOf();

namespace shapes {

template <class T, class Number>
Shape integer() {
  static_assert(sizeof(T) < 8 || std::is_signed_v<Number>, "64 bits without sign: an Id, or int64_t");
  using Limits = std::numeric_limits<Number>;
  return {.kind = Shape::INTEGER,
          .get = [](const void* from) { return int64_t(*static_cast<const T*>(from)); },
          .set = [](void* to,
                    int64_t n) { *static_cast<T*>(to) = T(std::clamp<int64_t>(n, Limits::min(), Limits::max())); }};
}

// A member of an example, which stands for all records of its type.
struct Example {
  const void* member;
  const Shape& (*shape)();
};
Shape record(const std::vector<std::string_view>& names, const void* example, std::initializer_list<Example> members);

template <class T>
Shape record() {
  T example{};
  return example.members()([&](auto&... member) {
    return record(T::names(), &example, {{&member, &shapeOf<std::remove_reference_t<decltype(member)>>}...});
  });
}

template <class T>
struct Make {
  static Shape shape() {
    if constexpr (std::is_same_v<T, bool>) {
      return {.kind = Shape::FLAG};
    } else if constexpr (std::is_same_v<T, double>) {
      return {.kind = Shape::REAL};
    } else if constexpr (std::is_same_v<T, std::string>) {
      return {.kind = Shape::TEXT};
    } else if constexpr (std::is_same_v<T, Id>) {
      return {.kind = Shape::ID};
    } else if constexpr (std::is_same_v<T, Value>) {
      return {.kind = Shape::VALUE};
    } else if constexpr (std::is_enum_v<T>) {
      return integer<T, std::underlying_type_t<T>>();
    } else if constexpr (std::is_integral_v<T>) {
      return integer<T, T>();
    } else if constexpr (std::is_same_v<T, None>) {
      return {.kind = Shape::RECORD};
    } else {
      static_assert(Record<T>, "a type for data, or a struct with FIELDS");
      return record<T>();
    }
  }
};
template <class T>
struct Make<std::vector<T>> {
  static_assert(!std::is_same_v<T, bool>, "a list of flags is a std::vector<int>");
  static Shape shape() {
    return {.kind = Shape::LIST,
            .element = &shapeOf<T>,
            .add = [](void* list) -> void* { return &static_cast<std::vector<T>*>(list)->emplace_back(); },
            .at = [](const void* from, size_t position) -> const void* {
              auto& list = *static_cast<const std::vector<T>*>(from);
              return position < list.size() ? &list[position] : nullptr;
            }};
  }
};
template <class T>
struct Make<std::optional<T>> {
  static Shape shape() {
    return {.kind = Shape::OPTIONAL,
            .element = &shapeOf<T>,
            .add = [](void* value) -> void* { return &static_cast<std::optional<T>*>(value)->emplace(T{}); },
            .at = [](const void* from, size_t position) -> const void* {
              auto& value = *static_cast<const std::optional<T>*>(from);
              return value && position == 0 ? &*value : nullptr;
            }};
  }
};

}  // namespace shapes

template <class T>
const Shape& shapeOf() {
  static const Shape shape = shapes::Make<T>::shape();
  return shape;
}
