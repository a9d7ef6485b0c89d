// Asks beside a button in which chat something is to be shared, and shares it.
//
//   UISharePanel::show(shareBtn, {.type = ChatShareType::HERO_TYPE, .id = {heroId}});
#pragma once
#include "component/widget/tip_popup.h"
#include "game/proxy/social/share_proxy.h"

class UISharePanel : public TipPopup {
 public:
  static void show(Node& anchor, const ChatShareData& data);
  explicit UISharePanel(Node& layout);

 private:
  void place(const Node& anchor);
  void onChannel(ChatChannel channel);
  ChatShareData data_;
};
