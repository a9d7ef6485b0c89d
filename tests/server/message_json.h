// Server messages as JSON, for data files, rules and scenario lines. A rule reads a field as what it needs:
//
//   int num = request["num"];           // 64 bits travel as texts; what is beyond the type ends at its edge
//   int64_t hero = request["heroId"];
#pragma once
// What isn't there throws like all other misuse, so that it ends a rule, not the server.
[[noreturn]] void misusedJson(const char* broken);
#define JSON_ASSERT(holds) ((holds) ? void() : misusedJson(#holds))
#include <nlohmann/json.hpp>

#include "framework/message.h"

template <class T, class = void>
struct JsonReader : nlohmann::adl_serializer<T> {};
using Json = nlohmann::basic_json<std::map, std::vector, std::string, bool, int64_t, uint64_t, double, std::allocator,
                                  JsonReader>;

int64_t number(const Json& value);  // 64 bits, which may stand as a text
std::string text(const Json& value);

template <class T>
struct JsonReader<T, std::enable_if_t<std::is_integral_v<T>>> : nlohmann::adl_serializer<T> {
  template <class Source>
  static void from_json(const Source& json, T& out) {
    const int64_t value = number(json);
    if constexpr (std::is_same_v<T, bool>)
      out = value != 0;
    else if (std::in_range<T>(value))
      out = T(value);
    else
      out = value < 0 ? std::numeric_limits<T>::min() : std::numeric_limits<T>::max();
  }
};
template <>
struct JsonReader<std::string> : nlohmann::adl_serializer<std::string> {
  template <class Source>
  static void from_json(const Source& json, std::string& out) {
    out = text(json);
  }
};

extern template class nlohmann::basic_json<std::map, std::vector, std::string, bool, int64_t, uint64_t, double,
                                           std::allocator, JsonReader>;  // compiled once, in message_json.cpp

Json toJson(const std::string& type, const Message& message);
Message fromJson(const std::string& type,
                 const Json& json);  // throws std::invalid_argument, which names the field at fault

// The message with all the fields that its type has: what was left out is 0 or empty.
Json whole(const std::string& type, Json message);

bool hasField(const std::string& type, const std::string& field);

// Whether `all` holds at least what `some` holds. Lists must be of the same length.
bool contains(const Json& all, const Json& some);
