// The small world behind the stand-in server: its data and its rules. The data are the files of tests/server/world/;
// the rules of a server module stand in a file of their own in the folder of their subject, tests/server/modules/.
#pragma once
#include <deque>
#include <functional>
#include <map>

#include "server/cast.h"
#include "server/player.h"

class Activities;  // activities.h

// The files of world/ beside the players, as they are when the world begins. Each belongs to one rule, which may change
// what stands there.
struct WorldData {
  Json all = readAll();  // by the files' names
  Json& activities = all.at("activities");
  Json& advisers = all.at("advisers");
  Json& cast = all.at("cast");
  Json& items = all.at("items");
  Json& legions = all.at("legions");
  Json& limitedActivities = all.at("limited_activities");
  Json& packs = all.at("packs");
  Json& realNames = all.at("real_names");
  Json& talk = all.at("talk");
  Json& tasks = all.at("tasks");
  Json& tavern = all.at("tavern");
  Json& timetable = all.at("timetable");

 private:
  static Json readAll();
};

class World {
 public:
  // Which file of world/players/ an account plays: that of its own name, or else "player".
  static std::string playerFileOf(const std::string& account);
  explicit World(const std::string& file);  // the player begins as this file of world/players/ tells

  const std::string playerFile;
  // Some servers leave out what is 0, others name it: the client has to understand both, so scenarios hear both.
  bool leavesOutZeros() const { return playerFile == "veteran"; }
  WorldData data;
  Player player;
  Cast cast;
  std::shared_ptr<Activities> activities;  // those of the activity centre
  // What a rule owns and others use, too, in a struct of that rule's header: shared.of<Towns>().holderOf(id).
  ByType shared;

  // ---- what rules answer

  // A rule returns the answer to a command, or null if the client waits for none. Its request has all fields of the
  // schema: what the client left out is 0 or empty. A rule that throws has refused, and a fault is reported.
  using Rule = std::function<Json(const Json& request)>;
  void on(int command, Rule rule) { addRule(command, {std::move(rule)}); }
  // For requests that change only what they name: this one has no other fields than the client has sent.
  void onPartial(int command, Rule rule) { addRule(command, {std::move(rule), true}); }
  Json ask(int command, const Json& request);  // runs another rule; only the caller hears its answer
  static Json failure(int command);            // a refusal of which the client says "操作失败" and the number
  void push(int command, Json message);        // the client hears it after the answer
  // For messages that tell a whole state: the new one replaces an older one that the client hasn't heard yet. `of` is
  // the field that says what the state belongs to.
  void pushState(int command, Json message, const char* of = "");

  // ---- what happens by itself

  // Plans an event, such as the arrival of an army, and returns its number. While it happens, the clock shows its
  // moment to everybody: so a chain of events keeps its times however rarely the server is polled.
  int after(int64_t seconds, std::function<void()> event);
  void cancel(int event);                // by its number
  std::vector<int> untilEvents() const;  // the seconds until each planned event
  int64_t now() const;                   // the same as Clock::now()
  // Whether the event that happens now was due at least this long before the client hears of it: then nobody was there,
  // and what only tells of a moment may be left out.
  bool isCatchingUp(int64_t seconds = 1800) const;
  // Sets the server's clock ahead of the client's, or behind it, even when both are one process. The player hears at
  // his next login what has happened until the new time.
  void setClock(int64_t time);
  int64_t clockAhead() const { return clockAhead_; }
  void beginDay();      // happens by itself at midnight
  bool isAway() const;  // the player's client has long said nothing
  // Whether the player has played today: a day without him earns him nothing.
  bool wasHereToday() { return player.today.of<Seen>().isHere; }

  // ---- moments at which rules have something to do

