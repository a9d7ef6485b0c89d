// Plain structs that are found by their type, so that a name which is misspelt doesn't compile.
#pragma once
#include <any>
#include <cstdint>
#include <map>
#include <typeinfo>

class ByType {
 public:
  template <class State>
  State& of() {
    std::any& state = all_[&typeid(State)];
    if (!state.has_value()) state = State();
    return *std::any_cast<State>(&state);
  }

 protected:
  std::map<const std::type_info*, std::any> all_;  // not by name: unnamed namespaces may have types of the same name
};

// What counts by the day or by the week. Each rule has a plain struct for it, which says what a new day is like. It
// stands in an unnamed namespace or in the rule's class:
//
//   struct Today { int drawn = 0; };
//   if (player.today.of<Today>().drawn < 3) ++player.today.of<Today>().drawn;
//
// When the time is over, all of them are gone at once. No rule has to think of it, but none may keep a reference. What
// the player has paid for and not used doesn't end with the day, and has no place there.
class Period : public ByType {
 public:
  void beginAnew(int64_t now) {
    all_.clear();
    since_ = now;
  }
  int64_t since() const { return since_; }  // 0: the period had begun before this world

 private:
  int64_t since_ = 0;
};
