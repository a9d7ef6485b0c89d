// Records what the screen shows of the things that the player gains, from its construction on.
#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "game/game_power_config.h"

class Node;

class ShownGains {
 public:
  ShownGains();
  void look();  // to be called often enough that nothing comes and goes in between

  struct Fault {
    std::string what, example;
  };
  // `gained` is what the server has given, by the command that brought it. `hasLeft`: the player has left a screen,
  // perhaps while it was still showing him what he had won: then that flies, too.
  std::vector<Fault> findFaults(const std::map<int, std::vector<RewardItem>>& gained, bool hasLeft) const;

 private:
  using Thing = std::pair<int, int>;  // kind and type
  struct Sum {
    int64_t gained = 0;
    int64_t byItself = 0;             // part of what was gained
    int64_t flown = 0;                // over the screens
    bool isReward = false;            // so the screen must show it
    std::string command = "nothing";  // what brought it
  };
  struct Flying {
    std::weak_ptr<const Node> icon;  // keeps its address from being used again
    RewardItem thing;
  };
  void read(const Node& node, const std::string& path);
  std::string faultOf(Thing thing, const Sum& sum, int64_t fought, bool hasLeft) const;  // empty: there is none
  std::map<std::string, int64_t> newInPanels(Thing thing) const;  // how much of it each panel has shown anew
  bool isWritten(Thing thing, int64_t count) const;               // in a text that is new

  std::weak_ptr<const Node> scene_;            // gone if the client has ended
  std::map<const Node*, Flying> flown_;        // icons that fly over the screens, which is how most gains are shown
  std::map<const Node*, Flying> flownBefore_;  // those that already flew at the construction
  using Icons = std::map<std::pair<std::string, Thing>, int64_t>;  // sums of their numbers, by widget
  Icons iconsBefore_, iconsNow_;
  Icons icons_;                                        // the most that each has shown since the construction
  std::set<std::string> texts_;                        // those that have come since then
  std::map<std::string, int> textsBefore_, textsNow_;  // how often each stands there
};
