// What the player holds, as the server tells it: always the new state, never a difference.
#pragma once
#include <map>
#include <vector>

#include "framework/look_up.h"
#include "platform/core/fields.h"

struct PieceInfo {
  int typeid_ = 0, num = 0;  // num: how many there are now; 0 or below: none any more
  FIELDS(typeid_, num)
  bool operator==(const PieceInfo&) const = default;
};

// How many of each kind: items, soldiers, pieces.
class HeldCounts {
 public:
  int numOf(int typeId) const { return lookUpOrEmpty(counts_, typeId); }
  void set(int typeId, int num) {
    if (num > 0) {
      counts_[typeId] = num;
    } else {
      counts_.erase(typeId);
    }
  }
  template <class T>
  void update(const std::vector<T>& infos) {
    for (const T& info : infos) set(info.typeid_, info.num);
  }
  void clear() { counts_.clear(); }
  const std::map<int, int>& all() const { return counts_; }  // without kinds of which there are none

 private:
  std::map<int, int> counts_;
};

// Things that are records of their own, by their id: HeldRecords<&HeroInfo::heroDbId, &HeroInfo::heroId>. The server
// names the kind 0, or one below 0, for a thing that is gone.
template <auto id, auto kind>
class HeldRecords;
template <class T, class I, I T::* id, int T::* kind>
class HeldRecords<id, kind> {
 public:
  const T* find(const I& wantedId) const { return lookUp(records_, wantedId); }
  void update(const std::vector<T>& infos) {
    for (const T& info : infos) {
      if (info.*kind > 0) {
        records_.insert_or_assign(info.*id, info);
      } else {
        records_.erase(info.*id);
      }
    }
  }
  void clear() { records_.clear(); }
  const std::map<I, T>& all() const { return records_; }

 private:
  std::map<I, T> records_;
};
