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

  struct Wrong {
    std::string what, example;
  };
  // `gained` is by command. `hasLeft`: the player has left a screen, perhaps while it was still showing him what he had
  // won: then that flies, too.
  std::vector<Wrong> compare(const std::map<int, std::vector<RewardItem>>& gained, bool hasLeft) const;

 private:
  using Thing = std::pair<int, int>;  // kind and type
  struct Flying {
    std::weak_ptr<const Node> icon;  // keeps its address from being used again
    RewardItem thing;
  };
  void read(const Node& node, const std::string& path);
  std::map<std::string, int64_t> panelsWith(Thing thing) const;  // how much of it each has shown anew
  bool isSaid(Thing thing, int64_t count) const;                 // in words

  std::weak_ptr<const Node> scene_;            // gone if the client has ended
  std::map<const Node*, Flying> flown_;        // icons that fly over the screens, which is how most gains are shown
  std::map<const Node*, Flying> flownBefore_;  // what the gains before these still show
  using Icons = std::map<std::pair<std::string, Thing>, int64_t>;  // sums of their numbers, by widget
  Icons iconsBefore_, iconsNow_;
  Icons icons_;                                        // the most that each has shown since the construction
  std::set<std::string> texts_;                        // those that have come since then
  std::map<std::string, int> textsBefore_, textsNow_;  // how often each stands there
};
