// What the panels on the screen say, and how that differs from what they said before.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "server/json.h"

// A widget goes by its panel and its path there: "ToolbarPanel ToolbarPanel/down/funcPanel#/taskBtn".
class Seen {
 public:
  static Seen now();
  static Seen nowWithoutSeconds();                 // nor minutes: a new one may begin
  std::set<std::string> countdownsAtZero() const;  // their widgets
  std::map<std::string, int> secondsLeft() const;  // of the shortest countdown that each widget tells
  Json asJson() const;                             // for another process

  struct Change {
    std::string panel;
    std::string widget;         // the first one that differs
    std::string before, after;  // its texts
  };
  // The first difference of each panel that isn't restless.
  static std::vector<Change> changes(const Seen& before, const Seen& after, const std::set<std::string>& restless);
  // The widgets and panels that differ. Between two looks at a screen that nobody touches, these are the restless ones:
  // they change by themselves.
  static std::set<std::string> differing(const Seen& before, const Seen& after);
  static std::set<std::string> panelsThatCameOrWent(const Seen& before, const Seen& after);

 private:
  struct Words {
    std::string widget, text;
    auto operator<=>(const Words&) const = default;
  };
  static void read(const class Node& node, const std::string& path, std::vector<Words>& into);
  static std::vector<Words> without(const std::vector<Words>& all, std::vector<Words> others);
  static std::optional<Change> firstChange(const std::string& panel, std::vector<Words> before,
                                           std::vector<Words> after, const std::set<std::string>& restless);

  std::map<std::string, std::vector<Words>> panels_;  // what each says, in the order in which it is drawn
};
