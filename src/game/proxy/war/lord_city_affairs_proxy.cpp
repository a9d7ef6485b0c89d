#include "game/proxy/war/lord_city_affairs_proxy.h"

#include "framework/timer_manager.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/say.h"
#include "platform/core/log.h"

namespace {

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

struct VotesAnswer {
  int rs = 0;
  std::vector<LordCityVoteInfo> voteInfos;
  int64_t voteLegionId = 0;
  int drawVoteTime = 0;  // 0: the reward was not taken
  FIELDS(rs, voteInfos, voteLegionId, drawVoteTime)
};
struct WhichLegion {
  int cityId = 0;
  int64_t legionId = 0;
  FIELDS(cityId, legionId)
};
struct WhichBuff {
  int inspireId = 0, cityId = 0;
  FIELDS(inspireId, cityId)
};
struct BuffsAnswer {
  int rs = 0;
  std::vector<LordCityInspireBuff> infos;
  FIELDS(rs, infos)
};
struct QualifyAnswer {
  int rs = 0, myQualify = 0;
  std::vector<LordCityPowerInfo> infos;
  FIELDS(rs, myQualify, infos)
};
enum Reply { ACCEPTS = 1, REFUSES };
struct InvitationReply {
  int cityId = 0, result = 0;
  FIELDS(cityId, result)
};
struct InvitationOutcome {
  int result = 0;
  std::string legionName;
  FIELDS(result, legionName)
};
struct RewardNum {
  int rewardNum = 0;
  FIELDS(rewardNum)
};
struct RewardSnapshot {
  int cityBattleReward = 0;
  FIELDS(cityBattleReward)
};
struct RankAnswer {
  int rs = 0;
  std::vector<LordCityRankEntry> ranks;
  FIELDS(rs, ranks)
};
struct ReportsAnswer {
  int rs = 0;
  std::vector<LordCityReport> reports;
  FIELDS(rs, reports)
};

}  // namespace

LordCityAffairsProxy::LordCityAffairsProxy() {
  onGranted<GET_VOTES>([this](const VotesAnswer& answer, const WhichCity& asked) {
    votes_[asked.cityId] = {answer.voteInfos, answer.voteLegionId, answer.drawVoteTime > 0};
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_VOTEINFO);
  });
  onGranted<VOTE>([this](const ResultAnswer&, const WhichLegion& asked) {
    LordCityVote& vote = votes_[asked.cityId];
    vote.legionId = asked.legionId;
    vote.isRewardTaken = false;
    if (vote.legions) {
      if (auto* legion = lookUp(*vote.legions, asked.legionId, &LordCityVoteInfo::legionId)) ++legion->votes;
    }
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_VOTEINFO);
  });
  onGranted<TAKE_VOTE_REWARD>([this](const ResultAnswer&, const WhichCity& asked) {
    votes_[asked.cityId].isRewardTaken = true;
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_VOTEINFO);
  });

  onGranted<GET_BUFFS>([this](const BuffsAnswer& answer, const WhichCity& asked) {
    buffs_[asked.cityId] = answer.infos;
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_BUFFMAP);
  });
  onGranted<BUY_BUFF>([this](const ResultAnswer&, const WhichBuff& bought) {
    auto* buff = lookUp(buffs_[bought.cityId], bought.inspireId, &LordCityInspireBuff::id);
    if (!buff) return;
    ++buff->level;
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_BUFFMAP);
  });

  onGranted<INVITE_VICE_LEGION>([] { say(370097); });  // 副盟邀请已送出
  onMessage<INVITATION_CAME>([this](const LordCityInvitation& push) {
    invitations_[push.cityId] = push;
    tellInvited(push.cityId);
  });
  MsgCenter::addEventListener(AppEvent::PROXY_LORDCITY_INFO, handler(this, [this](int city) {
                                const LordCityInvitation* invitation = getInvitation(city);
                                const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(city);
                                if (invitation && host && host->hostLegion != invitation->legionName)
                                  invitations_.erase(city);
                              }));
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, [this] {
                                invitations_.clear();
                                answered_.clear();
                              }));
  onMessage<ANSWER_INVITATION>(
      [this](const ResultAnswer&, const InvitationReply& reply) { answered_.erase(reply.cityId); });
  onMessage<INVITATION_ANSWERED>([this](const InvitationOutcome& push) {
    if (push.result == ACCEPTS && viceOf_ != 0) proxy<LordCityProxy>().askCity(viceOf_);
    if (push.result != ACCEPTS && push.result != REFUSES) return;
    say(push.result == ACCEPTS ? 393 : 394, push.legionName);  // {}接受了副盟的邀请 / {}拒绝了副盟的邀请
  });

  onGranted<TAKE_CITY_REWARD>([this](const ResultAnswer&, const WhichCity& asked) {
    proxy<LordCityProxy>().markRewardTaken(asked.cityId);
    setRewards(rewards_ - 1);
  });
  onMessage<REWARD_COUNT_CHANGED>([this](const RewardNum& push) {
    bool isMore = push.rewardNum > rewards_;
    setRewards(push.rewardNum);
    if (isMore) proxy<LordCityProxy>().askCities();  // only the list tells which city's it is
  });
  proxy<BattleActivityProxy>().setCounter(ServerAction::LORDCITY_BATTLE,
                                          handler(this, &LordCityAffairsProxy::getCityRewardNum));

  onGranted<GET_QUALIFIED_LEGIONS>([this](const QualifyAnswer& answer) {
    isQualified_ = answer.myQualify != 0;
    powers_ = answer.infos;
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_QUALIFY);
  });
  MsgCenter::addEventListener(AppEvent::PROXY_LORDCITY_WAR, handler(this, [this] { askQualify(); }));

  onRank<GET_PLAYER_RANKS>(Rank::PLAYERS);
  onRank<GET_LEGION_RANKS>(Rank::LEGIONS);
  onRank<GET_MEMBER_RANKS>(Rank::MEMBERS);
  onReports<GET_OWN_REPORTS>(Report::OWN);
  onReports<GET_ALL_REPORTS>(Report::ALL);
}

