// Legions: the player's own one with its members, jobs and applications, and all the others, which a player without a
// legion may join. Whatever else a legion has lives in the models beside this one; all of them forget it when the player
// is out of it (PROXY_LEGION_EXIT_INFO).
#pragma once
#include "game/proxy/basic_proxy.h"
#include "game/proxy/player/role_proxy.h"

struct CustomJobInfo {
  int index = 0;  // from 1 to LegionProxy::CUSTOM_JOBS
  std::string name = {};
  int curNum = 0;  // members who have this job
  FIELDS(index, name, curNum)
};

struct LegionMineInfo {
  enum Join { FREE = 1, APPROVED };
  std::string name = {};
  int level = 0, rank = 0;
  int64_t buildDegree = 0;
  int curNum = 0, maxNum = 0;
  std::string leaderName = {};
  int mineJob = 0;           // the player's own job: LegionProxy::Job
  int joinType = FREE;       // whether players join at once, or an officer approves them
  int joinCond1 = 0;         // the level that a player needs to join; 0: none
  int64_t joinCond2 = 0;     // the fighting power that he needs
  std::string notice = {};   // for outsiders
  std::string affiche = {};  // for members
  std::vector<CustomJobInfo> customJobInfos = {};
  FIELDS(name, level, rank, buildDegree, curNum, maxNum, leaderName, mineJob, joinType, joinCond1, joinCond2, notice,
         affiche, customJobInfos)
};

struct LegionMemberInfo {
  Id id = {};  // the player's
  std::string name = {};
  int level = 0, vipLevel = 0, iconId = 0, pendantId = 0, job = 0;
  int64_t capacity = 0;                // fighting power
  int capityrank = 0;                  // his place among the members by fighting power
  int64_t devote = 0, devotoWeek = 0;  // his contribution altogether, and that of this week
  int64_t isOnline = 0;                // 0: he is online; otherwise the seconds since he was
  int welfareTimes = 0;                // how many pieces of the spoils he has received
  int joinTimeEnough = 0;              // 0: he hasn't been a member for long enough to receive any
  FIELDS(id, name, level, vipLevel, iconId, pendantId, job, capacity, capityrank, devote, devotoWeek, isOnline,
         welfareTimes, joinTimeEnough)
  bool isHere() const { return isOnline == 0; }
};

struct LegionApplyInfo {
  Id id = {};
  std::string name = {};
  int level = 0;
  int64_t capacity = 0;
  FIELDS(id, name, level, capacity)
};

struct LegionShortInfo {
  Id id = {};
  std::string name = {};
  int rank = 0, level = 0, curNum = 0, maxNum = 0;
  int64_t capacity = 0;
  int oomph = 0;       // activity level
  int applyState = 0;  // 1: the player has applied
  int isCanJoin = 0;
  FIELDS(id, name, rank, level, curNum, maxNum, capacity, oomph, applyState, isCanJoin)
  bool operator==(const LegionShortInfo& o) const { return id == o.id; }
  bool isOpen() const { return isCanJoin == 1 && curNum < maxNum; }
};

struct LegionDetailInfo {
  Id id = {};
  std::string leaderName = {};
  int iconId = 0, pendantId = 0;
  Id playerId = {};
  int joinType = 0, joinCond1 = 0;
  int64_t joinCond2 = 0;
  std::string notice = {};
  int applyState = 0;
  FIELDS(id, leaderName, iconId, pendantId, playerId, joinType, joinCond1, joinCond2, notice, applyState)
};

namespace AppEvent {
// The player's own legion.
inline constexpr Event<> PROXY_LEGION_INFO_UPDATE;           // its record has changed
inline constexpr Event<> PROXY_LEGION_MEMBER_UPDATE;         // its members have changed
inline constexpr Event<> PROXY_LEGION_JOIN_INFO;             // the player has joined a legion
inline constexpr Event<> PROXY_LEGION_EXIT_INFO;             // he is no longer in a legion
inline constexpr Event<> PROXY_LEGION_INIT_APPLY_INFO;       // the list of applications has changed
inline constexpr Event<> PROXY_LEGION_APPROVE_POINT_UPDATE;  // the number of applications has changed
inline constexpr Event<> PROXY_LEGION_EDITED;                // its settings have changed as the player wanted
inline constexpr Event<> PROXY_LEGION_MATE_GAVE;             // another member has done something for the legion
// All legions.
inline constexpr Event<> PROXY_LEGION_INFO_INIT;         // their list has changed
inline constexpr Event<> PROXY_LEGION_UPDATE_RECOMMEND;  // the list of the recommended ones has changed
inline constexpr Event<std::vector<LegionShortInfo>> PROXY_LEGION_FOUND;  // those that a search by name has found
inline constexpr Event<LegionDetailInfo> PROXY_LEGION_DETAIL;
}  // namespace AppEvent

class LegionProxy final : public BasicProxy {
 public:
  enum Job { CUSTOM_JOBS = 4, MEMBER, DEPUTY, LEADER };  // 1 to CUSTOM_JOBS are jobs that the legion names itself
  static constexpr int goldToFound = 50, resourcesToFound = 300'000;
  static constexpr int mostToDissolve = 5;  // a legion with more members can't be dissolved

