// The scene graph against a bare loop that moves, turns and writes the same quads.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "platform/scene/action.h"
#include "platform/scene/draw_list.h"
#include "platform/scene/node.h"

static size_t allocations;
size_t allocationCount() { return allocations; }

void* operator new(size_t size) {
  ++allocations;
  return std::malloc(size);
}

void operator delete(void* p) noexcept { std::free(p); }
void operator delete(void* p, size_t) noexcept { std::free(p); }

namespace {

constexpr int kSprites = 10000;
constexpr float kStep = 0.016f;

void bareLoop(benchmark::State& state) {
  struct Sprite {
    float x, y, turn;
    float speedX, speedY;
  };

  std::vector<Sprite> sprites(kSprites);
  for (int i = 0; i < kSprites; ++i)
    sprites[size_t(i)] = {float(i * 37 % 640), float(i * 91 % 960), float(i), float(i % 7 - 3), float(i % 5 - 2)};
  std::vector<Vertex> vertices(kSprites * 4);

  for (auto _ : state) {
    Vertex* v = vertices.data();
    for (Sprite& o : sprites) {
      o.x += o.speedX * kStep;
      o.y += o.speedY * kStep;
      o.turn += 0.01f;
      float c = std::cos(o.turn) * 8;  // half of the quad's side
      float s = std::sin(o.turn) * 8;
      v[0] = {o.x - c + s, o.y - s - c, 0, 0, ~0u};
      v[1] = {o.x + c + s, o.y + s - c, 1, 0, ~0u};
      v[2] = {o.x - c - s, o.y - s + c, 0, 1, ~0u};
      v[3] = {o.x + c - s, o.y + s + c, 1, 1, ~0u};
      v += 4;
    }

    benchmark::DoNotOptimize(vertices.data());
    benchmark::ClobberMemory();
  }
}
BENCHMARK(bareLoop)->Unit(benchmark::kMicrosecond);

struct Crowd {
  std::shared_ptr<Node> root = std::make_shared<Node>();
  std::vector<Node*> sprites;
  DrawList drawList;

  Crowd() {
    // Never looked at: the benchmark has no window.
    std::shared_ptr<Texture> texture(reinterpret_cast<Texture*>(this), [](Texture*) {});
    for (int group = 0; group < 100; ++group) {
      Node& parent = root->add<Node>();
      for (int i = 0; i < kSprites / 100; ++i) {
        Node& node = parent.add<Node>();
        node.setSize(16, 16);
        node.setAnchor(0.5f, 0.5f);
        node.setPosition(float(i * 37 % 640), float(i * 91 % 960));
        node.setTexture(texture);
        Quad q{0, 0, 16, 16, 0, 0, 999, 999};
        node.setQuads(&q, 1);
        sprites.push_back(&node);
      }
    }

    root->beginScene();
    drawList.refresh(*root);
  }
  ~Crowd() { root->endScene(); }
};

void movingSprites(benchmark::State& state) {
  Crowd crowd;
  for (Node* n : crowd.sprites) {
    n->run(act::forever(act::sequence(act::moveBy(2, {30, 40}), act::moveBy(2, {-30, -40}))));
    n->run(act::forever(act::rotateBy(3, 360)));
  }
  Actions::frame(kStep);
  crowd.drawList.refresh(*crowd.root);

  size_t before = allocations;
  for (auto _ : state) {
    Actions::frame(kStep);
    crowd.drawList.refresh(*crowd.root);
  }
  state.counters["allocations"] = double(allocations - before);
}
BENCHMARK(movingSprites)->Unit(benchmark::kMicrosecond);

void stillScene(benchmark::State& state) {
  Crowd crowd;
  for (auto _ : state) crowd.drawList.refresh(*crowd.root);
  state.counters["written"] = double(crowd.drawList.written());
}
BENCHMARK(stillScene)->Unit(benchmark::kNanosecond);

void oneShownOrHidden(benchmark::State& state) {
  Crowd crowd;
  for (auto _ : state) {
    crowd.sprites[5]->setVisible(!crowd.sprites[5]->isVisible());
    crowd.drawList.refresh(*crowd.root);
  }
}
BENCHMARK(oneShownOrHidden)->Unit(benchmark::kMicrosecond);

}  // namespace
