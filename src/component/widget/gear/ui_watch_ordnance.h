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
  // Called instead of wearing the part at once. False: it has sent nothing, and the popup stays open.
  Handler<bool()> onEquip = {};
};

class UIWatchOrdnance : public BasicPanel {
 public:
  static constexpr auto NAME = "UIWatchOrdnance";
  explicit UIWatchOrdnance(const PanelPlace& place);
  void setSubject(const OrdnanceOpen& open);
  Node& getIcon() { return icon_; }
  Button& getEquipBtn() { return equipBtn_; }

 private:
  void onUpdate();
  void draw();
  void onResolve();
  void onStrength();
  void onReform();
  void onEvolve();
  void onTakeOff();
  void onEquip();
  void onShare();
  void improve(const char* panelName);

  OrdnanceOpen subject_;
  Node& icon_ = find("icon");
  Node& buttons_ = find("buttons");
  Button& resolveBtn_ = buttons_.find("partBtn");
  Button& evolveBtn_ = buttons_.find("evolveBtn");
  Button& takeOffBtn_ = buttons_.find("wearBtn");
  Button& equipBtn_ = buttons_.find("equipBtn");
  Button& shareBtn_ = buttons_.find("shareBtn");
};
