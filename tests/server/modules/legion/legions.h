// All legions, and what the player's own one is made of: its members do something for it all the time. One state for all
// rules of legions.
#pragma once
#include "server/world.h"

class Legions {
 public:
  struct Legion {
    std::string id, name, leader;
    int leaderIcon = 0, level = 1, members = 0;
    int64_t capacity = 0;
    int joinType = 1, leastLevel = 0;
    int64_t leastCapacity = 0;
    std::string notice = {};
  };
  enum Job { MEMBER = 5, DEPUTY, LEADER };

  explicit Legions(World& world);
  World& world;
  Player& player;
  std::vector<Legion> all;
  std::set<std::string> applied;  // by the player

  std::string playerId() const { return player.info["playerId"]; }
  bool isIn() const { return own() != nullptr; }
  Legion* find(const std::string& id);
  const Legion* own() const { return const_cast<Legions*>(this)->find(player.info.value("legionId", "0")); }
  Legion* own() { return find(player.info.value("legionId", "0")); }
  bool isMet(const Legion& legion) const;  // its conditions, by the player
  static int mostMembers(int level);
  Json shortInfos() const;  // the strongest first

  // Into one, as its leader when he has founded it, and out of it. There is none without its leader.
  void join(const std::string& id);
  void leave();

  // The own one.
  std::vector<Json> members, applications;  // as the client gets them
  std::map<int, std::string> jobNames;
  std::string affiche;
  Json* member(const std::string& id);
  int job();
  bool isOfficer() { return job() >= DEPUTY; }
  Json membersNow();
  Json mineInfo();
  void addMember(const Json& who, int job);
  void tellApplications();

  struct Hall {
    int64_t build = 0;  // for all its buildings
    int science = 1, welfare = 1;
    std::map<int, std::pair<int, int64_t>> techs = {};  // level and experience
    int64_t activity = 0;
    int64_t waiting[5] = {};
    std::vector<std::pair<int, int>> spoils = {};  // items
  } hall;
  int activityLevel() const;
  void beActive(int mission);
  void yield();  // what its activity brings each day
  void give(const std::string& who, int64_t contribute);

  std::deque<Json> news;
  void report(Json one);
  std::vector<Json> calls;  // for help with a building
  void call(Json one);
  Json shown(const Json& call) const;              // as the client gets it
  void forgetEnded();                              // the player's own calls whose upgrade is over, however it ended
  bool isAskedFor(int building, int index) const;  // by the player
  void helpOwn(int building, int index);           // its members come one after another
  Json tasks();
  void count();             // what the player has done for it, here and elsewhere
  void perform(int worth);  // each milestone pays the player's salary

  struct Today {
    std::map<int, std::pair<int, int>> taskCounts;
    int performance = 0, ownPerformance = 0;
    int missions[5] = {};   // of its activity
    int64_t taken[5] = {};  // of what that brings
  };
  Today& today() const { return player.today.of<Today>(); }
  struct Week {
    int performance = 0;
    std::map<std::string, int64_t> devoted;  // by member
  };
  Week& thisWeek() const { return player.thisWeek.of<Week>(); }

 private:
  void fill(const Legion& legion);
  void offerGift();
  void live();
  void beBusy();
  void did(int task);               // of LegionTaskConfig
  std::map<int, int64_t> counted_;  // of his deeds
  int turn_ = 0;
  int64_t lastId_ = 90'000;
};

void addLegionDungeonRules(World& world, std::shared_ptr<Legions> legions);
void addJoiningRules(World& world, std::shared_ptr<Legions> legions);
void addMemberRules(World& world, std::shared_ptr<Legions> legions);
void addHallRules(World& world, std::shared_ptr<Legions> legions);
void addTogetherRules(World& world, std::shared_ptr<Legions> legions);
