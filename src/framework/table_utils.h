// What <algorithm> lacks.
#pragma once
#include <algorithm>
#include <vector>

class TableUtils {
 public:
  // Cuts a list into rows of n, the last one shorter: the cells of a list view that shows n a row.
  template <class T>
  static std::vector<std::vector<T>> splitData(const std::vector<T>& list, size_t n) {
    std::vector<std::vector<T>> rows;
    n = std::max<size_t>(n, 1);
    for (size_t i = 0; i < list.size(); i += n)
      rows.emplace_back(list.begin() + i, list.begin() + std::min(i + n, list.size()));
    return rows;
  }
};
