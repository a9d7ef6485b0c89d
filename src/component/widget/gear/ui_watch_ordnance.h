// One ordnance part, with what can be done with it. The screens of ordnance open it, and the chat for a part that somebody
// shared.
//
//   module().show<UIWatchOrdnance>(OrdnanceOpen{*part, OrdnanceOpen::WAREHOUSE});
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/parts_proxy.h"

struct OrdnanceOpen {
  enum Place {
    WORN,
    RECOMMENDED,  // the best for a place that is empty
    WAREHOUSE,
    SHARED,  // somebody else's
  };
  OrdnanceInfo part;
  Place place{};
  Handler<bool()> onEquip = {};  // instead of wearing it at once; false: nothing was sent
};

class UIWatchOrdnance : public BasicPanel {
 public:
  static constexpr auto NAME = "UIWatchOrdnance";
  explicit UIWatchOrdnance(const PanelPlace& place);
  void onShow(const OrdnanceOpen& open);
  Node& getIcon() { return icon; }
  Button& getEquipBtn() { return equipBtn; }

 private:
  void onUpdate();
  void draw();
  void onPart();
  void onStrength();
  void onReform();
  void onEvolve();
  void onWear();
  void onEquip();
  void onShare();
  void improve(const char* panelName);

  OrdnanceOpen open_;
  Node& icon = find("icon");
  Node& buttons = find("buttons");
  Button& partBtn = buttons.find("partBtn");
  Button& evolveBtn = buttons.find("evolveBtn");
  Button& wearBtn = buttons.find("wearBtn");
  Button& equipBtn = buttons.find("equipBtn");
  Button& shareBtn = buttons.find("shareBtn");
};
