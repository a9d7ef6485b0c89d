// Celestial soldiers: pieces for gold, and troops for pieces.
#include "framework/config_data_manager.h"
#include "game/proxy/events/general_and_soldier_proxy.h"
#include "server/activities.h"

void addGeneralAndSoldierRules(World& world) {
  enum Refusal { SHORT = -1, ENDED = -2 };
  static constexpr int activityId = 809;
  static constexpr auto rules = [] { return ConfigDataManager::find(ConfigData::TheleagueConfig, 1); };

  struct State {
    std::map<int, int> pieces = {{1, 0}, {2, 0}};
  };
  auto state = std::make_shared<State>();
  if (hasPaidBefore(world)) state->pieces = {{1, 14}, {2, 9}};

  const FreeTries free(world, activityId);
  auto pieces = [state] {
    Json all = Json::array();
    for (auto [type, value] : state->pieces) all.push_back({{"type", type}, {"value", value}});
    return all;
  };
  static constexpr int freeADay = 1;

  world.activities->add(
      {.activityId = activityId,
       .uitype = ActivityDefine::LIMIT_JIANG_BING_ID,
       .snapshotField = "theleague",
       .records =
           [free, pieces] {
             return Json{{"activityId", activityId}, {"free", freeADay - free.used()}, {"attr", pieces()}};
           },
       .mailedAtEnd =
           [state] {
             const int group = rules().num("compositionID");
             std::vector<RewardItem> troops;
             for (Row row : ConfigDataManager::filter(ConfigData::SynthesizeItemConfig, {{"effectgroup", group}})) {
               const int sets = state->pieces[row.num("pietype")] / row.num("expend");
               if (sets == 0) continue;
               for (RewardItem soldiers : row.cells<RewardItem>("synthesis")) {
                 soldiers.num *= sets;
                 troops.push_back(soldiers);
               }
             }
             return troops;
           },
       .beginAnew = anew(state)});

  world.on(GeneralAndSoldierProxy::RECRUIT, [&world, free, state, pieces](const Json& request) {
    constexpr int timesAtOnce = 10;
    int times = request["times"] == timesAtOnce ? timesAtOnce : 1;
    if (!world.activities->isOpen(activityId)) return Json{{"rs", ENDED}};

    const bool isPaid = (times == 1 && free.use(freeADay)) ||
                        world.player.payGold(rules().num(times == timesAtOnce ? "tenprice" : "price"));
    if (!isPaid) return Json{{"rs", SHORT}};

    Json won = Json::array();
    for (auto& [type, held] : state->pieces) {
      held += times;
      won.push_back({{"type", type}, {"times", times}});
    }
    return Json{{"rs", 0}, {"attr", pieces()}, {"times", won}};
  });

  world.on(GeneralAndSoldierProxy::TRAIN, [&world, state](const Json& request) {
    Row row = ConfigDataManager::find(ConfigData::SynthesizeItemConfig, int(request["id"]));
    if (!row || state->pieces[row.num("pietype")] < row.num("expend")) return Json{{"rs", SHORT}};

    int& held = state->pieces[row.num("pietype")];
    held -= row.num("expend");
    world.player.won(row.cells<RewardItem>("synthesis"));
    return Json{{"rs", 0}, {"id", request["id"]}, {"attr", {{"type", row.num("pietype")}, {"value", held}}}};
  });
}
