// A large offer that coins from red packets pay a part of.
#pragma once
#include "game/proxy/events/red_packet_proxy.h"
#include "modules/events/activity_module.h"

class RedPacketModule final : public ActivityModule {
 public:
  RedPacketModule();
};

class RedPacketPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "RedPacketPanel";
  explicit RedPacketPanel(const PanelPlace& place);
  void draw();

 private:
  void onShowHandler() override { draw(); }
  void onHelp();
  void onPay();
};
