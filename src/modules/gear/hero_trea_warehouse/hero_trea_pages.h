// The pages of the treasure warehouse.
#pragma once
#include "component/widget/gear/warehouse_page.h"
#include "game/item_config.h"

class HeroTreaAllItemPanel final : public WarehousePage {
 public:
  static constexpr auto NAME = "HeroTreaAllItemPanel";
  explicit HeroTreaAllItemPanel(const PanelPlace& place) : WarehousePage(place, "HeroTreaListPanel", true) {}
  void treasureInfoChange() { updateListView(); }

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
  void onBatch() override;
  void onEmpty() override;
};

class HeroTreaFragmentPanel final : public WarehousePage {
 public:
  static constexpr auto NAME = "HeroTreaFragmentPanel";
  explicit HeroTreaFragmentPanel(const PanelPlace& place) : WarehousePage(place, "HeroTreaListPanel", true) {}
  void treasurePieceInfoChange() { updateListView(); }

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
  void onBatch() override;
  void onEmpty() override;
};

class HeroTreaMaterialPanel final : public MaterialsPage {
 public:
  static constexpr auto NAME = "HeroTreaMaterialPanel";
  explicit HeroTreaMaterialPanel(const PanelPlace& place)
      : MaterialsPage(place, "HeroTreaListPanel", ItemBagTypeConfig::TREA_MASTRIAL_BAG) {}
  void onItemUpdate() { updateListView(); }
};
