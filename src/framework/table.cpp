#include "framework/table.h"

#include <fmt/core.h>

#include "framework/in_range.h"
#include "framework/table_data.h"
#include "framework/value.h"
#include "platform/core/fault.h"

namespace {

using Column = TableData::Column;

const Column* needColumn(const TableData& table, std::string_view name, TableData::Kind kind) {
  const Column* column = table.column(name);
  const bool isListAsText = column && column->kind == TableData::LIST && kind == TableData::TEXT;
  if (column && (column->kind == kind || isListAsText)) return column;
  reportFault(fmt::format("{}: no column {} that holds a {}", table.file, name, kindName(kind)));
  return nullptr;
}

// The cells that a search looks for. None when no row can have them.
class Search {
 public:
  Search(const TableData& table, Table::Wants wants) : table_(table) {
    isPossible_ = !table.columns.empty();
    for (const Table::Want& want : wants)
      if (isPossible_) add(want);
  }

  bool isPossible() const { return isPossible_; }
  bool fits(size_t row) const {
    for (size_t i = 0; i < count_; ++i)
      if (columns_[i]->cells[row] != cells_[i]) return false;
    return true;
  }

  // The first row that fits, + 1; 0 when none does.
  size_t first() const {
    const HashSlots& rows = index();
    const uint64_t wanted = hash([this](size_t i) { return cells_[i]; });
    return rows.slot(wanted, [this](uint32_t row) { return fits(row); });
  }

 private:
  void add(const Table::Want& want) {
    const Column* column = needColumn(table_, want.column, want.text ? TableData::TEXT : TableData::NUMBER);
    int32_t cell = want.text ? table_.texts.find(*want.text) : want.number;
    isPossible_ = column && cell != noCell && count_ < columns_.size();
    if (!isPossible_) return;
    columns_[count_] = column;
    cells_[count_] = cell;
    ++count_;
  }

  template <class F>
  uint64_t hash(F&& cell) const {
    constexpr uint64_t spread = 0x9E3779B97F4A7C15;  // 2^64 / the golden ratio: hashes of neighbours lie far apart
    uint64_t hash = 0;
    for (size_t i = 0; i < count_; ++i) hash = (hash ^ uint32_t(cell(i))) * spread;
    return hash;
  }

  // The rows by what they have in these columns. Made at the first search for them.
  const HashSlots& index() const {
    uint64_t wanted = 0;  // the places of the columns, 16 bits for each
    for (size_t i = 0; i < count_; ++i) wanted = wanted << 16 | uint64_t(columns_[i] - table_.columns.data() + 1);
    for (const auto& [columns, rows] : table_.indexes)
      if (columns == wanted) return rows;

    HashSlots& rows = table_.indexes.emplace_back(wanted, HashSlots()).second;
    rows.makeRoom(table_.size());
    for (size_t row = 0; row < table_.size(); ++row) {
      auto isSame = [&](size_t other) {
        for (size_t i = 0; i < count_; ++i)
          if (columns_[i]->cells[other] != columns_[i]->cells[row]) return false;
        return true;
      };
      const uint64_t own = hash([&](size_t i) { return columns_[i]->cells[row]; });
      uint32_t& slot = rows.slot(own, isSame);
      if (!slot) slot = uint32_t(row + 1);
    }
    return rows;
  }

  const TableData& table_;
  std::array<const Column*, 4> columns_;
  std::array<int32_t, 4> cells_;
  size_t count_ = 0;
  bool isPossible_ = false;
};

}  // namespace

Table::Table() : data_(std::make_unique<TableData>()) {}

Table::Table(std::string fileName, std::string_view text) : Table() {
  data_->file = std::move(fileName);
  readTable(*data_, text);
}

Table::~Table() = default;

Row Table::find(int key) const {
  if (data_->columns.empty() || data_->columns[0].kind != TableData::NUMBER) return {};
  const std::vector<int32_t>& keys = data_->columns[0].cells;
  size_t at = size_t(key) - 1;  // most tables are keyed 1, 2, 3 ...
  if (at >= keys.size() || keys[at] != key) at = size_t(std::lower_bound(keys.begin(), keys.end(), key) - keys.begin());
  return at < keys.size() && keys[at] == key ? Row(data_.get(), at) : Row();
}

Row Table::find(Wants wants) const {
  Search search(*data_, wants);
  size_t found = search.isPossible() ? search.first() : 0;
  return found ? Row(data_.get(), found - 1) : Row();
}

Row Table::findInRange(std::string_view column, int64_t value) const {
  for (Row row : *this)
    if (isInRange(row, column, value)) return row;
  return {};
}

std::vector<Row> Table::filter(Wants wants) const {
  Search search(*data_, wants);
  std::vector<Row> rows;
  for (size_t row = 0; search.isPossible() && row < size(); ++row)
    if (search.fits(row)) rows.push_back({data_.get(), row});
  return rows;
}

size_t Table::size() const { return data_->size(); }

int Table::length() const {
  int length = 0;
  while (find(length + 1)) ++length;
  return length;
}

std::vector<Table::Column> Table::columns() const { return {data_->columns.begin(), data_->columns.end()}; }

bool Row::has(std::string_view column) const {
  const Column* found = table_ ? table_->column(column) : nullptr;
  return found && found->cells[at_] != noCell;
}

int Row::num(std::string_view column) const {
  const Column* found = table_ ? needColumn(*table_, column, TableData::NUMBER) : nullptr;
  return found && found->cells[at_] != noCell ? found->cells[at_] : 0;
}

int Row::num(std::string_view column, int otherwise) const { return has(column) ? num(column) : otherwise; }

std::string_view Row::text(std::string_view column) const {
  const Column* found = table_ ? needColumn(*table_, column, TableData::TEXT) : nullptr;
  return found && found->cells[at_] != noCell ? table_->texts[found->cells[at_]] : std::string_view();
}

std::string_view Row::text(std::string_view column, std::string_view otherwise) const {
  return has(column) ? text(column) : otherwise;
}

namespace {
// One record read as a list of them, or the other way round, would give a price of 0 and say nothing.
void checkList(const Value& cell, const Shape& list, const std::string& place, std::string_view column) {
  Shape::Kind kind = list.element().kind;
  if (kind == Shape::VALUE) return;
  bool isNested = kind == Shape::RECORD || kind == Shape::LIST;
  for (const Value& element : cell.list()) {
    if (element && element.isTable() != isNested)
      return reportFault(fmt::format("{}: {} is no list of {}", place, column, isNested ? "records" : "single values"));
  }
}
}  // namespace

const void* Row::decoded(std::string_view column, const Shape& shape, std::shared_ptr<void> (*make)()) const {
  const Column* found = table_ ? needColumn(*table_, column, TableData::LIST) : nullptr;
  if (!found || found->cells[at_] == noCell) return nullptr;
  std::shared_ptr<void>& value = table_->decoded[&shape][found->cells[at_]];
  if (!value) {
    value = make();
    Value cell = jsonDecode(table_->texts[found->cells[at_]]);
    if (shape.kind == Shape::LIST) checkList(cell, shape, place(), column);
    cell.read(shape, value.get());
  }
  return value.get();
}

std::string Row::place() const {
  return table_ ? fmt::format("{}:{}", table_->file, table_->lines[at_]) : std::string();
}
