// The pages of the ordnance warehouse: what it holds of one sort, three a row.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/item_look.h"

class PWListPanel : public BasicPanel {
 protected:
  void updateListView();
  struct Entry {
    RewardItem item;
    IconOptions look = {};
    std::string texts[2] = {};
    int64_t id = 0;  // of a part
  };
  PWListPanel(const PanelPlace& place, bool canResolve);
  virtual std::vector<Entry> entries() const = 0;
  virtual void onEntry(const Entry& entry) = 0;
  virtual void onBatch() {}
  virtual void onDrawn(Node& /*cell*/, int /*index*/) {}

 private:
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text* texts[2] = {&static_cast<Text&>(root.find("text1")), &static_cast<Text&>(root.find("text2"))};
  };
  struct Line {
    Node& root;
    Cell cells[3] = {{root.find("cell1")}, {root.find("cell2")}, {root.find("cell3")}};
  };
  void onShowHandler() override { updateListView(); }
  void drawLine(Line& line, const std::vector<Entry>& entries, int index);
  void onBatchBtn() { onBatch(); }

  ListView& list = find("list");
  Node &emptyTxt = find("emptyTxt"), &batchBtn = find("batchBtn");
};

class PWPartsPanel final : public PWListPanel {
 public:
  static constexpr auto NAME = "PWPartsPanel";
  explicit PWPartsPanel(const PanelPlace& place) : PWListPanel(place, true) {}
  void onPartsUpdate() { updateListView(); }

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
  void onBatch() override;
  void onDrawn(Node& cell, int index) override;
};

class PWPiecePanel final : public PWListPanel {
 public:
  static constexpr auto NAME = "PWPiecePanel";
  explicit PWPiecePanel(const PanelPlace& place) : PWListPanel(place, true) {}
  void onPieceUpdate() { updateListView(); }

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
  void onBatch() override;
};

class PWMaterialPanel final : public PWListPanel {
 public:
  static constexpr auto NAME = "PWMaterialPanel";
  explicit PWMaterialPanel(const PanelPlace& place) : PWListPanel(place, false) {}
  void onItemUpdate() { updateListView(); }

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
};
