// Spar for pieces, materials and boxes, within what each day allows.
#pragma once
#include "component/screen/basic_panel.h"
#include "framework/table.h"

class PWExchangePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PWExchangePanel";
  explicit PWExchangePanel(const PanelPlace& place) : BasicPanel(place) {}
  void updateSparExchangeView();

 private:
  struct Offer {
    Node& root;
    Node& icon = root.find("iconImg");
    Text &name = root.find("nameLab"), &today = root.find("todayLab"), &desc = root.find("descLab");
    Button& btn = root.find("btn");
    Text& price = btn.find("needNumLab");
    Node& spar = btn.find("titileIconImg");
  };
  void onShowHandler() override { updateSparExchangeView(); }
  void drawOffer(Offer& offer, const Row& row, int index);
  void onExchange(const Row& row);

  ListView& list = find("list");
};
