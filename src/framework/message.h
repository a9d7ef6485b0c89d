// Server messages. Code sees plain structs; one FIELDS line names what a struct shares with a message:
//
//   struct BuildingPos { int buildingType = 0, index = 0; FIELDS(buildingType, index) };
//   Message m = Message::of("M28.M280002.C2S", BuildingPos{8, 12});
//   BuildingPos pos = m.as<BuildingPos>();
//
// A struct may name fewer fields than the message has. A std::optional member tells whether the field was really
// received. Whole numbers fit every integer field and stay within their type; an Id fits 64-bit fields and 8 bytes.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "framework/schemas.h"

struct MessageContent;

// A record as it travels: its type and its bytes. Cheap to copy and to keep; what nobody asks for is never unpacked.
class Message {
 public:
  Message() = default;
  // Checked to the last byte. Empty when there is no such type or the bytes are damaged.
  Message(const std::string& type, std::string bytes);

  explicit operator bool() const { return type_; }
  const std::string& bytes() const;

  template <class T>
  T as() const {
    T out{};
    read(shapeOf<T>(), &out);
    return out;
  }
  template <class T>
  static Message of(const std::string& type, const T& record) {
    return of(type, shapeOf<T>(), &record);
  }
  static Message of(const std::string& type, const Shape& shape, const void* record);

  // A number as it was received. Nothing when it wasn't, or when the type has no such field.
  std::optional<int64_t> num(std::string_view fieldName) const;

  // Reports a fault when there is no such type, and for each member without a field of its name and kind.
  static void checkFields(const std::string& type, const Shape& record);

 private:
  void read(const Shape& shape, void* out) const;

  // Both are null in an empty message, and only there.
  const google::protobuf::Descriptor* type_ = nullptr;
  std::shared_ptr<const MessageContent> content_;
};
