// Data text as a value: JSON, table literals, saved records. Text is read as data, never run, and within limits of
// depth and size. Everything else in the client has types of its own; a Value is what text is before it gets one:
//
//   struct PackageInfo { std::string url; double filesize = 0; int fileNum = 0; FIELDS(url, filesize, fileNum) };
//   auto info = unserialize(text)["packageMap"]["3-package-12-15"].as<PackageInfo>();
//   std::string saved = serialize(Value::of(info));
//
// A struct is read by name from a record ({url = "..."}) and by position from a list ([407, 206, 68]).
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "framework/shape.h"

class Value {
 public:
  using List = std::vector<Value>;
  using Map = std::map<std::string, Value, std::less<>>;

  Value() = default;
  template <class N>
    requires std::is_arithmetic_v<N>
  Value(N n) : data_(std::conditional_t<std::is_same_v<N, bool>, bool, double>(n)) {}
  Value(std::string text) : data_(std::move(text)) {}
  Value(const char* text) : data_(std::string(text)) {}
  Value(List list) : data_(std::move(list)) {}
  Value(Map map) : data_(std::move(map)) {}

  // Defaulted in value.cpp: in here it makes libc++ 19 move lists of maps wrongly.
  bool operator==(const Value&) const;
  explicit operator bool() const { return data_.index() != 0; }  // whether it holds anything, even false or 0
  bool isTable() const { return is<List>() || is<Map>(); }
  template <class T>
  bool is() const {
    return std::holds_alternative<T>(data_);
  }

  // What is missing or of another kind reads as 0, false, empty, nothing. Numbers written as texts, and the other way
  // round, are read as what is asked for: not every service is strict about them.
  double num() const;
  bool flag() const;
  std::string text() const;
  const List& list() const;
  const Map& map() const;
  const Value& operator[](std::string_view name) const;  // of a record
  const Value& at(size_t position) const;                // of a list, from 0

  template <class T>
  T as() const {
    T out{};
    read(shapeOf<T>(), &out);
    return out;
  }
  template <class T>
  static Value of(const T& from) {
    return make(shapeOf<T>(), &from);
  }
  void read(const Shape& shape, void* out) const;
  static Value make(const Shape& shape, const void* from);

 private:
  std::variant<std::monostate, bool, double, std::string, List, Map> data_;
};

// JSON. A text that does not parse gives nothing and a log line.
Value jsonDecode(std::string_view text);
std::string jsonEncode(const Value& value);

// Table literals: {1, "two", name = true, ["key"] = {}}, with an optional `return` in front. A text that is none gives
// nothing, as does "nil". Keys 1, 2, 3 ... make a list; beside other keys they are the names "1", "2" ...
Value unserialize(std::string_view text);
std::string serialize(const Value& value);  // nothing gives "nil"

// Bytes as text: two upper-case hexadecimal digits and a space each. The spaces may be missing when it is read.
std::string bin2hex(std::string_view bytes);
std::string hex2bin(std::string_view text);