  // What the player's client asks for when it is due, the end of an upgrade or the next point of energy, goes on while
  // he is away: these rules are called each minute then, and once more when he is back.
  std::vector<std::function<void()>> whileAway;
  // What begins with a login, and settles what a lost link left open.
  std::vector<std::function<void()>> beforeLogin;
  // What a login tells of a subject, by the place in its snapshot: "list", "actorInfo/fameState". It is called anew for
  // each login: it returns what the subject's own request answers, and must not change anything. Null: there is none.
  std::map<std::string, std::function<Json()>> atLogin;
  // The player is there for the first time today: he has logged in, or stayed over midnight.
  std::vector<std::function<void()>> onFirstToday;
  // A day that the player has seen is over: what he has earned and not taken comes by mail. Player::today still has it.
  std::vector<std::function<void()>> onDayOver;
  // Rules for what a new day brings. What merely counts by the day is kept in Player::today.
  std::vector<std::function<void()>> onNewDay;
  // An activity of the timetable has opened or ended, by its kind.
  std::map<int, std::vector<std::function<void(bool isOpen)>>> onActivity;
  std::vector<std::function<void(WorldTile from)>> onMoved;  // the player's city has moved
  // For rules that know the player's legion by its name: it has a new one.
  std::vector<std::function<void(const std::string& from, const std::string& to)>> onLegionRenamed;
  // The player has left this legion, or dissolved it (isGone): what he did for it ends, and what a dissolved legion
  // held is nobody's.
  std::vector<std::function<void(const std::string& legion, bool isGone)>> onLegionLeft;
  // How others react to what an answer has given the player.
  using Gains = std::vector<RewardItem>;
  std::vector<std::function<void(int command, const Gains& gains)>> onGained;
  // Rules that tell what follows from others: called after every message and event, before the client hears of it, and
  // again until nothing more follows.
  std::vector<std::function<void()>> afterEach;

  // ---- for the server, which speaks with the client

  using Messages = std::deque<std::pair<int, Json>>;  // with their commands
  // Lets happen what was due before this message came. handle() does so, too.
  void catchUp(int command);
  // What the server says to a message: the answer, then what the rule pushed and what has changed of the player.
  Messages handle(int command, const Json& request);
  Messages poll();  // lets happen what is due, and returns what the server then says

 private:
  void awaitMidnight();
  void awaitMinute();
  void callWhileAway();
  bool runNextEvent();  // lets the next event happen; false: none is due
  void pushChanges();   // tells the client what the player has got and lost
  Messages takeSaid();
  void unsay();  // forgets all that was pushed

  std::map<std::pair<int64_t, int>, std::function<void()>> events_;  // by their time, then by their number
  int lastEvent_ = 0;
  int64_t late_ = 0;        // how many seconds ago the event was due that happens now
  int64_t clockAhead_ = 0;  // by how many seconds setClock() has moved the clock
  int64_t heard_ = 0;       // when the player's client said something last
  int64_t day_ = 0;         // days since a Monday
  struct Seen {
    bool isHere = false;
  };
  struct Answering {
    Rule rule;
    bool isPartial = false;
  };
  void addRule(int command, Answering answering);
  std::map<int, Answering> rules_;
  std::map<int64_t, std::pair<int, Json>> pushed_;  // in the order in which they were pushed
  int64_t lastPushed_ = 0;
  std::map<std::pair<int, std::string>, int64_t> states_;  // where each state's message stands in pushed_
  bool isSettled_ = false;                                 // nothing has happened since all that followed was said
};

// An answer that only says how the request went: 0 is granted, below 0 refused.
inline Json result(int rs) { return {{"rs", rs}}; }

// The activities that open for everybody at the times of world/timetable.json, by their kind (ServerAction).
Json& activityOf(World& world, int kind);           // its record, as messages tell of it
int64_t nextOpening(const World& world, int kind);  // Unix time
int64_t durationOf(const World& world, int kind);   // in seconds
void endActivity(World& world, int kind);

// The rules, by subject: a new file of rules gets its lines in modules/army/army_rules.cpp or its like.
void addStartRules(World& world);
void addPlayerRules(World& world);
void addCityRules(World& world);
void addArmyRules(World& world);
void addHeroesRules(World& world);
void addGearRules(World& world);
void addWorldRules(World& world);
void addWarRules(World& world);
void addSocialRules(World& world);
void addLegionRules(World& world);
void addTradeRules(World& world);
void addEventsRules(World& world);
