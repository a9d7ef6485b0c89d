// What the panels on the screen say, and how that differs from what they said before.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "server/json.h"

class Seen {
 public:
  static Seen now();
  static Seen nowWithoutSeconds();               // nor minutes: a new one may begin
  std::set<std::string> timesUp() const;         // widgets that tell a time left of 0
  std::map<std::string, int> timesLeft() const;  // the shortest that each widget tells, in seconds
  Json asJson() const;                           // for another process

  struct Change {
    std::string panel, widget, said, says;  // the first widget that differs; what it said before, what it says now
  };
  // The first difference of each panel. `restless` is what moves by itself: moving() finds it by two looks at a screen
  // that nobody touches.
  static std::vector<Change> changes(const Seen& before, const Seen& after, const std::set<std::string>& restless);
  static std::set<std::string> moving(const Seen& before, const Seen& after);
  static std::set<std::string> comings(const Seen& before, const Seen& after);  // panels that came or went

 private:
  struct Words {
    std::string widget, text;
    auto operator<=>(const Words&) const = default;
  };
  static void read(const class Node& node, const std::string& path, std::vector<Words>& into);
  static std::vector<Words> without(const std::vector<Words>& all, std::vector<Words> others);

  std::map<std::string, std::vector<Words>> said_;  // by panel, in the order in which it is drawn
};
