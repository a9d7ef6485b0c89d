#include "server/json.h"

#include <algorithm>
#include <charconv>
#include <nlohmann/json.hpp>
#include <ostream>
#include <stdexcept>

namespace {

[[noreturn]] void misused(const std::string& what) { throw std::logic_error("JSON: " + what); }

// Builds the values while the text is read.
class Builder : public nlohmann::json_sax<nlohmann::json> {
 public:
  bool null() override { return add(nullptr); }
  bool boolean(bool value) override { return add(value); }
  bool number_integer(int64_t value) override { return add(value); }
  bool number_unsigned(uint64_t value) override { return add(std::min(value, uint64_t(INT64_MAX))); }
  bool number_float(double value, const std::string&) override { return add(value); }
  bool string(std::string& text) override { return add(std::move(text)); }
  bool binary(binary_t&) override { return false; }
  bool start_object(size_t) override { return open(Json::object()); }
  bool start_array(size_t) override { return open(Json::array()); }
  bool key(std::string& name) override {
    name_ = std::move(name);
    return true;
  }
  bool end_object() override {
    open_.pop_back();
    return true;
  }
  bool end_array() override {
    open_.pop_back();
    return true;
  }
  bool parse_error(size_t, const std::string&, const nlohmann::detail::exception& wrong) override {
    throw std::invalid_argument(wrong.what());
  }
  Json whole;

 private:
  Json& nextPlace() {  // where the value that is read next belongs
    if (open_.empty()) return whole;
    return open_.back()->is_object() ? (*open_.back())[name_] : open_.back()->emplace_back();
  }
  bool add(Json value) {
    nextPlace() = std::move(value);
    return true;
  }
  bool open(Json value) {
    Json& opened = nextPlace();
    opened = std::move(value);
    open_.push_back(&opened);
    return true;
  }

  std::vector<Json*> open_;
  std::string name_;
};

}  // namespace

Json::Json(Type type) { become(type); }
Json::Json(std::string text) : Json(TEXT) { *content_.text = std::move(text); }
Json::Json(std::string_view text) : Json(std::string(text)) {}
Json::Json(const char* text) : Json(std::string(text)) {}

Json::Json(const Json& other) : type_(other.type_), isFraction_(other.isFraction_), content_(other.content_) {
  if (type_ == TEXT) content_.text = new std::string(*content_.text);
  if (type_ == ARRAY) content_.parts = new std::vector(*content_.parts);
  if (type_ != OBJECT) return;
  content_.fields = new std::vector(*content_.fields);
  for (Field*& field : *content_.fields) field = new Field(*field);
}

Json::Json(std::initializer_list<Json> parts) {
  const bool isObject = std::ranges::all_of(
      parts, [](const Json& part) { return part.is_array() && part.size() == 2 && part.front().is_string(); });
  if (!isObject) {
    *this = array(parts);
    return;
  }
  become(OBJECT);
  for (const Json& part : parts) {
    std::vector<Json>& pair = *part.content_.parts;
    field(*pair[0].content_.text) = std::move(pair[1]);
  }
}

Json Json::array(std::initializer_list<Json> parts) {
  Json all(ARRAY);
  all.content_.parts->reserve(parts.size());
  for (const Json& part : parts) {
    Json& taken = all.content_.parts->emplace_back();
    std::swap(taken.type_, part.type_);
    std::swap(taken.isFraction_, part.isFraction_);
    std::swap(taken.content_, part.content_);
  }
  return all;
}

void Json::become(Type type) {
  if (type == TEXT) content_.text = new std::string;
  if (type == ARRAY) content_.parts = new std::vector<Json>;
  if (type == OBJECT) content_.fields = new std::vector<Field*>;
  type_ = type;
}

void Json::release() {
  if (type_ == TEXT) delete content_.text;
  if (type_ == ARRAY) delete content_.parts;
  if (type_ != OBJECT) return;
  for (Field* field : *content_.fields) delete field;
  delete content_.fields;
}

// ---- one value

