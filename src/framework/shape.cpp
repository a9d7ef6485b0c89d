#include "framework/shape.h"

Shape shapes::record(const std::vector<std::string_view>& names, const void* example,
                     std::initializer_list<Example> members) {
  Shape shape{.kind = Shape::RECORD};
  for (const Example& each : members) {
    size_t offset = size_t(static_cast<const char*>(each.member) - static_cast<const char*>(example));
    shape.members.push_back({names[shape.members.size()], offset, each.shape});
  }
  return shape;
}
