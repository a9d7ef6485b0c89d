#include "monkey/nonsense.h"

#include <charconv>

namespace pb = google::protobuf;
using Field = pb::FieldDescriptor;

namespace {

// Numbers that tables, buildings, attributes, items and refusals are known by.
const std::vector<int64_t> kKnownNumbers{0,   1,   2,   3,   5,   8,   9,    10,   12,   17,   22,   26,   42,
                                         49,  60,  101, 102, 104, 106, 109,  110,  114,  126,  201,  202,  205,
                                         206, 301, 401, 402, 407, 409, 1034, 2048, 2051, 3031, 3134, 3191, 3211,
                                         -1,  -2,  -3,  -5,  -8,  -10, 4012, 4062, 4081, 9999, 3600, 7200, 86400};
constexpr int kShortLists = 3;  // the depth from which a record's lists are short
// Far from the ends of their types, as a server's numbers are: the sum of two still fits.
constexpr int64_t kBigNumber = 1'000'000'000;
constexpr int64_t kBiggestNumber = 1LL << 53;
const std::vector<int64_t> kExtremeNumbers{-kBiggestNumber, -kBigNumber,  -1'000'000, -1,
                                           kBigNumber - 1,  kBigNumber,   UINT32_MAX, 4'294'967'298,
                                           kBiggestNumber,  1'772'589'600};
const std::vector<std::string> kTexts{"",
                                      "曹操",
                                      "1",
                                      "-99999999999999999999",
                                      "{\"a\": [1, {\"b\": null}]}",
                                      "[[1, 2, 3], [4]]",
                                      "{1, 2, {3}}",
                                      "%s %d %n {} {0} {:>99999}",
                                      "<font color='#ff0000' size=900>红<img src=x",
                                      "{{\"红\", 20, \"#zz0000\"}, {}}",
                                      "../../etc/hosts",
                                      "甲\n乙\t\r丙\x01",
                                      "👨‍👩‍👧 \u202e\u200b",
                                      "BagModule"};

}  // namespace

int64_t Nonsense::number() {
  size_t kind = below(10);
  if (kind < 6) return oneOf(kKnownNumbers);
  if (kind < 8) return int64_t(below(100));
  return kind < 9 ? oneOf(kExtremeNumbers) : int64_t(random_() % kBigNumber) - int64_t(random_() % kBigNumber);
}

int64_t Nonsense::numberFor(const std::string& field) {
  auto seen = numbers_.find(field);
  if (seen == numbers_.end() || chance(40)) return number();
  return oneOf(seen->second) + (chance(20) ? int64_t(below(3)) - 1 : 0);
}

std::string Nonsense::text() {
  std::string text = oneOf(kTexts);
  if (!chance(3)) return text;
  while (!text.empty() && text.size() < 20'000) text += text;
  return text;
}

Json Nonsense::message(const std::string& type) {
  const pb::Descriptor* found = Schemas::find(type);
  return found ? record(*found, 0) : Json::object();
}

void Nonsense::learn(const Json& message, const std::string& field) {
  constexpr size_t most = 50;  // values of a field
  auto keep = [&](auto& all, const auto& value) {
    if (all.size() < most) {
      all.push_back(value);
    } else {
      all[below(most)] = value;
    }
  };
  if (message.is_object()) {
    for (const auto& [name, value] : message.items()) learn(value, name);
  } else if (message.is_array()) {
    for (const Json& one : message) learn(one, field);
  } else if (message.is_number()) {
    keep(numbers_[field], message.get<int64_t>());
  } else if (message.is_string()) {
    const std::string text = message;
    int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error == std::errc() && end == text.data() + text.size()) keep(numbers_[field], number);
    keep(texts_[field], text);
  }
}

void Nonsense::spoil(const std::string& type, Json& message) {
  if (const pb::Descriptor* found = Schemas::find(type); found && message.is_object()) spoil(*found, message);
}

void Nonsense::spoil(const pb::Descriptor& type, Json& record) {
  if (type.field_count() == 0) return;
  const Field* field = type.field(int(below(size_t(type.field_count()))));
  // Fields that are there are changed most of the time: they tell the client more than those that aren't.
  if (!record.empty() && chance(90)) {
    if (const Field* present =
            type.FindFieldByName(std::next(record.items().begin(), int(below(record.size())))->first))
      field = present;
  }
  Json& place = record[field->name()];
  Json* one = &place;
  if (field->is_repeated()) {
    if (!place.is_array()) place = Json::array();
    size_t at = place.empty() ? 0 : below(place.size());
    size_t kind = below(10);
    if (place.empty() || kind == 0) return place.push_back(value(*field, kShortLists));
    if (kind == 1) return place.clear();
    if (kind == 2) return void(place.erase(at));
    if (kind == 3) return place.push_back(Json(place[at]));
    one = &place[at];
  }
  if (field->cpp_type() == Field::CPPTYPE_MESSAGE && one->is_object() && chance(90)) {
    spoil(*field->message_type(), *one);
  } else if (field->is_repeated() || chance(85)) {
    *one = value(*field, kShortLists);
  } else {
    record.erase(field->name());
  }
}

Json Nonsense::record(const pb::Descriptor& type, int depth) {
  Json record = Json::object();
  for (int i = 0; i < type.field_count(); ++i) {
    const Field& field = *type.field(i);
    if (chance(15)) continue;
    if (!field.is_repeated()) {
      record[field.name()] = value(field, depth);
      continue;
    }
    const bool isLong = chance(2) && depth == 0;
    size_t length = 2000;
    if (!isLong) length = below(depth >= kShortLists ? 2 : 6);
    Json list = Json::array();
    while (list.size() < length) list.push_back(value(field, isLong ? kShortLists : depth));
    record[field.name()] = std::move(list);
  }
  return record;
}

Json Nonsense::value(const Field& field, int depth) {
  constexpr int deepest = 6;
  int64_t n = numberFor(field.name());
  switch (field.cpp_type()) {
    case Field::CPPTYPE_MESSAGE:
      return depth < deepest ? record(*field.message_type(), depth + 1) : Json::object();
    case Field::CPPTYPE_STRING:
      if (field.type() == Field::TYPE_BYTES) return "AAECAwQFBgc=";
      if (auto seen = texts_.find(field.name()); seen != texts_.end() && chance(40)) return oneOf(seen->second);
      return text();
    case Field::CPPTYPE_BOOL:
      return n % 2 != 0;
    case Field::CPPTYPE_ENUM:
      return field.enum_type()->value(int(below(size_t(field.enum_type()->value_count()))))->name();
    case Field::CPPTYPE_INT32:
      return int32_t(n > INT32_MAX || n < INT32_MIN ? n % kBigNumber : n);
    case Field::CPPTYPE_UINT32:
      return uint32_t(n > INT32_MAX || n < 0 ? uint64_t(n) % kBigNumber : uint64_t(n));
    case Field::CPPTYPE_INT64:
      return n;
    case Field::CPPTYPE_UINT64:
      return std::to_string(uint64_t(n));  // as text: Json's numbers are signed, and n may be below 0
    default:
      return chance(5) ? Json(chance(50) ? "NaN" : "-Infinity") : Json(double(n) / 3);
  }
}
