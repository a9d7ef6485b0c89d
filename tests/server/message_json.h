// Server messages as JSON, for data files, rules and scenario lines. Numbers of 64 bits are read as numbers or texts
// and written as texts.
#pragma once
#include <nlohmann/json.hpp>

#include "framework/message.h"

using Json = nlohmann::json;
extern template class nlohmann::basic_json<>;  // made once, in message_json.cpp

Json toJson(const std::string& type, const Message& message);
Message fromJson(const std::string& type,
                 const Json& json);  // throws std::invalid_argument, which names the fault

bool hasField(const std::string& type, const std::string& field);
int64_t number(const Json& value);  // of 64 bits, which may stand as a text

// Whether `all` holds at least what `some` holds. Lists must be of the same length.
bool contains(const Json& all, const Json& some);
