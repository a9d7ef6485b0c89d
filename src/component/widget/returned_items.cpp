#include "component/widget/returned_items.h"

#include "component/widget/component_utils.h"
#include "framework/table_utils.h"

static constexpr size_t perLine = 2;

void ReturnedItems::show(const std::vector<RewardItem>& gives) {
  rows(static_cast<ListView&>(getPanelRoot()), TableUtils::splitData(gives, perLine), &ReturnedItems::drawLine);
}
void ReturnedItems::drawLine(Line& line, const std::vector<RewardItem>& gives, int) {
  for (size_t i = 0; i < perLine; ++i) {
    Node& cell = line.root.find("cell" + std::to_string(i + 1));
    cell.setVisible(i < gives.size());
    if (i < gives.size()) ComponentUtils::renderGood(cell, gives[i]);
  }
}
