// JSON values, for data files, rules and scenario lines:
//
//   int num = request["num"];           // also from a text, as messages write 64 bits
//   return {{"rs", 0}, {"heroes", Json::array()}};
//
// Hundreds of small rules read and write them, so next to nothing here is a template: with a general library these
// rules took three times as long to compile. Reading what isn't there throws, like all other misuse, so that a mistake
// ends the rule and not the server.
#pragma once
#include <compare>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <iosfwd>
#include <limits>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

struct RewardItem;  // game/game_power_config.h
class Json;
int64_t number(const Json& value);  // 64 bits, which may be written as a text

template <class T>
concept JsonNumber = (std::is_arithmetic_v<T> || std::is_enum_v<T>) && !std::same_as<T, char>;
template <class T>
concept JsonScalar = JsonNumber<T> || std::same_as<T, std::string>;
template <class T>  // std::vector, std::deque, std::array
concept JsonList = !std::same_as<T, Json> && !std::convertible_to<T, std::string_view> && requires(const T& list) {
  list.begin();
  list.size();
};

class Json {
 public:
  using Fields = std::map<std::string, Json, std::less<>>;

  Json();
  Json(std::nullptr_t) : Json() {}
  template <JsonNumber T>
  Json(T value) : Json() {
    if constexpr (std::same_as<T, bool>) {
      set(value);
    } else if constexpr (std::is_floating_point_v<T>) {
      set(double(value));
    } else {
      set(int64_t(value));
    }
  }
  Json(std::string text);
  Json(std::string_view text);
  Json(const char* text);
  Json(std::initializer_list<Json> parts);  // an object if each is a pair that begins with a text, or else an array
  Json(const RewardItem& reward);           // as messages tell of it
  template <JsonList T>
  Json(const T& values) : Json(array()) {
    for (const auto& value : values) push_back(value);
  }
  Json(const Json& other);
  Json(Json&& other) noexcept;
  Json& operator=(Json other) noexcept;
  ~Json();

  // A list of one value is array({value}): with some compilers {value} alone means the value itself.
  static Json array(std::initializer_list<Json> parts = {});
  static Json object();
  static Json parse(const std::string& text);  // may have comments; throws std::invalid_argument
  std::string dump() const;                    // replaces what isn't UTF-8

  bool is_null() const;
  bool is_number() const;
  bool is_string() const;
  bool is_object() const;
  bool is_array() const;

  // ---- one value

  template <JsonScalar T>
  T get() const {  // a number beyond the type becomes the type's limit
    if constexpr (std::same_as<T, std::string>) {
      return text();  // of a number its digits
    } else if constexpr (std::same_as<T, bool>) {
      return number(*this) != 0;
    } else if constexpr (std::is_floating_point_v<T>) {
      return T(fraction());
    } else if constexpr (std::is_enum_v<T>) {
      return T(get<int>());
    } else {
      return T(within(int64_t(std::numeric_limits<T>::min()),
                      std::numeric_limits<T>::digits > 63 ? INT64_MAX : int64_t(std::numeric_limits<T>::max())));
    }
  }
  template <JsonScalar T>
  operator T() const {
    return get<T>();
  }
  template <class T>
  operator std::vector<T>() const {
    return std::vector<T>(begin(), end());
  }

  // ---- objects and arrays

  size_t size() const;  // 0 for null, 1 for a single value
  bool empty() const { return size() == 0; }
  void clear();

  // ---- objects; null becomes one with its first field

  Json& operator[](const char* name) { return field(name); }  // a new field when there is none of that name
  Json& operator[](std::string_view name) { return field(name); }
  const Json& operator[](const char* name) const { return at(name); }
  const Json& operator[](std::string_view name) const { return at(name); }
  Json& fieldAt(std::string_view path);  // the same deeper down: "actorInfo/name"
  const Json& at(std::string_view name) const;
  Json& at(std::string_view name) { return const_cast<Json&>(std::as_const(*this).at(name)); }
  const Json* lookUp(std::string_view name) const;  // null: there is none
  Json* lookUp(std::string_view name) { return const_cast<Json*>(std::as_const(*this).lookUp(name)); }
  bool contains(std::string_view name) const { return lookUp(name); }
  template <class T>
  T value(std::string_view name, const T& otherwise) const {
    const Json* found = lookUp(name);
    return found ? T(*found) : otherwise;
  }
  std::string value(std::string_view name, const char* otherwise) const;
  void update(const Json& fields);
  void erase(std::string_view name);
  const Fields& items() const;  // for (const auto& [name, value] : json.items())

  // ---- arrays; null becomes one with its first part

  template <std::integral I>
  Json& operator[](I index) {
    return at(size_t(index));
  }
  template <std::integral I>
  const Json& operator[](I index) const {
    return at(size_t(index));
  }
  const Json& at(size_t index) const;
  Json& at(size_t index) { return const_cast<Json&>(std::as_const(*this).at(index)); }
  const Json& front() const { return at(0); }
  Json& front() { return at(0); }
  const Json& back() const { return at(size() - 1); }
  Json& back() { return at(size() - 1); }
  const Json* begin() const;
  Json* begin() { return const_cast<Json*>(std::as_const(*this).begin()); }
  const Json* end() const { return begin() + (is_null() ? 0 : size()); }
  Json* end() { return const_cast<Json*>(std::as_const(*this).end()); }
  // The first record with this value in the field; null: there is none.
  const Json* lookUp(std::string_view field, const Json& value) const;
  Json* lookUp(std::string_view field, const Json& value) {
    return const_cast<Json*>(std::as_const(*this).lookUp(field, value));
  }
  void push_back(Json part) { emplace_back(std::move(part)); }
  Json& emplace_back(Json part = {});
  void insert(const Json* before, Json part);
  template <std::integral I>
  void erase(I index) {
    erase(&at(size_t(index)));
  }
  void erase(const Json* part);

  friend int64_t number(const Json& value);
  friend bool operator==(const Json& a, const Json& b);
  friend std::partial_ordering operator<=>(const Json& a, const Json& b);
  template <std::convertible_to<std::string_view> T>
  friend bool operator==(const Json& a, const T& b) {
    return a == Json(b);
  }
  template <JsonNumber T>
  friend bool operator==(const Json& a, T b) {
    return a == Json(b);
  }
  template <JsonNumber T>
  friend std::partial_ordering operator<=>(const Json& a, T b) {
    return a <=> Json(b);
  }
  friend std::ostream& operator<<(std::ostream& out, const Json& json);
  friend void to_json(nlohmann::json& written, const Json& json);  // called by the library

 private:
  using Parts = std::vector<Json>;
  void set(bool value);
  void set(int64_t value);
  void set(double value);
  Json& field(std::string_view name);
  std::string text() const;
  int64_t within(int64_t least, int64_t most) const;
  double fraction() const;

  // Mutable, so that values can be moved out of an initializer list, whose parts are const. Values of different types
  // sort in this order.
  mutable std::variant<std::monostate, bool, int64_t, double, Fields, Parts, std::string> value_;
};
