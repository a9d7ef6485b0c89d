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
#include <iterator>
#include <limits>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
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
  struct Field;
  template <class Value>
  class Iterator;
  using iterator = Iterator<Json>;
  using const_iterator = Iterator<const Json>;
  class Fields;

  Json() {}
  Json(std::nullptr_t) {}
  template <JsonNumber T>
  Json(T value) {
    if constexpr (std::is_floating_point_v<T>) {
      type_ = NUMBER;
      isFraction_ = true;
      content_.fraction = double(value);
    } else {
      type_ = std::same_as<T, bool> ? BOOL : NUMBER;
      content_.whole = int64_t(value);
    }
  }
  Json(std::string text);
  Json(std::string_view text);
  Json(const char* text);
  Json(std::initializer_list<Json> parts);  // an object if each is a pair that begins with a text, or else an array
  Json(const RewardItem& reward);           // as messages tell of it
  template <JsonList T>
  Json(const T& values) : Json(ARRAY) {
    for (const auto& value : values) push_back(value);
  }
  Json(const Json& other);
  Json(Json&& other) noexcept { swap(other); }
  ~Json() {
    if (type_ >= OBJECT) release();
  }
  Json& operator=(Json other) noexcept {
    swap(other);
    return *this;
  }
  void swap(Json& other) noexcept {
    std::swap(type_, other.type_);
    std::swap(isFraction_, other.isFraction_);
    std::swap(content_, other.content_);
  }

  // A list of one value is array({value}): with some compilers {value} alone means the value itself.
  static Json array(std::initializer_list<Json> parts = {});
  static Json object() { return Json(OBJECT); }
  static Json parse(const std::string& text);  // may have comments; throws std::invalid_argument
  std::string dump() const;                    // replaces what isn't UTF-8

  bool is_null() const { return type_ == NOTHING; }
  bool is_number() const { return type_ == NUMBER; }
  bool is_string() const { return type_ == TEXT; }
  bool is_object() const { return type_ == OBJECT; }
  bool is_array() const { return type_ == ARRAY; }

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
  operator std::vector<T>() const;

  // ---- an object's values in the order of their names, or those of an array

  size_t size() const;  // 0 for null, 1 for a single value
  bool empty() const { return size() == 0; }
  void clear();
  iterator begin();
  iterator end();
  const_iterator begin() const;
  const_iterator end() const;

  // ---- objects; null becomes one with its first field

  Json& operator[](const char* name) { return field(name); }  // a new field when there is none of that name
  Json& operator[](std::string_view name) { return field(name); }
  const Json& operator[](const char* name) const { return at(name); }
  const Json& operator[](std::string_view name) const { return at(name); }
  Json& fieldAt(std::string_view path);  // the same deeper down: "actorInfo/name"
  const Json& at(std::string_view name) const;
  Json& at(std::string_view name) { return const_cast<Json&>(std::as_const(*this).at(name)); }
  const Json* lookUp(std::string_view name) const;  // null: there is none
  bool contains(std::string_view name) const { return lookUp(name); }
  template <class T>
  T value(std::string_view name, const T& otherwise) const {
    const Json* found = lookUp(name);
    return found ? T(*found) : otherwise;
  }
  std::string value(std::string_view name, const char* otherwise) const;
  iterator find(std::string_view name);
  const_iterator find(std::string_view name) const;
  void update(const Json& fields);
  size_t erase(std::string_view name);
  Fields items() const;  // for (const auto& [name, value] : json.items())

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
  void push_back(Json part) { emplace_back(std::move(part)); }
  Json& emplace_back(Json part = {});
  void insert(const_iterator before, Json part);
  void insert(const_iterator before, const_iterator first, const_iterator last);
  void erase(size_t index);
  iterator erase(const_iterator place);  // also of an object
  iterator erase(const_iterator first, const_iterator last);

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

 private:
  enum Type : uint8_t { NOTHING, BOOL, NUMBER, OBJECT, ARRAY, TEXT };  // values of different types sort in this order
  explicit Json(Type type);
  void release();
  void become(Type type);
  Json& field(std::string_view name);
  std::string text() const;
  int64_t within(int64_t least, int64_t most) const;
  double fraction() const;
  void write(std::string& out) const;

  // Mutable, so that values can be moved out of an initializer list, whose parts are const.
  mutable Type type_ = NOTHING;
  mutable bool isFraction_ = false;
  mutable union {
    int64_t whole = 0;
    double fraction;
    std::string* text;
    std::vector<Field*>* fields;  // in the order of their names; each stays where it is when others come and go
    std::vector<Json>* parts;
  } content_;
};

struct Json::Field {
  const std::string name;
  Json value = {};
};

template <class Value>
class Json::Iterator {
 public:
  using iterator_category = std::random_access_iterator_tag;
  using value_type = Json;
  using difference_type = std::ptrdiff_t;
  using pointer = Value*;
  using reference = Value&;

  Iterator() {}
  explicit Iterator(Value* part) : part_(part) {}
  explicit Iterator(Field* const* field) : field_(field) {}
  operator Iterator<const Json>() const { return field_ ? Iterator<const Json>(field_) : Iterator<const Json>(part_); }

  Value& operator*() const { return field_ ? (*field_)->value : *part_; }
  Value* operator->() const { return &**this; }
  Value& operator[](std::ptrdiff_t by) const { return *(*this + by); }
  const std::string& key() const { return (*field_)->name; }

  Iterator& operator+=(std::ptrdiff_t by) {
    if (field_) {
      field_ += by;
    } else {
      part_ += by;
    }
    return *this;
  }
  Iterator& operator-=(std::ptrdiff_t by) { return *this += -by; }
  Iterator& operator++() { return *this += 1; }
  Iterator& operator--() { return *this += -1; }
  Iterator operator++(int) {
    Iterator before = *this;
    ++*this;
    return before;
  }
  Iterator operator--(int) {
    Iterator before = *this;
    --*this;
    return before;
  }
  friend Iterator operator+(Iterator at, std::ptrdiff_t by) { return at += by; }
  friend Iterator operator+(std::ptrdiff_t by, Iterator at) { return at += by; }
  friend Iterator operator-(Iterator at, std::ptrdiff_t by) { return at += -by; }
  friend std::ptrdiff_t operator-(Iterator a, Iterator b) { return a.field_ ? a.field_ - b.field_ : a.part_ - b.part_; }
  friend bool operator==(Iterator a, Iterator b) = default;
  friend auto operator<=>(Iterator a, Iterator b) = default;

 private:
  Value* part_ = nullptr;
  Field* const* field_ = nullptr;
};

template <class T>
Json::operator std::vector<T>() const {
  return std::vector<T>(begin(), end());
}

class Json::Fields {
 public:
  struct Place {
    using value_type = Field;
    using difference_type = std::ptrdiff_t;
    Field* const* at = nullptr;
    Field& operator*() const { return **at; }
    Place& operator++() {
      ++at;
      return *this;
    }
    Place operator++(int) { return {at++}; }
    bool operator==(const Place&) const = default;
  };
  Fields(Field* const* first, Field* const* last) : first_{first}, last_{last} {}
  Place begin() const { return first_; }
  Place end() const { return last_; }

 private:
  Place first_, last_;
};
