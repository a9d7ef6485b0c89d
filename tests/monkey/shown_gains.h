// What the screen shows the player of things that he gains, from the moment on in which this is made.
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
  void look();  // as often as something may have come and gone

  struct Wrong {
    std::string what, example;
  };
  std::vector<Wrong> compare(const std::map<int, std::vector<RewardItem>>& gained) const;  // by command

 private:
  using Thing = std::pair<int, int>;  // kind and type
  struct Flying {
    std::weak_ptr<const Node> icon;  // keeps its address from being used again
    RewardItem thing;
  };
  void read(const Node& node, const std::string& path);
  std::map<std::string, int64_t> panelsWith(Thing thing) const;  // how much of it each has shown anew
  bool isSaid(Thing thing, int64_t count) const;                 // in words

  std::map<const Node*, Flying> flown_;        // over the screens, which is how most gains are shown
  std::map<const Node*, Flying> flownBefore_;  // what the gains before these still show
  using Icons = std::map<std::pair<std::string, Thing>, int64_t>;  // sums of their numbers, by widget
  Icons iconsBefore_, icons_, iconsNow_;
  std::set<std::string> texts_;
  std::map<std::string, int> textsBefore_, textsNow_;  // how often each stands there
};
