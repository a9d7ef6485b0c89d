// A design table: rows of numbers, texts and lists, loaded whole and read-only. A file holds one table:
//
//   {"columns": {"ID": "number", "name": "text", "need": "[[ResourceConfig, number]]", "use": "number = 1"},
//   "rows": [
//   [1, "官邸", [[202, 20], [204, 20]]],
//   [2, "兵营", [], {"use": 0}]
//   ]}
//
// - Each column says what it holds: "number", "text", "reward" or "price" ([kind, id, count]), a table whose key it has
//   ("ItemConfig") or another column's value ("BuildOpenConfig.type"), a list of these or "any". A test checks them.
// - A column with a usual value is left out of the rows. Those with another one give it by name at their end.
// - The first column is the key. The file may hold the rows in any order, a table has them by key.
// - Cells may stand as design sheets have them: lists as texts, "%s" and "%d" for the values that a text takes.
// - Any JSON will do. If each row begins at the start of a line, only a damaged row is left out, with a log line.
#pragma once
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/shape.h"

struct TableData;

// A row, or no row: reading no row gives 0 and "". Passed and kept by value, for this run of the client at most.
// To read a column that the table lacks is a fault, unless another value is given for that case.
class Row {
 public:
  Row() = default;
  explicit operator bool() const { return table_; }
  bool operator==(const Row&) const = default;

  bool has(std::string_view column) const;  // whether the row has a value there
  int num(std::string_view column) const;
  int num(std::string_view column, int otherwise) const;
  std::string_view text(std::string_view column) const;  // a list reads as [[401,4072,1],[402,3,1]]
  std::string_view text(std::string_view column, std::string_view otherwise) const;

  // One record, decoded once: cell<RewardItem>("price").
  template <class T>
  const T& cell(std::string_view column) const {
    static const T none{};
    auto make = [] { return std::shared_ptr<void>(std::make_shared<T>()); };
    const void* record = decoded(column, shapeOf<T>(), make);
    return record ? *static_cast<const T*>(record) : none;
  }
  // The elements of a list, likewise: cells<RewardItem>("reward").
  template <class T>
  const std::vector<T>& cells(std::string_view column) const {
    return cell<std::vector<T>>(column);
  }

  std::string place() const;  // "excelConfig/ItemConfig.json:57"

 private:
  friend class Table;
  Row(const TableData* table, size_t at) : table_(table), at_(uint32_t(at)) {}
  const void* decoded(std::string_view column, const Shape& shape, std::shared_ptr<void> (*make)()) const;

  const TableData* table_ = nullptr;
  uint32_t at_ = 0;
};

class Table {
 public:
  // What a column must hold: {"lv", 3} or {"code", "20004-3"}.
  struct Want {
    Want(std::string_view wantedColumn, int value) : column(wantedColumn), number(value) {}
    Want(std::string_view wantedColumn, std::string_view value) : column(wantedColumn), text(value) {}
    std::string_view column;
    int number = 0;
    std::optional<std::string_view> text;
  };
  using Wants = std::initializer_list<Want>;

  Table();
  Table(std::string fileName, std::string_view text);
  ~Table();

  Row find(int key) const;
  // The first row that fits. Up to four columns can be asked for; they get an index at first use.
  Row find(Wants wants) const;
  // The first row whose [from, to] in the column holds the value.
  Row findInRange(std::string_view column, int64_t value) const;
  std::vector<Row> filter(Wants wants) const;
  template <class F>
  std::vector<Row> filter(F&& fits) const {
    std::vector<Row> rows;
    for (Row row : *this)
      if (fits(row)) rows.push_back(row);
    return rows;
  }

  class Iterator {
   public:
    using value_type = Row;
    using difference_type = ptrdiff_t;
    Iterator() = default;
    Iterator(const TableData* table, size_t at) : table_(table), at_(at) {}
    Row operator*() const { return {table_, at_}; }
    Iterator& operator++() {
      ++at_;
      return *this;
    }
    Iterator operator++(int) { return {table_, at_++}; }
    bool operator==(const Iterator&) const = default;

   private:
    const TableData* table_ = nullptr;
    size_t at_ = 0;
  };
  Iterator begin() const { return {data_.get(), 0}; }
  Iterator end() const { return {data_.get(), size()}; }
  size_t size() const;

  // The last key of a table whose keys are the steps 1, 2, 3 ...
  int length() const;

  struct Column {
    std::string name, holds;
  };
  std::vector<Column> columns() const;

 private:
  std::unique_ptr<TableData> data_;
};
