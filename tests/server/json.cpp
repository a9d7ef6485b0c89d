#include "server/json.h"

#include <algorithm>
#include <charconv>
#include <nlohmann/json.hpp>
#include <ostream>
#include <stdexcept>

namespace {

[[noreturn]] void misused(const std::string& what) { throw std::logic_error("JSON: " + what); }

Json from(const nlohmann::json& value) {
  if (value.is_boolean()) return value.get<bool>();
  if (value.is_number_float()) return value.get<double>();
  if (value.is_number_unsigned()) return std::min(value.get<uint64_t>(), uint64_t(INT64_MAX));
  if (value.is_number()) return value.get<int64_t>();
  if (value.is_string()) return value.get_ref<const std::string&>();
  if (value.is_null()) return {};

  Json all = value.is_array() ? Json::array() : Json::object();
  for (const auto& [name, part] : value.items()) {
    Json& place = value.is_array() ? all.emplace_back() : all[name];
    place = from(part);
  }
  return all;
}

}  // namespace

Json::Json() = default;
Json::Json(std::string text) : value_(std::move(text)) {}
Json::Json(std::string_view text) : Json(std::string(text)) {}
Json::Json(const char* text) : Json(std::string(text)) {}
Json::Json(const Json& other) = default;
Json::Json(Json&& other) noexcept = default;
Json::~Json() = default;

Json::Json(std::initializer_list<Json> parts) {
  const bool isObject = std::ranges::all_of(
      parts, [](const Json& part) { return part.is_array() && part.size() == 2 && part.front().is_string(); });
  if (!isObject) {
    *this = array(parts);
    return;
  }

  Fields& fields = value_.emplace<Fields>();
  for (const Json& part : parts) {
    Parts& pair = std::get<Parts>(part.value_);
    fields[std::get<std::string>(pair[0].value_)] = std::move(pair[1]);
  }
}

Json& Json::operator=(Json other) noexcept {
  value_ = std::move(other.value_);
  return *this;
}

Json Json::array(std::initializer_list<Json> parts) {
  Json all;
  Parts& taken = all.value_.emplace<Parts>();
  taken.reserve(parts.size());
  for (const Json& part : parts) taken.emplace_back().value_ = std::move(part.value_);
  return all;
}

Json Json::object() {
  Json none;
  none.value_.emplace<Fields>();
  return none;
}

bool Json::is_null() const { return std::holds_alternative<std::monostate>(value_); }
bool Json::is_number() const {
  return std::holds_alternative<int64_t>(value_) || std::holds_alternative<double>(value_);
}
bool Json::is_string() const { return std::holds_alternative<std::string>(value_); }
bool Json::is_object() const { return std::holds_alternative<Fields>(value_); }
bool Json::is_array() const { return std::holds_alternative<Parts>(value_); }

// ---- one value

void Json::set(bool value) { value_ = value; }
void Json::set(int64_t value) { value_ = value; }
void Json::set(double value) { value_ = value; }

int64_t number(const Json& value) {
  if (const auto* whole = std::get_if<int64_t>(&value.value_)) return *whole;
  if (const auto* is = std::get_if<bool>(&value.value_)) return *is;
  if (const auto* text = std::get_if<std::string>(&value.value_)) {
    int64_t number = 0;
    const auto read = std::from_chars(text->data(), text->data() + text->size(), number);
    if (read.ec != std::errc::result_out_of_range) return number;
    return text->starts_with('-') ? INT64_MIN : INT64_MAX;
  }

  const auto* fraction = std::get_if<double>(&value.value_);
  if (!fraction) misused("no number: " + value.dump());
  if (*fraction > double(INT64_MIN) && *fraction < double(INT64_MAX)) return int64_t(*fraction);
  return *fraction < 0 ? INT64_MIN : INT64_MAX;
}

int64_t Json::within(int64_t least, int64_t most) const { return std::clamp(number(*this), least, most); }

double Json::fraction() const {
  const auto* fraction = std::get_if<double>(&value_);
  return fraction ? *fraction : double(number(*this));
}

std::string Json::text() const {
  if (is_number()) return dump();
  if (!is_string()) misused("no text: " + dump());
  return std::get<std::string>(value_);
}

// ---- objects and arrays