int64_t number(const Json& value) {
  if (value.type_ == Json::TEXT) {
    const std::string& text = *value.content_.text;
    int64_t number = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    if (read.ec != std::errc::result_out_of_range) return number;
    return text.starts_with('-') ? INT64_MIN : INT64_MAX;
  }
  if (value.type_ != Json::NUMBER && value.type_ != Json::BOOL) misused("no number: " + value.dump());
  if (!value.isFraction_) return value.content_.whole;
  const double fraction = value.content_.fraction;
  if (fraction > double(INT64_MIN) && fraction < double(INT64_MAX)) return int64_t(fraction);
  return fraction < 0 ? INT64_MIN : INT64_MAX;
}

int64_t Json::within(int64_t least, int64_t most) const { return std::clamp(number(*this), least, most); }
double Json::fraction() const { return isFraction_ ? content_.fraction : double(number(*this)); }

std::string Json::text() const {
  if (type_ == NUMBER) return dump();
  if (type_ != TEXT) misused("no text: " + dump());
  return *content_.text;
}

// ---- many

size_t Json::size() const {
  if (type_ == OBJECT) return content_.fields->size();
  if (type_ == ARRAY) return content_.parts->size();
  return type_ == NOTHING ? 0 : 1;
}

void Json::clear() {
  const Type type = type_;
  *this = type == NOTHING ? Json() : Json(type);
}

Json::const_iterator Json::begin() const {
  if (type_ == OBJECT) return const_iterator(content_.fields->data());
  return type_ == ARRAY ? const_iterator(content_.parts->data()) : const_iterator();
}

Json::const_iterator Json::end() const {
  return type_ == OBJECT || type_ == ARRAY ? begin() + std::ptrdiff_t(size()) : begin();
}

Json::iterator Json::begin() {
  if (type_ == OBJECT) return iterator(content_.fields->data());
  return type_ == ARRAY ? iterator(content_.parts->data()) : iterator();
}

Json::iterator Json::end() { return begin() + (std::as_const(*this).end() - std::as_const(*this).begin()); }

// ---- objects

Json& Json::field(std::string_view name) {
  if (type_ == NOTHING) become(OBJECT);
  if (type_ != OBJECT) misused("no object with " + std::string(name) + ": " + dump());
  std::vector<Field*>& fields = *content_.fields;
  auto place = std::ranges::lower_bound(fields, name, {}, &Field::name);
  if (place == fields.end() || (*place)->name != name) place = fields.insert(place, new Field{std::string(name)});
  return (*place)->value;
}

Json& Json::fieldAt(std::string_view path) {
  const size_t slash = path.find('/');
  Json& first = field(path.substr(0, slash));
  return slash == path.npos ? first : first.fieldAt(path.substr(slash + 1));
}

Json::const_iterator Json::find(std::string_view name) const {
  if (type_ != OBJECT) return end();
  auto place = std::ranges::lower_bound(*content_.fields, name, {}, &Field::name);
  const bool isThere = place != content_.fields->end() && (*place)->name == name;
  return isThere ? begin() + (place - content_.fields->begin()) : end();
}

Json::iterator Json::find(std::string_view name) {
  return begin() + (std::as_const(*this).find(name) - std::as_const(*this).begin());
}

