// The orders of a building: the one that runs and those that wait.
#pragma once
#include "component/widget/city/work_questions.h"
#include "modules/city/production_module.h"

class RecruitingPanel : public ProductionPanel {
 public:
  static constexpr auto NAME = "RecruitingPanel";
  explicit RecruitingPanel(const PanelPlace& place) : ProductionPanel(place) {}
  void playEffect();  // points at the first order's button for speeding up
  void update() override;

 private:
  struct OrderRow {
    Node& root;
    Node& icon = root.find("icon");
    Sprite& soldier = root.find("soldierImg");
    Text& name = root.find("nameTxt");
    Text& num = root.find("numTxt");
    Node& timeBar = root.find("timeBar");
    ProgressBar& bar = root.find("timeBar/bar");
    Text& time = root.find("timeBar/num");
    Node& waitTxt = root.find("waitTxt");
    Button& cancel = root.find("cancelBtn");
    Button& quick = root.find("quickBtn");
    ProductionInfo info = {};
  };

  void refresh() override;
  void drawOrder(OrderRow& row, const ProductionInfo& info, int index);
  void drawRunningTime(OrderRow& row);
  void onSpeedUp(const ProductionInfo& info, const Tap& tap);
  std::optional<Offer> cancelOffer(const RunningOrder& order) const { return cancelOrderOffer(order); }
  std::optional<Offer> speedUpOffer(const RunningOrder& order) const { return speedUpForGoldOffer(order); }
  void stopPointing();

  Building building_;
  std::shared_ptr<Node> pointer_;  // the hand that playEffect shows
  ListView& list_ = find("orderList");
};
