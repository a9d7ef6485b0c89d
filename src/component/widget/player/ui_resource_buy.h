// The items that refill one resource or give one boost, to be used or bought: a list of the table FillListConfig.
//
//   module().show<UIResourceBuy>(UIResourceBuy::listFor(PlayerPowerDefine::POWER_wood));
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "framework/table.h"

class UIResourceBuy : public BasicPanel {
 public:
  static constexpr auto NAME = "UIResourceBuy";
  explicit UIResourceBuy(const PanelPlace& place);
  void setSubject(int list) { list_ = list; }
  // The list for a resource that an upgrade lacks. 0: there is none.
  static int listFor(int resource);

 private:
  struct Item {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Node& pricePanel = root.find("pricePanel");
    Text& price = root.find("pricePanel/priceTxt");
    Button& useBtn = root.find("useBtn");
    Button& buyBtn = root.find("buyBtn");
  };
  void onShowHandler() override;
  void refresh();
  void drawItem(Item& item, const Row& offer);
  std::optional<Offer> useItemOffer(int typeId);
  void use(int typeId);
  std::optional<Offer> purchaseOffer(const Row& offer);
  void buy(const Row& offer);

  int list_ = 0;
  ListView& listView_ = find("listView");
};
