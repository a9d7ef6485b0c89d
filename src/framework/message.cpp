#include "framework/message.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <google/protobuf/wire_format.h>

#include <climits>

#include "framework/string_utils.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "platform/core/whole.h"

// The library can read types that it learns while running, but builds an object for every record and looks up every
// field by name: ten times the work of reading straight into the structs, which would slow down each login.

namespace pb = google::protobuf;

namespace {

using Field = pb::FieldDescriptor;
using Input = pb::io::CodedInputStream;
using Output = pb::io::CodedOutputStream;
using Wire = pb::internal::WireFormatLite;

struct Plan;

// Fields with the same number that lie side by side, such as the elements of a list.
struct Part {
  int fieldNumber;
  int begin, end;  // where their bytes begin and end in the message
};

// Where a field of a message goes in a struct.
struct Slot {
  const Field* field;
  size_t offset;
  const Shape* container;       // LIST, OPTIONAL or null
  const Shape* value;           // what the container holds, or the member itself
  const Plan* plan;             // how a RECORD's own fields are read, or null
  bool isProse = false;         // a text that may have several lines (kProse)
  bool mayBeRecording = false;  // a chat line: words, or a voice message as a long text
};

// How a struct and a message type go together, worked out once for each pair.
struct Plan {
  std::vector<Slot> slots;    // by field number
  std::string defaults = {};  // a record of default values, read before each real one

