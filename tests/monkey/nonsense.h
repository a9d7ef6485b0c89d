// Server messages with fields at random: within sense, at its edges and beyond.
#pragma once
#include <google/protobuf/descriptor.h>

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
  int64_t number();
  std::string text();

 private:
  Json record(const google::protobuf::Descriptor& type, int depth);
  Json value(const google::protobuf::FieldDescriptor& field, int depth);

  std::mt19937 random_;
};
