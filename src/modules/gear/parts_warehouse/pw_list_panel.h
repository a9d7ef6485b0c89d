// The pages of the ordnance warehouse.
#pragma once
#include "component/widget/gear/warehouse_page.h"
#include "framework/string_utils.h"
#include "game/item_config.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/item_proxy.h"

class PWPartsPanel final : public WarehousePage {
 public:
  static constexpr auto NAME = "PWPartsPanel";
  explicit PWPartsPanel(const PanelPlace& place) : WarehousePage(place, "PWListPanel", RESOLVABLE) {
    exposeToGuide("emptyTxt", find("emptyTxt"));
    listen(AppEvent::PARTS_UPDATE_INFO, &PWPartsPanel::updateListView);
  }

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
  void onBatch() override;
};

class PWPiecePanel final : public WarehousePage {
 public:
  static constexpr auto NAME = "PWPiecePanel";
  explicit PWPiecePanel(const PanelPlace& place) : WarehousePage(place, "PWListPanel", RESOLVABLE) {
    listen(AppEvent::PARTS_PIECE_CHANGE_INFO, &PWPiecePanel::updateListView);
  }

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
  void onBatch() override;
};

class PWMaterialPanel final : public MaterialsPage {
 public:
  static constexpr auto NAME = "PWMaterialPanel";
  explicit PWMaterialPanel(const PanelPlace& place)
      : MaterialsPage(place, "PWListPanel", ItemBagTypeConfig::PARTS_MASTERIAL_BAG, StringUtils::formatNumberByK3) {
    listen(AppEvent::PROXY_ITEMINFO_UPDATE, &PWMaterialPanel::updateListView);
  }
};
