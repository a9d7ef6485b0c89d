// What the player gets for logging in day after day.
#include "server/modules/player/gifts.h"

#include "framework/config_data_manager.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/proxy/player/setting_proxy.h"
#include "server/world.h"

namespace {

int takeDay(Player& player, int day) {
  constexpr int notYet = -1;
  Json& gift = player.part(DAILY_GIFTS);
  if (!gift.is_object()) return notYet;
  Json& waiting = gift["canGet"];
  auto found = std::ranges::find(waiting, Json(day));
  if (found == waiting.end()) return notYet;
  waiting.erase(found);
  player.add(fixedRewards(ConfigDataManager::find(ConfigData::DayLandConfig, day).cells<int>("rewardId")));
  player.did(Player::DAILY_GIFT);
  return 0;
}

constexpr int kReelWaits = 0, kReelDrawn = -1;  // values of allDay after the last gift; before, it is the day's number

struct Today {
  bool isCounted = false;
  Json reel = Json::array();  // what it has brought
};

// Another gift waits on each day on which the player comes. After the last of them there is the reel, each day anew.
void beginDay(Player& player) {
  bool& isCounted = player.today.of<Today>().isCounted;
  if (isCounted) return;
  isCounted = true;

  Json& gift = player.part(DAILY_GIFTS);
  if (!gift.is_object() || !gift.contains("allDay")) return;

  int day = gift["allDay"];
  int last = int(ConfigDataManager::table(ConfigData::DayLandConfig).size());
  bool isOver = day <= 0 || day >= last;
  gift["allDay"] = isOver ? kReelWaits : day + 1;
  if (!isOver) gift["canGet"].push_back(day + 1);
}

bool isReelWaiting(Player& player) {
  const Json& gift = player.part(DAILY_GIFTS);
  return gift.is_object() && gift.value("allDay", 1) == kReelWaits;
}

constexpr int kNotNow = -1;  // a refusal

// What the reel shows when its screen opens: the prizes of today's draw, unless it is still ahead.
Json showReel(Player& player) {
  if (isReelWaiting(player)) return {{"rs", 0}};
  return {{"rs", kNotNow}, {"rewardInfo", player.today.of<Today>().reel}};
}

// Once a day each of the three columns gives a prize, another one each time.
Json drawReel(Player& player, size_t& times) {
  constexpr int64_t gold[] = {20, 5, 50, 10, 15};
  constexpr int64_t prosperity[] = {300, 150, 250, 500, 200};
  constexpr RewardItem things[] = {{GamePowerConfig::Item, 4013, 1},   {GamePowerConfig::Soldier, 105, 1},
                                   {GamePowerConfig::Hero, 101, 1},    {GamePowerConfig::Item, 4014, 1},
                                   {GamePowerConfig::Soldier, 304, 1}, {GamePowerConfig::Hero, 102, 1},
                                   {GamePowerConfig::Soldier, 405, 1}};

  if (!isReelWaiting(player)) return {{"rs", kNotNow}, {"rewardInfo", Json::array()}};
  const RewardItem prizes[] = {
      {GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, gold[times % std::size(gold)]},
      {GamePowerConfig::Resource, PlayerPowerDefine::POWER_boom, prosperity[times % std::size(prosperity)]},
      things[times % std::size(things)]};

  ++times;
  Json& columns = player.today.of<Today>().reel;
  for (const RewardItem& prize : prizes) {
    columns.push_back({{"power", prize.power}, {"itemId", prize.typeid_}, {"num", prize.num}});
    player.won({prize});
  }

  player.part(DAILY_GIFTS)["allDay"] = kReelDrawn;
  player.did(Player::DAILY_GIFT);
  return {{"rs", 0}, {"rewardInfo", columns}};
}

}  // namespace

void addGiftRules(World& world) {
  Player& player = world.player;
  world.on(OpenServerGiftProxy::TAKE_DAY_GIFT, [&player](const Json& request) {
    return Json{{"rs", takeDay(player, request["dayNum"])}, {"dayNum", request["dayNum"]}};
  });
  world.on(OpenServerGiftProxy::ASK_REEL, [&player, times = size_t(0)](const Json& request) mutable {
    return request["type"] == OpenServerGiftProxy::Reel::DRAW ? drawReel(player, times) : showReel(player);
  });

  player.today.of<Today>().isCounted = true;  // the player's file tells of today already
  world.onFirstToday.push_back([&player] { beginDay(player); });

  // The player has turned a reminder on or off. This server sends none.
  world.on(SettingProxy::TURN_REMINDERS, [](const Json&) { return Json{{"rs", 0}}; });
}
