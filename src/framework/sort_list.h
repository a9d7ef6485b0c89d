// The best `maxSize` records by one of their fields, best first; among equals the one that came first.
#pragma once
#include <algorithm>
#include <vector>

template <class T, class Key>
class SortList {
 public:
  enum Order { LargestFirst, SmallestFirst };
  SortList(size_t maxSize, Key T::* key, Order order = LargestFirst) : maxSize_(maxSize), key_(key), order_(order) {}

  void add(T record) {
    auto before = [this](const T& a, const T& b) {
      return order_ == LargestFirst ? a.*key_ > b.*key_ : a.*key_ < b.*key_;
    };
    list_.insert(std::upper_bound(list_.begin(), list_.end(), record, before), std::move(record));
    if (list_.size() > maxSize_) list_.pop_back();
  }
  const std::vector<T>& getList() const { return list_; }

 private:
  size_t maxSize_;
  Key T::* key_;
  Order order_;
  std::vector<T> list_;
};
