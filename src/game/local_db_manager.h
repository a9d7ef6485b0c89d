// Settings and marks that stay on the device, for all accounts (global) or for one role on one server.
//
//   LocalDBManager::setValueForKey("firstLogin", "true");
//   if (!LocalDBManager::getValueForKey("firstLogin")) ...
#pragma once
#include <fmt/core.h>

#include <concepts>
#include <optional>
#include <string>
#include <string_view>

class Message;

class LocalDBManager {
 public:
  enum Scope { ROLE, GLOBAL };

  // A text or a number. The empty text unsets the key; a bool doesn't compile, since "false" would read as set.
  template <class T>
    requires(!std::same_as<T, bool>)
  static void setValueForKey(std::string_view key, const T& value, Scope scope = ROLE) {
    set(key, fmt::format("{}", value), scope);
  }
  static std::optional<std::string> getValueForKey(std::string_view key, Scope scope = ROLE);

  // Earlier clients kept all this in a folder where other apps read and write. Takes over what is harmless, once, and
  // deletes the rest.
  static void moveOutOfPublicPath();

  // A message in a file of its own, for the developers' tools. Empty when there is no such file.
  static bool writeProtobuf(const std::string& path, const Message& message);
  static Message readProtobuf(const std::string& path, const std::string& type);

 private:
  static void set(std::string_view key, const std::string& value, Scope scope);
};
