// The arena, a ranked ground where players challenge each other's saved teams: what the player may do there, the rivals
// near his rank, and the reports of his own fights and of everyone's.
//
//   proxy<ArenaProxy>().challenge(rival.rank);       // his saved team fights; the battle screen opens by itself
#pragma once
#include <map>

#include "game/proxy/army/team_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/war/report_army.h"

struct ArenaRivalInfo {
  int rank = 0;
  std::string name = {};
  int level = 0;
  int64_t capity = 0;  // fighting power
  Id playerId = {};
  bool operator==(const ArenaRivalInfo& o) const { return playerId == o.playerId; }
  FIELDS(rank, name, level, capity, playerId)
};

struct ArenaInfo {
  enum Reward { NO_REWARD, READY, TAKEN };
  int rs = 0;
  int challengetimes = 0;  // challenges left today
  int buytimes = 0;        // challenges bought today; nothing reads it
  int money = 0;           // price of another challenge
  int lastReward = NO_REWARD;
  // Seconds until the player may challenge again, and until he is offered new rivals.
  int remainTime = 0, nextRefreshTime = 0;
  int wintimes = 0;   // victories
  int lasttimes = 0;  // the player's rank when rewards were last given out; 0: none
  std::vector<ArenaRivalInfo> fightInfos = {};
  FIELDS(rs, challengetimes, buytimes, money, lastReward, remainTime, nextRefreshTime, wintimes, lasttimes, fightInfos)
  bool isRanked() const { return lasttimes > 0; }
};

struct ArenaReportInfo {
  static constexpr int WON = 1;               // value of result
  static constexpr int READ = 1, UNREAD = 2;  // values of isRead
  static constexpr int HAS_ATTACKED = 1;      // value of type
  int64_t id = 0, time = 0;
  int isRead = 0;
  int result = 0;  // WON: by the player in his own list, by the attacker in everyone's
  std::string attack = {}, protect = {};
  int type = 0;  // in the player's own list: HAS_ATTACKED, or else he was attacked
  FIELDS(id, time, isRead, result, attack, protect, type)
};

struct ArenaReportSide {
  std::string name = {}, team = {};  // team: the player's legion
  int64_t teamCapacit = 0;           // fighting power
  int typeid_ = 0, level = 0;        // the team's adviser
  std::vector<ReportPost> lostInfo = {};
  std::optional<ReportWarBook> warBookFight = {};
  FIELDS(name, team, teamCapacit, typeid_, level, lostInfo, warBookFight)
};
struct ArenaReportDetail {
  enum Type { ATTACK = 1, DEFENCE, OF_OTHERS };
  int64_t id = 0;
  int type = 0, battleId = 0;
  int result = 0;  // 1: the attacker won
  int64_t time = 0;
  int first = 0;  // 0: the attacker struck first
  std::vector<RewardItem> reward = {};
  ArenaReportSide attack = {}, protect = {};
  FIELDS(id, type, battleId, result, time, first, reward, attack, protect)
};

namespace AppEvent {
inline constexpr Event<ArenaInfo> PROXY_ARENA_ALLINFOS;
inline constexpr Event<> PROXY_ARENA_REFRESHTIME;  // the countdown to new rivals was set
inline constexpr Event<> PROXY_ARENA_GETREWARD;
inline constexpr Event<ArenaReportDetail> PROXY_ARENA_READMAIL;
inline constexpr Event<> PROXY_ARENA_PERMAILS_UPDATE;  // the lists of reports have changed
}  // namespace AppEvent

class ArenaProxy final : public BasicProxy {
 public:
  // Countdowns, for getRemainTime.
  static constexpr auto PAUSE = "ArenaProxy_RemainTime", NEW_RIVALS = "ArenaProxy_nextRefreshTime";
  enum class Reports { OWN = 1, ALL = 2 };  // as the server numbers the two lists

  ArenaProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  const ArenaInfo* getAllInfos() const { return info_ ? &*info_ : nullptr; }
  bool onGetIsSquire() const { return hasTeam_; }  // whether the player has set his own team
  bool havaTimesOrReward() const;                  // whether a challenge or a reward waits for him

  void askInfo() const { query<GET_INFO>(); }
  // These return whether the request was sent: they go one at a time.
  bool challenge(int rank);
  bool buyChallenge() { return request<BUY_CHALLENGE>(); }
  bool buyGoods(int id);  // in the arena's shop
  bool takeReward() { return requestFree<TAKE_REWARD>(); }
  bool endPause() { return request<END_PAUSE>(); }

  // Null until ChatProxy::watchPlayerInfoReq, which asks about the player, is answered.
  const PlayerBriefInfo* findRival(Id playerId) const;

  // Reports, the newest first; null until the server has sent them.
  void askReports() const { query<GET_REPORTS>(); }
  const std::vector<ArenaReportInfo>* getReports(Reports list) const {
    if (!reports_) return nullptr;
    return list == Reports::OWN ? &reports_->perInfos : &reports_->allInfos;
  }
  void askReport(Reports list, int64_t id) const;  // PROXY_ARENA_READMAIL brings the report
  bool deleteReports(const std::vector<int64_t>& ids) { return request<DELETE_REPORTS>(ReportIds{ids}); }

  // What the server is asked, and what it tells by itself.
  enum Command {
    GET_INFO = 200000,
    CHALLENGE = 200001,
    BUY_CHALLENGE = 200003,
    BUY_GOODS = 200004,
    TAKE_REWARD = 200005,
    END_PAUSE = 200006,
    GET_REPORTS = 200100,
    GET_REPORT = 200101,
    DELETE_REPORTS = 200102,
    OWN_REPORT_CAME = 200104,
    REPORTS_CAME = 200105
  };

 private:
  struct ReportLists {
    int rs = 0;
    std::vector<ArenaReportInfo> perInfos, allInfos;  // the player's own reports, and everyone's
    FIELDS(rs, perInfos, allInfos)
  };
  struct ReportIds {
    std::vector<int64_t> id;
    FIELDS(id)
  };
  void onRefused() override { askInfo(); }  // the rival may have another rank by now
  void onInfo(const ArenaInfo& info);
  void notifyScreens() const;
  void onReports(const ReportLists& lists);
  void markRead(const ArenaReportDetail& report);
  void onReportsDeleted(const ResultAnswer& answer, const ReportIds& deletion);
  void onPlayerInfo(const PlayerBriefInfo& player);

  std::optional<ArenaInfo> info_;
  bool hasTeam_ = false;  // the player has had a team since the login, though it may be empty by now
  std::optional<ReportLists> reports_;
  std::map<std::pair<Reports, int64_t>, ArenaReportDetail> details_;
  std::map<Id, PlayerBriefInfo> rivals_;
};
