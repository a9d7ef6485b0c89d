#include "game/proxy/game_proxys.h"

#include "game/custom_head_manager.h"
#include "game/proxy/activity_proxy.h"
#include "game/proxy/arena_proxy.h"
#include "game/proxy/building_proxy.h"
#include "game/proxy/consigliere_proxy.h"
#include "game/proxy/equip_proxy.h"
#include "game/proxy/hero_proxy.h"
#include "game/proxy/hero_treasure_proxy.h"
#include "game/proxy/item_proxy.h"
#include "game/proxy/legion_help_proxy.h"
#include "game/proxy/mail_proxy.h"
#include "game/proxy/parts_proxy.h"
#include "game/proxy/pub_proxy.h"
#include "game/proxy/red_point_proxy.h"
#include "game/proxy/role_proxy.h"
#include "game/proxy/seasons_proxy.h"
#include "game/proxy/soldier_proxy.h"
#include "game/proxy/system_proxy.h"
#include "game/proxy/task_proxy.h"
#include "game/proxy/technology_proxy.h"
#include "game/proxy/vip_proxy.h"

namespace {

// By position: a handler may be the first to use another proxy.
template <class... P, class... A>
void tellAll(void (BasicProxy::*what)(P...), const A&... arguments) {
  for (size_t i = 0; i < BasicProxy::all().size(); ++i) (BasicProxy::all()[i]->*what)(arguments...);
}

template <class... P>
void createAll() {
  (proxy<P>(), ...);
}

}  // namespace

void GameProxys::create() {
  // The role comes first: the others look at its attributes.
  createAll<SystemProxy, RoleProxy, ActivityProxy, ArenaProxy, BuildingProxy, ConsigliereProxy, EquipProxy, HeroProxy,
            HeroTreasureProxy, ItemProxy, LegionHelpProxy, MailProxy, PartsProxy, PubProxy, RedPointProxy, SeasonsProxy,
            SoldierProxy, TaskProxy, TechnologyProxy, VipProxy, CustomHeadManager>();
}

void GameProxys::recvNet(const NetMessage& message) {
  constexpr int loginSnapshot = 20000, newDay = 30103;
  tellAll(&BasicProxy::syncNetRecv, message);
  if (message.cmdId == loginSnapshot) {
    tellAll(&BasicProxy::afterInitSyncData, message.data);
    proxy<RoleProxy>().announceLogin();
  }
  if (message.cmdId == newDay) tellAll(&BasicProxy::resetCountSyncData);
}
void GameProxys::onReconnect() { tellAll(&BasicProxy::onReconnect); }
void GameProxys::update() { tellAll(&BasicProxy::update); }
void GameProxys::resetAttr() { tellAll(&BasicProxy::resetAttr); }
