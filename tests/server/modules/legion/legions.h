// The player's own legion, whose members do something for it all the time. All rules of legions share this one state.
#pragma once
#include "game/proxy/legion/legion_proxy.h"
#include "server/world.h"

// What belongs to a legion. When the player leaves it, this is kept for his return.
struct LegionCamp {
  std::vector<Json> members, applications;   // records as the client gets them
  std::map<int, std::string> jobNames = {};  // the names that it has given to its own jobs, by their number
  std::string affiche = {};                  // what it says to its members
  struct Hall {
    int64_t build = 0;             // points that its members have earned, and that pay for raising its buildings
    int science = 1, welfare = 1;  // levels of these buildings
    std::map<int, std::pair<int, int64_t>> techs = {};  // level and experience, by science
    int64_t activity = 0;
    int64_t waiting[5] = {};                       // what its activity has yielded for the player, by resource
    std::vector<std::pair<int, int>> spoils = {};  // items and their number
  } hall = {};
  std::deque<Json> news = {};
  std::vector<Json> calls = {};  // calls for help with a building
};

class Legions : public LegionCamp {
 public:
  using Legion = Cast::Legion;
  using enum LegionProxy::Job;

  explicit Legions(World& world);
  World& world;
  Player& player;
  std::set<std::string> applied;  // ids of the legions where the player has applied

  std::string playerId() const { return player.info["playerId"]; }
  bool isIn() const { return own() != nullptr; }
  // Adds a rule for members: a player who is in no legion is refused with IN_NONE.
  static constexpr int IN_NONE = -1;
  void on(int command, World::Rule rule) {
    world.on(command, [this, rule](const Json& request) { return isIn() ? rule(request) : Json{{"rs", IN_NONE}}; });
  }
  const Legion* own() const { return world.cast.ownLegion(); }
  Legion* own() { return world.cast.legionById(player.info.value("legionId", "0")); }
  bool meetsTerms(const Legion& legion) const;  // whether the player is strong enough to join it
  static int mostMembers(int level);
  Json shortInfos();  // all legions, the strongest first

  // These take the player into a legion, as its leader if he has founded it, and out of his own. When a leader leaves,
  // his legion is dissolved, and what waits for him there comes by mail. Any other is as he has left it when he comes
  // back.
  void join(const std::string& id);
  void leave();

  // The player's own legion.
  Json* member(const std::string& id);  // null: he isn't in it
  int jobOf(const std::string& id);     // 0: he isn't in it
  int job() { return jobOf(playerId()); }
  bool isOfficer() { return job() >= DEPUTY; }
  void updateMembers();  // brings their gifts, their ranks and the player's looks up to date
  Json membersNow();
  Json mineInfo();
  void addMember(const Cast::Person& who, int job, int64_t devotedEachWeek = 0);
  void welcome(const Cast::Person& who);
  void letApply();          // somebody applies, or joins at once where anybody may
  void tellApplications();  // tells their number, if the player decides about them

  int activityLevel() const;
  void beActive(const std::string& who, int mission);  // a member has done this mission of LegActMissionConfig
  void addDayYield();  // adds what the legion's activity yields for a day on which the player was there
  void beginDay();
  void countGift(const std::string& who, int64_t contribute);  // adds to what this member has given

  // Adds to the legion's news. `deed` is what a member has done: a LegionNewsInfo::Deed.
  void report(Json entry);
  void reportDeed(int deed, Json entry);
  void reportWords(const std::string& text);

  // Calls for help with a building.
  void call(Json record);
  Json shown(const Json& call) const;                      // the call as the client gets it
  void forgetEnded();                                      // drops the player's own calls whose upgrade is over
  const Json* ownCall(int buildingType, int index) const;  // the player's own; null: he hasn't called for help with it
  void helpOwn(int buildingType, int index);  // members come one after another and help with the player's building

  bool hasTasks() const;  // whether the legion's level opens its tasks
  Json tasks();
  void count();  // counts what the player has done for the legion, here and elsewhere
  // A member adds to the day's performance: each milestone pays the player's salary.
  void perform(const std::string& who, int worth);

  // Another member gives to the legion's buildings, and its leader raises them, unless that is the player.
  std::function<void()> donate;
  // Another member attacks in the legion's campaign. Returns which stronghold; 0: he leaves it to the player.
  std::function<int()> storm;
  // Each takes what the player could still fetch: he gets it by mail when his legion is dissolved.
  std::vector<std::function<std::vector<RewardItem>()>> mailedWhenDissolved;

  // What the player does and takes counts once a day, whichever legion he is in.
  struct Today {
    std::map<int, std::pair<int, int>> taskCounts;  // by task: how far he is, and how often he has finished it
    int paid = 0;                                   // the last milestone of the performance that has paid him
    int64_t taken[5] = {};                          // what he has taken of the activity's yield, by resource
    struct All {                                    // what all members do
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
  const Json* someMate(size_t turn) const;                        // another member each time; null: the player is alone
  void callFor(const Json& mate, int building, int64_t seconds);  // for a member who wants help
  void did(int task);                                             // counts for this task of LegionTaskConfig

  std::map<std::string, LegionCamp> left_;  // legions that the player was in, by their id
  std::map<int, int64_t> counted_;          // how often the player's deeds were counted already, by deed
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
