// What wine points buy.
#pragma once
#include "component/screen/basic_panel.h"
#include "framework/table.h"

class PubShopPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PubShopPanel";
  explicit PubShopPanel(const PanelPlace& place) : BasicPanel(place) {}
  void updatePubShopView();

 private:
  struct Line {
    Node& root;
    Node &icon = root.find("icon"), &times = root.find("times");
    Text &name = root.find("nameTxt"), &desc = root.find("descTxt"), &price = root.find("priceTxt"),
         &bought = root.find("times/lab2"), &most = root.find("times/lab3"), &end = root.find("times/lab4");
    Button& exchange = root.find("exchangeBtn");
  };
  void onShowHandler() override;
  void drawGoods(Line& line, const Row& goods, int index);
  void onExchange(int id);
};
