// How many of one item: to buy for gold, or to use.
//
//   module().show<UIGoodsPanel>(UIGoodsPanel::Mode::BUY, typeId);
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/ui_move_btn.h"
#include "game/proxy/player/item_proxy.h"

class UIGoodsPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UIGoodsPanel";
  enum class Mode { BUY, USE };
  explicit UIGoodsPanel(const PanelPlace& place);
  void onShow(Mode mode, int typeId);

 private:
  void onCount(int count);
  void onButton();
  void onBought(const ResultAnswer& answer);
  void onItems(const ItemChanges& changes);

  Mode mode_{};
  int typeId_ = 0, count_ = 1;
  int shopId_ = 0, price_ = 0;

  Node& icon = find("icon");
  Text& nameTxt = find("nameTxt");
  Text& infoTxt = find("infoTxt");
  Node& buyPanel = find("buyPanel");
  Text& ownTxt = find("buyPanel/ownTxt");
  Text& unitTxt = find("buyPanel/unitTxt");
  Text& priceTxt = find("buyPanel/priceTxt");
  Text& countTxt = find("countPanel/countTxt");
  Button& button = find("Button_buy");
  UIMoveBtn& slider = UIMoveBtn::on(find("slider"));
};
