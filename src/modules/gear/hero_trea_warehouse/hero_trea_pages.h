// The pages of the treasure warehouse.
#pragma once
#include "component/widget/gear/warehouse_page.h"
#include "framework/number_text.h"
#include "game/item_config.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/text_words.h"

class HeroTreaAllItemPanel final : public WarehousePage {
 public:
  static constexpr auto NAME = "HeroTreaAllItemPanel";
  explicit HeroTreaAllItemPanel(const PanelPlace& place) : WarehousePage(place, "HeroTreaListPanel", RESOLVABLE) {
    setText("emptyTxt", TextWords::get(3809));  // 还没有宝具
    listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &HeroTreaAllItemPanel::updateListView);
    listen(AppEvent::PROXY_TREASURE_POSTINFOS_UPDATE, &HeroTreaAllItemPanel::updateListView);
  }

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
  void onBatch() override;
};

class HeroTreaFragmentPanel final : public WarehousePage {
 public:
  static constexpr auto NAME = "HeroTreaFragmentPanel";
  explicit HeroTreaFragmentPanel(const PanelPlace& place) : WarehousePage(place, "HeroTreaListPanel", RESOLVABLE) {
    setText("emptyTxt", TextWords::get(3810));  // 还没有宝具碎片
    listen(AppEvent::PROXY_TREASURE_PIECE_UPDATE_INFO, &HeroTreaFragmentPanel::updateListView);
  }

 private:
  std::vector<Entry> entries() const override;
  void onEntry(const Entry& entry) override;
  void onBatch() override;
};

class HeroTreaMaterialPanel final : public MaterialsPage {
 public:
  static constexpr auto NAME = "HeroTreaMaterialPanel";
  explicit HeroTreaMaterialPanel(const PanelPlace& place)
      : MaterialsPage(place, "HeroTreaMaterialPanel", ItemBagTypeConfig::TREA_MASTRIAL_BAG, numberText) {
    listen(AppEvent::PROXY_ITEMINFO_UPDATE, &HeroTreaMaterialPanel::updateListView);
  }
};