size_t Json::size() const {
  if (const auto* fields = std::get_if<Fields>(&value_)) return fields->size();
  if (const auto* parts = std::get_if<Parts>(&value_)) return parts->size();
  return is_null() ? 0 : 1;
}

void Json::clear() {
  if (is_object()) {
    *this = object();
  } else if (is_array()) {
    *this = array();
  }
}

// ---- objects

Json& Json::field(std::string_view name) {
  if (is_null()) value_.emplace<Fields>();
  auto* fields = std::get_if<Fields>(&value_);
  if (!fields) misused("no object with " + std::string(name) + ": " + dump());
  auto found = fields->find(name);
  return found == fields->end() ? (*fields)[std::string(name)] : found->second;
}

Json& Json::fieldAt(std::string_view path) {
  const size_t slash = path.find('/');
  Json& first = field(path.substr(0, slash));
  return slash == path.npos ? first : first.fieldAt(path.substr(slash + 1));
}

const Json* Json::lookUp(std::string_view name) const {
  const auto* fields = std::get_if<Fields>(&value_);
  if (!fields) return nullptr;
  auto found = fields->find(name);
  return found == fields->end() ? nullptr : &found->second;
}

const Json& Json::at(std::string_view name) const {
  const Json* found = lookUp(name);
  if (!found) misused("no field " + std::string(name) + " in " + dump());
  return *found;
}

std::string Json::value(std::string_view name, const char* otherwise) const {
  return value<std::string>(name, otherwise);
}

void Json::update(const Json& fields) {
  for (const auto& [name, value] : fields.items()) field(name) = value;
}

void Json::erase(std::string_view name) {
  auto* fields = std::get_if<Fields>(&value_);
  if (!fields) return;
  if (auto found = fields->find(name); found != fields->end()) fields->erase(found);
}

const Json::Fields& Json::items() const {
  static const Fields none;
  if (is_null()) return none;
  if (!is_object()) misused("no object: " + dump());
  return std::get<Fields>(value_);
}

// ---- arrays

const Json* Json::begin() const {
  if (is_null()) return nullptr;
  if (!is_array()) misused("no array: " + dump());
  return std::get<Parts>(value_).data();
}

const Json& Json::at(size_t index) const {
  if (!is_array() || index >= size()) misused("no part " + std::to_string(index) + " in " + dump());
  return std::get<Parts>(value_)[index];
}

const Json* Json::lookUp(std::string_view field, const Json& value) const {
  for (const Json& record : *this)
    if (const Json* own = record.lookUp(field); own && *own == value) return &record;
  return nullptr;
}

Json& Json::emplace_back(Json part) {
  if (is_null()) value_.emplace<Parts>();
  if (!is_array()) misused("no array: " + dump());
  return std::get<Parts>(value_).emplace_back(std::move(part));
}

void Json::insert(const Json* before, Json part) {
  const auto place = before - begin();
  push_back(std::move(part));
  std::rotate(begin() + place, end() - 1, end());
}

void Json::erase(const Json* part) {
  Parts& parts = std::get<Parts>(value_);
  parts.erase(parts.begin() + (part - parts.data()));
}

// ---- in order, and as text

bool operator==(const Json& a, const Json& b) { return (a <=> b) == 0; }

std::partial_ordering operator<=>(const Json& a, const Json& b) {
  if (a.is_number() && b.is_number() && a.value_.index() != b.value_.index()) return a.fraction() <=> b.fraction();
  return a.value_ <=> b.value_;
}

Json Json::parse(const std::string& text) try {
  constexpr bool mayThrow = true, mayHaveComments = true;
  return from(nlohmann::json::parse(text, nullptr, mayThrow, mayHaveComments));
} catch (const nlohmann::json::exception& wrong) {  // also a number that is too large
  throw std::invalid_argument(wrong.what());
}

void to_json(nlohmann::json& written, const Json& json) {
  auto write = [&written](const auto& value) {
    if constexpr (!std::same_as<decltype(value), const std::monostate&>) written = value;
  };
  std::visit(write, json.value_);
}

std::string Json::dump() const {
  constexpr int onOneLine = -1;
  return nlohmann::json(*this).dump(onOneLine, ' ', false, nlohmann::json::error_handler_t::replace);
}

std::ostream& operator<<(std::ostream& out, const Json& json) { return out << json.dump(); }
