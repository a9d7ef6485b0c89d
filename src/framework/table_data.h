// What a table is made of. Only the table itself and its reader know.
#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "framework/table.h"

constexpr int32_t noCell = INT32_MIN;  // a cell without a value

// Finds numbers by the hash of what they stand for. A slot holds a number + 1, or 0 while it is free.
class HashSlots {
 public:
  // Forgets all numbers, and makes room for this many and one more.
  void makeRoom(size_t count) {
    size_t room = 16;
    while (isTight(room, count)) room *= 2;
    slots_.assign(room, 0);
  }
  // Whether there is no room for another number beside the `count` that are there.
  bool isFull(size_t count) const { return isTight(slots_.size(), count); }

  // The slot of the number that isSame() accepts, or the free one where it belongs.
  template <class F>
  uint32_t& slot(uint64_t hash, F&& isSame) {
    return slots_[place(hash, isSame)];
  }
  template <class F>
  uint32_t slot(uint64_t hash, F&& isSame) const {
    return slots_[place(hash, isSame)];
  }

 private:
  // A third of the slots stays free: a search ends at the first free one.
  static bool isTight(size_t room, size_t count) { return room * 2 < (count + 1) * 3; }
  template <class F>
  size_t place(uint64_t hash, F& isSame) const {
    size_t i = (hash ^ hash >> 32) & (slots_.size() - 1);
    while (slots_[i] && !isSame(slots_[i] - 1)) i = (i + 1) & (slots_.size() - 1);
    return i;
  }

  std::vector<uint32_t> slots_ = std::vector<uint32_t>(1);
};

// Texts by number, each of them stored once.
class TextPool {
 public:
  std::string_view operator[](int32_t number) const {
    size_t begin = ends_[size_t(number)];
    size_t end = ends_[size_t(number) + 1];
    return std::string_view(texts_).substr(begin, end - begin);
  }

  // The number of a text, or noCell if it isn't stored.
  int32_t find(std::string_view text) const {
    auto isSame = [&](uint32_t number) { return (*this)[int32_t(number)] == text; };
    uint32_t slot = slots_.slot(hash(text), isSame);
    return slot ? int32_t(slot - 1) : noCell;
  }

  // The number of a text, which is stored if it is new.
  int32_t keep(std::string_view text) {
    size_t count = ends_.size() - 1;
    auto isNone = [](uint32_t) { return false; };
    if (slots_.isFull(count)) {
      slots_.makeRoom(count * 2);
      for (uint32_t i = 0; i < count; ++i) {
        const std::string_view stored = (*this)[int32_t(i)];
        slots_.slot(hash(stored), isNone) = i + 1;
      }
    }

    if (int32_t known = find(text); known != noCell) return known;
    slots_.slot(hash(text), isNone) = uint32_t(count + 1);
    texts_ += text;
    ends_.push_back(uint32_t(texts_.size()));
    return int32_t(count);
  }

  void shrink() {
    texts_.shrink_to_fit();
    ends_.shrink_to_fit();
  }

 private:
  static uint64_t hash(std::string_view text) { return std::hash<std::string_view>()(text); }

  std::string texts_;
  std::vector<uint32_t> ends_{0};
  HashSlots slots_;
};

struct TableData {
  enum Kind : uint8_t { NUMBER, TEXT, LIST };

  struct Column : Table::Column {
    Kind kind = NUMBER;
    bool hasUsual = false;         // it has a usual value, which the rows leave out
    std::vector<int32_t> cells{};  // numbers; of texts and lists their number in the pool
  };

  std::string file;
  std::vector<Column> columns;
  std::vector<uint32_t> lines;  // the line of the file in which each row begins
  TextPool texts;

  // What earlier searches and readings have worked out. An index is kept by the places of its columns, 16 bits for
  // each; what a cell holds, by the type that it was read as and by the cell's number.
  mutable std::vector<std::pair<uint64_t, HashSlots>> indexes;
  mutable std::unordered_map<const Shape*, std::unordered_map<int32_t, std::shared_ptr<void>>> decoded;

  size_t size() const { return lines.size(); }
  const Column* column(std::string_view name) const {
    for (const Column& column : columns)
      if (column.name == name) return &column;
    return nullptr;
  }
};

inline const char* kindName(TableData::Kind kind) {
  if (kind == TableData::NUMBER) return "number";
  return kind == TableData::TEXT ? "text" : "list";
}

void readTable(TableData& table, std::string_view text);
