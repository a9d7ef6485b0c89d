// What works for the player for a time, and the question whether it is over.
#include "game/proxy/player/item_buff_proxy.h"
#include "platform/core/clock.h"
#include "server/bonuses.h"
#include "server/modules/player/honours.h"

namespace {

using Power = PlayerPowerDefine;

constexpr int kOtherBuff = 2;  // what helps the army, and whatever honours do

int typeOf(const Player::Boost& boost) {
  int attribute = boost.attribute;
  if (isHonour(boost)) return kOtherBuff;
  if (attribute == Power::POWER_notFightState) return ItemBuffInfo::PROTECTION;
  if (attribute == Power::NOR_POWER_cityspeedrate) return ItemBuffInfo::APPEARANCE;
  bool isYield = attribute >= Power::NOR_POWER_taelyield && attribute < Power::NOR_POWER_speedRate;
  return isYield ? ItemBuffInfo::YIELD : kOtherBuff;
}

// Values that help the army are told in hundredths of a percent.
int scaleOf(int attribute) {
  bool isOfArmy =
      attribute == Power::POWER_damadd || attribute == Power::POWER_damder || attribute == Power::NOR_POWER_speedRate;
  return isOfArmy ? 100 : 1;
}

// The client has one boost of a kind for each attribute: the sum of what works there, until the first of them ends.
std::map<std::pair<int, int>, Player::Boost> shown(const Player& player) {
  std::map<std::pair<int, int>, Player::Boost> all;
  for (const Player::Boost& boost : player.boosts()) {
    if (boost.end <= Clock::now()) continue;
    auto [slot, isFirst] = all.try_emplace({typeOf(boost), boost.attribute}, boost);
    if (isFirst) continue;

    int sum = slot->second.value + boost.value;
    if (boost.end < slot->second.end) slot->second = boost;
    slot->second.value = sum;
  }
  return all;
}

Json infos(World& world) {
  constexpr int forEver = 90'000'000;
  const Player& player = world.player;

  Json list = Json::array();
  for (int honour : world.shared.of<StandingHonours>().ids) {
    list.push_back({{"itemId", honour},
                    {"type", honour},  // so that none takes the place of another
                    {"powerId", 0},
                    {"remainTime", forEver},
                    {"buffType", ItemBuffInfo::HONOUR}});
  }

  for (const auto& [slot, boost] : shown(player)) {
    list.push_back({{"itemId", boost.item},
                    {"type", slot.first},
                    {"powerId", boost.attribute},
                    {"remainTime", boost.end - Clock::now()},
                    {"time", boost.time},
                    {"buffType", isHonour(boost) ? ItemBuffInfo::HONOUR : 0},
                    {"layer", 1},
                    {"value", scaleOf(boost.attribute) * boost.value}});
  }
  return list;
}

}  // namespace

void addBuffRules(World& world) {
  constexpr PlayerPart BUFFS{"itemBuffInfo"};
  Player& player = world.player;

  player.sources.push_back([&player](Player::Bonuses& sum) {
    for (const Player::Boost& boost : player.boosts())
      if (int raised = raisedAttribute(boost.attribute)) sum[raised] += scaleOf(raised) * boost.value;
  });

  for (const Json& info : player.part(BUFFS)) {
    player.boost({.item = info["itemId"], .attribute = info["powerId"], .value = info["value"], .time = info["time"]},
                 info["remainTime"]);
  }
  world.atLogin[BUFFS] = [&world] { return infos(world); };

  // The client is told when a boost is new, has changed, or is over before its time. Otherwise it asks about the end.
  using Told = std::map<std::pair<int, int>, std::pair<int, int64_t>>;  // by slot: value and end
  auto told = std::make_shared<Told>();
  auto hasChanged = [&player, told, &world, honours = std::vector<int>()]() mutable {
    Told now;
    for (const auto& [slot, boost] : shown(player)) now[slot] = {boost.value, boost.end};
    Told before = std::exchange(*told, now);
    const std::vector<int>& standing = world.shared.of<StandingHonours>().ids;
    const bool hasNewHonours = standing != honours;
    honours = standing;

    auto isNews = [&before](const auto& boost) {
      auto known = before.find(boost.first);
      return known == before.end() || known->second != boost.second;
    };
    auto hasEndedEarly = [&now](const auto& boost) {
      const int64_t end = boost.second.second;
      return end > Clock::now() && !now.contains(boost.first);
    };
    return hasNewHonours || std::ranges::any_of(now, isNews) || std::ranges::any_of(before, hasEndedEarly);
  };
  hasChanged();  // what there is now comes with the login
  world.afterEach.push_back([&world, hasChanged]() mutable {
    if (hasChanged())
      world.pushState(ItemBuffProxy::BUFFS_CHANGED, {{"rs", 0}, {"allRefresh", 1}, {"itemBuffInfo", infos(world)}});
  });

  world.on(ItemBuffProxy::ASK_WHETHER_ENDED, [&world](const Json& request) {
    constexpr int over = -2;
    Json answer{{"rs", over}, {"type", request["type"]}, {"powerId", request["powerId"]}};
    for (const Json& info : infos(world)) {
      if (info["type"] == request["type"] && info["powerId"] == request["powerId"]) {
        answer["rs"] = 0;
        answer["remainTime"] = info["remainTime"];
      }
    }
    return answer;
  });
}
