// What the player learns for his soldiers: skills from books, and the talents of the war books.
#include "server/modules/player/learning.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/proxy/player/talent_proxy.h"
#include "server/world.h"

namespace {

using enum SkillProxy::Command;
using enum TalentProxy::Command;

using Power = PlayerPowerDefine;

// Skills and talents are kept where the login snapshot holds them.
Json& record(Json& all, const char* key, int id, const Json& fresh) {
  Json* known = all.lookUp(key, id);
  return known ? *known : all.emplace_back(fresh);
}

struct BookCost {
  int item = 0, num = 0;
  FIELDS(item, num)
};
Row stepFrom(int level) { return ConfigDataManager::find(ConfigData::SkillLevelConfig, {{"skilllevel", level}}); }

Json raiseSkill(Player& player, const Json& request) {
  constexpr int highest = -1, levelTooLow = -2, tooDear = -3, goldPerBook = 9;
  int id = request["skillId"];
  Json& skill = record(player.part(SKILLS), "skillId", id, {{"skillId", id}, {"level", 0}});
  int level = skill["level"];

  Row step = stepFrom(level);
  if (!stepFrom(level + 1)) return {{"rs", highest}};
  if (player.attr(Power::POWER_level) < step.num("captainlv")) return {{"rs", levelTooLow}};

  int64_t needed = step.cell<BookCost>("itemneed").num;
  int64_t held = player.held(GamePowerConfig::Item, SkillProxy::BOOK);
  int64_t missing = std::max<int64_t>(0, needed - held);
  if (missing > 0 && (request["type"] == 0 || !player.payGold(missing * goldPerBook))) return {{"rs", tooDear}};

  player.take({{GamePowerConfig::Item, SkillProxy::BOOK, needed - missing}});
  skill["level"] = level + 1;
  return {{"rs", 0}, {"skillInfo", skill}};
}

Json resetSkills(Player& player) {
  constexpr int noGold = -1, price = 58;
  if (!player.payGold(price)) return {{"rs", noGold}};

  int64_t back = 0;
  Json& skills = player.part(SKILLS);
  for (Json& skill : skills) {
    for (int level = 0; level < skill["level"]; ++level) back += stepFrom(level).cell<BookCost>("itemneed").num;
    skill["level"] = 0;
  }

  player.add({GamePowerConfig::Item, SkillProxy::BOOK, back});
  return {{"rs", 0}, {"skillInfo", skills}};
}

struct TalentNeed {
  int what = 0, level = 0;
  FIELDS(what, level)
};

int levelOf(Player& player, int talent) {
  const Json* learnt = player.part(TALENTS).lookUp("talentId", talent);
  return learnt ? learnt->at("talentLv").get<int>() : 0;
}

int classOf(int talent) { return TalentProxy::getWarBookConfById(talent).num("talentClass"); }

bool isOpen(Player& player, Row talent) {
  auto isMet = [&player](const TalentNeed& need) { return levelOf(player, need.what) >= need.level; };
  if (!std::ranges::all_of(talent.cells<TalentNeed>("unlockCondition"), isMet) &&
      std::ranges::none_of(talent.cells<TalentNeed>("otherCondition"), isMet))
    return false;

  const TalentNeed& building = talent.cell<TalentNeed>("buildCondition");
  if (player.highestLevel(building.what) < building.level) return false;

  int ownClass = talent.num("talentClass");
  auto learnt = std::ranges::count_if(player.part(TALENTS),
                                      [ownClass](const Json& entry) { return classOf(entry["talentId"]) == ownClass; });
  return levelOf(player, talent.num("ID")) > 0 || learnt < TalentProxy::getUnlockNumByClass(ownClass);
}

int raiseTalent(Player& player, int id) {
  constexpr int closed = -1, tooDear = -2;
  Row talent = TalentProxy::getWarBookConfById(id);
  Row next = TalentProxy::getWarBookUpgradeByIdLv(id, levelOf(player, id) + 1);
  if (!next || !isOpen(player, talent)) return closed;
  if (!player.payOrBuy(next.cells<RewardItem>("talentCost"))) return tooDear;

  Json& learnt = record(player.part(TALENTS), "talentId", id,
                        {{"talentId", id}, {"talentLv", 0}, {"talentState", talent.num("talentActivate")}});
  learnt["talentLv"] = learnt["talentLv"].get<int>() + 1;
  return 0;
}

int resetTalents(Player& player) {
  constexpr int noGold = -1;
  if (!player.payGold(TalentProxy::getWarBookParameter())) return noGold;
  for (const Json& talent : player.part(TALENTS)) {
    for (int level = 1; level <= talent["talentLv"]; ++level)
      player.add(TalentProxy::getWarBookUpgradeByIdLv(talent["talentId"], level).cells<RewardItem>("talentCost"));
  }
  player.part(TALENTS) = Json::array();
  return 0;
}

int useFormation(Player& player, int id) {
  constexpr int notLearnt = -1;
  if (levelOf(player, id) == 0) return notLearnt;
  for (Json& talent : player.part(TALENTS)) {
    if (classOf(talent["talentId"]) == classOf(id))
      talent["talentState"] = talent["talentId"] == id ? TalentInfo::IN_USE : TalentInfo::AT_REST;
  }
  return 0;
}

}  // namespace

void addLearningRules(World& world) {
  Player& player = world.player;
  for (PlayerPart part : {SKILLS, TALENTS})
    if (player.part(part).is_null()) player.part(part) = Json::array();
  for (Row skill : ConfigDataManager::table(ConfigData::SkillConfig)) {  // each skill is there from level 0 on
    int id = skill.num("ID");
    record(player.part(SKILLS), "skillId", id, {{"skillId", id}, {"level", 0}});
  }

  // The client never asks for the skills, only tests do.
  world.on(SKILLS_CHANGED, [&player](const Json&) { return Json{{"rs", 0}, {"skillInfos", player.part(SKILLS)}}; });
  world.on(RAISE_SKILL, [&player](const Json& request) { return raiseSkill(player, request); });
  world.on(RESET_SKILLS, [&player](const Json&) { return resetSkills(player); });

  auto talent = [&world, &player](int command, int (*rule)(Player&, int)) {
    world.on(command, [&player, rule](const Json& request) {
      return Json{{"rs", rule(player, request["talentId"])}, {"talentId", request["talentId"]}};
    });
  };
  talent(RAISE_TALENT, raiseTalent);
  talent(USE_FORMATION, useFormation);
  world.on(RESET_TALENTS, [&player](const Json&) { return Json{{"rs", resetTalents(player)}}; });
}
