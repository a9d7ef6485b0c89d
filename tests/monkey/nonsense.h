// Server messages with random fields: sensible, extreme and senseless ones.
#pragma once
#include <google/protobuf/descriptor.h>

#include <map>
#include <random>

#include "server/message_json.h"

class Nonsense {
 public:
  explicit Nonsense(unsigned seed) : random_(seed) {}

  size_t below(size_t count) { return random_() % count; }
  bool chance(int percent) { return int(below(100)) < percent; }
  template <class T>
  const T& oneOf(const std::vector<T>& all) {
    return all[below(all.size())];
  }

  Json message(const std::string& type);
  // Keeps the values of a sound server's message, to use them again in later ones, in fields of the same name.
  void learn(const Json& message, const std::string& field = "");
  void spoil(const std::string& type, Json& message);  // changes it in one place
  int64_t number();
  std::string text();

 private:
  Json record(const google::protobuf::Descriptor& type, int depth);
  Json value(const google::protobuf::FieldDescriptor& field, int depth);
  void spoil(const google::protobuf::Descriptor& type, Json& record);
  int64_t numberFor(const std::string& field);

  std::mt19937 random_;
  std::map<std::string, std::vector<int64_t>> numbers_;
  std::map<std::string, std::vector<std::string>> texts_;
};
