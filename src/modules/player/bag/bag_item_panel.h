// The pages of the bag: the items of one kind, three a row.
#pragma once
#include "modules/player/bag/bag_module.h"
#include "platform/scene/button.h"

class BagItemPanel : public BasicPanel {
 public:
  void update() override;

 protected:
  struct Kind {
    int showType = 0;         // of the items; 0: all
    bool composes = true;     // pieces can be put together here
    bool keepsPlace = false;  // is where the player left it
  };
  BagItemPanel(const PanelPlace& place, const Kind& kind) : BasicPanel(place, "BagItemPanel"), kind_(kind) {}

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

  Kind kind_;
  ListView& list = find("itemList");
  Node& emptyTxt = find("emptyTxt");
};

class BagAllItemPanel final : public BagItemPanel {
 public:
  static constexpr auto NAME = "BagAllItemPanel";
  explicit BagAllItemPanel(const PanelPlace& place) : BagItemPanel(place, {}) {}
};
class BagResourcePanel final : public BagItemPanel {
 public:
  static constexpr auto NAME = "BagResourcePanel";
  explicit BagResourcePanel(const PanelPlace& place) : BagItemPanel(place, {.showType = 1, .composes = false}) {}
};
class BagGItemPanel final : public BagItemPanel {
 public:
  static constexpr auto NAME = "BagGItemPanel";
  explicit BagGItemPanel(const PanelPlace& place)
      : BagItemPanel(place, {.showType = 2, .composes = false, .keepsPlace = true}) {}
};
class BagOItemPanel final : public BagItemPanel {
 public:
  static constexpr auto NAME = "BagOItemPanel";
  explicit BagOItemPanel(const PanelPlace& place) : BagItemPanel(place, {.showType = 3}) {}
};