  const Slot* find(int number) const {
    auto slot = std::lower_bound(slots.begin(), slots.end(), number,
                                 [](const Slot& s, int n) { return s.field->number() < n; });
    return slot != slots.end() && slot->field->number() == number ? &*slot : nullptr;
  }
};

UntilRestart<std::map<std::pair<const Shape*, const pb::Descriptor*>, Plan>> plans;

bool isBytes(const Field& field) { return field.cpp_type() == Field::CPPTYPE_STRING; }
bool isMessage(const Field& field) { return field.cpp_type() == Field::CPPTYPE_MESSAGE; }

bool isReal(const Field& field) {
  return field.cpp_type() == Field::CPPTYPE_DOUBLE || field.cpp_type() == Field::CPPTYPE_FLOAT;
}

bool fits(Shape::Kind kind, const Field& field) {
  switch (kind) {
    case Shape::FLAG:
    case Shape::INTEGER:
      return !isBytes(field) && !isMessage(field) && !isReal(field);
    case Shape::REAL:
      return !isBytes(field) && !isMessage(field);
    case Shape::TEXT:
      return isBytes(field);
    case Shape::ID:
      return field.type() == Field::TYPE_BYTES || field.cpp_type() == Field::CPPTYPE_UINT64 ||
             field.cpp_type() == Field::CPPTYPE_INT64;
    case Shape::RECORD:
      return field.type() == Field::TYPE_MESSAGE;
    default:
      return false;
  }
}

// Reads a length and runs `inside` on that many bytes.
template <class F>
bool within(Input& in, F&& inside) {
  int length = 0;
  if (!in.ReadVarintSizeAsInt(&length) || length > in.BytesUntilLimit()) return false;
  auto [limit, depth] = in.IncrementRecursionDepthAndPushLimit(length);
  return depth >= 0 && inside() && in.DecrementRecursionDepthAndPopLimit(limit);
}

bool readNumber(Input& in, Field::Type type, uint64_t& n) {
  uint32_t fixed32 = 0;
  switch (type) {
    case Field::TYPE_FIXED64:
    case Field::TYPE_SFIXED64:
    case Field::TYPE_DOUBLE:
      return in.ReadLittleEndian64(&n);
    case Field::TYPE_FIXED32:
    case Field::TYPE_SFIXED32:
    case Field::TYPE_FLOAT:
      if (!in.ReadLittleEndian32(&fixed32)) return false;
      n = type == Field::TYPE_SFIXED32 ? uint64_t(int32_t(fixed32)) : fixed32;
      return true;
    default:
      if (!in.ReadVarint64(&n)) return false;
      if (type == Field::TYPE_SINT32 || type == Field::TYPE_SINT64) n = uint64_t(Wire::ZigZagDecode64(n));
      if (type == Field::TYPE_INT32 || type == Field::TYPE_ENUM) n = uint64_t(int32_t(n));
      if (type == Field::TYPE_UINT32) n = uint32_t(n);
      return true;
  }
}

void writeNumber(Output& out, Field::Type type, uint64_t n) {
  switch (type) {
    case Field::TYPE_FIXED64:
    case Field::TYPE_SFIXED64:
    case Field::TYPE_DOUBLE:
      out.WriteLittleEndian64(n);
      break;
    case Field::TYPE_FIXED32:
    case Field::TYPE_SFIXED32:
    case Field::TYPE_FLOAT:
      out.WriteLittleEndian32(uint32_t(n));
      break;
    case Field::TYPE_SINT32:
    case Field::TYPE_SINT64:
      out.WriteVarint64(Wire::ZigZagEncode64(int64_t(n)));
      break;
    case Field::TYPE_UINT32:
      out.WriteVarint64(uint32_t(n));
      break;
    case Field::TYPE_BOOL:
      out.WriteVarint64(n != 0);
      break;
    default:
      out.WriteVarint64(n);
  }
}

// Real numbers from the bits that they have on the wire, and back.
double realFromBits(Field::Type type, uint64_t bits) {
  if (type == Field::TYPE_DOUBLE) return Wire::DecodeDouble(bits);
  if (type == Field::TYPE_FLOAT) return double(Wire::DecodeFloat(uint32_t(bits)));
  return double(int64_t(bits));
}

uint64_t bitsFromReal(Field::Type type, double real) {
  if (type == Field::TYPE_DOUBLE) return Wire::EncodeDouble(real);
  if (type == Field::TYPE_FLOAT) return Wire::EncodeFloat(float(real));
  return uint64_t(toWhole<int64_t>(real));
}

void writeBytes(Output& out, const std::string& bytes) {
  out.WriteVarint32(uint32_t(bytes.size()));
  out.WriteString(bytes);
}

void writeTag(Output& out, const Field& field) {
  Wire::WriteTag(field.number(), Wire::WireTypeForFieldType(Wire::FieldType(field.type())), &out);
}

uint64_t defaultNumber(const Field& field) {
  switch (field.cpp_type()) {
    case Field::CPPTYPE_INT32:
      return uint64_t(int64_t(field.default_value_int32()));
    case Field::CPPTYPE_INT64:
      return uint64_t(field.default_value_int64());
    case Field::CPPTYPE_UINT32:
      return field.default_value_uint32();
    case Field::CPPTYPE_UINT64:
      return field.default_value_uint64();
    case Field::CPPTYPE_DOUBLE:
      return bitsFromReal(field.type(), field.default_value_double());
    case Field::CPPTYPE_FLOAT:
      return bitsFromReal(field.type(), double(field.default_value_float()));
    case Field::CPPTYPE_BOOL:
      return field.default_value_bool();
    case Field::CPPTYPE_ENUM:
      return uint64_t(int64_t(field.default_value_enum()->number()));
    default:
      return 0;
  }
}

// A record with only the default values that the schema declares. An optional member stays absent.
std::string defaultsOf(const Plan& plan) {
  std::string bytes;
  pb::io::StringOutputStream stream(&bytes);
  Output out(&stream);

  for (const Slot& slot : plan.slots) {
    const bool isRecordWithDefaults = slot.plan && !slot.plan->defaults.empty();
    const bool hasDefault = slot.field->has_default_value() || isRecordWithDefaults;
    if (slot.container || !hasDefault) continue;
    writeTag(out, *slot.field);
    if (isRecordWithDefaults) {
      writeBytes(out, "");  // reading an empty record gives it its own defaults
    } else if (isBytes(*slot.field)) {
      writeBytes(out, slot.field->default_value_string());
    } else {
      writeNumber(out, slot.field->type(), defaultNumber(*slot.field));
    }
  }

  out.Trim();
  return bytes;
}

// The texts that may have several lines. Most others come from players, such as names: with an altered client somebody
// could give himself a name of fifty lines, which would fill every list that shows him.
constexpr std::string_view kProse[] = {"context", "info", "msg", "reason", "str", "text"};

const Plan& planFor(const Shape& record, const pb::Descriptor* type) {
  auto [entry, isNew] = plans->try_emplace({&record, type});
  Plan& plan = entry->second;
  if (!isNew) return plan;

  for (const Shape::Member& member : record.members) {
    const Field* field = type->FindFieldByName(std::string(member.name));
    const Shape* shape = &member.shape();
    bool isContainer = shape->kind == Shape::LIST || shape->kind == Shape::OPTIONAL;
    const Shape* value = isContainer ? &shape->element() : shape;

    if (!field) {
      reportFault("no field " + std::string(member.name) + " in " + type->full_name());
    } else if (!fits(value->kind, *field) || field->is_repeated() != (shape->kind == Shape::LIST)) {
      reportFault("field " + std::string(member.name) + " of " + type->full_name() + " is of another kind");
    } else {
      const Plan* valuePlan = value->kind == Shape::RECORD ? &planFor(*value, field->message_type()) : nullptr;
      bool isProse = std::ranges::count(kProse, member.name) > 0;
      bool mayBeRecording = member.name == "context" && type->FindFieldByName("audioSec");
      const Shape* container = isContainer ? shape : nullptr;
      plan.slots.push_back({field, member.offset, container, value, valuePlan, isProse, mayBeRecording});
    }
  }

  std::sort(plan.slots.begin(), plan.slots.end(),
            [](const Slot& a, const Slot& b) { return a.field->number() < b.field->number(); });
  plan.defaults = defaultsOf(plan);
  return plan;
}

bool readRecord(Input& in, const Plan& plan, void* record);
bool readFields(Input& in, const Plan& plan, void* record);

bool readValue(Input& in, const Slot& slot, void* to) {
  if (slot.value->kind == Shape::RECORD) return within(in, [&] { return readRecord(in, *slot.plan, to); });
  if (slot.value->kind == Shape::TEXT) {
    auto& text = *static_cast<std::string*>(to);
    if (!Wire::ReadBytes(&in, &text)) return false;
    const bool mayBeLong = slot.mayBeRecording || slot.field->type() != Field::TYPE_STRING;
    if (!mayBeLong) text = StringUtils::cutIfEndless(std::move(text));
    if (!slot.isProse) text = StringUtils::inOneRow(std::move(text));
    return true;
  }

  uint64_t number = 0;
  if (isBytes(*slot.field)) {
    std::string id;
    if (!Wire::ReadBytes(&in, &id)) return false;
    for (size_t i = 0; i < std::min<size_t>(id.size(), 8); ++i) number |= uint64_t(uint8_t(id[i])) << 8 * i;
  } else if (!readNumber(in, slot.field->type(), number)) {
    return false;
  }

  switch (slot.value->kind) {
    case Shape::FLAG:
      *static_cast<bool*>(to) = number != 0;
      break;
    case Shape::REAL:
      *static_cast<double*>(to) = realFromBits(slot.field->type(), number);
      break;
    case Shape::ID:
      *static_cast<Id*>(to) = {number};
      break;
    default:
      slot.value->set(to, int64_t(number));
  }
  return true;
}

void readDefaults(const Plan& plan, void* record) {
  if (plan.defaults.empty()) return;
  Input defaults(reinterpret_cast<const uint8_t*>(plan.defaults.data()), int(plan.defaults.size()));
  readFields(defaults, plan, record);
}

bool readRecord(Input& in, const Plan& plan, void* record) {
  readDefaults(plan, record);
  return readFields(in, plan, record);
}

bool readFields(Input& in, const Plan& plan, void* record) {
  while (uint32_t tag = in.ReadTag()) {
    const Slot* slot = plan.find(Wire::GetTagFieldNumber(tag));
    const auto wireType = Wire::GetTagWireType(tag);
    const auto declaredType = slot ? Wire::WireTypeForFieldType(Wire::FieldType(slot->field->type())) : wireType;
    char* member = slot ? static_cast<char*>(record) + slot->offset : nullptr;
    auto readOne = [&] {
      void* place = slot->container ? slot->container->add(member) : member;
      return readValue(in, *slot, place);
    };

    bool isRead = false;
    if (slot && wireType == declaredType) {
      isRead = readOne();
    } else if (slot && slot->field->is_packable() && wireType == Wire::WIRETYPE_LENGTH_DELIMITED) {
      isRead = within(in, [&] {  // a list of numbers in one piece
        while (in.BytesUntilLimit() > 0)
          if (!readOne()) return false;
        return true;
      });
    } else {
      isRead = Wire::SkipField(&in, tag);
    }
    if (!isRead) return false;
  }
  return in.ConsumedEntireMessage();
}

// Whether the bytes are a record of that type from end to end, with at most `elementsLeft` elements in all its lists:
// two bytes are enough for an element that then takes a thousand in memory.
bool isWhole(Input& in, const pb::Descriptor* type, int& elementsLeft) {
  while (uint32_t tag = in.ReadTag()) {
    const Field* field = type->FindFieldByNumber(Wire::GetTagFieldNumber(tag));
    const int begin = in.CurrentPosition();
    const bool hasLength = Wire::GetTagWireType(tag) == Wire::WIRETYPE_LENGTH_DELIMITED;

    bool isRead = false;
    if (field && field->type() == Field::TYPE_MESSAGE && hasLength) {
      isRead = within(in, [&] { return isWhole(in, field->message_type(), elementsLeft); });
    } else {
      isRead = Wire::SkipField(&in, tag);
    }
    if (!isRead) return false;

    if (field && field->is_repeated()) {
      const bool isPacked = field->is_packable() && hasLength;  // a list of numbers, each of at least one byte
      elementsLeft -= isPacked ? in.CurrentPosition() - begin : 1;
    }
    if (elementsLeft < 0) return false;
  }
  return in.ConsumedEntireMessage();
}

std::string bytesOf(const Plan& plan, const void* record);

void writeValue(Output& out, const Slot& slot, const void* from) {
  auto type = slot.field->type();
  writeTag(out, *slot.field);
  switch (slot.value->kind) {
    case Shape::RECORD:
      writeBytes(out, bytesOf(*slot.plan, from));
      break;
    case Shape::TEXT:
      writeBytes(out, *static_cast<const std::string*>(from));
      break;
    case Shape::FLAG:
      writeNumber(out, type, *static_cast<const bool*>(from));
      break;
    case Shape::REAL:
      writeNumber(out, type, bitsFromReal(type, *static_cast<const double*>(from)));
      break;
    case Shape::ID:
      if (uint64_t id = static_cast<const Id*>(from)->value; isBytes(*slot.field)) {
        std::string bytes;
        for (int i = 0; i < 8; ++i) bytes += char(id >> 8 * i);
        writeBytes(out, bytes);
      } else {
        writeNumber(out, type, id);
      }
      break;
    default:
      writeNumber(out, type, uint64_t(slot.value->get(from)));
  }
}

std::string bytesOf(const Plan& plan, const void* record) {
  std::string bytes;
  {
    pb::io::StringOutputStream stream(&bytes);
    Output out(&stream);
    for (const Slot& slot : plan.slots) {
      const void* member = static_cast<const char*>(record) + slot.offset;
      if (!slot.container) {
        writeValue(out, slot, member);
        continue;
      }
      for (size_t i = 0; const void* value = slot.container->at(member, i); ++i) writeValue(out, slot, value);
    }
  }  // the stream hands over its last bytes when it ends
  return bytes;
}

template <class F>
bool readAll(std::string_view bytes, F&& read) {
  Input in(reinterpret_cast<const uint8_t*>(bytes.data()), int(bytes.size()));
  in.PushLimit(int(bytes.size()));
  return read(in);
}

std::vector<Part> partsOf(const std::string& bytes) {
  std::vector<Part> parts;
  readAll(bytes, [&parts](Input& in) {
    for (int begin = 0; uint32_t tag = in.ReadTag(); begin = in.CurrentPosition()) {
      if (!Wire::SkipField(&in, tag)) return false;
      const int number = Wire::GetTagFieldNumber(tag);
      if (parts.empty() || parts.back().fieldNumber != number) parts.push_back({number, begin, begin});
      parts.back().end = in.CurrentPosition();
    }
    return true;
  });
  return parts;
}

}  // namespace

