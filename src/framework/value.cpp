#include "framework/value.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "framework/number_text.h"
#include "framework/string_utils.h"
#include "platform/core/log.h"
#include "platform/core/whole.h"

namespace {

using Json = nlohmann::json;

constexpr size_t kMaxSize = 1 << 20;  // bytes; a value takes up to a hundred times the text that it is written in
constexpr int kMaxDepth = 64;

const Value& nothing() {
  static const Value none;
  return none;
}

// "high_low", or the id as one number.
Id idFrom(const std::string& text) {
  uint64_t high = 0, low = 0;
  const char* end = text.data() + text.size();
  auto separator = std::from_chars(text.data(), end, high).ptr;
  if (separator == end || *separator != '_') return {high};
  std::from_chars(separator + 1, end, low);
  return {high << 32 | (low & 0xFFFFFFFF)};
}

// Nothing when the text goes too deep.
std::optional<Value> fromJson(const Json& json, int depth) {
  if (depth > kMaxDepth) return {};
  switch (json.type()) {
    case Json::value_t::boolean:
      return json.get<bool>();
    case Json::value_t::string:
      return json.get_ref<const std::string&>();
    case Json::value_t::array: {
      Value::List list;
      for (const Json& item : json) {
        auto value = fromJson(item, depth + 1);
        if (!value) return {};
        list.push_back(std::move(*value));
      }
      return list;
    }
    case Json::value_t::object: {
      Value::Map map;
      for (const auto& [name, item] : json.items()) {
        auto value = fromJson(item, depth + 1);
        if (!value) return {};
        map.emplace(name, std::move(*value));
      }
      return map;
    }
    default:
      // As a number, a long id of an account would lose its last digits: text() writes 14.
      if (json.is_number_integer() && std::abs(json.get<double>()) >= 1e14) return json.dump();
      return json.is_number() ? Value(json.get<double>()) : Value();
  }
}

Json toJson(const Value& value) {
  if (value.is<bool>()) return value.flag();
  if (value.is<std::string>()) return value.text();
  if (value.is<double>()) {
    double n = value.num();
    if (std::abs(n) < 1e15 && n == std::floor(n)) return int64_t(n);
    return n;
  }
  if (value.is<Value::List>()) {
    Json list = Json::array();
    for (const Value& item : value.list()) list.push_back(toJson(item));
    return list;
  }
  if (value.is<Value::Map>()) {
    Json map = Json::object();
    for (const auto& [name, item] : value.map()) map[name] = toJson(item);
    return map;
  }
  return nullptr;
}

// Reads the table-literal text from front to back. `isGood_` becomes false at the first thing that is no literal.
class LiteralReader {
 public:
  explicit LiteralReader(std::string_view text) : text_(text), isGood_(text.size() <= kMaxSize) {}

  Value whole() {
    const std::string_view all = text_;
    const std::string_view first = word();
    if (first != "return") text_ = all;
    Value value = this->value(0);
    skipSpace();
    return isGood_ && text_.empty() ? value : Value();
  }

 private:
  Value value(int depth) {
    skipSpace();
    if (depth > kMaxDepth || text_.empty()) return fail();
    if (take('{')) return table(depth);
    if (text_[0] == '"' || text_[0] == '\'') return string();

    bool minus = take('-');
    skipSpace();
    if (auto number = takeNumber(text_)) return minus ? -*number : *number;
    std::string_view name = word();
    if (minus || !isValue(name)) return fail();
    return name == "nil" ? Value() : Value(name == "true");
  }

  Value table(int depth) {
    std::map<int64_t, Value> numbered;
    Value::Map named;
    int64_t nextPosition = 1;

    while (isGood_ && !take('}')) {
      if (take('[')) {
        Value key = value(depth + 1);
        if (!key || key.isTable() || !take(']') || !take('=')) return fail();
        double n = key.num();
        const bool isWhole = key.is<double>() && std::abs(n) < 1e14 && n == std::floor(n);
        Value& item = isWhole ? numbered[int64_t(n)] : named[key.text()];
        item = value(depth + 1);
      } else if (std::string_view name = takeName(); !name.empty()) {
        named[std::string(name)] = value(depth + 1);
      } else {
        numbered[nextPosition] = value(depth + 1);
        ++nextPosition;
      }
      if (!take(',') && !take(';') && !text_.starts_with('}')) return fail();
    }
    return isGood_ ? listOrMap(std::move(numbered), std::move(named)) : Value();
  }

