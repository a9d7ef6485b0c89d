// The small world behind the stand-in server: its data and its rules. The data are the files of tests/server/world/;
// the rules of a server module stand in a file of their own in the folder of their subject, tests/server/modules/.
#pragma once
#include <deque>
#include <functional>
#include <map>

#include "server/cast.h"
#include "server/player.h"

struct MarchGoal;  // march_goal.h
class Activities;  // activities.h

class World {
 public:
  // Plays a file of world/players/: that of the account's name, for any other account "player".
  static std::string playerOf(const std::string& account);
  explicit World(const std::string& player);

  const std::string account;  // whose file is played
  Json data;                  // each *.json under its name: data["items"]["gifts"]
  Player player;
  Cast cast;

  // The rule gives the answer to a command; null gives none. Its request has all fields of the schema: what the client
  // left out is 0 or empty. A rule that throws has refused, and a fault is reported.
  using Rule = std::function<Json(const Json& request)>;
  void on(int command, Rule rule) { rules_[command] = {std::move(rule)}; }
  // Here a field that is left out stays as it is in the world, so that the request has only what was sent.
  void onChange(int command, Rule rule) { rules_[command] = {std::move(rule), true}; }
  Json ask(int command, const Json& request);  // what another rule answers
  static Json broken(int command);             // a refusal of which the client says "操作失败" and the number
  void push(int command, Json message);
  // A whole state: one that the client hasn't heard yet is out of date. After a long time unseen it hears the last one.
  // `of` is the field that names what the state is of.
  void pushState(int command, Json message, const char* of = "");

  // What happens by itself: an army arrives, an activity opens. `seconds` count from now(), which is the moment of the
  // event while one happens: a chain of them keeps its times however rarely the server is polled.
  int64_t now() const;
  // The server's clock goes ahead of the client's, or behind it, also where both are one process. What happens until the
  // new time, the player hears at his next login.
  void setClock(int64_t time);
  int64_t clockAhead() const { return clockAhead_; }
  // The clock was put ahead, and the event that happens now is long over when the client hears again: what is only said,
  // and thrown away, may be left out.
  bool isLongPast() const;
  int after(int64_t seconds, std::function<void()> event);  // its number, to cancel it
  void cancel(int event);
  std::deque<std::pair<int, Json>> poll();  // lets happen what is due; what the server then says

  // What his client asks for when it is due, the end of an upgrade or the next point of energy, goes on while he is away:
  // these rules are called each minute then, and once more at his login.
  std::vector<std::function<void()>> whileAway;
  // What begins with a login, and settles what a lost link left open.
  std::vector<std::function<void()>> beforeLogin;
  // What a login tells of a subject, by the place in its snapshot: "list", "actorInfo/fameState". It is asked for anew
  // each time, so it is what the subject's own request answers, and asking changes nothing. Null: there is none.
  std::map<std::string, std::function<Json()>> atLogin;
  std::map<int, std::vector<std::function<void(bool isOpen)>>> onActivity;  // of a kind: it has opened or ended
  std::vector<std::function<void()>> onFirstToday;  // the player is there: he logs in, or has stayed over midnight
  // A day on which he was there is over: what he has earned and not taken comes by mail. Player::today still tells of it.
  std::vector<std::function<void()>> onDayOver;
  // What a new day brings. What merely counts by the day is kept in Player::today.
  std::vector<std::function<void()>> onNewDay;
  void beginDay();                                           // at midnight by itself
  std::vector<std::function<void(WorldTile from)>> onMoved;  // the player's city stands elsewhere now
  std::function<int(const std::string& playerId)> jobOf;     // in the player's legion; 0: none there
  // The player's legion: whoever knows it by its name learns the new one.
  std::vector<std::function<void(const std::string& from, const std::string& to)>> onLegionRenamed;
  bool isMapWatched = false;  // by the player
  // Rules that tell what follows from others: called after every message and event, before the client hears of it, and
  // again until nothing more follows.
  std::vector<std::function<void()>> afterEach;

  // The reports of fights by their id, to be seen again, and what the player's own ones wait with until he has seen them.
  struct Battle {
    std::function<Json()> report = {};
    std::function<void()> onSeen = {};
    void end() {  // once
      if (auto seen = std::exchange(onSeen, {})) seen();
    }
  };
  std::map<int64_t, Battle> battles;  // the last hundred
  // Who answers the request of a fight (50000), by its type (game/battle_type.h): most do it with showFight().
  std::map<int, Rule> fights;

  // What stands on the world map for a time: its tiles, as 80000 tells of them, and what an army meets there (false: it
  // is not theirs).
  std::vector<std::function<Json()>> tiles;
  std::vector<std::function<bool(WorldTile at, MarchGoal& goal)>> goals;

  std::shared_ptr<Activities> activities;  // those that it runs now and then

  // What the server says to a message: the answer, and behind it what the rule pushed and what has changed of the player.
  std::deque<std::pair<int, Json>> handle(int command, const Json& request);

 private:
  void awaitMidnight();
  void goOnWithoutHim();
  bool happens();  // the next event; false: none is due
  std::deque<std::pair<int, Json>> takeSaid();
  void unsay();  // what was pushed

  std::map<std::pair<int64_t, int>, std::function<void()>> events_;  // by their time, then by their number
  int lastEvent_ = 0;
  int64_t moment_ = 0;  // of the event that happens now
  int64_t clockAhead_ = 0;
  int64_t heard_ = 0;  // from the player
  int64_t day_ = 0;    // those since a Monday
  struct Answering {
    Rule rule;
    bool isSparse = false;
  };
  std::map<int, Answering> rules_;
  std::map<int64_t, std::pair<int, Json>> pushed_;  // in their order
  int64_t lastPushed_ = 0;
  std::map<std::pair<int, std::string>, int64_t> states_;  // of those pushed: the last one of each
  bool isSettled_ = false;                                 // the last word was that there is nothing to say
};

// What the server tells of the activity of a kind, and its end before the time.
Json& activityOf(World& world, int kind);
int64_t nextOpening(const World& world, int kind);
void endActivity(World& world, int kind);

// By subject, in modules/army/army_rules.cpp and its like: a new file of rules gets its lines there.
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
