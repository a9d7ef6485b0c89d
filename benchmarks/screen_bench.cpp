// The first opening of every screen by a player who has much: the longest frame from the tap until the screen stands, its
// pages included. What takes longest is named.
#include <benchmark/benchmark.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "session.h"

namespace {

void everyScreenOpens(benchmark::State& state) {
  struct Opening {
    double longest;
    std::string name;
  };
  std::vector<Opening> openings;
  for (auto _ : state) {
    Session session;
    session.play("account veteran\nstart\nwait 2\n");
    GameBaseState& game = GameBaseState::current();
    auto measure = [&](const std::string& name, const auto& open) {
      double start = worked();
      open();
      double longest = worked() - start + session.frame();
      for (int i = 0; i < 40; ++i) longest = std::max(longest, session.frame());
      openings.push_back({longest * 1000, name});
    };
    for (const std::string& name : game.getModules().getNames()) {
      if (game.isModuleShow(name)) continue;
      measure(name, [&] { GameUi::current().openModule({.moduleName = name}); });
      BasicModule* module = game.getModule(name);
      for (int tab = 2; module && module->getMainPanel(); ++tab) {
        std::string button = "tabBtn" + std::to_string(tab);
        if (!module->getWidget(module->getMainPanel()->getName(), button)) break;
        measure(name + " " + button,
                [&] { session.play("press " + std::string(module->getMainPanel()->getName()) + " " + button + "\n"); });
      }
      GameUi::current().closeModule({name});
      for (int i = 0; i < 30; ++i) session.frame();
    }
    std::ranges::sort(openings, std::greater(), &Opening::longest);
    state.SetIterationTime(openings.front().longest / 1000);
  }
  std::string slowest;
  for (size_t i = 0; i < std::min<size_t>(openings.size(), 12); ++i)
    slowest += fmt::format("{}{} {:.1f}", i ? ", " : "", openings[i].name, openings[i].longest);
  state.SetLabel(slowest);
  state.counters["screens"] = double(openings.size());
  state.counters["above 10 ms"] = double(std::ranges::count_if(openings, [](auto& o) { return o.longest > 10; }));
}
BENCHMARK(everyScreenOpens)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);

}  // namespace
