#include "component/widget/gear/warehouse_page.h"

#include "component/widget/ui_icon.h"
#include "component/widget/ui_icon_tip.h"
#include "game/proxy/player/item_proxy.h"
#include "game/reward_manager.h"
#include "game/text_words.h"
#include "game/words.h"

WarehousePage::WarehousePage(const PanelPlace& place, std::string_view layout, Things things)
    : BasicPanel(place, layout), canResolve_(things == RESOLVABLE) {
  onTap(batchBtn_, &WarehousePage::onBatch);
}

void WarehousePage::updateListView() {
  auto all = entries();
  for (size_t i = 0; i < all.size(); ++i) all[i].number = int(i) + 1;
  batchBtn_.setVisible(canResolve_ && !all.empty());
  list_.setSize({list_.width(), fullHeight_ - (batchBtn_.isVisible() ? batchBtn_.height() : 0)});
  fillCells(list_, all, &WarehousePage::drawCell);
}

void WarehousePage::drawCell(Cell& cell, const Entry& entry) {
  UIIcon::on(cell.icon).updateWithName(entry.item, cell.name, entry.look);

  for (size_t text = 0; text < std::size(cell.texts); ++text) cell.texts[text]->setText(entry.texts[text]);
  cell.info.setText(entry.info);
  onTap(cell.root, &WarehousePage::onEntry, entry);
  exposeToGuide("item" + std::to_string(entry.number), cell.root);
}

std::vector<WarehousePage::Entry> WarehousePage::entriesOfPieces(int kind, const std::vector<PieceInfo>& pieces) {
  std::vector<Entry> all;
  for (const PieceInfo& piece : pieces) {
    all.push_back({.item = {kind, piece.typeid_, piece.num},
                   .texts = {TextWords::get(Words::amount) + std::to_string(piece.num)},
                   .info = std::string(RewardManager::getConfigByPowerAndID(kind, piece.typeid_).row.text("desc")),
                   .id = piece.typeid_});
  }
  return all;
}

std::vector<WarehousePage::Entry> MaterialsPage::entries() const {
  constexpr int materials = 4;
  auto items = proxy<ItemProxy>().getItemByClassify(materials, bagType_);
  std::ranges::sort(items, {}, [](const ItemProxy::Entry& item) { return item.serverData.typeid_; });
  std::vector<Entry> all;
  for (const auto& [info, row] : items) {
    all.push_back({.item = {GamePowerConfig::Item, info.typeid_, info.num},
                   .texts = {TextWords::get(Words::amount) + amountText_(double(info.num))},
                   .info = std::string(row.text("info")),
                   .id = info.typeid_});
  }
  return all;
}

void MaterialsPage::onEntry(const Entry& entry) { UIIconTip::show(entry.item, {.tipShowsOwned = true}); }
