#include "modules/gear/parts_warehouse/pw_list_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/gear/parts_lines.h"
#include "component/widget/gear/ui_batch_select.h"
#include "component/widget/gear/ui_watch_ordnance.h"
#include "component/widget/gear/ui_watch_ordnance_piece.h"

std::vector<WarehousePage::Entry> PWPartsPanel::entries() const {
  std::vector<Entry> all;
  for (const OrdnanceInfo& part : proxy<PartsProxy>().getOrdnanceUnEquipInfos()) {
    Entry entry{.item = {GamePowerConfig::Ordnance, part.typeid_, 1}, .look = lookOf(part), .id = part.id};
    auto bonuses = PartsProxy::getBonuses(part);
    for (size_t i = 0; i < std::min(bonuses.size(), std::size(entry.texts)); ++i)
      entry.texts[i] = bonuses[i].shortName() + " +" + bonuses[i].text();
    all.push_back(entry);
  }
  return all;
}

void PWPartsPanel::onEntry(const Entry& entry) {
  const OrdnanceInfo* part = proxy<PartsProxy>().getInfoById(entry.id);
  if (!part) return;
  module().show<UIWatchOrdnance>(OrdnanceOpen{*part, OrdnanceOpen::WAREHOUSE});
  exposeToGuide("equipBtn", module().getPanel<UIWatchOrdnance>().getEquipBtn());
}

void PWPartsPanel::onBatch() { module().show<UIBatchSelect>(BatchSelect::PARTS); }

std::vector<WarehousePage::Entry> PWPiecePanel::entries() const {
  return entriesOfPieces(GamePowerConfig::OrdnanceFragment, proxy<PartsProxy>().getPieceInfos());
}

void PWPiecePanel::onEntry(const Entry& entry) { module().show<UIWatchOrdnancePiece>(entry.item); }
void PWPiecePanel::onBatch() { module().show<UIBatchSelect>(BatchSelect::PIECES); }
