#include <fmt/core.h>

#include <charconv>
#include <nlohmann/json.hpp>
#include <numeric>

#include "framework/string_utils.h"
#include "framework/table_data.h"
#include "platform/core/log.h"

namespace {

using Json = nlohmann::ordered_json;
using Column = TableData::Column;

// Takes the first value off the text, up to a comma or colon that belongs to no list and no text.
std::string_view takeValue(std::string_view& text) {
  size_t end = 0;
  int depth = 0;
  for (bool isText = false; end < text.size(); ++end) {
    char c = text[end];
    if (c == '"') {
      isText = !isText;
    } else if (isText) {
      if (c == '\\') ++end;  // the next character is part of the text, even a quote
    } else if (c == '[' || c == '{') {
      ++depth;
    } else if (c == ']' || c == '}') {
      --depth;
    } else if ((c == ',' || c == ':') && depth == 0) {
      break;
    }
  }

  std::string_view value = StringUtils::trim(text.substr(0, end));
  text.remove_prefix(std::min(end + 1, text.size()));
  return value;
}

// The text without the spaces between its values.
std::string compact(std::string_view json) {
  std::string out;
  bool isText = false;
  for (size_t i = 0; i < json.size(); ++i) {
    if (json[i] == '"') isText = !isText;
    if (isText || json[i] > ' ') out += json[i];
    if (isText && json[i] == '\\' && i + 1 < json.size()) {  // the next character is part of the text, even a quote
      ++i;
      out += json[i];
    }
  }
  return out;
}

// Whether it is a list of whole numbers, or of such lists, as most are. The library takes far longer to see that.
bool isPlainList(std::string_view json) {
  auto isDigit = [&](size_t i) { return i < json.size() && json[i] >= '0' && json[i] <= '9'; };
  int depth = 0;
  char before = '[';  // a bracket, a comma, or '0' for any number
  auto mayFollow = [&before](char now) {
    const bool isBehindValue = before == ']' || before == '0';
    if (now == ',') return isBehindValue;
    if (now == ']') return before != ',';
    return !isBehindValue;
  };

  for (size_t i = 0; i < json.size(); ++i) {
    char now = json[i];
    if (now == ' ' || now == '\n') continue;
    if (!mayFollow(now)) return false;
    if (isDigit(i)) {
      if (now == '0' && isDigit(i + 1)) return false;
      while (isDigit(i + 1)) ++i;
      now = '0';
    } else if (now == '[') {
      ++depth;
    } else if (now == ']') {
      --depth;
      if (depth == 0) return i + 1 == json.size();
    } else if (now != ',') {
      return false;
    }
    before = now;
  }
  return false;
}

// Design sheets mark the places of values as %s and %d. A text with such a mark has %% for a percent sign.
std::string markPlaces(std::string text) {
  if (text.find("%s") == text.npos && text.find("%d") == text.npos) return text;
  for (auto [mark, place] : {std::pair{"%s", "{}"}, {"%d", "{}"}, {"%%", "%"}})
    for (size_t at = text.find(mark); at != text.npos; at = text.find(mark, at + 1)) text.replace(at, 2, place);
  return text;
}

std::string wrongKind(const Column& column) { return column.name + " is no " + kindName(column.kind); }

// Reads row by row, so that a damaged row spoils no other.
class Reader {
 public:
  Reader(TableData& table, std::string_view text) : table_(table), text_(text) {}

  // False if something is wrong.
  bool read() {
    auto lines = size_t(std::count(text_.begin(), text_.end(), '\n'));
    if (std::string problem = readHead(takePiece()); !problem.empty()) {
      table_.columns.clear();
      complain(problem);
      return false;
    }

    for (Column& column : table_.columns) column.cells.reserve(lines);
    table_.lines.reserve(lines);
    for (; text_.starts_with('['); ++rows_)
      if (std::string problem = readRow(takePiece()); !problem.empty()) complain(problem);

    if (compact(takePiece()) != "]}") complain("the table has no end");
    putInOrder();
    table_.texts.shrink();
    return complaints_.empty();
  }

  // The same table with each row on a line of its own. Nothing if it is laid out like that, or no JSON.
  std::string inLines(std::string_view text) const {
    Json whole = Json::parse(text, nullptr, false);
    if (!whole.is_object() || !whole["columns"].is_object() || !whole["rows"].is_array()) return {};
    if (!table_.columns.empty() && whole["rows"].size() == rows_) return {};
    std::string lines = "{\"columns\": " + whole["columns"].dump() + ", \"rows\": [\n";
    for (const Json& row : whole["rows"]) lines += row.dump() + ",\n";
    return lines + "]}";
  }
  void log() const {
    for (const std::string& complaint : complaints_) logger::error("{}", complaint);
  }

 private:
  void complain(std::string_view problem) {
    complaints_.push_back(fmt::format("{}:{}: {}", table_.file, line_, problem));
  }

  // Takes all that stands before the next line that begins with a bracket.
  std::string_view takePiece() {
    line_ = nextLine_;
    size_t end = 0;
    do {
      end = text_.find('\n', end);
      end = end == text_.npos ? text_.size() : end + 1;
      ++nextLine_;
    } while (end < text_.size() && text_[end] != '[' && text_[end] != ']');
    std::string_view piece = text_.substr(0, end);
    text_.remove_prefix(end);
    return piece;
  }

