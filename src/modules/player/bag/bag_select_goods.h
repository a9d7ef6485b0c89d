// How many of an item are to be used at once.
#pragma once
#include "component/widget/ui_move_btn.h"
#include "modules/player/bag/bag_module.h"

class BagSelectGoods : public BasicPanel {
 public:
  static constexpr auto NAME = "BagSelectGoods";
  explicit BagSelectGoods(const PanelPlace& place);
  void onShow(const ItemInfo& item);

 private:
  void onCount(int count);
  void onUse();
  void onHidden();

  int typeId = 0, num = 0;
  Node& icon = find("icon");
  Text& name = find("nameTxt");
  Text& info = find("infoTxt");
  Text& count = find("countTxt");
  Button& useBtn = find("useBtn");
  UIMoveBtn& slider = UIMoveBtn::on(find("slider"));
};
