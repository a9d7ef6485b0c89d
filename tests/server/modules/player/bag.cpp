// Items: used, bought, composed.
#include "server/modules/player/bag.h"

#include "framework/config_data_manager.h"
#include "game/given_name.h"
#include "game/item_config.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/world/road_proxy.h"
#include "platform/core/clock.h"
#include "server/modules/social/chat.h"
#include "server/modules/social/mail.h"
#include "server/modules/world/cities.h"

namespace {

using enum ItemProxy::Command;

using Power = PlayerPowerDefine;
using Kind = GamePowerConfig;

enum Refusal { NOT_HELD = -1, USELESS = -2, COOLING = -3, NO_GOLD = -4 };

constexpr int kResourceItem = 1;   // the type of items that bring what their table says
constexpr int kCoolingTime = 600;  // seconds between the uses of items that can't be used one after the other

// The token that is taken for the use of an item, or gold if the player has none. 0: the use costs nothing.
int tokenFor(int item) {
  constexpr int farmingOrder = 3161, fieldDeed = 4001, drillOrder = 3162, armyTally = 4002;
  if (item == farmingOrder) return fieldDeed;
  return item == drillOrder ? armyTally : 0;
}

int priceOf(int item) { return ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", item}}).num("goldprice"); }

// Gives what using an item brings. world/items.json tells it where the client's table doesn't.
void give(World& world, int typeId, int num) {
  Player& player = world.player;
  Row item = ConfigDataManager::find(ConfigData::ItemConfig, typeId);
  const Json& gifts = world.data.items["gifts"];
  const Json& boosts = world.data.items["boosts"];
  std::string key = std::to_string(typeId);

  if (gifts.contains(key)) {
    openBoxes(world, typeId, num);
  } else if (item.num("type") == kResourceItem) {
    for (const auto& [id, amount] : item.cells<AttrCell>("effect")) player.add({Kind::Resource, id, amount * num});
  } else if (boosts.contains(key)) {
    int64_t seconds = int64_t(double(boosts[key]["hours"]) * 3600) * num;
    for (int attribute : boosts[key]["attributes"]) {
      if (const Player::Boost* other = replacedBy(player, attribute)) player.endBoost(other->attribute);
      player.boost({.item = typeId, .attribute = attribute, .value = boosts[key]["percent"]}, seconds);
    }
  }
}

// The boost that would end with the use of an item; null: none.
const Player::Boost* replacedByItem(const World& world, int typeId) {
  const Json* item = world.data.items["boosts"].lookUp(std::to_string(typeId));
  if (!item) return nullptr;
  for (int attribute : (*item)["attributes"])
    if (const Player::Boost* other = replacedBy(world.player, attribute)) return other;
  return nullptr;
}

bool isCooling(const Player& player, int item) {
  const int group = ConfigDataManager::find(ConfigData::ItemConfig, item).num("cdgroup");
  return lookUpOrEmpty(player.cooldowns, group) > Clock::now();
}

[[nodiscard]] int use(World& world, int typeId, int num) {
  Player& player = world.player;
  Row item = ConfigDataManager::find(ConfigData::ItemConfig, typeId);
  if (player.held(Kind::Item, typeId) < num) return NOT_HELD;
  if (item.num("use") == ItemProxy::USE_TYPE_NOT) return USELESS;
  if (isCooling(player, typeId)) return COOLING;

  if (int token = tokenFor(typeId))
    if (!player.pay({{Kind::Item, token, 1}}) && !player.payGold(priceOf(token))) return NO_GOLD;

  player.take({{Kind::Item, typeId, num}});
  player.didTimes(Player::USE_ITEM, num);
  give(world, typeId, num);

  if (int group = item.num("cdgroup"); group != 0) {
    player.cooldowns[group] = Clock::now() + kCoolingTime;
    world.push(COOLDOWNS_CHANGED,
               {{"rs", 0},
                {"itemCDInfoList", {{{"cdgroup", group}, {"remainTime", kCoolingTime}, {"allTime", kCoolingTime}}}}});
  }
  return 0;
}

// Takes the gold for what a table offers. `price` is the column that tells it.
int charge(Player& player, Row offer, const char* price, int num) {
  constexpr int noGold = -1, notOffered = -2;
  if (!offer || num < 1) return notOffered;
  return player.payGold(player.priced(offer.num("itemID"), offer.num(price)) * num) ? 0 : noGold;
}

// Everybody hears the player's challenge, and the one whom it is for accepts.
void challenge(World& world, const Cast::Person& who) {
  constexpr int thinks = 20;
  sayInChannel(world, chatLine(world, world.player.name(), ChatChannel::WORLD,
                               "向" + who.name + "下战书：三日之内，沙场相见！"));
  world.after(thinks, [&world, &who] { mailLetter(world, who, "应战", "战书已阅，某在城中恭候大驾！"); });
}

// Tells the player where somebody's city stands, and which of his armies are on their way.
void reportTeams(World& world, const Cast::Person& who) {
  auto place = [](const Json& x, const Json& y) { return "(" + x.dump() + "," + y.dump() + ")"; };
  std::string text = who.name + "的城池在" + place(who.city.x, who.city.y) + "。";
  std::string teams;
  const Json roads = world.ask(RoadProxy::GET_MARCHES, {});
  for (const Json& line : roads["teamInfoList"]) {
    if (line["playerId"] == who.playerId) {
      teams +=
          "一支部队正从" + place(line["startX"], line["startY"]) + "前往" + place(line["endX"], line["endY"]) + "。";
    }
  }

  mailNews(world, "探马密报", text + (teams.empty() ? "其部队都在城中。" : teams));
}

// Items that need a text: a new name for the player or his legion, or another player's name.
Json useWithName(World& world, const Json& request) {
  constexpr int notHeld = -1, taken = -2, unfit = -4, notLeader = -5, unknown = -9, rename = 3331, renameLegion = 3351;
  Player& player = world.player;
  int typeId = request["typeId"], rs = 0;
  std::string name = request["name"];
  const Cast::Person* other = world.cast.findOther(name);

  if (player.held(Kind::Item, typeId) < 1) {
    rs = notHeld;
  } else if ((typeId == rename || typeId == renameLegion) && faultOf(name) != NameFault::NONE) {
    rs = unfit;
  } else if (typeId == rename) {
    rs = isNameTaken(world, name) || name == player.name() ? taken : 0;
  } else if (typeId == renameLegion) {
    if (world.cast.legion(name)) rs = taken;
    if (!world.cast.leadsLegion()) rs = notLeader;
  } else if (!other) {
    rs = unknown;
  }
  if (rs != 0) return {{"rs", rs}, {"typeId", typeId}};

  player.take({{Kind::Item, typeId, 1}});
  if (typeId == rename) {
    player.rename(name);
  } else if (typeId != renameLegion) {
    challenge(world, *other);
  } else {
    for (const auto& learn : world.onLegionRenamed) learn(player.legionName(), name);
  }
  return {{"rs", 0}, {"typeId", typeId}, {"name", name}};
}

Json findPlayer(World& world, const Json& request) {
  constexpr int notHeld = -1, unknown = -9;
  const Cast::Person* who = world.cast.findOther(request["name"]);
  if (world.player.held(Kind::Item, request["typeId"]) < 1) return {{"rs", notHeld}};
  if (!who) return {{"rs", unknown}};

  world.player.take({{Kind::Item, request["typeId"], 1}});
  Row item = ConfigDataManager::find(ConfigData::ItemConfig, request["typeId"].get<int>());
  if (item.num("type") == ItemType::FIND_TEAMS) reportTeams(world, *who);
  return {{"rs", 0}, {"x", who->city.x}, {"y", who->city.y}};
}

Json broadcast(World& world, const Json& request) {
  Player& player = world.player;
  if (!player.pay({{Kind::Item, request["typeId"], 1}})) return {{"rs", -1}};

  world.push(BROADCAST_PUBLISHED, Json::object());  // the client says: 公告已发布
  Json notice = {{"name", player.name()}, {"mess", request["mess"]}, {"type", request["typeId"]}};
  const Json chat = chatLine(world, player.name(), ChatChannel::WORLD, request["mess"]);
  rememberLine(world, chat);
  world.push(ChatProxy::NOTICES_PUBLISHED, {{"info", Json::array({notice})}, {"chatInfo", chat}});
  return {{"rs", 0}};
}

Json contributeToLegion(Player& player, const Json& request) {
  constexpr int notHeld = -1, noLegion = -2;
  int typeId = request["typeId"];
  int num = std::max<int>(1, request["num"]);
  if (player.attr(Power::POWER_LegionId) == 0) return {{"rs", noLegion}};
  if (!player.pay({{Kind::Item, typeId, 1}}, num)) return {{"rs", notHeld}};
  player.add({Kind::Resource, Power::POWER_contribute, int64_t(itemEffect(typeId)) * num});
  return {{"rs", 0}};
}

Json compose(Player& player, const Json& request) {
  Row recipe = ConfigDataManager::find(ConfigData::SynthetizeConfig, request["typeId"].get<int>());
  if (!recipe || !player.pay(recipe.cells<RewardItem>("costID"))) return {{"rs", -1}};
  player.add(recipe.cells<RewardItem>("targetID"));
  return {{"rs", 0}};
}

// An item that is bought and used at once: what can't be used isn't sold here.
Json buyResource(World& world, const Json& request) {
  constexpr int cools = -3;
  Player& player = world.player;
  Row offer = ConfigDataManager::find(ConfigData::FillListConfig, request["id"].get<int>());
  const int item = offer.num("itemID");
  if (isCooling(player, item)) return {{"rs", cools}};

  int rs = charge(player, offer, "price", 1);
  if (rs == 0) {
    player.book({{Kind::Item, item, offer.num("num")}});
    rs = use(world, item, 1);
  }
  // The button names the price in gold. The item was only his to be used at once, so it is no part of what he paid.
  std::erase_if(player.paid, [item](const RewardItem& part) { return part.typeid_ == item; });
  return {{"rs", rs}};
}

Json buyGoods(Player& player, const Json& request) {
  Row offer = ConfigDataManager::find(ConfigData::ShopConfig, request["id"].get<int>());
  const int num = request["num"];
  const int rs = charge(player, offer, "goldprice", num);
  if (rs == 0) player.add({Kind::Item, offer.num("itemID"), int64_t(offer.num("num")) * num});
  return {{"rs", rs}};
}

}  // namespace

// Each box gives what is next on its list, so a play can be repeated.
void openBoxes(World& world, int box, int num) {
  const std::string key = std::to_string(box);
  const Json& all = world.data.items["gifts"].at(key);
  Json& opened = world.data.items["opened"][key];
  for (int i = 0; i < num; ++i) {
    const size_t turn = opened.is_null() ? 0 : opened.get<size_t>();
    for (const Json& gift : all[turn % all.size()]) world.player.add({gift[0], gift[1], gift[2]});
    opened = turn + 1;
  }
}

void addBagRules(World& world) {
  Player& player = world.player;
  world.atLogin["itemCDInfoList"] = [&player] {
    Json all = Json::array();
    for (auto [group, end] : player.cooldowns) {
      if (int64_t left = end - Clock::now(); left > 0)
        all.push_back({{"cdgroup", group}, {"remainTime", left}, {"allTime", kCoolingTime}});
    }
    return all;
  };

  // Before an item ends the effect of another one, the player is asked. The server takes the next use of the item for a
  // yes. If he has said no, his client asks him again before it sends that use. A login makes the server forget that it
  // has asked.
  using Replacement = std::pair<int, int>;  // an item, and the one whose effect it would end
  auto asked = std::make_shared<Replacement>();
  world.beforeLogin.push_back([asked] { *asked = {}; });
  world.on(USE_ITEM, [&world, asked](const Json& request) {
    constexpr int waits = 1;
    const int typeId = request["typeId"];
    const Player::Boost* other = replacedByItem(world, typeId);
    const Replacement replacement(typeId, other ? other->item : 0);
    if (replacement != *asked && other && world.player.held(Kind::Item, typeId) > 0) {
      *asked = replacement;
      world.push(EFFECT_TO_REPLACE, {{"rs", 0}, {"typeId", other->item}});
      return Json{{"rs", waits}, {"typeId", typeId}};
    }

    *asked = {};
    return Json{{"rs", use(world, request["typeId"], std::max<int>(1, request["num"]))}, {"typeId", request["typeId"]}};
  });

  world.on(USE_ITEM_WITH_NAME, [&world](const Json& request) { return useWithName(world, request); });
  world.on(FIND_PLAYER, [&world](const Json& request) { return findPlayer(world, request); });
  world.on(BROADCAST, [&world](const Json& request) { return broadcast(world, request); });
  world.on(CONTRIBUTE_TO_LEGION, [&player](const Json& request) { return contributeToLegion(player, request); });
  world.on(COMPOSE, [&player](const Json& request) { return compose(player, request); });
  world.on(BUY_RESOURCE, [&world](const Json& request) { return buyResource(world, request); });
  world.on(BUY_GOODS, [&player](const Json& request) { return buyGoods(player, request); });
}
