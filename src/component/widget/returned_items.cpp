#include "component/widget/returned_items.h"

#include "component/widget/ui_icon.h"
#include "framework/table_utils.h"

void ReturnedItems::show(const std::vector<RewardItem>& gives) {
  rows(static_cast<ListView&>(getPanelRoot()), TableUtils::splitData(gives, 2), &ReturnedItems::drawLine);
}
void ReturnedItems::drawLine(Line& line, const std::vector<RewardItem>& gives, int) {
  for (size_t i = 0; i < std::size(line.cells); ++i) {
    Cell& cell = line.cells[i];
    cell.root.setVisible(i < gives.size());
    if (i >= gives.size()) continue;
    UIIcon& icon = UIIcon::on(cell.icon);
    icon.updateData(gives[i], {.showNum = false});
    icon.writeName(cell.name);
    cell.num.setText("×" + std::to_string(gives[i].num));
  }
}