  LegionProxy();
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // The own legion.
  void askAll() const;  // everything about it, as at login
  void askMineInfo() const { query<GET_OWN_LEGION>(); }
  void askHub() const { query<GET_HUB>(); }  // the own legion and the list of all others
  // Until the server has sent the record, there is none, and the job is 0.
  const std::optional<LegionMineInfo>& getMineInfo() const { return mineInfo_; }
  int getMineJob() const { return mineInfo_ ? mineInfo_->mineJob : 0; }
  static int64_t getMineContribute();  // the contribution that the player hasn't spent yet
  // Whether a job, or the player's own one, has a right. Rights are named by their columns in LegionPowerConfig.
  static bool getShowStateByJob(int job, const char* right);
  bool isAllowed(const char* right) const { return getShowStateByJob(getMineJob(), right); }
  bool isLeader() const { return getMineJob() == LEADER; }
  bool takeWelcome() { return std::exchange(isNew_, false); }  // true once, after the player has joined
  bool isOfficer() const { return getMineJob() >= DEPUTY; }    // whether he handles applications and spoils
  void recruit() { request<RECRUIT>(); }                       // calls for members in the world's channel
  // Sends the settings that the player has changed since they were shown to him. If there are none, he is told so.
  bool edit(const LegionMineInfo& shown, const LegionMineInfo& wanted);

  // Members, the strongest first. The server sends them with the legion's record.
  std::vector<LegionMemberInfo> getMemberInfoList() const;
  std::vector<LegionMemberInfo> getOtherMembers() const;  // all but the player
  const LegionMemberInfo* getMemberInfo(Id id) const;
  void updateMembers(const std::vector<LegionMemberInfo>& infos);
  bool expel(Id member);
  bool handOver(Id member);  // makes that member the leader
  bool leave();
  void dissolve() { request<DISSOLVE>(); }

  std::string getJobName(int job) const;  // empty for a job that the legion hasn't named
  bool isJobOpen(int customJob) const;    // whether the legion's level allows it
  const CustomJobInfo* getCustomJob(int job) const;
  bool renameJobs(const std::vector<CustomJobInfo>& changed);
  bool setJob(Id member, int job);
  bool resign();

  // Applications to the own legion.
  void askApplications() const { query<GET_APPLICATIONS>(); }
  const std::optional<std::vector<LegionApplyInfo>>& getApplyInfos() const { return applyInfos_; }
  int getApprovePoint() const { return isOfficer() ? applicationCount_ : 0; }  // how many wait for the player to decide
  bool accept(Id applicant);
  bool refuse(Id applicant);
  bool refuseAll() { return request<REFUSE_ALL>(); }

  // All legions, the first in rank first.
  void askLegions() const { query<GET_LEGIONS>(); }
  const std::optional<std::vector<LegionShortInfo>>& getLegionApplyList() const { return legions_; }
  const LegionShortInfo* getOwnLegion() const;  // its entry in that list; null if there is none
  void askRecommendations() const { query<GET_RECOMMENDED>(); }
  const std::optional<std::vector<LegionShortInfo>>& getNewRecommendList() const { return recommended_; }
  void search(std::string_view typed);
  void askDetail(Id legion) const { query<GET_LEGION>(WhichLegion{legion}); }
  bool apply(Id legion);
  bool withdraw(Id legion);
  enum class Price { GOLD = 1, RESOURCES };
  bool foundLegion(const std::string& name, int joinType, Price price);

  // What the server is asked, and what it tells by itself.
  enum Command {
    MEMBER_GAVE = 220018,
    GET_LEGIONS = 220100,
    GET_LEGION = 220101,
    APPLY_OR_WITHDRAW = 220102,
    CREATE_LEGION = 220103,
    SEARCH_LEGION = 220104,
    GET_RECOMMENDED = 220105,
    GET_OWN_LEGION = 220200,
    CHANGE_MEMBER = 220201,
    GET_APPLICATIONS = 220202,
    DECIDE_APPLICATION = 220203,
    REFUSE_ALL = 220204,
    GET_APPLICATION_COUNT = 220205,
    APPLICATION_CHANGED = 220206,
    EDIT_SETTINGS = 220210,
    RENAME_JOBS = 220220,
    SET_JOB = 220221,
    RECRUIT = 220400,
    DISSOLVE = 220503,
    GET_HUB = 220600
  };

 private:
  struct WhichLegion {
    Id id = {};
    FIELDS(id)
  };
  struct MineAnswer;
  struct HubAnswer;
  struct DecisionAnswer;
  struct MemberAction;
  struct JobAnswer;
  struct ApplyAnswer;
  void listenForMembers();
  void listenForApplications();
  void listenForLegions();
  void askApprovePoint() const { query<GET_APPLICATION_COUNT>(); }
  bool decide(Id applicant, int decision);
  void onOwnLegion(const MineAnswer& answer);
  void onDecision(const DecisionAnswer& answer);
  void onRefused() override;
  void onMemberAction(const MemberAction& answer);
  void onJob(const JobAnswer& answer);
  void onApplied(const ApplyAnswer& answer);
  void markApplied(Id legion, bool isApplied);
  bool changeMember(Id member, int type);

  void followMembership();
  void joinLegion(Id legion);
  void exitLegion(LegionMembership::Change how);
  void forgetLegion();

  // The legion that all of this is about, as the role's attribute last named it. 0: none. Not set before the login.
  std::optional<int64_t> legionId_;
  bool isNew_ = false;  // the player has joined and wasn't welcomed yet
  std::optional<LegionMineInfo> mineInfo_;
  std::map<Id, LegionMemberInfo> members_;
  std::optional<std::vector<LegionApplyInfo>> applyInfos_;  // none until the server has sent it, like the next lists
  int applicationCount_ = 0;
  std::optional<std::vector<LegionShortInfo>> legions_, recommended_;
};
