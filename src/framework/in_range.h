// Whether a value lies in the range [from, to] that a row has in a column. False for a cell that is no such range.
//
//   if (isInRange(box, "level", playerLevel())) ...
#pragma once
#include "framework/table.h"

inline bool isInRange(Row row, std::string_view column, int64_t value) {
  const auto& range = row.cells<int64_t>(column);
  return range.size() == 2 && range[0] <= value && value <= range[1];
}
