// The models against the stand-in server, whose rules keep the city.
#pragma once
#include "game/link_test.h"
#include "game/modules/war.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/text_words.h"

class CityTest : public LinkTest {
 protected:
  using Power = PlayerPowerDefine;

  void logIn() {
    if (!GameConfig::run().isConnected) connect();
    NetChannel::send<LOGIN_SNAPSHOT>();
    passTime(0.2);
    ASSERT_TRUE(role_.isInitInfo());
    server_.forgetSent();
  }

  int64_t attribute(int id) const { return role_.getRoleAttrValue(id); }

  Building buildingAt(BuildingPos pos) const { return city_.getBuildingInfo(pos); }
  int levelOf(BuildingPos pos) const { return buildingAt(pos) ? buildingAt(pos)->level : -1; }  // -1: no such place
  int upgradeSecondsLeft(BuildingPos pos) const { return city_.getBuildingUpReTime(pos); }

  // Waits for the server's answer and returns the last message that the player was shown.
  std::string awaitMessage() {
    passTime(0.1);
    return ui_->messages.empty() ? "" : ui_->messages.back();
  }
  // What the battle's screen does when the player closes it.
  void closeBattle() {
    auto& battles = proxy<BattleProxy>();
    const auto shown = battles.getCurBattle();
    ui_->closeModule({Modules::BattleModule});
    battles.onBattleClosed(*shown);
    passTime(0.2);
  }

  RoleProxy& role_ = proxy<RoleProxy>();
  ItemProxy& bag_ = proxy<ItemProxy>();
  BuildingProxy& city_ = proxy<BuildingProxy>();
};

// Counts how often an event comes, and keeps what it brought last.
template <class P>
struct EventCounter : Owner {
  explicit EventCounter(const Event<P>& event) {
    MsgCenter::addEventListener(event, handler(this, &EventCounter::hear));
  }
  void hear(const P& payload) {
    ++times;
    last = payload;
  }

  int times = 0;
  P last{};
};
