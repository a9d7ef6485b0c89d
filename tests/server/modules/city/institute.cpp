// The military institute: steps of an arm towards its next level, and its ranks.
#include "server/modules/city/institute.h"
#include "game/proxy/city/military_proxy.h"
#include "server/world.h"

namespace {

constexpr int kArms = 4;

enum { SHORT = -1, HIGHEST = -2, TOO_LOW = -3, NO_SOLDIERS = -4 };

struct SoldierCell {
  int kind = 0, count = 0;
  FIELDS(kind, count)
};

}  // namespace

void addInstituteRules(World& world) {
  Player& player = world.player;
  Json told = std::exchange(player.part(STUDIED_ARMS), Json::array());
  for (int type = 1; type <= kArms; ++type) {
    const Json* known = told.lookUp("type", type);
    player.part(STUDIED_ARMS)
        .push_back(known ? *known : Json{{"type", type}, {"rank", 1}, {"level", 0}, {"segment", 0}});
  }

  auto find = [&player](int type) -> Json& {
    return player.part(STUDIED_ARMS)[size_t(std::clamp(type, 1, kArms)) - 1];
  };

  world.on(MilitaryProxy::LIGHT_MARK, [&player, find](const Json& request) {  // takes a step towards the next level
    Json& arm = find(request["type"]);
    Row level = MilitaryProxy::getLevelConfigInfo(arm["type"], arm["level"].get<int>() + 1, arm["rank"]);
    const auto& before = level.cells<int>("preRank");

    int rs = 0;
    if (!level) {
      rs = HIGHEST;
    } else if (player.attr(PlayerPowerDefine::POWER_level) < level.num("condition") ||
               (before.size() == 2 && find(before[0])["rank"] < before[1])) {
      rs = TOO_LOW;
    } else if (!player.pay(level.cells<RewardItem>("consume"))) {
      rs = SHORT;
    }
    if (rs != 0) return Json{{"rs", rs}};

    player.did(Player::STUDY_ARMS);
    int lit = arm["segment"].get<int>() + 1;
    bool isWhole = lit >= MilitaryProxy::getRankConfiInfo(arm["type"], arm["rank"]).num("segment");
    arm["segment"] = isWhole ? 0 : lit;
    if (isWhole) arm["level"] = arm["level"].get<int>() + 1;
    return Json{{"rs", 0}, {"info", arm}};
  });
  world.on(MilitaryProxy::RAISE_RANK, [&player, find](const Json& request) {  // raises the rank
    constexpr int notYet = -2;
    Json& arm = find(request["type"]);
    int rank = arm["rank"];
    Row next = MilitaryProxy::getRankConfiInfo(arm["type"], rank + 1);
    if (!next || arm["level"] != MilitaryProxy::getRankConfiInfo(arm["type"], rank).num("levelMax"))
      return Json{{"rs", notYet}};

    for (const auto& [kind, count] : next.cells<SoldierCell>("condition"))
      if (player.held(GamePowerConfig::Soldier, kind) < count) return Json{{"rs", NO_SOLDIERS}};
    if (!player.pay(next.cells<RewardItem>("consume"))) return Json{{"rs", SHORT}};

    arm["rank"] = rank + 1;
    arm["level"] = arm["segment"] = 0;
    return Json{{"rs", 0}, {"info", arm}};
  });
}
