// What a battle asks for in every frame: soldiers that run, effects that play.
#include <benchmark/benchmark.h>

#include "platform/scene/action.h"
#include "platform/scene/director.h"
#include "platform/scene/draw_list.h"
#include "platform/scene/effect.h"
#include "platform/scene/skeleton.h"

namespace {

constexpr float kStep = 0.025f;

struct Stage {
  std::shared_ptr<Node> scene = std::make_shared<Node>();
  DrawList drawList;

  Stage() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    if (!Director::isOpen()) Director::open("bench", 640, 960);
    scene->beginScene();
  }
  ~Stage() { scene->endScene(); }
  void playFrame() {
    Actions::frame(kStep);
    drawList.refresh(*scene);
  }
};

void runningSoldiers(benchmark::State& state) {
  Stage stage;
  for (int i = 0; i < 200; ++i) {
    auto& soldier = stage.scene->add<Skeleton>(i % 2 ? "model/303" : "model/204");
    soldier.setPosition(float(i % 20) * 30, float(i / 20) * 60);
    soldier.play("run", true);
  }
  for (auto _ : state) stage.playFrame();
  state.counters["quads"] = double(stage.drawList.vertices().size() / 4);
  state.counters["drawCalls"] = double(stage.drawList.batches().size());
}
BENCHMARK(runningSoldiers)->Unit(benchmark::kMicrosecond);

void playingEffects(benchmark::State& state) {
  Stage stage;
  const char* names[] = {"Item_orange", "rgb-loading", "rgb-daanniu-huang", "rgb-jsf-pinzizi", "rgb-beijing"};
  for (int i = 0; i < 20; ++i) stage.scene->add<Effect>(names[i % 5]).setPosition(float(i) * 30, 480);
  for (int i = 0; i < 40; ++i) stage.playFrame();
  for (auto _ : state) stage.playFrame();
  state.counters["quads"] = double(stage.drawList.vertices().size() / 4);
  state.counters["drawCalls"] = double(stage.drawList.batches().size());
}
BENCHMARK(playingEffects)->Unit(benchmark::kMicrosecond);

void startingAnEffect(benchmark::State& state) {
  Stage stage;
  for (auto _ : state) {
    stage.scene->add<Effect>("rgb-dianji").removeFromParent();
    Director::undrawnFrame(0);  // destroys it
  }
}
BENCHMARK(startingAnEffect)->Unit(benchmark::kMicrosecond);

// A blow while no other of its kind is on the screen.
void startingABlow(benchmark::State& state) {
  Stage stage;
  for (auto _ : state) {
    auto& blow = stage.scene->add<Skeleton>("effect/skeleton/gong01_hit");
    blow.play("animation");
    blow.removeFromParent();
    Director::undrawnFrame(0);
  }
}
BENCHMARK(startingABlow)->Unit(benchmark::kMicrosecond);

}  // namespace
