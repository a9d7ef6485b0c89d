// The pages of the bag: the items of one kind, three a row.
#pragma once
#include "component/screen/page_of.h"
#include "component/widget/question.h"
#include "modules/player/bag/bag_module.h"
#include "platform/scene/button.h"

class BagItemPanel : public BasicPanel {
 public:
  struct Kind {
    int showType = 0;         // the type of the items; 0: all
    bool canCompose = true;   // whether pieces can be put together on this page
    bool keepsPlace = false;  // as BasicPanel::keepsPlace_
  };
  void update() override;

 protected:
  BagItemPanel(const PanelPlace& place, const Kind& kind) : BasicPanel(place, "BagItemPanel"), kind_(kind) {
    keepsPlace_ = kind.keepsPlace;
    listen(AppEvent::PROXY_ITEMINFO_UPDATE, &BagItemPanel::onShowHandler);
  }

 private:
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Button& use = root.find("btnUse");
    Button& look = root.find("btnLook");
    Dial& cooldown = root.find("cooldown");
    Text& cooldownTime = root.find("cooldown/timeTxt");
    int cooldownGroup = 0;  // 0: the item needs no pause between two uses
  };

  void onShowHandler() override;
  void onAfterActionHandler() override { onShowHandler(); }
  void drawCell(Cell& cell, const ItemProxy::Entry& item);
  void drawCooldown(Cell& cell);
  std::optional<Offer> useOffer(int typeId) const { return module<BagModule>().useOffer(typeId); }
  std::optional<Offer> composeOffer(int typeId) const;
  void showItem(int typeId);

  Kind kind_;
  ListView& list_ = find("itemList");
};

using BagAllItemPanel = PageOf<BagItemPanel, "BagAllItemPanel", BagItemPanel::Kind{}>;
using BagResourcePanel =
    PageOf<BagItemPanel, "BagResourcePanel", BagItemPanel::Kind{.showType = 1, .canCompose = false}>;
using BagGItemPanel =
    PageOf<BagItemPanel, "BagGItemPanel", BagItemPanel::Kind{.showType = 2, .canCompose = false, .keepsPlace = true}>;
using BagOItemPanel = PageOf<BagItemPanel, "BagOItemPanel", BagItemPanel::Kind{.showType = 3}>;