  // Takes the name of a field and its "=". Empty, and the text as it was, where a value stands by itself.
  std::string_view takeName() {
    const std::string_view before = text_;
    const std::string_view name = word();
    if (!name.empty() && !isValue(name) && take('=')) return name;
    text_ = before;
    return {};
  }

  // A list when the keys are its positions, all of them, though some may hold nil.
  static Value listOrMap(std::map<int64_t, Value> numbered, Value::Map named) {
    std::erase_if(named, [](const auto& field) { return !field.second; });
    while (!numbered.empty() && !numbered.rbegin()->second) numbered.erase(std::prev(numbered.end()));
    bool isList =
        numbered.empty() || (numbered.begin()->first == 1 && numbered.rbegin()->first == int64_t(numbered.size()));

    if (isList && named.empty()) {
      Value::List list;
      for (auto& [position, item] : numbered) list.push_back(std::move(item));
      return list;
    }

    for (auto& [number, item] : numbered)
      if (item) named.emplace(numberText(double(number)), std::move(item));
    return named;
  }

  Value string() {
    char quote = text_[0];
    std::string out;
    size_t i = 1;
    for (; i < text_.size() && text_[i] != quote; ++i) {
      char c = text_[i];
      if (c == '\n') return fail();
      if (c == '\\') {
        ++i;
        if (i == text_.size()) return fail();
        c = text_[i];
        constexpr std::string_view letters = "abfnrtv", controls = "\a\b\f\n\r\t\v";
        if (size_t at = letters.find(c); at != letters.npos) {
          c = controls[at];
        } else if (isDigit(c)) {
          unsigned byte = 0;
          auto end = std::from_chars(&text_[i], text_.data() + std::min(i + 3, text_.size()), byte).ptr;
          if (byte > 255) return fail();
          i = size_t(end - text_.data()) - 1;
          c = char(byte);
        }
      }
      out += c;
    }

    if (i >= text_.size()) return fail();
    text_.remove_prefix(i + 1);
    return out;
  }

  // Takes the next word or character off the text: word() may be empty, take() tells whether it was there.
  std::string_view word() {
    skipSpace();
    size_t end = 0;
    while (end < text_.size() && (isLetter(text_[end]) || (end > 0 && isDigit(text_[end])))) ++end;
    std::string_view word = text_.substr(0, end);
    text_.remove_prefix(end);
    return word;
  }
  bool take(char c) {
    skipSpace();
    if (!text_.starts_with(c)) return false;
    text_.remove_prefix(1);
    return true;
  }
  void skipSpace() { text_.remove_prefix(std::min(text_.find_first_not_of(" \t\n\r\v\f"), text_.size())); }
  Value fail() {
    isGood_ = false;
    return {};
  }
  static bool isValue(std::string_view word) { return word == "nil" || word == "true" || word == "false"; }
  static bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }
  static bool isDigit(char c) { return c >= '0' && c <= '9'; }

  std::string_view text_;
  bool isGood_;
};

void writeQuoted(std::string& out, std::string_view text) {
  out += '"';
  for (char c : text) {
    if (c == '"' || c == '\\' || c == '\n') out += '\\';
    if (c == '\r') {
      out += "\\r";
    } else if (c == '\0') {
      out += "\\000";
    } else {
      out += c;
    }
  }
  out += '"';
}

void write(std::string& out, const Value& value) {
  if (value.is<std::string>()) {
    writeQuoted(out, value.text());
  } else if (value.isTable()) {
    out += "{\n";
    int position = 0;
    for (const Value& item : value.list()) {
      ++position;
      out += "[" + std::to_string(position) + "]=";
      write(out, item);
      out += ",\n";
    }
    for (const auto& [name, item] : value.map()) {
      out += '[';
      writeQuoted(out, name);
      out += "]=";
      write(out, item);
      out += ",\n";
    }
    out += '}';
  } else {
    out += value ? value.text() : "nil";
  }
}

}  // namespace

bool Value::operator==(const Value&) const = default;

double Value::num() const {
  if (auto n = std::get_if<double>(&data_)) return *n;
  if (auto text = std::get_if<std::string>(&data_)) return textNumber(*text).value_or(0);
  return flag();
}

bool Value::flag() const {
  if (auto flag = std::get_if<bool>(&data_)) return *flag;
  return (is<double>() || is<std::string>()) && num() != 0;
}