template <int Command>
void LordCityAffairsProxy::onRank(Rank of) {
  onGranted<Command>([this, of](const RankAnswer& answer, const WhichCity& asked) {
    Ranks& ranks = ranks_[{of, asked.cityId}];
    ranks.clear();
    for (const LordCityRankEntry& entry : answer.ranks) {
      if (entry.rank > 0) {
        ranks[entry.rank] = entry;
      } else {
        logger::error("Rank {} of {} in a lord city's ranking", entry.rank, entry.name);
      }
    }
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITYRANK_UPDATE);
  });
}

template <int Command>
void LordCityAffairsProxy::onReports(Report of) {
  onGranted<Command>([this, of](const ReportsAnswer& answer, const WhichCity& asked) {
    auto& reports = reports_[{of, asked.cityId}];
    reports = answer.reports;
    std::ranges::stable_sort(reports, std::greater(), &LordCityReport::time);
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITYRECORD_UPDATE);
  });
}

void LordCityAffairsProxy::initSyncData(const Message& snapshot) {
  setRewards(fromSnapshot<RewardSnapshot>(snapshot).cityBattleReward);
  buffs_.clear();  // one may have been bought whose answer was lost with the link: the next level costs more
}

// A reply that was on its way when the link broke may be lost: the player is asked once more.
void LordCityAffairsProxy::forgetRequests() {
  invitations_.merge(answered_);
  answered_.clear();
}

// Questions that were open when the link broke are asked again.
void LordCityAffairsProxy::afterInitSyncData(const Message&) {
  constexpr int afterwards = 500;  // ms, until the login has closed all popups
  TimerManager::addOnce(afterwards, handler(this, &LordCityAffairsProxy::tellInvitations));
}

void LordCityAffairsProxy::tellInvitations() const {
  for (const auto& [city, invitation] : invitations_) tellInvited(city);
}

// The next account has its own vote and rewards.
void LordCityAffairsProxy::resetAttr() {
  votes_.clear();
  buffs_.clear();
  ranks_.clear();
  reports_.clear();
  isQualified_ = false;
  powers_.reset();
  choice_.reset();
  invitations_.clear();
  rewards_ = viceOf_ = 0;
}

void LordCityAffairsProxy::onRefused() {
  proxy<LordCityProxy>().askCities();  // their rewards
  for (const auto& [city, vote] : votes_) askVotes(city);
  for (const auto& [city, buffs] : buffs_) askBuffs(city);
}

void LordCityAffairsProxy::askVotes(int cityId) { query<GET_VOTES>(WhichCity{cityId}); }
bool LordCityAffairsProxy::vote(int cityId, int64_t legionId) { return request<VOTE>(WhichLegion{cityId, legionId}); }
bool LordCityAffairsProxy::takeVoteReward(int cityId) { return requestFree<TAKE_VOTE_REWARD>(WhichCity{cityId}); }

void LordCityAffairsProxy::askBuffs(int cityId) { query<GET_BUFFS>(WhichCity{cityId}); }
bool LordCityAffairsProxy::buyBuff(int cityId, int inspireId) {
  return request<BUY_BUFF>(WhichBuff{inspireId, cityId});
}

bool LordCityAffairsProxy::getIsCanSetChildLegion(int cityId) const {
  const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId);
  return host && !host->hostCommander.empty() && host->hostCommander == proxy<RoleProxy>().getRoleName();
}

void LordCityAffairsProxy::setChildLegion(int cityId) {
  const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId);
  choice_ = ViceChoice{cityId, host ? host->hostLegion : ""};
}

bool LordCityAffairsProxy::appointChildLegion(int cityId, int64_t legionId) {
  if (!request<INVITE_VICE_LEGION>(WhichLegion{cityId, legionId})) return false;
  viceOf_ = cityId;
  return true;
}

void LordCityAffairsProxy::answerInvitation(int cityId, bool accepts) {
  if (!getInvitation(cityId)) return;
  if (!requestFree<ANSWER_INVITATION>(InvitationReply{cityId, accepts ? ACCEPTS : REFUSES})) return;

  answered_.insert(invitations_.extract(cityId));
  say(accepts ? 370099 : 370098);  // 已接受邀请 / 已拒绝邀请
}

bool LordCityAffairsProxy::takeCityReward(int cityId) { return requestFree<TAKE_CITY_REWARD>(WhichCity{cityId}); }

void LordCityAffairsProxy::setRewards(int num) {
  rewards_ = std::max(0, num);
  proxy<BattleActivityProxy>().updateRedPoint();
}

void LordCityAffairsProxy::askQualify() { query<GET_QUALIFIED_LEGIONS>(); }

void LordCityAffairsProxy::askRank(Rank of, int cityId) {
  switch (of) {
    case Rank::PLAYERS:
      return query<GET_PLAYER_RANKS>(WhichCity{cityId});
    case Rank::LEGIONS:
      return query<GET_LEGION_RANKS>(WhichCity{cityId});
    case Rank::MEMBERS:
      return query<GET_MEMBER_RANKS>(WhichCity{cityId});
  }
}

void LordCityAffairsProxy::askReports(Report of, int cityId) {
  if (of == Report::OWN) {
    query<GET_OWN_REPORTS>(WhichCity{cityId});
  } else {
    query<GET_ALL_REPORTS>(WhichCity{cityId});
  }
}
