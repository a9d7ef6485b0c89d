#include "game/proxy/game_proxys.h"
#include "game/proxy/war/arena_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "game/proxy/war/limit_exp_proxy.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/proxy/war/popular_support_proxy.h"
#include "game/proxy/war/team_detail_proxy.h"
#include "game/proxy/war/world_boss_proxy.h"

void GameProxys::createWar() {
  // A line for each proxy of the subject.
  proxy<ArenaProxy>();
  proxy<BattleActivityProxy>();
  proxy<BattleProxy>();
  proxy<CityWarProxy>();
  proxy<DungeonProxy>();
  proxy<DungeonXProxy>();
  proxy<LegionWarProxy>();
  proxy<LimitExpProxy>();
  proxy<PopularSupportProxy>();
  proxy<EmperorCityProxy>();
  proxy<LordCityBattleProxy>();
  proxy<LordCityProxy>();
  proxy<LordCityAffairsProxy>();
  proxy<TeamDetailProxy>();
  proxy<WorldBossProxy>();
}
