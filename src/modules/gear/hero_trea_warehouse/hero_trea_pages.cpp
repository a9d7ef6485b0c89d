#include "modules/gear/hero_trea_warehouse/hero_trea_pages.h"

#include "component/screen/basic_module.h"
#include "component/widget/gear/hero_treasure_panel.h"
#include "component/widget/gear/ui_batch_select.h"
#include "component/widget/gear/ui_watch_ordnance_piece.h"
#include "framework/config_data_manager.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "modules/gear/hero_trea_warehouse/hero_trea_detail_panel.h"

std::vector<WarehousePage::Entry> HeroTreaAllItemPanel::entries() const {
  const auto& treasures = proxy<HeroTreasureProxy>();
  std::vector<Entry> all;
  for (const TreasureInfo& treasure : treasures.getAllTreasureInfosList()) {
    Entry entry{.item = {GamePowerConfig::HeroTreasure, treasure.typeid_, 1}, .id = treasure.id};
    if (treasure.postId != 0) {  // its place in the lineup stands where icons have their count
      entry.look.showNum = true;
      entry.look.num = {{fmt::format("{}号位", treasure.postId)}};
    }

    auto attributes = treasures.getBasalAttInfo(treasure);
    for (size_t i = 0; i < std::min(attributes.size(), std::size(entry.texts)); ++i) {
      const Row attribute = ConfigDataManager::find(ConfigData::ResourceConfig, attributes[i].id);
      const std::string bonus = HeroTreasureProxy::handleBasalAttNum(attributes[i]);
      entry.texts[i] = fmt::format("{} +{}", attribute.text("name"), bonus);
    }
    all.push_back(entry);
  }
  return all;
}

void HeroTreaAllItemPanel::onEntry(const Entry& entry) {
  const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(entry.id);
  bool isWorn = treasure && treasure->postId != 0;
  if (isWorn) {
    module().show<HeroTreasurePanel>(entry.id);
  } else {
    module().show<HeroTreaDetailPanel>(entry.id);
  }
}

void HeroTreaAllItemPanel::onBatch() { module().show<UIBatchSelect>(BatchSelect::TREASURES); }

std::vector<WarehousePage::Entry> HeroTreaFragmentPanel::entries() const {
  return entriesOfPieces(GamePowerConfig::HeroTreasureFragment,
                         proxy<HeroTreasureProxy>().getAllTreasurePieceInfosList());
}

void HeroTreaFragmentPanel::onEntry(const Entry& entry) { module().show<UIWatchOrdnancePiece>(entry.item); }
void HeroTreaFragmentPanel::onBatch() { module().show<UIBatchSelect>(BatchSelect::FRAGMENTS); }
