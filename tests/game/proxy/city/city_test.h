// The models against the stand-in server, whose rules keep the city.
#pragma once
#include "game/link_test.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

class CityTest : public LinkTest {
 protected:
  using Power = PlayerPowerDefine;

  void login() {
    if (!GameConfig::run().isConnected) connect();
    NetChannel::send<20000>();
    play(0.2);
    ASSERT_TRUE(role_.isInitInfo());
    server_.forgetSent();
  }
  int64_t attr(int id) const { return role_.getRoleAttrValue(id); }
  int level(int type, int index) const {
    Building info = city_.getBuildingInfo(type, index);
    return info ? info->level : -1;
  }
  // The text of the last message, once the server has answered.
  std::string said() {
    play(0.1);
    return ui_->messages.empty() ? "" : ui_->messages.back();
  }

  RoleProxy& role_ = proxy<RoleProxy>();
  ItemProxy& bag_ = proxy<ItemProxy>();
  BuildingProxy& city_ = proxy<BuildingProxy>();
};

// Counts how often an event comes, and keeps what it brought last.
template <class P>
struct Heard : Owner {
  explicit Heard(const Event<P>& event) { MsgCenter::addEventListener(event, handler(this, &Heard::on)); }
  void on(const P& payload) {
    ++times;
    last = payload;
  }
  int times = 0;
  P last{};
};
