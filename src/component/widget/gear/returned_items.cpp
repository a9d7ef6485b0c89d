#include "component/widget/gear/returned_items.h"

#include "component/widget/component_utils.h"

void ReturnedItems::show(const std::vector<RewardItem>& gives) {
  ListView& list = find("");
  cells(list, gives, &ReturnedItems::drawCell);
  Node* line = list.item(0);
  if (!line) return;
  Node& first = line->find("cell1");
  first.setX(gives.size() == 1 ? line->width() / 2 : line->width() - line->find("cell2")->x());
}
void ReturnedItems::drawCell(Cell& cell, const RewardItem& good) { ComponentUtils::renderGood(cell.root, good); }
