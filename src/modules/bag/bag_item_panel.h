// The pages of the bag: the items of one kind, three a row. One class serves all tabs.
#pragma once
#include "modules/bag/bag_module.h"
#include "platform/scene/button.h"

struct BagTab {
  const char* panelName;
  int title;                // number of its text
  int showType;             // of its items; 0: all kinds
  bool composes = true;     // pieces can be put together here
  bool keepsPlace = false;  // is where the player left it
};
inline constexpr BagTab bagTabs[] = {{"BagAllItemPanel", 499, 0},
                                     {"BagResourcePanel", 500, 1, false},
                                     {"BagGItemPanel", 501, 2, false, true},
                                     {"BagOItemPanel", 502, 3}};

class BagItemPanel : public BasicPanel {
 public:
  BagItemPanel(const PanelPlace& place, const BagTab& tab) : BasicPanel(place, "BagItemPanel"), tab_(tab) {}
  void update() override;

 private:
  using Items = std::vector<ItemProxy::Entry>;
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Button& use = root.find("btnUse");
    Button& look = root.find("btnLook");
    Dial& cooldown = root.find("cooldown");
    Text& cooldownTime = root.find("cooldown/timeTxt");
    int cdgroup = 0;
  };
  struct Line {
    Node& root;
    Cell cells[3] = {{root.find("itemBtn1")}, {root.find("itemBtn2")}, {root.find("itemBtn3")}};
  };

  void onShowHandler() override;
  void onAfterActionHandler() override { onShowHandler(); }
  void onHideHandler() override;
  void drawLine(Line& line, const Items& items, int index);
  void drawCell(Cell& cell, const ItemProxy::Entry& item);
  void drawCooldown(Cell& cell);
  void onUse(const ItemInfo& item) { module<BagModule>().useItem(item); }
  void onCompose(const ItemInfo& item);
  void onLook(const ItemInfo& item);

  const BagTab& tab_;
  ListView& list = find("itemList");
};

template <int tab>
class BagTabPanel final : public BagItemPanel {
 public:
  static constexpr auto NAME = bagTabs[tab].panelName;
  explicit BagTabPanel(const PanelPlace& place) : BagItemPanel(place, bagTabs[tab]) {}
};