std::string Value::text() const {
  if (auto text = std::get_if<std::string>(&data_)) return *text;
  if (auto n = std::get_if<double>(&data_)) return numberText(*n);
  if (auto flag = std::get_if<bool>(&data_)) return *flag ? "true" : "false";
  return {};
}

const Value::List& Value::list() const {
  static const List none;
  auto list = std::get_if<List>(&data_);
  return list ? *list : none;
}

const Value::Map& Value::map() const {
  static const Map none;
  auto map = std::get_if<Map>(&data_);
  return map ? *map : none;
}

const Value& Value::operator[](std::string_view name) const {
  auto field = map().find(name);
  return field == map().end() ? nothing() : field->second;
}

const Value& Value::at(size_t position) const { return position < list().size() ? list()[position] : nothing(); }

void Value::read(const Shape& shape, void* out) const {
  switch (shape.kind) {
    case Shape::FLAG:
      *static_cast<bool*>(out) = flag();
      break;
    case Shape::INTEGER:
      shape.set(out, toWhole<int64_t>(num()));
      break;
    case Shape::REAL:
      *static_cast<double*>(out) = num();
      break;
    case Shape::TEXT:
      *static_cast<std::string*>(out) = StringUtils::cutIfEndless(text());
      break;
    case Shape::ID:
      *static_cast<Id*>(out) = is<std::string>() ? idFrom(text()) : Id{uint64_t(toWhole<int64_t>(num()))};
      break;
    case Shape::VALUE:
      *static_cast<Value*>(out) = *this;
      break;
    case Shape::OPTIONAL:
      if (*this) read(shape.element(), shape.add(out));
      break;
    case Shape::LIST:
      for (const Value& item : list()) item.read(shape.element(), shape.add(out));
      break;
    case Shape::RECORD:
      for (size_t i = 0; i < shape.members.size(); ++i) {
        const Shape::Member& member = shape.members[i];
        const Value& from = is<Map>() ? (*this)[member.name] : at(i);
        if (from) from.read(member.shape(), static_cast<char*>(out) + member.offset);
      }
  }
}

Value Value::make(const Shape& shape, const void* from) {
  switch (shape.kind) {
    case Shape::FLAG:
      return *static_cast<const bool*>(from);
    case Shape::INTEGER:
      return shape.get(from);
    case Shape::REAL:
      return *static_cast<const double*>(from);
    case Shape::TEXT:
      return *static_cast<const std::string*>(from);
    case Shape::ID:
      return static_cast<const Id*>(from)->text();
    case Shape::VALUE:
      return *static_cast<const Value*>(from);
    case Shape::OPTIONAL: {
      const void* value = shape.at(from, 0);
      return value ? make(shape.element(), value) : Value();
    }
    case Shape::LIST: {
      List list;
      for (size_t i = 0; const void* item = shape.at(from, i); ++i) list.push_back(make(shape.element(), item));
      return list;
    }
    case Shape::RECORD:
      break;
  }

  Map map;
  for (const Shape::Member& member : shape.members) {
    if (Value value = make(member.shape(), static_cast<const char*>(from) + member.offset))
      map.emplace(member.name, std::move(value));
  }
  return map;
}

Value jsonDecode(std::string_view text) {
  std::optional<Value> value;
  if (text.size() <= kMaxSize) {
    Json json = Json::parse(text, nullptr, false);
    if (!json.is_discarded()) value = fromJson(json, 0);
  }
  if (!value) logger::warn("无法解析的JSON文本：{}字节", text.size());  // not the text: it may be private
  return value.value_or(Value());
}

std::string jsonEncode(const Value& value) {
  return toJson(value).dump(-1, ' ', false, Json::error_handler_t::replace);
}

Value unserialize(std::string_view text) { return LiteralReader(text).whole(); }

std::string serialize(const Value& value) {
  std::string out;
  write(out, value);
  return out;
}

std::string bin2hex(std::string_view bytes) {
  std::string out;
  out.reserve(bytes.size() * 3);
  for (unsigned char byte : bytes) {
    constexpr char digits[] = "0123456789ABCDEF";
    out += digits[byte >> 4];
    out += digits[byte & 15];
    out += ' ';
  }
  return out;
}

std::string hex2bin(std::string_view text) {
  std::string out;
  out.reserve(text.size() / 2);
  while (text.size() >= 2) {
    unsigned byte = 0;
    std::from_chars(text.data(), text.data() + 2, byte, 16);
    out += char(byte);
    text.remove_prefix(text.substr(2).starts_with(' ') ? 3 : 2);
  }
  return out;
}
