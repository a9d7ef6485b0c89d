// What the player's own legion is made of: its members do something for it all the time. One state for all rules of
// legions.
#pragma once
#include "server/world.h"

// What a legion is made of.
struct LegionCamp {
  std::vector<Json> members, applications;  // records as the client gets them
  std::map<int, std::string> jobNames = {};
  std::string affiche = {};
  struct Hall {
    int64_t build = 0;  // points for all its buildings
    int science = 1, welfare = 1;
    std::map<int, std::pair<int, int64_t>> techs = {};  // level and experience, by science
    int64_t activity = 0;
    int64_t waiting[5] = {};                       // the yield of its activity that waits for the player
    std::vector<std::pair<int, int>> spoils = {};  // items and their number
  } hall = {};
  std::deque<Json> news = {};
  std::vector<Json> calls = {};  // calls for help with a building
};

class Legions : public LegionCamp {
 public:
  using Legion = Cast::Legion;
  enum Job { MEMBER = 5, DEPUTY, LEADER };

  explicit Legions(World& world);
  World& world;
  Player& player;
  std::set<std::string> applied;  // legions where the player has applied

  std::string playerId() const { return player.info["playerId"]; }
  bool isIn() const { return own() != nullptr; }
  static constexpr int IN_NONE = -1;        // refuses a player who is in no legion
  void on(int command, World::Rule rule) {  // a rule for members alone
    world.on(command, [this, rule](const Json& request) { return isIn() ? rule(request) : Json{{"rs", IN_NONE}}; });
  }
  const Legion* own() const { return world.cast.ownLegion(); }
  Legion* own() { return world.cast.legionById(player.info.value("legionId", "0")); }
  bool meetsTerms(const Legion& legion) const;  // the player
  static int mostMembers(int level);
  Json shortInfos();  // the strongest first

  // Take the player into a legion, as its leader when he has founded it, and out of it. A legion that its leader leaves
  // is dissolved, and what waits for the player there comes by mail. Any other is as he has left it when he comes back.
  void join(const std::string& id);
  void leave();

  // The player's own legion.
  Json* member(const std::string& id);
  int jobOf(const std::string& id);  // 0: he isn't in it
  int job() { return jobOf(playerId()); }
  bool isOfficer() { return job() >= DEPUTY; }
  void updateMembers();  // their gifts, their ranks, and how the player looks now
  Json membersNow();
  Json mineInfo();
  void addMember(const Cast::Person& who, int job, int64_t devotedEachWeek = 0);
  void welcome(const Cast::Person& who);
  void letApply();  // somebody wants to join
  void tellApplications();

  int activityLevel() const;
  void beActive(const std::string& who, int mission);
  void addDayYield();  // what the legion's activity brings the player for a day on which he was there
  void beginDay();
  void countGift(const std::string& who, int64_t contribute);  // what this member has given to the legion

  void report(Json one);                // adds to the legion's news
  void reportDeed(int deed, Json one);  // what a member has done: a LegionNewsInfo::Deed
  void reportWords(const std::string& text);
  void call(Json one);
  Json shown(const Json& call) const;              // the call as the client gets it
  void forgetEnded();                              // the player's own calls whose upgrade is over, however it ended
  bool isAskedFor(int building, int index) const;  // the player has called for help with it
  void helpOwn(int building, int index);           // members come one after another and help with the player's building
  bool hasTasks() const;                           // its level opens them
  Json tasks();
  void count();  // counts what the player has done for the legion, here and elsewhere
  // A member adds to the day's performance: each milestone pays the player's salary.
  void perform(const std::string& who, int worth);
  // Another member gives to the legion's buildings, and its leader raises them, unless that is the player.
  std::function<void()> donate;
  // Another member attacks in the legion's campaign. Returns which stronghold; 0: he leaves it to the player.
  std::function<int()> storm;
  std::vector<std::function<std::vector<RewardItem>()>> mailedWhenDissolved;  // take what he could still fetch

  // What the player does and takes counts once a day, whichever legion he is in.
  struct Today {
    std::map<int, std::pair<int, int>> taskCounts;
    int paid = 0;           // what he was paid for the last milestone
    int64_t taken[5] = {};  // what he has taken of the yield of the legion's activity
    struct All {            // what all members do
      int performance = 0;
      std::map<std::string, int> by = {};  // the part of each of them
      int missions[5] = {};                // how often each mission of the activity was done
    };
    std::map<std::string, All> legions;
  };
  Today& today() const { return player.today.of<Today>(); }
  Today::All& allToday() const { return today().legions[player.info.value("legionId", "0")]; }
  struct Week {
    std::map<std::string, int> performance;          // by legion
    std::map<std::string, int64_t> devoted, active;  // by member
  };
  Week& thisWeek() const { return player.thisWeek.of<Week>(); }

 private:
  // Only the performance of the player's own legion is counted. Another one's grows through the week, by its level.
  int usualPerformance(const Legion& legion) const;
  double partOfWeek() const;  // how much of this week is over; 1 in the week in which this world began
  void enter(Legion& legion);
  void begin(Legion& legion);
  void seemOld(const Legion& legion);
  void live();
  void beBusy();
  const Json* someMate(size_t turn) const;
  void callFor(const Json& mate, int building, int64_t seconds);  // a member wants help
  void did(int task);                                             // a task of LegionTaskConfig
  std::map<std::string, LegionCamp> left_;                        // legions that the player was in, by their id
  std::map<int, int64_t> counted_;  // how often the player's deeds were counted already, by deed
  size_t turn_ = 0, recruits_ = 0;
  int64_t lastCallId_ = 90'000;
};

// For the rules of other subjects.
inline Legions& legionsOf(World& world) { return *world.shared.of<std::shared_ptr<Legions>>(); }

void addLegionDungeonRules(World& world, std::shared_ptr<Legions> legions);
void addJoiningRules(World& world, std::shared_ptr<Legions> legions);
void addMemberRules(World& world, std::shared_ptr<Legions> legions);
void addHallRules(World& world, std::shared_ptr<Legions> legions);
void addTogetherRules(World& world, std::shared_ptr<Legions> legions);
