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
  // Challenges left, those bought today, which nothing reads, and the price of another.
  int challengetimes = 0, buytimes = 0, money = 0;
  int lastReward = NO_REWARD;
  int remainTime = 0, nextRefreshTime = 0;  // seconds until the next challenge, and until there are new rivals
  int wintimes = 0, lasttimes = 0;          // victories; the rank when rewards were last given out
  std::vector<ArenaRivalInfo> fightInfos = {};
  FIELDS(rs, challengetimes, buytimes, money, lastReward, remainTime, nextRefreshTime, wintimes, lasttimes, fightInfos)
  bool isRanked() const { return lasttimes > 0; }
};

struct ArenaReportInfo {
  static constexpr int WON = 1, READ = 1, UNREAD = 2, HAS_ATTACKED = 1;  // result, isRead, type
  int64_t id = 0, time = 0;
  int isRead = 0;
  int result = 0;  // of the player in his own list, of the attacker in everyone's
  std::string attack = {}, protect = {};
  int type = 0;  // of an own report: HAS_ATTACKED, or else he was attacked
  FIELDS(id, time, isRead, result, attack, protect, type)
};

struct ArenaReportSide {
  std::string name = {}, team = {};  // team: his legion
  int64_t teamCapacit = 0;
  int typeid_ = 0, level = 0;  // of the adviser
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
  int first = 0;  // who struck first: 0 the attacker
  std::vector<RewardItem> reward = {};
  ArenaReportSide attack = {}, protect = {};
  FIELDS(id, type, battleId, result, time, first, reward, attack, protect)
};

namespace AppEvent {
inline constexpr Event<ArenaInfo> PROXY_ARENA_ALLINFOS;
inline constexpr Event<> PROXY_ARENA_REFRESHTIME;  // the countdown to new rivals was set
inline constexpr Event<> PROXY_ARENA_GETREWARD;
inline constexpr Event<ArenaReportDetail> PROXY_ARENA_READMAIL;
inline constexpr Event<> PROXY_ARENA_PERMAILS_UPDATE;  // the lists of reports
}  // namespace AppEvent

class ArenaProxy final : public BasicProxy {
 public:
  // Countdowns, for getRemainTime.
  static constexpr auto PAUSE = "ArenaProxy_RemainTime", NEW_RIVALS = "ArenaProxy_nextRefreshTime";
  enum class Reports { OWN = 1, ALL = 2 };

  ArenaProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  const ArenaInfo* getAllInfos() const { return info_ ? &*info_ : nullptr; }
  bool onGetIsSquire() const { return hasTeam_; }  // the player's own team is set
  bool havaTimesOrReward() const;                  // a reason to go there

  void askInfo() const { look<200000>(); }
  // These return whether the request was sent: they go one at a time.
  bool challenge(int rank);
  bool buyChallenge() { return ask<200003>(); }
  bool buyGoods(int id);  // of the arena's shop
  bool takeReward() { return askGift<200005>(); }
  bool endPause() { return ask<200006>(); }

  const PlayerBriefInfo* findRival(Id playerId) const;  // known once ChatProxy::watchPlayerInfoReq is answered

  // Reports, the newest first; null until the server has told of them.
  void askReports() const { look<200100>(); }
  const std::vector<ArenaReportInfo>* getReports(Reports of) const {
    if (!reports_) return nullptr;
    return of == Reports::OWN ? &reports_->perInfos : &reports_->allInfos;
  }
  void askReport(Reports of, int64_t id) const;  // answered by PROXY_ARENA_READMAIL
  bool deleteReports(const std::vector<int64_t>& ids) { return ask<200102>(ReportIds{ids}); }

 private:
  struct ReportLists {
    int rs = 0;
    std::vector<ArenaReportInfo> perInfos, allInfos;  // his own, and everyone's
    FIELDS(rs, perInfos, allInfos)
  };
  struct ReportIds {
    std::vector<int64_t> id;
    FIELDS(id)
  };
  void onRefused() override { askInfo(); }  // somebody else may hold that rank now
  void onInfo(const ArenaInfo& info);
  void tellInfo() const;
  void onReports(const ReportLists& lists);
  void markRead(const ArenaReportDetail& report);
  void onDeleted(const ResultAnswer& answer, const ReportIds& deletion);
  void onPlayer(const PlayerBriefInfo& player);

  std::optional<ArenaInfo> info_;
  bool hasTeam_ = false;  // he has had one since the login, though it may be empty by now
  std::optional<ReportLists> reports_;
  std::map<std::pair<Reports, int64_t>, ArenaReportDetail> details_;
  std::map<Id, PlayerBriefInfo> rivals_;
};
