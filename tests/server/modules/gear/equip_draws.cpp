// Draws of generals' equipment, each kind with a free one now and then.
#include <array>
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/gear/lottery_proxy.h"
#include "server/world.h"

namespace {

enum Refusal { SHORT = -1, NO_SUCH = -2, HOUSE_IS_FULL = -3 };

// A kind of draws.
struct Kind {
  int cost;             // in gold
  int64_t rest;         // seconds between two free draws
  int lowest, highest;  // the qualities that it brings, but for the sure draws
  int64_t freeAt = 0;   // when the next draw is free
  int drawn = 0;
};
constexpr int kPieces = GamePowerConfig::General;  // what generals wear
constexpr int kSureAfter = 10;  // one in this many draws of the last kind is sure to be of the best quality
constexpr int kBestQuality = 5;

// The last kind begins with some draws, so that a new player's first nine hold a sure one.
struct Draws {
  std::array<Kind, LotteryProxy::KINDS> kinds{Kind{.cost = 60, .rest = 600, .lowest = 1, .highest = 1},
                                              Kind{.cost = 180, .rest = 86400, .lowest = 2, .highest = 2},
                                              Kind{.cost = 360, .rest = 259200, .lowest = 3, .highest = 4, .drawn = 4}};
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

// The qualities of a kind take turns, and so do the pieces of each quality.
int drawOne(const Draws& draws, Kind& kind, bool hasSure) {
  constexpr size_t step = 5;  // brings every piece in time, since no quality has 5 pieces or a multiple of 5
  const int number = kind.drawn;
  ++kind.drawn;
  const bool isSure = hasSure && number % kSureAfter == kSureAfter - 1;
  const int quality = isSure ? kBestQuality : kind.lowest + number % (kind.highest - kind.lowest + 1);

  const auto& all = draws.pieces[size_t(quality)];
  const int round = number / kSureAfter;  // without it, the sure draws would bring only some of the best pieces
  return all[size_t(number + round) * step % all.size()];
}

int64_t roomLeft(const Player& player) {
  return player.attr(PlayerPowerDefine::POWER_EQUIPCOUNT) -
         std::ranges::count_if(player.holdings.all(kPieces),
                               [](const auto& piece) { return piece.second.value("position", 0) == 0; });
}

}  // namespace

void addEquipDrawRules(World& world) {
  auto draws = std::make_shared<Draws>();
  for (Row piece : ConfigDataManager::table(ConfigData::WarriorsConfig)) {
    const bool canBeWorn = piece.num("upproperty") > 0;  // the others are only used up to strengthen these
    if (canBeWorn) draws->pieces[size_t(piece.num("quality"))].push_back(piece.num("ID"));
  }

  world.on(LotteryProxy::ASK_INFOS, [&world, draws](const Json&) {
    return Json{{"rs", 0}, {"equipLotterInfos", infosOf(*draws, world.now())}};
  });
  world.on(LotteryProxy::DRAW, [&world, draws](const Json& request) {
    int type = request["type"];
    bool isNine = type == LotteryProxy::NINE;
    const int num = isNine ? 9 : 1;
    if (type < 1 || type > LotteryProxy::NINE) return Json{{"rs", NO_SUCH}};
    if (roomLeft(world.player) < num) return Json{{"rs", HOUSE_IS_FULL}};

    Kind& kind = draws->kinds[size_t(isNine ? LotteryProxy::KINDS : type) - 1];
    if (!isNine && kind.freeAt <= world.now()) {
      kind.freeAt = world.now() + kind.rest;
    } else if (!world.player.payGold(int64_t(kind.cost) * num)) {
      return Json{{"rs", SHORT}};
    }

    Json equips = Json::array();
    for (int i = 0; i < num; ++i) {
      int piece = drawOne(*draws, kind, &kind == &draws->kinds.back());
      world.player.won({{kPieces, piece, 1}});
      equips.push_back(piece);
    }
    world.player.didTimes(Player::DRAW_EQUIPMENT, num);
    return Json{{"rs", 0}, {"type", type}, {"equips", equips}, {"equipLotterInfos", infosOf(*draws, world.now())}};
  });
}