// A login snapshot has thousands of records, and is read by a hundred models that each want a few of its fields. So
// they pass over the others list by list, not record by record.
struct MessageContent {
  explicit MessageContent(std::string all) : bytes(std::move(all)), parts(partsOf(bytes)) {}
  const std::string bytes;
  const std::vector<Part> parts;

  void read(const Plan& plan, void* out) const {
    readDefaults(plan, out);
    for (const auto& [fieldNumber, begin, end] : parts) {
      if (plan.find(fieldNumber)) {
        const std::string_view part = std::string_view(bytes).substr(size_t(begin), size_t(end - begin));
        readAll(part, [&](Input& in) { return readFields(in, plan, out); });
      }
    }
  }
};

Message::Message(const std::string& type, std::string bytes) {
  int elementsLeft = 50'000;  // a login snapshot has a thousand or two
  const pb::Descriptor* found = Schemas::find(type);
  if (!found || bytes.size() > INT_MAX) return;
  if (!readAll(bytes, [&](Input& in) { return isWhole(in, found, elementsLeft); })) return;
  type_ = found;
  content_ = std::make_shared<const MessageContent>(std::move(bytes));
}

const std::string& Message::bytes() const {
  static const std::string none;
  return content_ ? content_->bytes : none;
}

void Message::read(const Shape& shape, void* out) const {
  if (type_) content_->read(planFor(shape, type_), out);
}

Message Message::of(const std::string& type, const Shape& shape, const void* record) {
  Message message;
  message.type_ = Schemas::find(type);
  if (message.type_) {
    message.content_ = std::make_shared<const MessageContent>(bytesOf(planFor(shape, message.type_), record));
  } else {
    reportFault("no message type " + type);
  }
  return message;
}

std::optional<int64_t> Message::num(std::string_view fieldName) const {
  std::optional<int64_t> number;
  const Field* field = type_ ? type_->FindFieldByName(std::string(fieldName)) : nullptr;
  if (!field || field->is_repeated() || !fits(Shape::INTEGER, *field)) return number;
  const Shape& shape = shapeOf<std::optional<int64_t>>();
  const Slot slot{field, 0, &shape, &shape.element(), nullptr};
  const Plan plan{.slots = {slot}};
  content_->read(plan, &number);
  return number;
}

void Message::checkFields(const std::string& type, const Shape& record) {
  if (const pb::Descriptor* found = Schemas::find(type)) {
    planFor(record, found);
  } else {
    reportFault("no message type " + type);
  }
}
