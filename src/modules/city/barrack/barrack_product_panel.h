// How many of an item the workshop is to make.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/city/requirement.h"
#include "component/widget/question.h"
#include "component/widget/ui_move_btn.h"
#include "game/proxy/city/building_proxy.h"

// How many the player may order at once: as many as he can pay, and no more than 100.
int maxOrderCount(const std::vector<RewardItem>& unitPrice);

class BarrackProductPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "BarrackProductPanel";
  explicit BarrackProductPanel(const PanelPlace& place);
  void setSubject(const Row& product) { product_ = product; }

 private:
  void onShowHandler() override;
  void updateAffordable();
  void onCountChanged(int count);
  void drawCost(RequirementRow& row, const RewardItem& cost);
  std::optional<Offer> newOrderOffer();
  void placeOrder(int count);
  void onOrdered();

  Row product_;
  std::vector<RewardItem> unitPrice_;
  int count_ = 1;  // what the slider is set to

  Node& icon_ = find("icon");
  Text& nameTxt_ = find("nameTxt");
  Text& heldTxt_ = find("heldTxt");
  Text& timeTxt_ = find("timeTxt");
  Text& countTxt_ = find("countTxt");
  ListView& needList_ = find("needList");
  Button& sureBtn_ = find("sureBtn");
  UIMoveBtn& slider_ = UIMoveBtn::on(find("slider"));
};
