// Celestial soldiers: pieces for gold, and troops for pieces.
#include "framework/config_data_manager.h"
#include "game/proxy/events/general_and_soldier_proxy.h"
#include "server/activities.h"

namespace {

struct Today {
  int free = 0;  // free tries that were used
};

}  // namespace

void addGeneralAndSoldierRules(World& world) {
  enum Refusal { SHORT = -1, ENDED = -2 };
  static constexpr int activityId = 809;
  struct State {
    std::map<int, int> pieces = {{1, 14}, {2, 9}};
  };
  auto state = std::make_shared<State>();
  auto pieces = [state] {
    Json all = Json::array();
    for (auto [type, value] : state->pieces) all.push_back({{"type", type}, {"value", value}});
    return all;
  };
  auto freeLeft = [&world] { return 1 - world.player.today.of<Today>().free; };
  world.activities->add({.activityId = activityId,
                         .uitype = ActivityDefine::LIMIT_JIANG_BING_ID,
                         .list = "theleague",
                         .record =
                             [freeLeft, pieces] {
                               return Json{{"activityId", activityId}, {"free", freeLeft()}, {"attr", pieces()}};
                             },
                         .close = forget(state)});
  world.on(230024, [&world, state, pieces, freeLeft](const Json& request) {
    constexpr int many = 10;
    Row rules = ConfigDataManager::find(ConfigData::TheleagueConfig, 1);
    int times = request["times"] == many ? many : 1;
    if (!world.activities->isOpen(activityId)) return Json{{"rs", ENDED}};
    if (times == 1 && freeLeft() > 0)
      ++world.player.today.of<Today>().free;
    else if (!world.player.payGold(rules.num(times == many ? "tenprice" : "price")))
      return Json{{"rs", SHORT}};
    Json won = Json::array();
    for (auto& [type, held] : state->pieces) {
      held += times;
      won.push_back({{"type", type}, {"times", times}});
    }
    return Json{{"rs", 0}, {"attr", pieces()}, {"times", won}};
  });
  world.on(230025, [&world, state](const Json& request) {
    Row row = ConfigDataManager::find(ConfigData::SynthesizeItemConfig, int(request["id"]));
    if (!row || state->pieces[row.num("pietype")] < row.num("expend")) return Json{{"rs", SHORT}};
    int& held = state->pieces[row.num("pietype")];
    held -= row.num("expend");
    world.player.won(row.cells<RewardItem>("synthesis"));
    return Json{{"rs", 0}, {"id", request["id"]}, {"attr", {{"type", row.num("pietype")}, {"value", held}}}};
  });
}
