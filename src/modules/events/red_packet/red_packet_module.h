// One large offer. The coins from red packets pay a part of its price, the rest is gold.
#pragma once
#include "modules/events/activity_module.h"

class RedPacketPanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "RedPacketPanel";
  explicit RedPacketPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { draw(); }
  void onHelp();
  std::optional<Offer> purchaseOffer() const;
  void draw();
};

using RedPacketModule = ActivityScreenOf<ActivityDefine::LIMIT_ACTION_GIFTGOLD_ID, RedPacketPanel>;