const Json* Json::lookUp(std::string_view name) const {
  auto found = find(name);
  return found == end() ? nullptr : &*found;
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

size_t Json::erase(std::string_view name) {
  auto found = find(name);
  if (found == end()) return 0;
  erase(found);
  return 1;
}

Json::Fields Json::items() const {
  if (type_ == NOTHING) return {nullptr, nullptr};
  if (type_ != OBJECT) misused("no object: " + dump());
  return {content_.fields->data(), content_.fields->data() + size()};
}

// ---- arrays

const Json& Json::at(size_t index) const {
  if (type_ != ARRAY || index >= size()) misused("no part " + std::to_string(index) + " in " + dump());
  return (*content_.parts)[index];
}

Json& Json::emplace_back(Json part) {
  if (type_ == NOTHING) become(ARRAY);
  if (type_ != ARRAY) misused("no array: " + dump());
  return content_.parts->emplace_back(std::move(part));
}

void Json::insert(const_iterator before, Json part) {
  const std::ptrdiff_t place = before - std::as_const(*this).begin();
  push_back(std::move(part));
  std::rotate(content_.parts->begin() + place, content_.parts->end() - 1, content_.parts->end());
}

void Json::insert(const_iterator before, const_iterator first, const_iterator last) {
  const std::ptrdiff_t place = before - std::as_const(*this).begin();
  const std::vector<Json> parts(first, last);
  if (type_ == NOTHING) become(ARRAY);
  if (type_ != ARRAY) misused("no array: " + dump());
  content_.parts->insert(content_.parts->begin() + place, parts.begin(), parts.end());
}

void Json::erase(size_t index) {
  at(index);  // throws if there is none
  erase(begin() + std::ptrdiff_t(index));
}

Json::iterator Json::erase(const_iterator place) { return erase(place, place + 1); }

Json::iterator Json::erase(const_iterator first, const_iterator last) {
  const std::ptrdiff_t from = first - std::as_const(*this).begin();
  const std::ptrdiff_t to = last - std::as_const(*this).begin();
  if (type_ == ARRAY) content_.parts->erase(content_.parts->begin() + from, content_.parts->begin() + to);
  if (type_ == OBJECT) {
    auto& fields = *content_.fields;
    std::for_each(fields.begin() + from, fields.begin() + to, [](Field* field) { delete field; });
    fields.erase(fields.begin() + from, fields.begin() + to);
  }
  return begin() + from;
}

// ---- in order, and as text

bool operator==(const Json& a, const Json& b) { return (a <=> b) == 0; }

std::partial_ordering operator<=>(const Json& a, const Json& b) {
  if (a.type_ != b.type_) return a.type_ <=> b.type_;
  if (a.type_ == Json::NOTHING) return std::partial_ordering::equivalent;
  if (a.type_ == Json::TEXT) return *a.content_.text <=> *b.content_.text;
  if (a.type_ < Json::OBJECT)
    return a.isFraction_ || b.isFraction_ ? a.fraction() <=> b.fraction() : a.content_.whole <=> b.content_.whole;
  if (a.type_ == Json::ARRAY) return *a.content_.parts <=> *b.content_.parts;
  return std::lexicographical_compare_three_way(
      a.content_.fields->begin(), a.content_.fields->end(), b.content_.fields->begin(), b.content_.fields->end(),
      [](const Json::Field* left, const Json::Field* right) -> std::partial_ordering {
        if (left->name != right->name) return left->name <=> right->name;
        return left->value <=> right->value;
      });
}

Json Json::parse(const std::string& text) {
  Builder builder;
  constexpr bool isWhole = true, mayHaveComments = true;  // whole: nothing follows the value
  nlohmann::json::sax_parse(text, &builder, nlohmann::json::input_format_t::json, isWhole, mayHaveComments);
  return std::move(builder.whole);
}

void Json::write(std::string& out) const {
  constexpr int onOneLine = -1;
  auto writeText = [&out](const std::string& text) {
    out += nlohmann::json(text).dump(onOneLine, ' ', false, nlohmann::json::error_handler_t::replace);
  };
  const char* comma = "";
  switch (type_) {
    case NOTHING:
      out += "null";
      break;
    case BOOL:
      out += content_.whole ? "true" : "false";
      break;
    case NUMBER:
      out += isFraction_ ? nlohmann::json(content_.fraction).dump() : std::to_string(content_.whole);
      break;
    case TEXT:
      writeText(*content_.text);
      break;
    case ARRAY:
      out += '[';
      for (const Json& part : *content_.parts) {
        out += std::exchange(comma, ",");
        part.write(out);
      }
      out += ']';
      break;
    case OBJECT:
      out += '{';
      for (const Field* field : *content_.fields) {
        out += std::exchange(comma, ",");
        writeText(field->name);
        out += ':';
        field->value.write(out);
      }
      out += '}';
  }
}

std::string Json::dump() const {
  std::string out;
  write(out);
  return out;
}

std::ostream& operator<<(std::ostream& out, const Json& json) { return out << json.dump(); }
