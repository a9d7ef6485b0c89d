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
struct LordCityVote {                                    // for the legion that will win a city
  std::optional<std::vector<LordCityVoteInfo>> legions;  // none before the server has told
  int64_t legionId = 0;                                  // that the player has voted for; 0: not yet
  bool isRewardTaken = false;
  bool hasReward() const { return legionId > 0 && !isRewardTaken; }
};
struct LordCityInspireBuff {
  int id = 0, level = 0;  // of InspireConfig
  FIELDS(id, level)
};
struct LordCityPowerInfo {  // a legion that may fight
  int rank = 0;
  std::string legionName;
  int64_t capacity = 0;
  int curNumber = 0, maxNumber = 0;  // members who take part, and the most who may
  FIELDS(rank, legionName, capacity, curNumber, maxNumber)
};
struct LordCityRankEntry {
  int rank = 0;
  std::string name;
  int level = 0, times = 0;  // fights
  int64_t score = 0;         // damage
  FIELDS(rank, name, level, times, score)
};
struct LordCityReport {
  int battleId = 0, result = 0;  // result 1: lost, by the player in his own reports, by the attacker in the others
  int64_t time = 0;
  std::string attackerName, attackerLegionName, defenderName, defenderLegionName;
  FIELDS(battleId, result, time, attackerName, attackerLegionName, defenderName, defenderLegionName)
};

struct LordCityInvitation {  // to be the vice legion
  int cityId = 0;
  std::string legionName;  // that holds the city
  FIELDS(cityId, legionName)
};

namespace AppEvent {
inline constexpr Event<> PROXY_LORDCITY_VOTEINFO;
inline constexpr Event<> PROXY_LORDCITY_BUFFMAP;
inline constexpr Event<> PROXY_LORDCITY_QUALIFY;
inline constexpr Event<int> PROXY_LORDCITY_INVITED;  // to that city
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
  const std::vector<LordCityInspireBuff>* getBuffInfoMap(int cityId) const {  // none before the answer
    return lookUp(buffs_, cityId);
  }

  // The vice legion. The player chooses it in the list of legions, which looks here whether it was opened for that.
  struct ViceChoice {
    int cityId = 0;
    std::string hostLegion;  // can't be chosen
  };
  bool getIsCanSetChildLegion(int cityId) const;
  void setChildLegion(int cityId);              // begins the choice
  void clearChildLegion() { choice_.reset(); }  // ends it, whether a legion was chosen or not
  const std::optional<ViceChoice>& isSetChildLegion() const { return choice_; }  // the choice that is being made
  bool appointChildLegion(int cityId, int64_t legionId);                         // invites it
  // The player's legion was invited itself. That stands as long as the legion that invites holds the city. Null: it was
  // answered, or none has come.
  const LordCityInvitation* getInvitation(int cityId) const { return lookUp(invitations_, cityId); }
  void tellInvitations() const;  // all of them once more
  void answerInvitation(int cityId, bool accepts);

  // Rewards of held cities.
  bool takeCityReward(int cityId);
  int getCityRewardNum() const { return rewards_; }

  // Who may fight, and who did it best. Before the server's answers there are neither legions, ranks nor reports.
  void askQualify();
  bool getMyQualify() const { return isQualified_; }  // whether the player's legion may
  const std::optional<std::vector<LordCityPowerInfo>>& getPowerInfos() const { return powers_; }
  enum class Rank { PLAYERS, LEGIONS, MEMBERS };
  void askRank(Rank of, int cityId);
  using Ranks = std::map<int, LordCityRankEntry>;  // by place
  const Ranks* getRankMap(Rank of, int cityId) const { return lookUp(ranks_, {of, cityId}); }
  enum class Report { OWN, ALL };
  void askReports(Report of, int cityId);
  const std::vector<LordCityReport>* getReports(Report of, int cityId) const {  // the newest first
    return lookUp(reports_, {of, cityId});
  }

 private:
  template <int Command>
  void onRank(Rank of);
  template <int Command>
  void onReports(Report of);
  void setRewards(int num);
  void onRefused() override;
  void forgetRequests() override;
  void tellInvited(int cityId) const { MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_INVITED, cityId); }

  std::map<int, LordCityVote> votes_;  // by city, as all of these
  std::map<int, std::vector<LordCityInspireBuff>> buffs_;
  std::map<std::pair<Rank, int>, Ranks> ranks_;
  std::map<std::pair<Report, int>, std::vector<LordCityReport>> reports_;
  bool isQualified_ = false;
  std::optional<std::vector<LordCityPowerInfo>> powers_;
  int viceOf_ = 0;  // the city that a vice legion was asked for
  std::optional<ViceChoice> choice_;
  std::map<int, LordCityInvitation> invitations_, answered_;  // by city; answered_: the reply is on its way
  int rewards_ = 0;
};
