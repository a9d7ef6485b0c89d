#include "modules/gear/parts_warehouse/pw_list_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/ui_batch_select.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_icon_tip.h"
#include "component/widget/ui_watch_ordnance.h"
#include "component/widget/ui_watch_ordnance_piece.h"
#include "framework/string_utils.h"
#include "framework/table_utils.h"
#include "game/item_config.h"
#include "game/proxy/player/item_proxy.h"
#include "game/text_words.h"

static constexpr int perLine = 3;

PWListPanel::PWListPanel(const PanelPlace& place, bool canResolve) : BasicPanel(place, "PWListPanel") {
  onTap(batchBtn, &PWListPanel::onBatchBtn);
  batchBtn.setVisible(canResolve);
  if (!canResolve) list.setSize({list.width(), list.height() + batchBtn.height()});
}

void PWListPanel::updateListView() {
  auto all = entries();
  emptyTxt.setVisible(all.empty());
  rows(list, TableUtils::splitData(all, perLine), &PWListPanel::drawLine);
}

void PWListPanel::drawLine(Line& line, const std::vector<Entry>& entries, int index) {
  for (size_t i = 0; i < std::size(line.cells); ++i) {
    Cell& cell = line.cells[i];
    cell.root.setVisible(i < entries.size());
    if (i >= entries.size()) continue;
    const Entry& entry = entries[i];
    UIIcon& icon = UIIcon::on(cell.icon);
    icon.updateData(entry.item, entry.look);
    icon.writeName(cell.name);
    for (size_t text = 0; text < std::size(cell.texts); ++text) cell.texts[text]->setText(entry.texts[text]);
    onTap(cell.root, &PWListPanel::onEntry, entry);
    onDrawn(cell.root, index * perLine + int(i) + 1);
  }
}

std::vector<PWListPanel::Entry> PWPartsPanel::entries() const {
  std::vector<Entry> all;
  for (const OrdnanceInfo& part : proxy<PartsProxy>().getOrdnanceUnEquipInfos()) {
    Entry entry{.item = {GamePowerConfig::Ordnance, part.typeid_, 1},
                .look = {.showNum = false, .strgthlv = part.strgthlv, .remoulv = part.remoulv, .isTouchable = false},
                .id = part.id};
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
  publish("equipBtn", module().getPanel<UIWatchOrdnance>().getEquipBtn());
}
void PWPartsPanel::onBatch() { module().show<UIBatchSelect>(BatchSelect::PARTS); }
void PWPartsPanel::onDrawn(Node& cell, int index) { publish("item" + std::to_string(index), cell); }

std::vector<PWListPanel::Entry> PWPiecePanel::entries() const {
  std::vector<Entry> all;
  for (const PieceInfo& piece : proxy<PartsProxy>().getPieceInfos())
    all.push_back({.item = {GamePowerConfig::OrdnanceFragment, piece.typeid_, piece.num},
                   .look = {.showNum = false, .isTouchable = false},
                   .texts = {TextWords::get(103) + std::to_string(piece.num)}});
  return all;
}
void PWPiecePanel::onEntry(const Entry& entry) { module().show<UIWatchOrdnancePiece>(entry.item); }
void PWPiecePanel::onBatch() { module().show<UIBatchSelect>(BatchSelect::PIECES); }

std::vector<PWListPanel::Entry> PWMaterialPanel::entries() const {
  constexpr int materials = 4;
  auto items = proxy<ItemProxy>().getItemByClassify(materials, ItemBagTypeConfig::PARTS_MASTERIAL_BAG);
  std::ranges::sort(items, {}, [](const ItemProxy::Entry& item) { return item.serverData.typeid_; });
  std::vector<Entry> all;
  for (const auto& [info, row] : items)
    all.push_back({.item = {GamePowerConfig::Item, info.typeid_, info.num},
                   .look = {.showNum = false, .isTouchable = false},
                   .texts = {TextWords::get(103) + StringUtils::formatNumberByK3(info.num)}});
  return all;
}
void PWMaterialPanel::onEntry(const Entry& entry) { UIIconTip::show(entry.item); }
