// Every screen opened on a phone by a player who has much: the longest frame from the tap until the screen stands, its
// pages included, and the memory of textures: the most that there was, and what is left at the end, after one round and
// after three. What takes longest is named.
#include <benchmark/benchmark.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "component/screen/tap.h"
#include "platform/scene/renderer.h"
#include "platform/scene/texture.h"
#include "session.h"

namespace {

void everyScreenOpens(benchmark::State& state) {
  struct Opening {
    double longest;  // frame, in milliseconds
    std::string name;
  };

  constexpr double megabyte = 1 << 20;
  std::vector<Opening> openings;
  int64_t mostMemory = 0, memoryLeft = 0;
  for (auto _ : state) {
    Session session;
    session.play("frame 1080 2400\naccount veteran\nstart\nwait 2\n");
    GameBaseState& game = GameBaseState::current();

    auto playFrame = [&](const std::function<void()>& begin = [] {}) {
      double seconds = session.playFrame(begin);
      mostMemory = std::max(mostMemory, Texture::memory());
      return seconds;
    };

    auto measure = [&](const std::string& name, const std::function<void()>& open) {
      double longest = playFrame(open);
      for (int i = 0; i < 40; ++i) longest = std::max(longest, playFrame());
      openings.push_back({longest * 1000, name});
    };

    auto measureScreen = [&](const std::string& name) {  // and its tabs
      if (game.isModuleShow(name)) return;
      measure(name, [&] { GameUi::current().openModule({.moduleName = name}); });
      BasicModule* module = game.getModule(name);
      for (int tab = 2; module && module->getMainPanel(); ++tab) {
        std::string button = "tabBtn" + std::to_string(tab);
        Node* widget = module->getWidget(module->getMainPanel()->getName(), button);
        if (!widget) break;
        measure(name + " " + button, [&] { Taps::press(*widget); });
      }
      GameUi::current().closeModule({name});
      for (int i = 0; i < 30; ++i) playFrame();
    };

    for (int64_t round = 0; round < state.range(); ++round)
      for (const std::string& name : game.getModules().getNames()) measureScreen(name);
    memoryLeft = Texture::memory();
    std::ranges::sort(openings, std::greater(), &Opening::longest);
    state.SetIterationTime(openings.front().longest / 1000);
  }

  std::string slowest;
  for (size_t i = 0; i < std::min<size_t>(openings.size(), 12); ++i)
    slowest += fmt::format("{}{} {:.1f}", i ? ", " : "", openings[i].name, openings[i].longest);
  state.SetLabel(slowest);
  state.counters["screens"] = double(openings.size());
  state.counters["textures (MB)"] = double(memoryLeft) / megabyte;
  state.counters["at most (MB)"] = double(mostMemory) / megabyte;
  state.counters["above 4 ms"] = double(std::ranges::count_if(openings, [](auto& o) { return o.longest > 4; }));
}
BENCHMARK(everyScreenOpens)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1)->Arg(1)->Arg(3);

// ---- which full screens are drawn in more frames than ornaments take, while nobody touches them

void everyScreenRests(benchmark::State& state) {
  constexpr int frames = 80;
  constexpr int mostDrawn = frames * 3 / 5;
  std::string restless;  // the screens that are drawn more often
  int restlessCount = 0;
  for (auto _ : state) {
    Session session;
    session.play("frame 1080 2400\naccount veteran\nstart\nwait 2\n");
    GameBaseState& game = GameBaseState::current();

    for (const std::string& name : game.getModules().getNames()) {
      if (game.isModuleShow(name)) continue;
      GameUi::current().openModule({.moduleName = name});
      for (int i = 0; i < 160; ++i) session.playFrame();

      const int before = Director::renderer().pictures();
      for (int i = 0; i < frames; ++i) session.playFrame();
      const int drawn = Director::renderer().pictures() - before;
      if (game.isModuleShow(name) && game.getModule(name)->isFullScreen && drawn > mostDrawn) {
        restless += fmt::format("{}{} {}", restlessCount > 0 ? ", " : "", name, drawn);
        ++restlessCount;
      }
      GameUi::current().closeModule({name});
      for (int i = 0; i < 30; ++i) session.playFrame();
    }
  }

  state.SetLabel(restless);
  state.counters["restless"] = restlessCount;
}
BENCHMARK(everyScreenRests)->Unit(benchmark::kSecond)->Iterations(1);

}  // namespace
