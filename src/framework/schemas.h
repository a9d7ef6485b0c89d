// The server's message types, read while running from the descriptor files "proto/<module>.pb": a server's own files
// can be put in their place, whatever their field numbers. Code names the fields; see framework/message.h.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "framework/shape.h"

namespace google::protobuf {
class Descriptor;
}

enum class Way { C2S, S2C };

class Schemas {
 public:
  // Loads the file of the type's module when it is asked for first. Null when there is no such type.
  static const google::protobuf::Descriptor* find(const std::string& type);

  // Module 1 also has commands below 10000, such as the heartbeat 8888.
  static int moduleOf(int command) { return command < 10000 ? 1 : command / 10000; }
  static std::string typeName(int module, int command, Way way);  // "M28.M280001.C2S"
  static std::string typeName(int command, Way way) { return typeName(moduleOf(command), command, way); }

  // Every struct that the code ties to a command, so that one test can hold all of them against the schemas.
  struct Use {
    int command;
    Way way;
    const Shape& (*shape)();
  };
  static std::vector<Use>& uses();
  static bool addUse(const Use& use);
  // Reports a fault for each type, field and kind that doesn't fit.
  static void checkUses();
};

// Puts T on the list above before main runs, wherever the code mentions `on`.
template <int command, Way way, class T>
struct SchemaUse {
  static inline const bool on = Schemas::addUse({command, way, &shapeOf<T>});
};
