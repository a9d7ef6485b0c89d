#include "platform/scene/pictures.h"

#include "platform/core/per_run.h"

namespace {

struct State {
  std::unordered_map<std::string, Frame> frames;
};
PerRun<State> state;

Frame plate(std::string_view name) {
  constexpr int size = 80;
  uint32_t shade = uint32_t(std::hash<std::string_view>()(name)) & 0x3f3f3f;
  Image image(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      bool edge = x < 2 || y < 2 || x > size - 3 || y > size - 3;
      image.row(y)[x] = edge ? 0xff4ea6d0 : 0xff404040 + shade;
    }
  return {Texture::from(image), {0, 0, size, size}, {size, size}, 0, {8, 8, 8, 8}};
}

}  // namespace

Frame Pictures::find(std::string_view name) {
  auto [at, added] = state->frames.try_emplace(std::string(name));
  if (added) at->second = plate(name);
  return at->second;
}

bool Pictures::exists(std::string_view name) { return bool(find(name)); }
