// What many seeds have found, each fault once: how often it came, an example, and the shortest way to it.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>

struct Finding {
  std::string fault;  // the same words for the same fault
  std::string example, trail;
  std::string asLine() const;                                   // a seed prints it
  static std::optional<Finding> read(const std::string& line);  // nothing for other lines
};

// The panels that a player has looked at closely.
struct LookedAt {
  std::set<std::string> panels;
  std::string asLine() const;                                    // a seed prints it
  static std::optional<LookedAt> read(const std::string& line);  // nothing for other lines
  static std::set<std::string> allPanels();                      // of the source code
};

class Findings {
 public:
  void add(const Finding& finding, const std::string& command);  // the command plays the seed again
  bool empty() const { return groups_.empty(); }
  void print() const;

 private:
  struct Group {
    int count = 0;
    Finding shortest = {};
    std::string command = {};  // leads to the shortest one
  };
  std::map<std::string, Group> groups_;  // by the fault
};
