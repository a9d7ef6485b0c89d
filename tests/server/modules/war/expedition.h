// The expedition: a ladder of stages. Defeats are counted, victories are free; stages won before can be swept through.
#pragma once
#include "server/fight.h"

class Expedition {
 public:
  explicit Expedition(World& world);
  int check(int stage) const;  // 0, or why there can be no fight
  Json fight(const Json& request);

 private:
  struct Today {
    int fights = 5, returns = 3;  // how many are left
  };
  Today& today() const { return world_.player.today.of<Today>(); }
  static constexpr int secondsAStage = 30;
  void addRules();
  void addReplays();
  static std::vector<Row> stages();  // looked up each time: the client's tables may be new
  int last() const { return int(stages().size()); }
  Row toFight() const { return stages()[size_t(std::min(stage_, last()) - 1)]; }
  // All stages are won: until the player goes back to the first, he can only fight the last one again.
  bool isAtEnd() const { return stage_ > last(); }
  int stageNow() const;   // the stage that he has come to; it rises while a sweep runs
  int sweepLeft() const;  // in seconds
  Json state() const;
  std::vector<RewardItem> endSweep();  // returns what the sweep has brought
  void mailSweep();                    // sends the player what a sweep has brought that has ended by itself

  World& world_;
  int stage_ = 8, best_ = 11;  // the stage to be fought now, and the highest that was won; from 1 on
  int64_t sweepStart_ = 0;     // 0: none runs
  int sweepFrom_ = 0;          // the stage at which it began
  // Victories of others that the player can watch: that of the first who came through, and the latest.
  Json first_, latest_ = Json::array();
};
