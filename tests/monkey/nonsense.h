// A seed's random choices, and server messages with random fields: sensible, extreme and senseless ones.
#pragma once
#include <google/protobuf/descriptor.h>

#include <map>
#include <random>

#include "server/message_json.h"

inline constexpr int64_t kStartTime = 1'772'589'600;  // of each seed: Wednesday, 4 March 2026, 10:00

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

  // Keeps the values of a sound server's message, to use them again in later ones, in fields of the same name.
  void learn(const Json& message, const std::string& field = "");
  void spoil(const std::string& type, Json& message);  // changes it in one place

 private:
  using Type = google::protobuf::Descriptor;
  using Field = google::protobuf::FieldDescriptor;
  Json record(const Type& type, int depth);
  Json list(const Field& field, int depth);
  Json value(const Field& field, int depth);
  int64_t numberFor(const std::string& field);
  void spoilRecord(const Type& type, Json& record);
  const Field& fieldToSpoil(const Type& type, const Json& record);

  std::mt19937 random_;
  // What was learned, by the field's name.
  std::map<std::string, std::vector<int64_t>> numbers_;
  std::map<std::string, std::vector<std::string>> texts_;
};
