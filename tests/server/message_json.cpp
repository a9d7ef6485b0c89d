#include "server/message_json.h"

#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/util/json_util.h>

#include "platform/core/per_run.h"

namespace pb = google::protobuf;

template class nlohmann::basic_json<>;

namespace {

PerRun<pb::DynamicMessageFactory> factory;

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

bool hasField(const std::string& type, const std::string& field) {
  const pb::Descriptor* found = Schemas::find(type);
  return found && found->FindFieldByName(field);
}

int64_t number(const Json& value) {
  return value.is_string() ? std::stoll(value.get<std::string>()) : value.get<int64_t>();
}

bool contains(const Json& all, const Json& some) {
  if (some.is_object())
    return all.is_object() && std::all_of(some.items().begin(), some.items().end(), [&](const auto& field) {
             return all.contains(field.key()) && contains(all[field.key()], field.value());
           });
  if (some.is_array()) return all.is_array() && std::equal(all.begin(), all.end(), some.begin(), some.end(), contains);
  return all == some;
}
