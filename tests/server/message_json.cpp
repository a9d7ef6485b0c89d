#include "server/message_json.h"

#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/util/json_util.h>

#include "platform/core/until_restart.h"

namespace pb = google::protobuf;

namespace {

UntilRestart<pb::DynamicMessageFactory> factory;

std::unique_ptr<pb::Message> make(const std::string& type) {
  const pb::Descriptor* found = Schemas::find(type);
  if (!found) throw std::invalid_argument("no message type " + type);
  return std::unique_ptr<pb::Message>(factory->GetPrototype(found)->New());
}

}  // namespace

Json toJson(const std::string& type, const Message& message) {
  auto record = make(type);
  record->ParseFromString(message.bytes());
  pb::util::JsonPrintOptions options;
  options.preserve_proto_field_names = true;

  std::string text;
  auto status = pb::util::MessageToJsonString(*record, &text, options);
  if (!status.ok()) throw std::invalid_argument(type + ": " + status.ToString());
  return Json::parse(text);
}

Message fromJson(const std::string& type, const Json& json) {
  auto record = make(type);
  auto status = pb::util::JsonStringToMessage(json.dump(), record.get());
  if (!status.ok()) throw std::invalid_argument(type + ": " + status.ToString());
  return Message(type, record->SerializeAsString());
}

namespace {
bool is64Bits(const pb::FieldDescriptor& field) {
  return field.cpp_type() == pb::FieldDescriptor::CPPTYPE_INT64 ||
         field.cpp_type() == pb::FieldDescriptor::CPPTYPE_UINT64;
}

// The value that a reader assumes for a field that was left out.
Json assumedValue(const pb::FieldDescriptor& field) {
  using Field = pb::FieldDescriptor;
  return field.cpp_type() == Field::CPPTYPE_STRING  ? Json("")
         : field.cpp_type() == Field::CPPTYPE_BOOL  ? Json(false)
         : field.cpp_type() == Field::CPPTYPE_INT32 ? Json(field.default_value_int32())
         : is64Bits(field)                          ? Json("0")
                                                    : Json(0);
}

Json whole(const pb::Descriptor& type, Json message, int depth) {
  using Field = pb::FieldDescriptor;
  constexpr int deepest = 4;  // a type may hold itself
  if (!message.is_object()) message = Json::object();

  for (int i = 0; i < type.field_count(); ++i) {
    const Field& field = *type.field(i);
    Json& value = message[field.name()];
    const bool isRecord = field.cpp_type() == Field::CPPTYPE_MESSAGE;
    if (field.is_repeated()) {
      if (value.is_null()) value = Json::array();
      if (isRecord)
        for (Json& element : value) element = whole(*field.message_type(), std::move(element), depth + 1);
    } else if (isRecord) {
      if (depth < deepest) value = whole(*field.message_type(), std::move(value), depth + 1);
    } else if (value.is_null()) {
      value = assumedValue(field);
    }
  }
  return message;
}

Json sparse(const pb::Descriptor& type, Json message) {
  using Field = pb::FieldDescriptor;
  for (int i = 0; i < type.field_count(); ++i) {
    const Field& field = *type.field(i);
    Json* value = message.lookUp(field.name());
    if (!value) continue;
    if (field.cpp_type() != Field::CPPTYPE_MESSAGE) {
      const bool isAssumed = *value == assumedValue(field) || (is64Bits(field) && *value == 0);
      if (!field.is_repeated() && isAssumed) message.erase(field.name());
    } else if (field.is_repeated()) {
      for (Json& element : *value) element = sparse(*field.message_type(), std::move(element));
    } else {
      *value = sparse(*field.message_type(), std::move(*value));
    }
  }
  return message;
}
}  // namespace

Json whole(const std::string& type, Json message) {
  const pb::Descriptor* found = Schemas::find(type);
  return found ? whole(*found, std::move(message), 0) : message;
}

Json sparse(const std::string& type, Json message) {
  const pb::Descriptor* found = Schemas::find(type);
  return found && message.is_object() ? sparse(*found, std::move(message)) : message;
}

bool hasField(const std::string& type, const std::string& field) {
  const pb::Descriptor* found = Schemas::find(type);
  return found && found->FindFieldByName(field);
}

bool contains(const Json& all, const Json& some) {
  if (some.is_object()) {
    return all.is_object() && std::ranges::all_of(some.items(), [&all](const auto& field) {
             return all.contains(field.first) && contains(all[field.first], field.second);
           });
  }
  if (some.is_array()) return all.is_array() && std::equal(all.begin(), all.end(), some.begin(), some.end(), contains);
  return all == some;
}
