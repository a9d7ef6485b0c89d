// The activities of the activity centre. The regular ones stand in world/activities.json. For the limited ones, each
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
  int activityId = 0, uitype = 0;                   // uitype: of ActivityDefine
  int effectId = 1;                                 // which of its rules hold now, by the rows of its own table
  int rankId = 0;                                   // a row of CurrentRankingConfig; 0: it has no ranking
  std::function<int64_t()> points = {};             // the player's score in the ranking
  std::string snapshotField = {};                   // where a login tells what the player has in the activity
  std::function<Json()> records = {};               // and what it tells there: one record, or several
  std::function<void(Json& info)> addDetails = {};  // to what the list of activities says of this one
  // Rewards that the player has earned and not taken, or could still get for what he has, come by mail: those of a
  // single day before it ends, the others when the activity is withdrawn. Then beginAnew resets it for the next time.
  // takeRestOfDay also marks its rewards as taken: the activity may be withdrawn and come back on the same day.
  std::function<std::vector<RewardItem>()> takeRestOfDay = {}, mailedAtEnd = {};
  std::function<void()> beginAnew = {};
};

// For beginAnew: the state is again as at first.
template <class State>
std::function<void()> anew(const std::shared_ptr<State>& state, const std::type_identity_t<State>& fresh = {}) {
  return [state, fresh] { *state = fresh; };
}

// Tries of an activity that are free each day. Whoever wants more pays for them.
class FreeTries {
 public:
  FreeTries(World& world, int activityId) : today_(world.player.today), activityId_(activityId) {}
  int used() const { return count(); }
  bool use(int most) const {  // false: all of today's are used
    if (count() >= most) return false;
    ++count();
    return true;
  }

 private:
  struct Today {
    std::map<int, int> used;  // by activity
  };
  int& count() const { return today_.of<Today>().used[activityId_]; }
  Period& today_;
  int activityId_;
};

struct PaidOrder {
  static constexpr int GOLD = 0;
  int yuan = 0;
  int type = GOLD;   // what was bought
  int64_t gold = 0;  // the gold that it counts for
};
// A player with a VIP level has paid before this world began.
inline bool hasPaidBefore(const World& world) { return world.player.attr(PlayerPowerDefine::POWER_vipLevel) > 0; }
inline int64_t paidToday(const World& world) { return world.player.attr(PlayerPowerDefine::POWER_today_charge); }

class Activities {
 public:
  explicit Activities(World& world);

  void add(const LimitActivity& activity);
  bool isOpen(int activityId) const;
  void plan(int activityId, int64_t begins, int64_t lasts);  // runs the activity anew, in `begins` seconds
  void recharged(int64_t gold);                              // the player has paid for this much gold
  std::vector<std::function<void(const PaidOrder&)>> onPaid;
  void earnGift(int condition);           // the player has met this condition (ActivityDefine) of a regular activity
  int rulesNumber(int activityId) const;  // the effectId of a limited activity
  void changeRules(int activityId, int effectId);
  void changePrices(int percent);               // of what the regular activities sell
  void tellAgain(int activityId);               // when something about a running limited activity has changed
  bool wasOnlineDuring(int activityId) const;   // whether the player was, since the limited activity began
  void noteOnline() { heard_ = world_.now(); }  // the player has been online until now

 private:
  struct Running : LimitActivity {
    Json looks;  // its name, description and picture
    int64_t start = 0, end = 0;
    int payday = 0, withdrawal = 0;  // the events for them, by World::after
  };
  // Of a limited activity, in seconds.
  static constexpr int64_t usualLength = 7 * 86'400;
  static constexpr int64_t shownOver = 60;  // from its end to its withdrawal
  static constexpr int64_t rests = 3600;    // from its withdrawal to its return
  void addRegularRules();
  void addLimitedRules();

  // The regular ones: entries of world/activities.json.
  Json& infoOf(Json& activity) const;  // as it is today
  int64_t onlineTime() const;          // how many seconds of today the player was online
  void countLogin();
  Json* find(int activityId);
  Json told(Json& activity) const;             // as messages tell of it
  static int64_t endOf(const Json& activity);  // of one with `lasts`
  bool isListed(const Json& activity) const;
  Json listed();
  Json claim(const Json& request);
  void tell(const std::vector<int>& ids);
  void payRisen();
  void tellOfPlace(Json& ranking);
  void awaitEnd(Json& activity);
  void closeRegular(Json& activity);

  // Those of both kinds.
  enum Kind { REGULAR, LIMITED };
  // Writes which activity begins next, and in how many seconds, into the fields `prefix`Id and `prefix`Time.
  void sayNext(Json& answer, Kind kind, const std::string& prefix = "nextOpen") const;
  bool isWithdrawn(int activityId) const;
  void endDay();

  // The limited ones.
  Json told(const Running& activity) const;
  bool isListed(const Running& activity) const {
    return activity.start <= world_.now() && !isWithdrawn(activity.activityId);
  }
  Json rankingOf(const Running& activity) const;
  void awaitEnd(Running& activity);
  void payRanking(const Running& activity);
  void close(const Running& activity);
  Json begun() const;

  World& world_;
  int64_t login_ = 0, heard_ = 0;  // when the player logged in last, and when he was last known to be online
  std::vector<Running> limited_;
};

// Gives one prize after another of a group in CurrentRewardConfig, so that everything comes up in time.
class Draws {
 public:
  explicit Draws(World& world) : world_(world) {}
  Row win(int group);                                      // the player gets it
  std::vector<RewardItem> forTurns(int group, int turns);  // for turns that he has paid for and not taken
  static RewardItem prize(const Row& row) { return row.cells<RewardItem>("item").at(0); }

 private:
  Row draw(int group);
  World& world_;
  int drawn_ = 0;
};
