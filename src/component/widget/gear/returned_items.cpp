#include "component/widget/gear/returned_items.h"

#include "component/widget/component_utils.h"

void ReturnedItems::show(const std::vector<RewardItem>& gives) { cells(find(""), gives, &ReturnedItems::drawCell); }
void ReturnedItems::drawCell(Cell& cell, const RewardItem& good) { ComponentUtils::renderGood(cell.root, good); }
