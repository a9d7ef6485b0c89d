// Stars that were won while the map was covered are shown when it comes back: stamped on their city, with a light that
// flies to where stars are counted. Until then the next city lies in fog.
//
//   int place = award.findNewVictory(dungeon, 12);   // draw the cities, those behind this place in fog
//   if (place) award.playInTurn();
#pragma once
#include "game/effect_turn.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "platform/core/handler.h"

class Node;
class StageMap;

class StageAward : public Owner {
 public:
  StageAward(StageMap& map, Node& strip) : map_(map), strip_(strip) {}
  Handler<void()> onStamped;  // called when the stars are on their city, so that the next city's fog may lift

  // Looks among the first `shownStages` for one that was won since the last call. Returns its place, or 0.
  int findNewVictory(const DungeonDetailInfo& dungeon, int shownStages);
  void playInTurn();  // at once; under a guide or a battle, after them
  // Shows the rest of the award at once. One that has not begun will be found again.
  void end();
  bool hasAward() const { return award_.has_value(); }  // true while it plays, too
  bool isPlaying(int dungeon) const { return award_ && award_->isPlaying && award_->dungeon == dungeon; }

 private:
  struct Award {
    int dungeon = 0, stage = 0, place = 0, star = 0;
    bool isPlaying = false, isStamped = false;
    EffectTurn turn = {};
  };
  void play();
  void playStar(Node& city, int star);
  void landStar();
  void notifyStamped();

  StageMap& map_;
  Node& strip_;
  std::map<int, int> nextStage_;  // by dungeon: the stage that was to be won when the map was last seen
  std::optional<Award> award_;
};
