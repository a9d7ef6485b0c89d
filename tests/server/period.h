// What counts by the day or by the week. Each rule has a plain struct for it, which says what a new day is like. It is
// found by its type, so it stands in an unnamed namespace or in the rule's class:
//
//   struct Today { int drawn = 0; };
//   if (player.today.of<Today>().drawn < 3) ++player.today.of<Today>().drawn;
//
// When the time is over all of them are gone at once, so that no rule has to think of it. None keeps a reference.
#pragma once
#include <any>
#include <cstdint>
#include <map>
#include <typeinfo>

class Period {
 public:
  template <class Counts>
  Counts& of() {
    std::any& counts = all_[&typeid(Counts)];
    if (!counts.has_value()) counts = Counts();
    return *std::any_cast<Counts>(&counts);
  }
  void beginAnew(int64_t now) {
    all_.clear();
    since_ = now;
  }
  int64_t since() const { return since_; }  // 0: the period had begun before this world

 private:
  std::map<const std::type_info*, std::any> all_;
  int64_t since_ = 0;
};
