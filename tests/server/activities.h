// The activities of the stand-in server. The regular ones stand in world/activities.json. For the limited ones, each
// kind has rules of its own that say what there is to do, world/limited_activities.json says what they are called, and
// this class lists, begins, ends and ranks them:
//
//   world.activities->add({.activityId = 801,
//                          .uitype = ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID,
//                          .rankId = 1,
//                          .points = [forge] { return forge->points; }});
//   if (!world.activities->isOpen(request["activityId"])) return Json{{"rs", ENDED}};   // nothing more can be bought
//
// What the player has won or paid for before the end can be used until the activity is withdrawn.
#pragma once
#include "server/world.h"

struct LimitActivity {
  int activityId = 0, uitype = 0;  // uitype: of ActivityDefine
  int effectId = 1, rankId = 0;
  std::function<int64_t()> points = {};       // what the player has reached, for the activity's ranking
  std::string list = {};                      // the field of the snapshot for what the player has in the activity,
  std::function<Json()> record = {};          // and what he has in it: one record, or several
  std::function<void(Json& info)> also = {};  // adds what else the activity's entry says
  // Rewards that the player has earned and not taken, or could still get for what he has, come by mail: those of a
  // single day (`endDay`) before it ends, the others (`left`) when the activity is withdrawn. Then beginAnew resets it
  // for the next time.
  std::function<std::vector<RewardItem>()> endDay = {}, left = {};
  std::function<void()> beginAnew = {};
};

template <class State>
std::function<void()> anew(const std::shared_ptr<State>& state, const std::type_identity_t<State>& fresh = {}) {
  return [state, fresh] { *state = fresh; };
}

// Tries of an activity that are free each day. Whoever wants more pays for them.
class FreeTries {
 public:
  FreeTries(World& world, int activityId) : today_(world.player.today), activityId_(activityId) {}
  int used() const { return count(); }
  bool use(int most) const { return count() < most && ++count() > 0; }

 private:
  struct Today {
    std::map<int, int> used;  // by activity
  };
  int& count() const { return today_.of<Today>().used[activityId_]; }
  Period& today_;
  int activityId_;
};

// Money that the player has paid.
struct PaidOrder {
  int yuan = 0, type = 0;  // type 0: he has bought gold
  int64_t gold = 0;        // the gold that it counts for
};
// A player with a VIP level has paid before this world began.
inline bool hasPaidBefore(const World& world) { return world.player.attr(PlayerPowerDefine::POWER_vipLevel) > 0; }
inline int64_t paidToday(const World& world) { return world.player.attr(PlayerPowerDefine::POWER_today_charge); }

class Activities {
 public:
  explicit Activities(World& world);

  void add(const LimitActivity& activity);
  bool isOpen(int activityId) const;
  void plan(int activityId, int64_t begins, int64_t seconds);  // runs the activity anew: when, and how long
  void recharged(int64_t gold);                                // the player has paid for this much gold
  std::vector<std::function<void(const PaidOrder&)>> onPaid;
  void offer(int condition);          // the player has done what the gift of a regular activity waits for
  int rulesOf(int activityId) const;  // the effectId of a limited one
  void changeRules(int activityId, int effectId);
  void changePrices(int percent);            // of what the regular ones sell
  void retell(int activityId);               // something about a running activity is new
  bool wasThere(int activityId) const;       // the player has been online since the limited activity began
  void isThere() { heard_ = world_.now(); }  // the player has been online until now

 private:
  struct Running : LimitActivity {
    Json looks;  // its name, what is said of it, and its picture
    int64_t start = 0, end = 0;
    int payday = 0, withdrawal = 0;  // numbers of the events
  };
  // Seconds that a limited activity lasts, from its end to its withdrawal, and from there to its return.
  static constexpr int64_t lasts = 7 * 86'400;
  static constexpr int64_t shownOver = 60;
  static constexpr int64_t rests = 3600;
  void addRegularRules();
  void addLimitedRules();
  Json& infoOf(Json& activity) const;  // a regular activity's, as it is today
  int64_t onlineTime() const;          // seconds of today
  void countLogin();
  Json* find(int activityId);
  Json regular(Json& activity) const;
  static int64_t endOf(const Json& activity);  // of a regular one with `lasts`
  bool isListed(const Json& activity) const;
  Json listed();  // of the regular ones
  Json limited(const Running& activity) const;
  void sayNext(Json& answer, bool isLimited, const std::string& prefix = "nextOpen") const;
  Json claim(const Json& request);
  void tell(const std::vector<int>& ids);
  void payFund();
  bool isWithdrawn(int activityId) const;
  bool isListed(const Running& activity) const {
    return activity.start <= world_.now() && !isWithdrawn(activity.activityId);
  }
  Json rankingOf(const Running& activity) const;
  void awaitEnd(Running& activity);
  void payRanking(const Running& activity);
  void close(const Running& activity);
  void awaitEnd(Json& activity);
  void closeRegular(Json& activity);
  void endDay();
  Json begun() const;

  World& world_;
  int64_t login_ = 0, heard_ = 0;
  std::vector<Running> limited_;
};

// Gives one prize of CurrentRewardConfig after another, so that everything comes up in time.
class Draws {
 public:
  explicit Draws(World& world) : world_(world) {}
  Row next(int group);                                    // the player gets it
  std::vector<RewardItem> forTurns(int group, int left);  // prizes of turns that he has paid for and not taken
  static RewardItem prize(const Row& row) { return row.cells<RewardItem>("item").at(0); }

 private:
  Row draw(int group);
  World& world_;
  int drawn_ = 0;
};
