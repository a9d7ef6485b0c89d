#include "monkey/nonsense.h"

namespace pb = google::protobuf;
using Field = pb::FieldDescriptor;

namespace {

// What tables, buildings, attributes, items and refusals are known by.
const std::vector<int64_t> known{0,   1,   2,   3,   5,   8,   9,    10,   12,   17,   22,   26,   42,
                                 49,  60,  101, 102, 104, 106, 109,  110,  114,  126,  201,  202,  205,
                                 206, 301, 401, 402, 407, 409, 1034, 2048, 2051, 3031, 3134, 3191, 3211,
                                 -1,  -2,  -3,  -5,  -8,  -10, 4012, 4062, 4081, 9999, 3600, 7200, 86400};
const std::vector<int64_t> extremes{INT64_MIN, INT32_MIN,  -1'000'000,    -1,        INT32_MAX - 1,
                                    INT32_MAX, UINT32_MAX, 4'294'967'298, INT64_MAX, 1'772'589'600};
const std::vector<std::string> texts{"",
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
  if (kind < 6) return oneOf(known);
  if (kind < 8) return int64_t(below(100));
  return kind < 9 ? oneOf(extremes) : int64_t(random_()) - int64_t(random_());
}

std::string Nonsense::text() {
  std::string text = oneOf(texts);
  if (!chance(3)) return text;
  while (!text.empty() && text.size() < 20'000) text += text;
  return text;
}

Json Nonsense::message(const std::string& type) {
  const pb::Descriptor* found = Schemas::find(type);
  return found ? record(*found, 0) : Json::object();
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
    size_t length = chance(2) && depth == 0 ? 2000 : depth > 2 ? below(2) : below(6);
    Json list = Json::array();
    while (list.size() < length) list.push_back(value(field, length > 10 ? 3 : depth));
    record[field.name()] = std::move(list);
  }
  return record;
}

Json Nonsense::value(const Field& field, int depth) {
  constexpr int deepest = 6;
  int64_t n = number();
  switch (field.cpp_type()) {
    case Field::CPPTYPE_MESSAGE:
      return depth < deepest ? record(*field.message_type(), depth + 1) : Json::object();
    case Field::CPPTYPE_STRING:
      return field.type() == Field::TYPE_BYTES ? "AAECAwQFBgc=" : text();
    case Field::CPPTYPE_BOOL:
      return n % 2 != 0;
    case Field::CPPTYPE_ENUM:
      return field.enum_type()->value(int(below(size_t(field.enum_type()->value_count()))))->name();
    case Field::CPPTYPE_INT32:
      return int32_t(n);
    case Field::CPPTYPE_UINT32:
      return uint32_t(n);
    case Field::CPPTYPE_INT64:
      return n;
    case Field::CPPTYPE_UINT64:
      return uint64_t(n);
    default:
      return chance(5) ? Json(chance(50) ? "NaN" : "-Infinity") : Json(double(n) / 3);
  }
}
