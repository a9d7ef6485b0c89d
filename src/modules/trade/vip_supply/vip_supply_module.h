// The VIP supply: a gift on each of five days for players with a VIP level. The others are led to the recharge screen.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/question.h"
#include "game/proxy/trade/vip_supply_proxy.h"

class VipSupplyPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "VipSupplyPanel";
  explicit VipSupplyPanel(const PanelPlace& place);

 private:
  struct Day {
    Node& root;
    Sprite& chest = root.find("chest");
    Node& chosenMark = root.find("mark");
    Node& glow = root.find("glow");
    Sprite& state = root.find("state");
  };
  void draw();
  void onEnd();
  void onShowHandler() override;
  void onHideHandler() override { chosenDay_ = 0; }
  void update() override { drawTime(); }
  void drawTime();
  void onRole(const RoleInfoChange& change);
  void onDay(int day);
  void onPay();
  void onTake();
  std::optional<Offer> takeGiftOffer(int day) const;  // none when it can't be taken any more

  int chosenDay_ = 0;  // the day whose gift is shown; 0: none has been chosen yet
  std::vector<Day> days_ = findNumbered<Day>("day", VipSupplyProxy::DAYS);
  Node& gifts_ = find("gifts");
  Node& rechargeHint_ = find("offer");
  Text& time_ = find("offer/timeTxt");
  Button& payBtn_ = find("payBtn");
  Button& takeBtn_ = find("takeBtn");
};

using VipSupplyModule = PopupOf<VipSupplyPanel>;
