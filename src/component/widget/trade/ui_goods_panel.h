// How many of one thing: to buy for gold, or to use. A purchase that is refused leaves it open with its count.
//
//   module().show<UIGoodsPanel>(GoodsOffer::ofShop(row));
//   module().show<UIGoodsPanel>(handler(this, &X::boxOffer, id));  // std::optional<GoodsOffer> boxOffer(int id) const
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "component/widget/trade/goods_offer.h"

class UIGoodsPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UIGoodsPanel";
  explicit UIGoodsPanel(const PanelPlace& place);
  void setSubject(const GoodsOffer::Offering& offering);
  // To be called with the seller's answer. `stock`: he had fewer than the player wanted, and this is what is left.
  void onSold(std::optional<int> stock);

 private:
  bool isToUse() const { return offer_.price == 0; }  // the player has the goods, and isn't to buy them
  std::optional<GoodsOffer> offeredNow() const;
  void showOffer();
  void onCount(int count);
  void update() override { redrawOrClose(); }
  void redrawOrClose();
  void drawChoice();
  std::optional<Offer> purchaseOffer();
  void onShort();
  void buy(int count);

  GoodsOffer::Offering offering_;
  GoodsOffer offer_;          // the one that is shown
  std::optional<int> stock_;  // what the seller has left, once an answer has said it
  int count_ = 1;

  const float fullHeight_ = getPanelRoot().height();  // with the slider
  Node& icon_ = find("icon");
  Text& nameTxt_ = find("nameTxt");
  Text& infoTxt_ = find("infoTxt");
  Text& stockTxt_ = find("stockTxt");
  Node& buyPanel_ = find("buyPanel");
  Node& ownImg_ = find("buyPanel/ownImg");
  Text& ownTxt_ = find("buyPanel/ownTxt");
  Text& unitTxt_ = find("buyPanel/unitTxt");
  Text& priceTxt_ = find("buyPanel/priceTxt");
  Text& countTxt_ = find("countPanel/countTxt");
  Button& button_ = find("Button_buy");
  UIMoveBtn& slider_ = UIMoveBtn::on(find("slider"));
};
