#include "component/widget/warehouse_page.h"

#include "component/widget/ui_icon.h"
#include "component/widget/ui_icon_tip.h"
#include "framework/string_utils.h"
#include "framework/table_utils.h"
#include "game/proxy/player/item_proxy.h"
#include "game/text_words.h"

WarehousePage::WarehousePage(const PanelPlace& place, std::string_view layout, bool canResolve)
    : BasicPanel(place, layout) {
  onTap(batchBtn, &WarehousePage::onBatchBtn);
  batchBtn.setVisible(canResolve);
  if (!canResolve) list.setSize({list.width(), list.height() + batchBtn.height()});
}

WarehousePage::Line::Line(Node& root) {
  while (Node* cell = root.lookUp("cell" + std::to_string(cells.size() + 1))) cells.push_back(Cell{*cell});
}

void WarehousePage::updateListView() {
  int perLine = 0;
  while (list.model()->lookUp("cell" + std::to_string(perLine + 1))) ++perLine;
  auto all = entries();
  emptyTxt.setVisible(all.empty());
  if (all.empty()) onEmpty();
  rows(list, TableUtils::splitData(all, perLine), &WarehousePage::drawLine);
}

void WarehousePage::drawLine(Line& line, const std::vector<Entry>& entries, int index) {
  for (size_t i = 0; i < line.cells.size(); ++i) {
    Cell& cell = line.cells[i];
    cell.root.setVisible(i < entries.size());
    if (i >= entries.size()) continue;
    const Entry& entry = entries[i];
    UIIcon& icon = UIIcon::on(cell.icon);
    icon.updateData(entry.item, entry.look);
    icon.writeName(cell.name);
    for (size_t text = 0; text < std::size(cell.texts); ++text) cell.texts[text]->setText(entry.texts[text]);
    cell.info.setText(entry.info);
    onTap(cell.root, &WarehousePage::onEntry, entry);
    onDrawn(cell.root, index * int(line.cells.size()) + int(i) + 1);
  }
}

std::vector<WarehousePage::Entry> WarehousePage::ofPieces(int power, const std::vector<PieceInfo>& pieces) {
  std::vector<Entry> all;
  for (const PieceInfo& piece : pieces)
    all.push_back({.item = {power, piece.typeid_, piece.num},
                   .look = {.showNum = false, .isTouchable = false},
                   .texts = {TextWords::get(103) + std::to_string(piece.num)}});
  return all;
}

std::vector<WarehousePage::Entry> MaterialsPage::entries() const {
  constexpr int materials = 4;
  auto items = proxy<ItemProxy>().getItemByClassify(materials, bag_);
  std::ranges::sort(items, {}, [](const ItemProxy::Entry& item) { return item.serverData.typeid_; });
  std::vector<Entry> all;
  for (const auto& [info, row] : items)
    all.push_back({.item = {GamePowerConfig::Item, info.typeid_, info.num},
                   .look = {.showNum = false, .isTouchable = false},
                   .texts = {TextWords::get(103) + StringUtils::formatNumberByK3(info.num)},
                   .info = std::string(row.text("info"))});
  return all;
}
void MaterialsPage::onEntry(const Entry& entry) { UIIconTip::show(entry.item); }
