// What many seeds have found, each fault once: how often it came, an example, and the shortest way to it.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>

struct Finding {
  std::string what, example, trail;  // `what` is the same for the same fault
  std::string line() const;          // the line that a seed prints
  static std::optional<Finding> read(const std::string& line);
};

// The panels that a player has looked at closely.
struct Looked {
  std::set<std::string> panels;
  std::string line() const;  // the line that a seed prints
  static std::optional<Looked> read(const std::string& line);
  static std::set<std::string> all();  // all that the source code has
};

class Findings {
 public:
  void add(const Finding& found, const std::string& by);  // by: the command that plays the seed again
  bool empty() const { return all_.empty(); }
  void print() const;

 private:
  struct Group {
    int count = 0;
    Finding shortest = {};
    std::string by = {};
  };
  std::map<std::string, Group> all_;
};
