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
void giveKinds(Session& session, TableName table, int power, int count) {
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

struct Hoard {
  TableName table;
  int power;  // the table's kind of things, by GamePowerConfig
  int count;
  const char* module;
  const char* panel;
};

void hoardOpens(benchmark::State& state, const Hoard& hoard) {
  Session session;
  session.play("account veteran\nstart\nwait 2\n");
  giveKinds(session, hoard.table, hoard.power, hoard.count);

  const ModuleOpenMsg message{hoard.module, {hoard.panel, {}}};
  auto open = [&] {  // returns the seconds of the longest frame
    return session.longestFrame(41, [&] { GameUi::current().openModule(message); });
  };

  state.counters["first (ms)"] = open() * 1000;
  GameUi::current().closeModule({hoard.module});
  for (int i = 0; i < 40; ++i) session.playFrame();

  for (auto _ : state) {
    double longest = open();
    ListView& list = Client::panel(hoard.panel)->getPanelRoot().find("list");
    state.counters["rows"] = list.count();

    constexpr float step = 20;  // units a frame
    const float length = float(list.count()) * (list.model()->height() + list.margin());
    double longestScrolled = 0;
    for (float at = 0; at < length; at += step)
      longestScrolled = std::max(longestScrolled, session.playFrame([&] { list.jumpTo(100 * at / length); }));

    state.counters["scrolled (ms)"] = longestScrolled * 1000;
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
  constexpr int pieces = 200, bronzeSword = 1, itsQuality = 1;
  constexpr int attack = 12;  // the attribute that a general's weapon raises
  Session session;
  session.play("account veteran\nstart\nwait 2\nopen EquipModule\nwait 1\n");
  BasicModule& module = *GameBaseState::current().getModule(Modules::EquipModule.name);
  module.show<EquipUpNewPanel>(proxy<EquipProxy>().getWorn(1, attack)->id);
  EquipUpNewPanel& panel = module.getPanel<EquipUpNewPanel>();

  struct Listener : Owner {
    int redraws = 0;
  } listener;
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_All_EQUIPS,
                              handler(&listener, [&listener] { ++listener.redraws; }));

  auto devour = [&] {  // returns the seconds of the longest frame
    session.player.standIn().give(std::vector<RewardItem>(pieces, {GamePowerConfig::General, bronzeSword, 1}));
    for (int i = 0; i < 100; ++i) session.playFrame();
    listener.redraws = 0;
    return session.longestFrame(101, [&] {
      panel.chooseQualities({itsQuality});
      Taps::press(panel.getPanelRoot().find("upBtn"));
    });
  };

  state.counters["first (ms)"] = devour() * 1000;
  for (auto _ : state) state.SetIterationTime(devour());
  state.counters["redraws"] = listener.redraws;
}
BENCHMARK(manyDevoured)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);

}  // namespace
