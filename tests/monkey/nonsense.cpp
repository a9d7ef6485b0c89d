#include "monkey/nonsense.h"

#include <charconv>

namespace {

// Numbers that tables, buildings, attributes, items and refusals are known by.
const std::vector<int64_t> kKnownNumbers{0,   1,   2,   3,   5,   8,   9,    10,   12,   17,   22,   26,   42,
                                         49,  60,  101, 102, 104, 106, 109,  110,  114,  126,  201,  202,  205,
                                         206, 301, 401, 402, 407, 409, 1034, 2048, 2051, 3031, 3134, 3191, 3211,
                                         -1,  -2,  -3,  -5,  -8,  -10, 4012, 4062, 4081, 9999, 3600, 7200, 86400};
// Depths of a record: how many others it lies within.
constexpr int kShortLists = 3;  // from here on lists are short
constexpr int kDeepest = 6;     // records that lie deeper are empty

// Far from the ends of their types, as a server's numbers are: the sum of two still fits.
constexpr int64_t kBigNumber = 1'000'000'000;
constexpr int64_t kBiggestNumber = 1LL << 53;
const std::vector<int64_t> kExtremeNumbers{-kBiggestNumber, -kBigNumber, -1'000'000, -1,
                                           kBigNumber - 1,  kBigNumber,  UINT32_MAX, 4'294'967'298,
                                           kBiggestNumber,  kStartTime};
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
  const size_t kind = below(10);
  if (kind < 6) return oneOf(kKnownNumbers);
  if (kind < 8) return int64_t(below(100));
  return kind < 9 ? oneOf(kExtremeNumbers) : int64_t(random_() % kBigNumber) - int64_t(random_() % kBigNumber);
}

int64_t Nonsense::numberFor(const std::string& field) {
  auto learned = numbers_.find(field);
  if (learned == numbers_.end() || chance(40)) return number();
  return oneOf(learned->second) + (chance(20) ? int64_t(below(3)) - 1 : 0);
}

std::string Nonsense::text() {
  constexpr size_t enormous = 20'000;  // bytes
  std::string text = oneOf(kTexts);
  if (!chance(3)) return text;
  while (!text.empty() && text.size() < enormous) text += text;
  return text;
}

// ---- new messages

Json Nonsense::message(const std::string& type) {
  const Type* found = Schemas::find(type);
  return found ? record(*found, 0) : Json::object();
}

Json Nonsense::record(const Type& type, int depth) {
  Json record = Json::object();
  for (int i = 0; i < type.field_count(); ++i) {
    const Field& field = *type.field(i);
    const bool isMissing = chance(15);
    if (!isMissing) record[field.name()] = field.is_repeated() ? list(field, depth) : value(field, depth);
  }
  return record;
}

Json Nonsense::list(const Field& field, int depth) {
  const bool isLong = chance(2) && depth == 0;
  size_t length = 2000;
  if (!isLong) length = below(depth >= kShortLists ? 2 : 6);

  Json list = Json::array();
  while (list.size() < length) list.push_back(value(field, isLong ? kShortLists : depth));
  return list;
}

Json Nonsense::value(const Field& field, int depth) {
  const int64_t number = numberFor(field.name());
  switch (field.cpp_type()) {
    case Field::CPPTYPE_MESSAGE:
      return depth < kDeepest ? record(*field.message_type(), depth + 1) : Json::object();
    case Field::CPPTYPE_STRING:
      if (field.type() == Field::TYPE_BYTES) return "AAECAwQFBgc=";
      if (auto learned = texts_.find(field.name()); learned != texts_.end() && chance(40))
        return oneOf(learned->second);
      return text();
    case Field::CPPTYPE_BOOL:
      return number % 2 != 0;
    case Field::CPPTYPE_ENUM:
      return field.enum_type()->value(int(below(size_t(field.enum_type()->value_count()))))->name();
    case Field::CPPTYPE_INT32:
      return int32_t(number > INT32_MAX || number < INT32_MIN ? number % kBigNumber : number);
    case Field::CPPTYPE_UINT32:
      return uint32_t(number > INT32_MAX || number < 0 ? uint64_t(number) % kBigNumber : uint64_t(number));
    case Field::CPPTYPE_INT64:
      return number;
    case Field::CPPTYPE_UINT64:
      return std::to_string(uint64_t(number));  // as text: Json's numbers are signed, and this one may be below 0
    default:
      return chance(5) ? Json(chance(50) ? "NaN" : "-Infinity") : Json(double(number) / 3);
  }
}

// ---- messages of a sound server

void Nonsense::learn(const Json& message, const std::string& field) {
  constexpr size_t most = 50;  // values of a field
  auto keep = [&](auto& values, const auto& value) {
    if (values.size() < most) {
      values.push_back(value);
    } else {
      values[below(most)] = value;
    }
  };

  if (message.is_object()) {
    for (const auto& [name, value] : message.items()) learn(value, name);
  } else if (message.is_array()) {
    for (const Json& element : message) learn(element, field);
  } else if (message.is_number()) {
    keep(numbers_[field], message.get<int64_t>());
  } else if (message.is_string()) {
    const std::string text = message;
    const char* textEnd = text.data() + text.size();
    int64_t number = 0;
    const auto [numberEnd, error] = std::from_chars(text.data(), textEnd, number);
    if (error == std::errc() && numberEnd == textEnd) keep(numbers_[field], number);
    keep(texts_[field], text);
  }
}

void Nonsense::spoil(const std::string& type, Json& message) {
  if (const Type* found = Schemas::find(type); found && message.is_object()) spoilRecord(*found, message);
}

void Nonsense::spoilRecord(const Type& type, Json& record) {
  if (type.field_count() == 0) return;
  const Field& field = fieldToSpoil(type, record);

  Json* spoiled = &record[field.name()];
  if (field.is_repeated()) {
    Json& list = *spoiled;
    if (!list.is_array()) list = Json::array();
    const size_t index = list.empty() ? 0 : below(list.size());
    const size_t kind = below(10);
    if (list.empty() || kind == 0) return list.push_back(value(field, kShortLists));
    if (kind == 1) return list.clear();
    if (kind == 2) return void(list.erase(index));
    if (kind == 3) return list.push_back(Json(list[index]));
    spoiled = &list[index];
  }

  if (field.cpp_type() == Field::CPPTYPE_MESSAGE && spoiled->is_object() && chance(90)) {
    spoilRecord(*field.message_type(), *spoiled);
  } else if (field.is_repeated() || chance(85)) {
    *spoiled = value(field, kShortLists);
  } else {
    record.erase(field.name());
  }
}

// Mostly one that the record has: a change there tells the client more than a field that is new.
const Nonsense::Field& Nonsense::fieldToSpoil(const Type& type, const Json& record) {
  const Field* any = type.field(int(below(size_t(type.field_count()))));
  if (record.empty() || !chance(90)) return *any;

  const std::string name = std::next(record.items().begin(), int(below(record.size())))->first;
  const Field* present = type.FindFieldByName(name);
  return present ? *present : *any;
}
