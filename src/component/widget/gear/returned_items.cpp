#include "component/widget/gear/returned_items.h"

#include "component/screen/node_utils.h"
#include "component/widget/component_utils.h"

void ReturnedItems::show(const std::vector<RewardItem>& gives) {
  ListView& list = find("");
  cells(list, gives, &ReturnedItems::drawCell);
  if (Node* line = list.item(0)) NodeUtils::showRow(*line, "cell", gives.size());
}
void ReturnedItems::drawCell(Cell& cell, const RewardItem& good) { ComponentUtils::renderGood(cell.root, good); }
