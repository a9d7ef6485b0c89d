// Server messages as JSON.
#pragma once
#include "framework/message.h"
#include "server/json.h"

Json toJson(const std::string& type, const Message& message);
// Throws std::invalid_argument, which names the field at fault.
Message fromJson(const std::string& type, const Json& json);

// The message with all the fields that its type has: what was left out is 0 or empty.
Json whole(const std::string& type, Json message);

// The message without the fields whose value a reader takes for granted: many servers leave them out.
Json sparse(const std::string& type, Json message);

bool hasField(const std::string& type, const std::string& field);

// Whether `all` holds at least what `some` holds. Lists must be of the same length.
bool contains(const Json& all, const Json& some);
