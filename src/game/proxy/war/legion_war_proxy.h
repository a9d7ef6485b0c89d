// The war of the legions, called "warlords" by its screens: members sign up with a team each, then the server lets the
// legions fight round after round, and sends reports and rankings. Whether there is one now is
// BattleActivityProxy's.
#pragma once
#include <deque>
#include <variant>

#include "game/proxy/army/team_slot.h"
#include "game/proxy/basic_proxy.h"

struct LegionMeleeInfo {
  enum State { NONE, SIGN_UP, WAITING, BATTLE };
  int state = NONE, stateReason = 0;  // stateReason: 1 if the last war didn't take place
  int64_t nextDate = 0;               // when the next war begins
  int nextStateTime = 0;              // seconds until the next state
  int enrollCoolTime = 0;             // seconds until the player may sign up again
  int legionEnrollNum = 0;            // how many players have signed up
  int isEnroll = 0;                   // 1: this player has signed up
  FIELDS(state, stateReason, nextDate, nextStateTime, enrollCoolTime, legionEnrollNum, isEnroll)
  bool isSigned() const { return isEnroll >= 1; }
};

struct LegionWarMemberInfo {
  std::string name;
  int level = 0;
  int64_t capacity = 0, enrollTime = 0;
  FIELDS(name, level, capacity, enrollTime)
};
struct LegionWarMembers {
  int rs = 0, allMemberNum = 0;
  std::vector<LegionWarMemberInfo> memberInfos;  // the members who have signed up, the strongest first
  FIELDS(rs, allMemberNum, memberInfos)
};
struct LegionWarLegionInfo {
  std::string name;
  int level = 0, memberNum = 0;
  int64_t capacity = 0;
  FIELDS(name, level, memberNum, capacity)
};

struct LegionWarTeam {
  std::string legionName, playerName;
  Id playerId;
  int percent = 0;  // how many of its men still stand
  FIELDS(legionName, playerName, playerId, percent)
};
struct LegionWarFightInfo {
  LegionWarTeam attackTeam, defendTeam;
  int64_t time = 0;
  // Victories in a row of the player's side or, where others fight, of the attacker. 0: that side has lost.
  int wins = 0;
  int battleId = 0;
  FIELDS(attackTeam, defendTeam, time, wins, battleId)
};
struct LegionWarEliminateInfo {
  std::string legionName, playerName;
  int rank = 0;
  int64_t time = 0;
  FIELDS(legionName, playerName, rank, time)
};
struct LegionWarWinnerInfo {
  std::string legionName;
  int64_t time = 0;
  FIELDS(legionName, time)
};

enum class LegionWarActor { OTHERS = 1, OWN_LEGION, SELF };
// A line of a report list: a fight, a legion that is out of the war, or the winner.
struct WarlordsReportEntry {
  std::variant<LegionWarFightInfo, LegionWarEliminateInfo, LegionWarWinnerInfo> fightInfo;
  LegionWarActor actorType = LegionWarActor::OTHERS;
};

struct LegionWarCombatProgress {
  enum Show { ROUNDS = 1, COUNTDOWN };
  int showState = 0;                 // what the screen shows: the rounds, or the countdown to the next one
  int totalRound = 0, allRound = 0;  // which round is fought now, and how many there are
  int roundTime = 0;                 // seconds to the next round; 0: none
  FIELDS(showState, totalRound, allRound, roundTime)
};

struct LegionWarRankInfo {
  int rank = 0;
  std::string name;
  int wins = 0, memberNum = 0;
  int64_t capacity = 0;
  FIELDS(rank, name, wins, memberNum, capacity)
};
struct LegionWarRanks {
  int rs = 0;
  int rankingreward = 0;  // the prizes: all rows of CRankingRewardConfig with this number
  LegionWarRankInfo myInfos;
  std::vector<LegionWarRankInfo> memberInfos;
  FIELDS(rs, rankingreward, myInfos, memberInfos)
};

namespace AppEvent {
inline constexpr Event<> PROXY_WARLORDSSIGN_OPEN;     // the state of the war has come
inline constexpr Event<bool> PROXY_GETMYLEGIONLISTS;  // true: the player has tapped for the list and waits for it
inline constexpr Event<> PROXY_GETLEGIONLISTS;
inline constexpr Event<> PROXY_SETSIGNSUCCEED;
inline constexpr Event<> PROXY_GETFIGHTINFOS;  // the player's team has come
inline constexpr Event<> PROXY_FIGHTREPORTS_CHANGE;
inline constexpr Event<> PROXY_WINSRANKMEMBERS;
inline constexpr Event<> PROXY_WINSRANKLEGIONS;
}  // namespace AppEvent

