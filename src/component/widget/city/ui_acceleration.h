// Shortens what a building is doing, an upgrade or one order of its production: for gold or with items, and the end of
// an upgrade for free.
//
//   module().show<UIAcceleration>(building);
//   module().show<UIAcceleration>(building, building->productionInfos[0]);
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "component/widget/ui_move_btn.h"
#include "game/proxy/city/building_proxy.h"

class UIAcceleration : public BasicPanel {
 public:
  static constexpr auto NAME = "UIAcceleration";
  explicit UIAcceleration(const PanelPlace& place);
  void setSubject(const Building& building) { showFor(building, {}); }
  void setSubject(const Building& building, const ProductionInfo& order) { showFor(building, order); }
  void update() override;

 private:
  struct Item {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& num = root.find("numTxt");
    Node& chosen = root.find("chosenImg");
  };
  void onShowHandler() override { update(); }
  void showFor(const Building& building, const std::optional<ProductionInfo>& order);
  void showHeader();
  void drawItems();
  void refreshItems();    // after their counts have changed
  void followMaxCount();  // as time passes, fewer items are enough
  void drawItem(Item& item, const int& typeId, int index);
  void chooseFirstOwned();  // chooses the first kind of which the player has any
  void choose(int index);
  void onItem(int index);
  void onCount(int count);
  struct Use {
    int item = 0;  // its place in the list
    int count = 0;
  };
  std::optional<Offer> useItemsOffer(const Use& use);
  std::optional<Offer> finishAtOnceOffer();  // for gold, or for free near the end
  void send(SpeedUp by);

  int secondsLeft() const;
  int secondsToPay() const;      // without those that are free
  int maxCount(int item) const;  // as many as the player has and are of use

  BuildingPos pos_;
  std::optional<ProductionInfo> order_;
  int level_ = 0;
  int wholeTime_ = 0;       // seconds from the beginning of the work to its end
  std::vector<int> items_;  // the kinds that shorten it
  int chosen_ = 0;          // the place in items_ of the chosen kind
  int count_ = 0;           // how many of these the player wants to use
  int lastMaxCount_ = 0;    // maxCount() of the chosen kind when last asked

  Node& icon_ = find("icon");
  Text& nameTxt_ = find("nameTxt");
  Text& lvTxt_ = find("lvTxt");
  ProgressBar& bar_ = find("timeBar/bar");
  Text& remainTxt_ = find("timeBar/num");
  ListView& itemList_ = find("itemList");
  Node& countPanel_ = find("countPanel");
  Text& countTxt_ = find("countPanel/countTxt");
  Text& savedTxt_ = find("countPanel/timeTxt");
  Node& goldPanel_ = find("goldPanel");
  Text& goldTxt_ = find("goldPanel/goldTxt");
  Button& goldBtn_ = find("goldBtn");
  Button& useBtn_ = find("useBtn");
  Button& freeBtn_ = find("freeBtn");
  UIMoveBtn& slider_ = UIMoveBtn::on(find("slider"));
};
