// How a player comes into a legion: he finds one, applies and is welcomed, or founds his own.
#include "game/given_name.h"
#include "game/proxy/legion/legion_proxy.h"
#include "server/modules/legion/legions.h"
#include "server/modules/social/mail.h"

namespace {

using enum LegionProxy::Command;

using Power = PlayerPowerDefine;
enum Refusal { NOT_FOUND = -1, IN_ONE = -2, FULL = -3, TOO_LOW = -4, TAKEN = -5, SHORT = -6, BAD_NAME = -7 };

Json detail(const Legions& legions, const Legions::Legion& legion) {
  Json info = legion.leader->as({"playerId", "iconId", "pendantId"});
  info.update({{"id", legion.id},
               {"leaderName", legion.leader->name},
               {"joinType", legion.joinType},
               {"joinCond1", legion.leastLevel},
               {"joinCond2", legion.leastCapacity},
               {"notice", legion.notice},
               {"applyState", legions.applied.contains(legion.id) ? 1 : 0}});
  return info;
}

// The leader writes to the new member, who may be elsewhere when he is accepted.
void greet(World& world, const Legions::Legion& legion) {
  mailLetter(world, *legion.leader, "欢迎加入",
             "主公肯来，" + legion.name + "如虎添翼！盟友们都在同盟中等候，有事只管在同盟频道里招呼一声。");
}

// The answer says 1 when the player has applied, 2 when he no longer does, 3 when he is in.
Json apply(Legions& legions, const std::string& id, bool wants) {
  constexpr int applied = 1, withdrawn = 2, joined = 3;
  const Legions::Legion* legion = legions.world.cast.legionById(id);
  if (!legion) return {{"rs", NOT_FOUND}};
  if (legions.isIn()) return {{"rs", IN_ONE}};

  Json answer{{"rs", 0}, {"id", id}};
  if (!wants) {
    legions.applied.erase(id);
    answer["type"] = withdrawn;
    return answer;
  }

  if (legions.world.cast.sizeOf(*legion) >= Legions::mostMembers(legion->level)) return {{"rs", FULL}};
  if (!legions.meetsTerms(*legion)) return {{"rs", TOO_LOW}};

  if (legion->joinType == LegionMineInfo::FREE) {
    legions.join(id);
    answer["type"] = joined;
    return answer;
  }

  legions.applied.insert(id);
  answer["type"] = applied;
  constexpr int untilWelcome = 6;  // s
  legions.world.after(untilWelcome, [&legions, id] {
    if (legions.isIn() || !legions.applied.contains(id)) return;
    constexpr int isWelcome = 1;
    legions.join(id);
    legions.world.push(DECIDE_APPLICATION,
                       {{"rs", 0}, {"id", legions.playerId()}, {"type", isWelcome}, {"legionId", id}});
    greet(legions.world, *legions.own());
  });
  return answer;
}

Json foundLegion(Legions& legions, const Json& request) {
  std::string name = request["name"];
  Player& player = legions.player;
  if (legions.isIn()) return {{"rs", IN_ONE}};
  if (faultOf(name) != NameFault::NONE) return {{"rs", BAD_NAME}};
  if (legions.world.cast.legion(name)) return {{"rs", TAKEN}};

  std::vector<RewardItem> price;
  for (int kind = Power::POWER_tael; kind <= Power::POWER_food; ++kind)
    price.push_back({GamePowerConfig::Resource, kind, LegionProxy::resourcesToFound});
  bool isPaid =
      request["way"] == int(LegionProxy::Price::GOLD) ? player.payGold(LegionProxy::goldToFound) : player.pay(price);
  if (!isPaid) return {{"rs", SHORT}};

  Legions::Legion& legion = legions.world.cast.foundLegion(name);
  legion.joinType = request["joinway"];
  legions.join(legion.id);
  return {{"rs", 0}, {"legionId", legion.id}};
}

}  // namespace

void addJoiningRules(World& world, std::shared_ptr<Legions> legions) {
  world.on(GET_LEGIONS, [legions](const Json&) { return Json{{"rs", 0}, {"shortInfos", legions->shortInfos()}}; });
  world.on(GET_LEGION, [legions](const Json& request) {
    const Legions::Legion* legion = legions->world.cast.legionById(request["id"]);
    return legion ? Json{{"rs", 0}, {"detailInfo", detail(*legions, *legion)}} : Json{{"rs", NOT_FOUND}};
  });
  world.on(APPLY_OR_WITHDRAW, [legions](const Json& request) {
    constexpr int applies = 1;
    return apply(*legions, request["id"], request["type"] == applies);
  });
  world.on(CREATE_LEGION, [legions](const Json& request) { return foundLegion(*legions, request); });
  world.on(SEARCH_LEGION, [legions](const Json& request) {
    const std::string part = request["name"];
    Json some = Json::array();
    for (const Json& legion : legions->shortInfos())
      if (legion["name"].get<std::string>().find(part) != part.npos) some.push_back(legion);
    return Json{{"rs", 0}, {"infos", some}};
  });

  auto turn = std::make_shared<size_t>(0);
  world.on(GET_RECOMMENDED, [legions, turn](const Json&) {  // legions that he may join, other ones each time
    constexpr size_t some = 5;
    Json open = Json::array(), chosen = Json::array();
    for (const Json& legion : legions->shortInfos())
      if (legion["isCanJoin"] == 1 && legion["curNum"] < legion["maxNum"]) open.push_back(legion);
    for (size_t i = 0; i < std::min(some, open.size()); ++i) {
      chosen.push_back(open[*turn % open.size()]);
      ++*turn;
    }
    return Json{{"rs", 0}, {"recommendInfos", chosen}};
  });
}