  // readHead and readRow return what is wrong, or nothing.
  std::string readHead(std::string_view text) {
    Json head = Json::parse(std::string(text) + "]}", nullptr, false);
    if (!head.is_object() || !head["columns"].is_object()) return "no columns";

    for (const auto& [name, declaration] : head["columns"].items()) {
      std::string holds = declaration.is_string() ? declaration.get<std::string>() : "";
      size_t equals = holds.find(" = ");
      Column& column = table_.columns.emplace_back();
      column.name = name;
      column.holds = holds.substr(0, equals);
      column.hasUsual = equals != holds.npos;
      if (column.holds == "text") column.kind = TableData::TEXT;
      if (column.holds.starts_with('[') || column.holds == "reward" || column.holds == "price")
        column.kind = TableData::LIST;

      usual_.push_back(noCell);
      if (column.hasUsual && !setCell(usual_, column, StringUtils::trim(holds.substr(equals + 3))))
        return "the usual " + wrongKind(column);
    }
    return table_.columns.empty() || table_.columns[0].hasUsual ? "no column for the key" : "";
  }

  std::string readRow(std::string_view row) {
    row = row.substr(0, row.find_last_not_of(", \t\r\n") + 1);
    if (!row.ends_with(']')) return "the row has no end";
    row = row.substr(1, row.size() - 2);

    row_ = usual_;
    for (const Column& column : table_.columns) {
      if (column.hasUsual) continue;
      const std::string_view value = takeValue(row);
      if (!setCell(row_, column, value)) return wrongKind(column);
    }
    if (row_[0] == noCell) return "the row has no key";

    std::string_view byName = takeValue(row);  // {"use": 0}, or nothing
    const bool isRecord = byName.starts_with('{') && byName.ends_with('}');
    const bool isFurtherValue = !byName.empty() && !isRecord;
    if (!row.empty() || isFurtherValue) return "more values than columns";
    if (isRecord) byName = byName.substr(1, byName.size() - 2);
    while (!byName.empty()) {
      std::string_view name = takeValue(byName);
      const std::string_view value = takeValue(byName);
      const Column* column = name.size() > 2 ? table_.column(name.substr(1, name.size() - 2)) : nullptr;
      if (!column) return fmt::format("no column {}", name);
      if (!setCell(row_, *column, value)) return wrongKind(*column);
    }

    for (size_t i = 0; i < row_.size(); ++i) table_.columns[i].cells.push_back(row_[i]);
    table_.lines.push_back(uint32_t(line_));
    return {};
  }

  bool setCell(std::vector<int32_t>& row, const Column& column, std::string_view value) {
    int32_t& cell = row[size_t(&column - table_.columns.data())];
    cell = noCell;
    if (value == "null") return true;

    if (column.kind == TableData::NUMBER) {
      const char* end = value.data() + value.size();
      return std::from_chars(value.data(), end, cell).ptr == end && cell != noCell;
    }

    if (column.kind == TableData::LIST) {
      // Design sheets write a list as a text, in quotes.
      Json text = value.starts_with('"') ? Json::parse(value, nullptr, false) : Json();
      if (text.is_string()) value = text.get_ref<const std::string&>();
      if (!value.starts_with('[') || (!isPlainList(value) && !Json::accept(value))) return false;
      cell = table_.texts.keep(compact(value));
      return true;
    }

    bool isQuoted = value.size() >= 2 && value.starts_with('"') && value.ends_with('"');
    if (isQuoted && value.find_first_of("\\%") == value.npos) {
      cell = table_.texts.keep(value.substr(1, value.size() - 2));
      return true;
    }
    Json text = Json::parse(value, nullptr, false);
    if (text.is_number()) text = text.dump();  // such as an exam's answer
    if (text.is_string()) cell = table_.texts.keep(markPlaces(text.get<std::string>()));
    return text.is_string();
  }

  // Sorts the rows by key. Of rows with the same key the first in the file counts.
  void putInOrder() {
    const Column& key = table_.columns[0];
    auto isLess = [&](uint32_t a, uint32_t b) {
      int32_t left = key.cells[a];
      int32_t right = key.cells[b];
      return key.kind == TableData::NUMBER ? left < right : table_.texts[left] < table_.texts[right];
    };
    std::vector<uint32_t> order(table_.size());
    std::iota(order.begin(), order.end(), 0);
    if (std::ranges::adjacent_find(order, std::not_fn(isLess)) == order.end()) return;

    std::stable_sort(order.begin(), order.end(), isLess);
    auto isRepeated = [&](uint32_t first, uint32_t next) {
      if (isLess(first, next)) return false;
      line_ = table_.lines[next];
      complain(fmt::format("the key of line {} again", table_.lines[first]));
      return true;
    };
    order.erase(std::unique(order.begin(), order.end(), isRepeated), order.end());

    auto arrange = [&](auto& values) {
      std::remove_reference_t<decltype(values)> arranged;
      for (uint32_t row : order) arranged.push_back(values[row]);
      values = std::move(arranged);
    };
    for (Column& column : table_.columns) arrange(column.cells);
    arrange(table_.lines);
  }

  TableData& table_;
  std::string_view text_;
  size_t line_ = 1, nextLine_ = 1;  // where the piece that was taken last begins, and the next one
  size_t rows_ = 0;
  std::vector<std::string> complaints_;
  std::vector<int32_t> usual_, row_;  // a cell for each column: its usual one, and that of the present row
};

}  // namespace

void readTable(TableData& table, std::string_view text) {
  Reader reader(table, text);
  if (reader.read()) return;

  std::string lines = reader.inLines(text);
  if (lines.empty()) return reader.log();
  TableData empty;
  empty.file = table.file;
  table = std::move(empty);
  Reader again(table, lines);
  if (!again.read()) again.log();
}
