// Draws of generals' equipment, each kind with a free one now and then.
#include <array>
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/gear/lottery_proxy.h"
#include "server/world.h"

namespace {

enum Refusal { SHORT = -1, NO_SUCH = -2, HOUSE_IS_FULL = -3 };

struct Kind {
  int cost;
  int64_t rest;  // seconds between two free draws
  std::array<int, 2> qualities;
  int64_t freeAt = 0;
  int drawn = 0;
};
constexpr int kSureAfter = 10;  // one in this many draws of the last kind is sure to be of the best quality

struct Draws {
  std::array<Kind, LotteryProxy::KINDS> kinds{Kind{60, 600, {1, 2}}, Kind{180, 86400, {2, 3}},
                                              Kind{360, 259200, {3, 5}, 0, 4}};
  std::array<std::vector<int>, 6> pieces;  // kinds of pieces, by quality
};

Json infosOf(const Draws& draws, int64_t now) {
  Json infos = Json::array();
  for (const Kind& kind : draws.kinds) {
    int left = kSureAfter - kind.drawn % kSureAfter;  // draws up to the sure one; the client wants 0 when that is next
    infos.push_back({{"type", int(infos.size()) + 1},
                     {"freeTimes", kind.freeAt <= now ? 1 : 0},
                     {"time", std::max<int64_t>(0, kind.freeAt - now)},
                     {"cost", kind.cost},
                     {"willNum", left == 1 ? 0 : left}});
  }
  return infos;
}

// Draws one piece after the other, from the lower quality to the higher.
int drawOne(const Draws& draws, Kind& kind, bool hasSure) {
  int number = kind.drawn++;
  auto [lowest, highest] = kind.qualities;
  int quality =
      hasSure && number % kSureAfter == kSureAfter - 1 ? highest : lowest + number % std::max(1, highest - lowest);
  const auto& all = draws.pieces[size_t(quality)];
  int round = number / kSureAfter;  // each begins one further, so that the sure ones are all pieces in turn
  return all[size_t(number + round) * 5 % all.size()];
}

int64_t roomLeft(const Player& player) {
  return player.attr(PlayerPowerDefine::POWER_EQUIPCOUNT) -
         std::ranges::count_if(player.holdings.all(GamePowerConfig::General),
                               [](const auto& piece) { return piece.second.value("position", 0) == 0; });
}

}  // namespace

void addEquipDrawRules(World& world) {
  auto draws = std::make_shared<Draws>();
  for (Row piece : ConfigDataManager::table(ConfigData::WarriorsConfig))
    if (piece.num("upproperty") > 0) draws->pieces[size_t(piece.num("quality"))].push_back(piece.num("ID"));

  world.on(150000, [&world, draws](const Json&) {
    return Json{{"rs", 0}, {"equipLotterInfos", infosOf(*draws, world.now())}};
  });
  world.on(150001, [&world, draws](const Json& request) {
    constexpr int drawsAtOnce = 9;
    int type = request["type"];
    bool isNine = type == LotteryProxy::NINE;
    if (type < 1 || type > LotteryProxy::NINE) return Json{{"rs", NO_SUCH}};
    if (roomLeft(world.player) < (isNine ? drawsAtOnce : 1)) return Json{{"rs", HOUSE_IS_FULL}};
    Kind& kind = draws->kinds[size_t(isNine ? LotteryProxy::KINDS : type) - 1];
    if (!isNine && kind.freeAt <= world.now()) {
      kind.freeAt = world.now() + kind.rest;
    } else if (!world.player.payGold(int64_t(kind.cost) * (isNine ? drawsAtOnce : 1))) {
      return Json{{"rs", SHORT}};
    }
    Json equips = Json::array();
    for (int i = 0; i < (isNine ? drawsAtOnce : 1); ++i) {
      int piece = drawOne(*draws, kind, &kind == &draws->kinds.back());
      world.player.won({{GamePowerConfig::General, piece, 1}});
      equips.push_back(piece);
    }
    world.player.did(Player::DRAW_EQUIPMENT, 0, isNine ? drawsAtOnce : 1);
    return Json{{"rs", 0}, {"type", type}, {"equips", equips}, {"equipLotterInfos", infosOf(*draws, world.now())}};
  });
}
