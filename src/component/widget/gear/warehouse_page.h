// A page of a warehouse: all that it holds of one sort, in the cells of a list. The layout has "list" with rows of
// "cell1", "cell2" ..., "emptyTxt", and "batchBtn", for resolving several things at once.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/component_utils.h"
#include "component/widget/item_look.h"
#include "game/proxy/holdings.h"

class WarehousePage : public BasicPanel {
 protected:
  struct Entry {
    RewardItem item;
    IconOptions look = {.showNum = false, .isTouchable = false};
    std::string texts[2] = {};
    std::string info = {};  // shown in place of the second text
    int64_t id = 0;         // of its record, or of its kind if it has none
    int number = 0;         // its place on the page, from 1 on
    // A tap counts if the cell still shows an equal entry by then: the same thing, whatever its amount.
    bool operator==(const Entry& o) const { return id == o.id; }
  };
  enum Things { RESOLVABLE, MATERIALS };  // materials can't be resolved: their pages have no "batchBtn"
  WarehousePage(const PanelPlace& place, std::string_view layout, Things things);
  void updateListView();
  static std::vector<Entry> entriesOfPieces(int kind, const std::vector<PieceInfo>& pieces);
  virtual std::vector<Entry> entries() const = 0;
  virtual void onEntry(const Entry& entry) = 0;
  virtual void onBatch() {}

 private:
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text* texts[2] = {&root.find<Text>("text1"), &root.find<Text>("text2")};
    Text& info = root.find("infoTxt");
  };
  void onShowHandler() override { updateListView(); }
  void drawCell(Cell& cell, const Entry& entry);

  const bool canResolve_;
  ListView& list_ = find("list");
  Node& batchBtn_ = find("batchBtn");
  const float fullHeight_ = list_.height() + batchBtn_.height();  // the list's, when the button is hidden
};

// The materials of one type of bag (ItemBagTypeConfig). A tap opens their tip.
class MaterialsPage : public WarehousePage {
 protected:
  using AmountText = ComponentUtils::AmountText;  // for their amounts
  MaterialsPage(const PanelPlace& place, std::string_view layout, int bagType, AmountText amountText)
      : WarehousePage(place, layout, MATERIALS), bagType_(bagType), amountText_(amountText) {}

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
  int bagType_;
  AmountText amountText_;
};
