// The titles and head frames that the player wears, and his pendants.
#include "server/modules/player/honours.h"
#include "game/proxy/player/honour_proxy.h"
#include "game/proxy/player/rank_proxy.h"
#include "game/proxy/player/setting_proxy.h"
#include "game/proxy/war/city_war_proxy.h"

namespace {

using enum HonourProxy::Command;

// Titles and frames last for a time.
using HonourList = Json Honours::*;

Json& owned(World& world, HonourList list) {
  Json& all = world.shared.of<Honours>().*list;
  for (size_t i = all.size(); i-- > 0;)
    if (all[i]["end"] <= world.now()) all.erase(i);
  return all;
}

Json told(World& world, HonourList list) {
  Json all = owned(world, list);
  for (Json& record : all) {
    record["time"] = record["end"].get<int64_t>() - world.now();
    record.erase("end");
  }
  return all;
}

// Takes over the honours that the player's file gives him.
void addHonours(World& world, PlayerPart part, HonourList list) {
  for (Json record : world.player.part(part)) {
    record["end"] = world.now() + record["time"].get<int64_t>();
    owned(world, list).push_back(record);
  }
  world.atLogin[part] = [&world, list] { return told(world, list); };
}

// The leader of the largest legion, and the ten most popular leaders, have titles for a day.
void honourLeader(World& world) {
  constexpr int largest = 1, popular = 6, popularity = 13, most = 10, day = 86'400;
  if (!world.cast.leadsLegion()) return;

  Json legions = world.ask(CityWarProxy::GET_RANKS, {})["townRankInfoList"];  // the one with the most towns comes first
  if (legions[0]["legionName"] == world.player.legionName()) honour(world, largest, day);

  const Json rankings = world.ask(RankProxy::ASK_RANKS, {})["rankListInfo"];
  for (const Json& ranking : rankings) {
    if (int rank = ranking["myRank"]["rank"]; ranking["typeId"] == popularity && rank > 0 && rank <= most)
      honour(world, popular, day);
  }
}

// Wears a title or a frame, or takes it off when it is worn. Of frames one is worn at a time.
enum class Worn { ONE, SEVERAL };
Json wear(Json& owned, const char* key, int id, Worn worn) {
  constexpr int notOwned = -1;
  Json* found = owned.lookUp(key, id);
  if (!found) return {{"rs", notOwned}};

  int use = found->value("use", 0) == 0;
  if (worn == Worn::ONE)
    for (Json& other : owned) other["use"] = 0;
  (*found)["use"] = use;
  return {{"rs", 0}, {key, id}, {"use", use}};
}

}  // namespace

void honour(World& world, int title, int64_t seconds) {
  for (auto [list, key] : {std::pair{&Honours::titles, "id"}, std::pair{&Honours::frames, "frameId"}}) {
    Json& all = owned(world, list);
    if (Json* known = all.lookUp(key, title)) {
      (*known)["end"] = std::max((*known)["end"].get<int64_t>(), world.now() + seconds);
    } else {
      all.push_back({{key, title}, {"use", 0}, {"end", world.now() + seconds}});
    }
  }
  world.pushState(TITLES_CHANGED, {{"titleInfos", told(world, &Honours::titles)}});
  world.pushState(FRAMES_CHANGED, {{"rs", 0}, {"frameInfos", told(world, &Honours::frames)}});
}

Json wornHonours(World& world) {
  Json worn{{"design", Json::array()}};
  for (const Json& title : owned(world, &Honours::titles))
    if (title.value("use", 0) == 1) worn["design"].push_back(title["id"]);
  for (const Json& frame : owned(world, &Honours::frames))
    if (frame.value("use", 0) == 1) worn["frameId"] = frame["frameId"];
  return worn;
}

void winPendant(World& world, int pendant) {
  Json& all = world.player.part(PENDANTS);
  if (all.is_null()) all = Json::array();
  if (std::ranges::find(all, Json(pendant)) != all.end()) return;
  all.push_back(pendant);
  world.pushState(SettingProxy::PENDANTS_CHANGED, {{"rs", 0}, {"pendantHas", all}});
}

void addHonourRules(World& world) {
  addHonours(world, PlayerPart("titleInfos"), &Honours::titles);
  addHonours(world, PlayerPart("frameInfos"), &Honours::frames);
  world.on(PUT_ON_TITLE, [&world](const Json& request) {
    return wear(owned(world, &Honours::titles), "id", request["id"], Worn::SEVERAL);
  });
  world.on(PUT_ON_FRAME, [&world](const Json& request) {
    return wear(owned(world, &Honours::frames), "frameId", request["frameId"], Worn::ONE);
  });
  world.onNewDay.push_back([&world] { honourLeader(world); });
}
