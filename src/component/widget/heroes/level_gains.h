// What the levels of a war art or a formation add to soldiers, a line for each attribute of the row's "property". The
// row of a war art says what each man gets, and `factor` is how many men there are.
#pragma once
#include "framework/table.h"
#include "platform/core/rich_text.h"

struct LevelGains {
  static RichLabelLines now(const Row& level, double factor = 1);                      // "额外生命 40"
  static RichLabelLines toNext(const Row& level, const Row& next, double factor = 1);  // "额外生命 40 +40"
};
