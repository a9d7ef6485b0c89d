// Whom the player is about to fight and what he may win, on the style "cityInfo" of a layout. From here he goes on to
// prepare his team, for a fight or for a sweep.
//
//   UICityInfoPanel info_{*this, find("info"), UICityInfoPanel::Kind::CAMPAIGN};
//   info_.onGo = handler(this, &X::openSortie);
//   info_.updateData({.monsterGroup = ..., .star = 2, .rewards = {{reward, true}}});
#pragma once
#include "component/screen/basic_component.h"
#include "game/game_power_config.h"

class BasicPanel;

class UICityInfoPanel : public BasicComponent {
 public:
  enum class Kind { CAMPAIGN, LEGION, BANDITS };  // only campaigns can be swept
  struct Prize {
    RewardItem item;
    bool isCertain = false;
  };
  struct Info {
    int monsterGroup = 0;  // of MonsterGroupConfig
    // The fighting power of what is left of the group. 0: of the whole group.
    int64_t force = 0;
    // The stars that the player has won there. None: the row of stars is hidden.
    std::optional<int> star = {};
    std::vector<Prize> rewards = {};  // the first four are shown
    bool hasFirstPrizes = false;      // some come with the first victory alone
  };

  UICityInfoPanel(BasicPanel& host, Node& place, Kind kind);
  void updateData(const Info& info);
  Handler<void(bool sweeps)> onGo;

  // What may be won, from the ids of FixRewardConfig rows or from the items of a row's `rewardshow`.
  enum class Chance { CERTAIN, POSSIBLE };
  static std::vector<Prize> prizesOf(const std::vector<int>& rewards, Chance chance);
  static std::vector<Prize> prizesOf(const std::vector<RewardItem>& rewards);

 private:
  void onFight();
  void onSweep();

  Kind kind_;
  int star_ = 0;
};
