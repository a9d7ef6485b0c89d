// What requests were about whose answers don't say it. Answers to a command come in the order of its requests.
//
//   asked_.add(cityId), send<360042>(...);                // the request
//   if (auto cityId = asked_.take(); cityId && ...)       // its answer, whatever it says
#pragma once
#include <algorithm>
#include <deque>
#include <optional>

template <class T>
class RequestOrder {
 public:
  void add(T subject) { open_.push_back(std::move(subject)); }
  std::optional<T> take() {
    if (open_.empty()) return {};
    T first = std::move(open_.front());
    open_.pop_front();
    return first;
  }
  bool has(const T& subject) const { return std::ranges::find(open_, subject) != open_.end(); }
  void clear() { open_.clear(); }  // with the link their answers are lost

 private:
  std::deque<T> open_;
};
