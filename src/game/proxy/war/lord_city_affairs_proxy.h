// What goes on around the wars over the lord cities: votes for the winner, inspiration, the vice legion that a holder
// appoints, rewards, ranks and reports.
#pragma once
#include "framework/look_up.h"
#include "game/proxy/basic_proxy.h"

struct LordCityVoteInfo {
  int64_t legionId = 0;
  std::string legionName;
  int64_t capacity = 0;
  int votes = 0;
  FIELDS(legionId, legionName, capacity, votes)
};
// The player votes for the legion that he thinks will win a city.
struct LordCityVote {
  std::optional<std::vector<LordCityVoteInfo>> legions;  // none until the server has listed them
  int64_t legionId = 0;                                  // the one he has voted for; 0: he hasn't voted yet
  bool isRewardTaken = false;
  bool hasReward() const { return legionId > 0 && !isRewardTaken; }
};
struct LordCityInspireBuff {
  int id = 0, level = 0;  // id: InspireConfig
  FIELDS(id, level)
};
struct LordCityPowerInfo {  // a legion that may fight
  int rank = 0;
  std::string legionName;
  int64_t capacity = 0;
  int curNumber = 0, maxNumber = 0;  // how many members take part, and how many may
  FIELDS(rank, legionName, capacity, curNumber, maxNumber)
};
struct LordCityRankEntry {
  int rank = 0;
  std::string name;
  int level = 0, times = 0;  // times: how many fights
  int64_t score = 0;         // the damage done in them
  FIELDS(rank, name, level, times, score)
};
struct LordCityReport {
  int battleId = 0;
  int result = 0;  // 1: the fight was lost, by the player in his own reports, by the attacker in the others
  int64_t time = 0;
  std::string attackerName, attackerLegionName, defenderName, defenderLegionName;
  FIELDS(battleId, result, time, attackerName, attackerLegionName, defenderName, defenderLegionName)
};

struct LordCityInvitation {  // the player's legion is asked to be a city's vice legion
  int cityId = 0;
  std::string legionName;  // the legion that holds the city and asks
  FIELDS(cityId, legionName)
};

namespace AppEvent {
inline constexpr Event<> PROXY_LORDCITY_VOTEINFO;
inline constexpr Event<> PROXY_LORDCITY_BUFFMAP;
inline constexpr Event<> PROXY_LORDCITY_QUALIFY;
inline constexpr Event<int> PROXY_LORDCITY_INVITED;  // there is an invitation for this city
inline constexpr Event<> PROXY_LORDCITYRANK_UPDATE;
inline constexpr Event<> PROXY_LORDCITYRECORD_UPDATE;
}  // namespace AppEvent

class LordCityAffairsProxy final : public BasicProxy {
 public:
  LordCityAffairsProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // Votes.
  void askVotes(int cityId);
  bool vote(int cityId, int64_t legionId);
  bool takeVoteReward(int cityId);
  const LordCityVote& getVote(int cityId) const { return lookUpOrEmpty(votes_, cityId); }

  // Inspiration.
  void askBuffs(int cityId);
  bool buyBuff(int cityId, int inspireId);
  // Null until askBuffs() is answered.
  const std::vector<LordCityInspireBuff>* getBuffInfoMap(int cityId) const { return lookUp(buffs_, cityId); }

  // The vice legion. The player chooses it in the list of legions, which looks here whether it was opened for that.
  struct ViceChoice {
    int cityId = 0;
    std::string hostLegion;  // the legion that holds the city: it can't be chosen
  };
  bool getIsCanSetChildLegion(int cityId) const;    // whether the player commands the city and so may choose
  void setChildLegion(int cityId);                  // begins the choice
  void clearChildLegion() { viceChoice_.reset(); }  // ends it, whether a legion was chosen or not
  const std::optional<ViceChoice>& isSetChildLegion() const { return viceChoice_; }  // the choice that is being made
  bool appointChildLegion(int cityId, int64_t legionId);                             // invites the legion
  // The player's own legion was invited. The invitation stands as long as the legion that invites holds the city. Null:
  // it was answered, or none has come.
  const LordCityInvitation* getInvitation(int cityId) const { return lookUp(invitations_, cityId); }
  void repeatInvitations() const;  // sends PROXY_LORDCITY_INVITED once more for each that stands
  void answerInvitation(int cityId, bool accepts);

  // Rewards of held cities.
  bool takeCityReward(int cityId);
  int getCityRewardNum() const { return rewardCount_; }  // how many wait for the player

  // Who may fight, and who did it best. Before the server's answers there are neither legions, ranks nor reports.
  void askQualify();
  bool getMyQualify() const { return isQualified_; }  // whether the player's legion may
  const std::optional<std::vector<LordCityPowerInfo>>& getPowerInfos() const { return qualifiedLegions_; }
  enum class Rank { PLAYERS, LEGIONS, MEMBERS };
  void askRank(Rank kind, int cityId);
  using Ranks = std::map<int, LordCityRankEntry>;  // by place, from 1 on
  const Ranks* getRankMap(Rank kind, int cityId) const { return lookUp(ranks_, {kind, cityId}); }
  enum class Report { OWN, ALL };
  void askReports(Report kind, int cityId);
  // The newest first.
  const std::vector<LordCityReport>* getReports(Report kind, int cityId) const {
    return lookUp(reports_, {kind, cityId});
  }

  // What the server is asked, and what it tells by itself.
  enum Command {
    INVITE_VICE_LEGION = 360012,
    BUY_BUFF = 360013,
    VOTE = 360015,
    GET_VOTES = 360017,
    TAKE_VOTE_REWARD = 360018,
    GET_OWN_REPORTS = 360025,
    GET_ALL_REPORTS = 360026,
    TAKE_CITY_REWARD = 360031,
    GET_PLAYER_RANKS = 360032,
    GET_LEGION_RANKS = 360033,
    GET_MEMBER_RANKS = 360034,
    GET_BUFFS = 360041,
    GET_QUALIFIED_LEGIONS = 360046,
    INVITATION_CAME = 360047,
    ANSWER_INVITATION = 360048,
    INVITATION_ANSWERED = 360049,
    REWARD_COUNT_CHANGED = 360052
  };

 private:
  template <int Command>
  void listenForRanks(Rank kind);
  template <int Command>
  void listenForReports(Report kind);
  void setRewardCount(int num);
  void onRefused() override;
  void forgetRequests() override;
  void notifyInvited(int cityId) const { MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_INVITED, cityId); }

  // Each of these has an entry for each city that was asked about.
  std::map<int, LordCityVote> votes_;
  std::map<int, std::vector<LordCityInspireBuff>> buffs_;
  std::map<std::pair<Rank, int>, Ranks> ranks_;
  std::map<std::pair<Report, int>, std::vector<LordCityReport>> reports_;
  bool isQualified_ = false;
  std::optional<std::vector<LordCityPowerInfo>> qualifiedLegions_;
  int invitingCityId_ = 0;  // the city for which the player last invited a vice legion
  std::optional<ViceChoice> viceChoice_;
  std::map<int, LordCityInvitation> invitations_;
  std::map<int, LordCityInvitation> answeredInvitations_;  // those to which the player's reply is on its way
  int rewardCount_ = 0;
};
