// The screens of generals, advisers and ordnance for a player who has kept everything: the longest frame while one opens
// and is scrolled through, and while two hundred pieces of equipment are devoured at once. The first time, its pictures
// are read or painted, too.
#include <benchmark/benchmark.h>

#include "component/screen/game_base_state.h"
#include "component/screen/tap.h"
#include "framework/config_data_manager.h"
#include "game/game_power_config.h"
#include "game/modules/gear.h"
#include "modules/gear/equip/equip_up_panel.h"
#include "platform/scene/list_view.h"
#include "session.h"

namespace {

// Gives the first `count` kinds of the table, each several times if there are fewer.
void give(Session& session, TableName table, int power, int count) {
  std::vector<RewardItem> rewards;
  while (count > 0) {
    for (Row row : ConfigDataManager::table(table)) {
      if (count > 0 && row.num("showControl") == 1) {
        rewards.push_back({power, row.num("ID"), 1});
        --count;
      }
    }
  }
  session.player.standIn().give(rewards);
  session.play("wait 3\n");
}

double longestOf(Session& session, int frames) {
  double longest = 0;
  for (int i = 0; i < frames; ++i) longest = std::max(longest, session.frame());
  return longest;
}

struct Hoard {
  TableName table;
  int power;  // their kind in GamePowerConfig
  int count;
  const char* module;
  const char* panel;
};

void hoardOpens(benchmark::State& state, const Hoard& hoard) {
  Session session;
  session.play("account veteran\nstart\nwait 2\n");
  give(session, hoard.table, hoard.power, hoard.count);

  auto open = [&] {
    double start = worked();
    GameUi::current().openModule(ModuleOpenMsg{hoard.module, {hoard.panel, {}}});
    double opened = worked() - start + session.frame();
    return std::max(opened, longestOf(session, 40));
  };

  state.counters["first (ms)"] = open() * 1000;
  GameUi::current().closeModule({hoard.module});
  longestOf(session, 40);

  for (auto _ : state) {
    double longest = open();
    ListView& list = Client::panel(hoard.panel)->getPanelRoot().find("list");
    state.counters["rows"] = list.count();

    constexpr float step = 20;  // units a frame
    float way = float(list.count()) * (list.model()->height() + list.margin());
    double scrolled = 0;
    for (float at = 0; at < way; at += step) {
      double before = worked();
      list.jumpTo(100 * at / way);
      scrolled = std::max(scrolled, worked() - before + session.frame());
    }

    state.counters["scrolled (ms)"] = scrolled * 1000;
    state.SetIterationTime(longest);
  }
}

constexpr Hoard kAdvisers{ConfigData::CounsellorConfig, GamePowerConfig::Counsellor, 171, "ConsigliereModule",
                          "ConsigliereListPanel"};
constexpr Hoard kParts{ConfigData::OrdnanceConfig, GamePowerConfig::Ordnance, 107, "PartsWarehouseModule",
                       "PWPartsPanel"};
constexpr Hoard kEquipment{ConfigData::WarriorsConfig, GamePowerConfig::General, 300, "EquipModule", "EquipAddPanel"};
BENCHMARK_CAPTURE(hoardOpens, advisers, kAdvisers)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);
BENCHMARK_CAPTURE(hoardOpens, parts, kParts)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);
BENCHMARK_CAPTURE(hoardOpens, equipment, kEquipment)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);

// From the choice to the end of the show, and how often the screen was told to draw anew.
void manyDevoured(benchmark::State& state) {
  constexpr int pieces = 200, cheapest = 1, weapon = 12;
  Session session;
  session.play("account veteran\nstart\nwait 2\nopen EquipModule\nwait 1\n");
  BasicModule& module = *GameBaseState::current().getModule(Modules::EquipModule.name);
  module.show<EquipUpNewPanel>(proxy<EquipProxy>().getWorn(1, weapon)->id);
  EquipUpNewPanel& panel = module.getPanel<EquipUpNewPanel>();

  struct Count : Owner {
    int redraws = 0;
  } count;
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_All_EQUIPS, handler(&count, [&count] { ++count.redraws; }));

  auto devour = [&] {
    session.player.standIn().give(std::vector<RewardItem>(pieces, {GamePowerConfig::General, cheapest, 1}));
    longestOf(session, 100);
    count.redraws = 0;
    double start = worked();
    panel.chooseQualities({cheapest});
    Taps::press(panel.getPanelRoot().find("upBtn"));
    double tapped = worked() - start + session.frame();
    return std::max(tapped, longestOf(session, 100));
  };

  state.counters["first (ms)"] = devour() * 1000;
  for (auto _ : state) state.SetIterationTime(devour());
  state.counters["redraws"] = count.redraws;
}
BENCHMARK(manyDevoured)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);

}  // namespace
