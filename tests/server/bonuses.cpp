#include "server/bonuses.h"

#include "framework/config_data_manager.h"
#include "game/proxy/city/military_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/talent_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "server/modules/city/institute.h"
#include "server/modules/player/learning.h"

namespace {

using Power = PlayerPowerDefine;
using Own = UntoldPower;
using Kind = GamePowerConfig;
using Bonuses = Player::Bonuses;

constexpr Gain kSciences[] = {{1, Power::NOR_POWER_ironyield, 5},       {2, Power::POWER_infantryHpMax, 500},
                              {3, Power::POWER_infantryAtk, 500},       {4, Power::NOR_POWER_stonesyield, 5},
                              {5, Power::POWER_cavalryHpMax, 500},      {6, Power::POWER_cavalryAtk, 500},
                              {7, Power::NOR_POWER_woodyield, 5},       {8, Power::POWER_pikemanHpMax, 500},
                              {9, Power::POWER_pikemanAtk, 500},        {10, Power::NOR_POWER_foodyield, 5},
                              {11, Power::POWER_archerHpMax, 500},      {12, Power::POWER_archerHpatk, 500},
                              {13, Power::NOR_POWER_buildspeedrate, 5}, {14, Power::NOR_POWER_taelyield, 5},
                              {15, Power::NOR_POWER_taelcontent, 5},    {15, Power::NOR_POWER_ironcontent, 5},
                              {15, Power::NOR_POWER_woodcontent, 5},    {15, Power::NOR_POWER_stonescontent, 5},
                              {15, Power::NOR_POWER_foodcontent, 5},    {15, Power::POWER_warehouse_Yield_Per, 5},
                              {16, Own::BATTLE_EXPERIENCE, 5},          {17, Power::NOR_POWER_speedRate, 500}};

constexpr Gain kSkills[] = {
    {1, Power::POWER_cavalryAtk, 100},   {2, Power::POWER_infantryAtk, 100},  {3, Power::POWER_pikemanAtk, 100},
    {4, Power::POWER_archerHpatk, 100},  {5, Power::POWER_cavalryHpMax, 100}, {6, Power::POWER_infantryHpMax, 100},
    {7, Power::POWER_pikemanHpMax, 100}, {8, Power::POWER_archerHpMax, 100},  {9, Power::POWER_hitRate, 20},
    {10, Power::POWER_dodgeRate, 20},    {11, Power::POWER_critRate, 20},     {12, Power::POWER_defRate, 20}};

// What each percent that an adviser's office shows is worth, by his post.
constexpr Gain kOffices[] = {{1, Own::DAILY_GOLD, 1},
                             {2, Power::NOR_POWER_cityspeedrate, 1},
                             {3, Power::NOR_POWER_buildspeedrate, 1},
                             {4, Power::NOR_POWER_scirespeedrate, 1},
                             {5, Power::NOR_POWER_armproductrate, 1},
                             {6, Own::HOME_DEALS_MORE, 100},
                             {7, Own::HOME_TAKES_LESS, 100},
                             {8, Own::SIEGE_DEALS_MORE, 100},
                             {9, Own::SIEGE_TAKES_LESS, 100}};

// Prosperity raises the city's level, and the number of men at each post.
void addProsperity(Bonuses& sum, const Player& player) {
  int64_t boom = player.attr(Power::POWER_boom);
  Row reached;
  for (Row level : ConfigDataManager::table(ConfigData::BoomLevelConfig))
    if (level.num("numneed") <= boom) reached = level;

  sum[Power::POWER_boomLevel] += reached.num("boomlv");
  sum[Power::POWER_command] += reached.num("command");
}

// The heroes in the lineup lead men of their own at every post. The men of the generals are shared out among the posts.
void addLeaders(Bonuses& sum, const Player& player) {
  for (const auto& [id, hero] : player.holdings.all(Kind::Hero)) {
    if (hero.value("heroPosition", 0) != 0) {
      sum[Power::POWER_command] +=
          HeroProxy::getHeroCommandNumWithData({.heroId = hero["heroId"], .heroStar = hero.value("heroStar", 0)});
    }
  }

  int64_t men = 0;
  for (const auto& [id, general] : player.holdings.all(Holdings::Generals))
    if (general.value("position", 0) != 0) men += general.value("command", 0);
  sum[Power::POWER_command] += men / HeroProxy::ITEM_COUNT;
}

// The player's rank makes the chests of his exploits worth more.
void addRank(Bonuses& sum, const Player& player) {
  constexpr int exploitsOfRank = 94;  // what ranks write for POWER_exploitsAdd
  int rank = int(player.attr(Power::POWER_militaryRank));
  for (auto [attribute, value] :
       ConfigDataManager::find(ConfigData::MilitaryRankConfig, rank).cells<AttrCell>("activeadd"))
    sum[attribute == exploitsOfRank ? Power::POWER_exploitsAdd : attribute] += value;
}

// The institute's ranks let every post hold more men.
void addInstitute(Bonuses& sum, Player& player) {
  constexpr int menAtPost = 46;  // what ranks write for POWER_command
  if (player.attr(Power::POWER_level) < BuildingConfig::place(MilitaryProxy::building).num("condition")) return;
  for (const Json& arm : player.part(STUDIED_ARMS)) {
    auto gains = MilitaryProxy::getAttriTableByConfigInfo(MilitaryProxy::getRankConfiInfo(arm["type"], arm["rank"]));
    sum[Power::POWER_command] += int64_t(gains[menAtPost]);
  }
}

struct TalentCell {
  int way = 0, target = 0, attribute = 0, value = 0;
  FIELDS(way, target, attribute, value)
};

// The war book's formations that are in use say which side begins.
void addFormations(Bonuses& sum, Player& player) {
  for (const Json& talent : player.part(TALENTS)) {
    if (talent["talentState"] != TalentInfo::IN_USE) continue;
    for (const TalentCell& cell :
         TalentProxy::getWarBookUpgradeByIdLv(talent["talentId"], talent["talentLv"]).cells<TalentCell>("armProperty"))
      if (cell.attribute == Power::POWER_initiative) sum[cell.attribute] += cell.value;
  }
}

// An adviser in office also helps the city with his skills. Those that are left out here help the team that he leads.
void addOfficeSkills(Bonuses& sum, const Player& player) {
  for (const auto& [id, adviser] : player.holdings.all(Kind::Counsellor)) {
    if (adviser.value("pos", 0) <= 0) continue;
    for (int skill :
         ConsigliereProxy::getLvDataOrBase(adviser["typeId"], adviser.value("lv", 0)).cells<int>("skillID")) {
      const auto& effect = ConfigDataManager::find(ConfigData::CounsellorSkillConfig, skill).cells<int>("effect");
      const bool isOfCity = effect.size() == 2 && effect[0] >= Power::NOR_POWER_buildspeedrate &&
                            effect[0] <= Power::NOR_POWER_armremouldrate;
      if (isOfCity) sum[effect[0]] += effect[1];
    }
  }
}

// Seasons and activities also come and go while nobody plays, and change what the city yields meanwhile.
void sumEachHour(World& world) {
  constexpr int64_t hour = 3600;
  world.after(hour, [&world] {
    world.player.sumUp();
    sumEachHour(world);
  });
}

}  // namespace

