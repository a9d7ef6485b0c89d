// Seven days of recharges: which of them count, and the chests that their number opens.
#pragma once
#include "game/proxy/events/day_recharge_proxy.h"
#include "modules/events/activity_module.h"

class DayRechargePanel final : public ActivityPanel {
 public:
  static constexpr auto NAME = "DayRechargePanel";
  explicit DayRechargePanel(const PanelPlace& place);

 private:
  static constexpr int CHESTS = 3;
  struct Day {
    Node& root;
    Sprite& ground = root.find("ground");
    Sprite& state = root.find("state");
    Node& today = root.find("today");
  };
  struct Chest {
    Node& root;
    Node& icon = root.find("icon");
    Node& taken = root.find("taken");
    Node& ready = root.find("ready");
    Text& name = root.find("nameTxt");
    Text& days = root.find("daysTxt");
  };
  void draw();
  void startAnew() override;
  void onShowHandler() override { draw(); }
  void onRole(const RoleInfoChange& change);
  void drawDays();
  void drawChest(Chest& chest, const Row& reward);
  void drawButton();
  void scrollChests(int steps);
  void onChest(int rewardId);
  void takeReward(int rewardId);
  void onTakeAll();
  std::optional<Offer> catchUpOffer() const;
  bool takesAll() const;
  static std::vector<int> untakenRewards();  // their IDs

  int firstChest_ = 0;  // index of the leftmost chest that is seen
  std::vector<Day> days_ = findNumbered<Day>("days/day", DayRechargeProxy::DAYS);
  std::vector<Chest> chests_ = findNumbered<Chest>("chests/chest", CHESTS);
  Node& grand_ = find("grand");
  Button& leftBtn_ = find("leftBtn");
  Button& rightBtn_ = find("rightBtn");
  Button& button_ = find("button");
  Node& price_ = find("price");
  Text& priceTxt_ = find("price/numTxt");
};

using DayRechargeModule = ActivityScreenOf<ActivityDefine::LIMIT_DAYRECHARGE_ID, DayRechargePanel>;