class LegionWarProxy final : public BasicProxy {
 public:
  static constexpr int activityId = 2;  // the legion war's number among the server's activities

  LegionWarProxy();
  void resetAttr() override;

  // Opens the legion war's screen when the server has answered. To be called for taps only.
  void openScreen();
  void askStatus() const;
  void onRemoveFun();  // the screen has closed: the status needn't be kept up to date any more
  const LegionMeleeInfo& onGetWorloardsStatus() const { return status_; }
  int64_t getNextStateTime() const { return getRemainTime(nextStateKey); }
  int64_t getEnrollCoolTime() const { return getRemainTime(coolKey); }

  void openMembers();  // asks for the members because the player wants to see them
  void askMembers() const;
  const LegionWarMembers& getMyLegionInfosList() const { return members_; }
  void askLegions() const;
  const std::optional<std::vector<LegionWarLegionInfo>>& getLegionInfosList() const { return legions_; }

  // The team that the player has signed up with, as the screen reminds him of it afterwards.
  struct SignUp {
    int64_t count = 0, total = 0, fight = 0;  // its men, how many there is room for, and their power
  };
  bool signUp(const TeamSlots& team, const SignUp& summary);
  bool cancelSignUp();
  const SignUp& getSignUp() const { return signUp_; }
  void askTeam() const;
  const TeamSlots& onGetFightInfos() const { return team_; }

  void enterField();  // opens the battlefield's screen when the server has answered
  enum class Reports { ALL, OWN_LEGION, OWN };
  std::vector<WarlordsReportEntry> onGetFightReports(Reports list) const;  // the newest first
  const LegionWarCombatProgress& onGetCombatProgress() const { return progress_; }
  int64_t getRoundTime() const { return getRemainTime(roundKey); }
  void watch(int battleId);  // BattleProxy shows the fight when its report comes

  void askMemberRanks() const;
  void askLegionRanks() const;
  const std::optional<LegionWarRanks>& getMemberRanks() const { return memberRanks_; }
  const std::optional<LegionWarRanks>& getLegionRanks() const { return legionRanks_; }

  // What the server is asked, and what it tells by itself.
  enum Command {
    GET_STATUS = 330000,
    GET_MEMBERS = 330001,
    GET_LEGIONS = 330002,
    SIGN_UP_OR_OFF = 330003,
    GET_TEAM = 330004,
    ENTER_FIELD = 330005,
    REPORT_CAME = 330006,
    GET_MEMBER_RANKS = 330007,
    GET_LEGION_RANKS = 330008,
    GET_FIGHT = 330009,
    WAR_STATE_CHANGED = 330100,
    ROUND_CHANGED = 330101
  };

 private:
  struct ServerReport;
  struct SignUpAnswer;
  struct FieldAnswer;
  struct ReportPush;
  using FightLines = std::vector<WarlordsReportEntry>;  // all entries of one fight
  // Countdowns: to the next state of the war, until the player may sign up again, and to the next round.
  static constexpr auto nextStateKey = "2nextStateTime", coolKey = "2enrollCoolTime", roundKey = "coldDownTimeKeyqxzl";
  static FightLines toLines(const ServerReport& report, LegionWarActor actor);
  static LegionWarActor actorOf(const LegionWarFightInfo& fight);
  void setReports(Reports list, const std::vector<ServerReport>& reports);
  void onStatus(const LegionMeleeInfo& status, bool opensScreen);
  struct SentSignUp {
    std::optional<TeamSlots> team;  // none: the player signs off
    SignUp summary;
  };
  void onSignUp(const SignUpAnswer& answer, const SentSignUp& sent);
  void onField(const FieldAnswer& answer);
  void onRefused() override { askStatus(); }
  void forgetRequests() override;
  void onReport(const ReportPush& push);
  void setProgress(const LegionWarCombatProgress& progress);

  // Whether the next answer opens the war's screen, the page of the members who have signed up, or the battlefield.
  bool opensScreen_ = false, opensMembers_ = false, opensField_ = false;
  LegionMeleeInfo status_;
  LegionWarMembers members_;
  std::optional<std::vector<LegionWarLegionInfo>> legions_;
  TeamSlots team_;
  SignUp signUp_;
  std::deque<FightLines> reports_[3];  // a list for each of Reports
  LegionWarCombatProgress progress_;
  std::optional<LegionWarRanks> memberRanks_, legionRanks_;
};