bool isHonour(const Player::Boost& boost) {
  return bool(ConfigDataManager::find(ConfigData::BuffShowConfig, boost.item));
}

void addOffices(Bonuses& sum, const Player& player, int percent) {
  for (const auto& [id, adviser] : player.holdings.all(Kind::Counsellor)) {
    int post = adviser.value("pos", 0);
    int typeId = adviser["typeId"];
    if (post <= 0) continue;                                                  // free, or away with a team
    int shown = std::stoi(ConsigliereProxy::getForeignAddVul(typeId, post));  // "+15%"
    Bonuses hundredfold;
    addLevels(hundredfold, kOffices, post, int64_t(shown) * percent);
    for (auto [attribute, value] : hundredfold) sum[attribute] += (value + 50) / 100;
  }
}

void addOwnBonuses(World& world) {
  Player& player = world.player;
  sumEachHour(world);
  player.sources.push_back([&player](Bonuses& sum) {
    for (auto [science, level] : player.sciences) addLevels(sum, kSciences, science, level);
    for (const Json& skill : player.part(SKILLS)) addLevels(sum, kSkills, skill["skillId"], skill["level"]);
    addOffices(sum, player);
    addOfficeSkills(sum, player);
    addLeaders(sum, player);
    addRank(sum, player);
    addProsperity(sum, player);
    addInstitute(sum, player);
    addFormations(sum, player);
    sum[Own::GATHERING] += VipProxy::getGatheringBonus(int(player.attr(Power::POWER_vipLevel)));
  });
}
