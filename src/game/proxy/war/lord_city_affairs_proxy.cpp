#include "game/proxy/war/lord_city_affairs_proxy.h"

#include "framework/timer_manager.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/say.h"
#include "platform/core/log.h"

namespace {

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
    notifyInvited(push.cityId);
  });
  MsgCenter::addEventListener(AppEvent::PROXY_LORDCITY_INFO, handler(this, [this](int cityId) {
                                const LordCityInvitation* invitation = getInvitation(cityId);
                                const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(cityId);
                                if (invitation && host && host->hostLegion != invitation->legionName)
                                  invitations_.erase(cityId);
                              }));
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, [this] {
                                invitations_.clear();
                                answeredInvitations_.clear();
                              }));
  onMessage<ANSWER_INVITATION>(
      [this](const ResultAnswer&, const InvitationReply& reply) { answeredInvitations_.erase(reply.cityId); });
  onMessage<INVITATION_ANSWERED>([this](const InvitationOutcome& push) {
    if (push.result == ACCEPTS && invitingCityId_ != 0) proxy<LordCityProxy>().askCity(invitingCityId_);
    if (push.result != ACCEPTS && push.result != REFUSES) return;
    say(push.result == ACCEPTS ? 393 : 394, push.legionName);  // {}接受了副盟的邀请 / {}拒绝了副盟的邀请
  });

  onGranted<TAKE_CITY_REWARD>([this](const ResultAnswer&, const WhichCity& asked) {
    proxy<LordCityProxy>().markRewardTaken(asked.cityId);
    setRewardCount(rewardCount_ - 1);
  });
  onMessage<REWARD_COUNT_CHANGED>([this](const RewardNum& push) {
    bool isMore = push.rewardNum > rewardCount_;
    setRewardCount(push.rewardNum);
    if (isMore) proxy<LordCityProxy>().askCities();  // to learn which city the new reward is from
  });
  proxy<BattleActivityProxy>().setRewardCounter(ServerAction::LORDCITY_BATTLE,
                                                handler(this, &LordCityAffairsProxy::getCityRewardNum));

  onGranted<GET_QUALIFIED_LEGIONS>([this](const QualifyAnswer& answer) {
    isQualified_ = answer.myQualify != 0;
    qualifiedLegions_ = answer.infos;
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_QUALIFY);
  });
  MsgCenter::addEventListener(AppEvent::PROXY_LORDCITY_WAR, handler(this, [this] { askQualify(); }));

  listenForRanks<GET_PLAYER_RANKS>(Rank::PLAYERS);
  listenForRanks<GET_LEGION_RANKS>(Rank::LEGIONS);
  listenForRanks<GET_MEMBER_RANKS>(Rank::MEMBERS);
  listenForReports<GET_OWN_REPORTS>(Report::OWN);
  listenForReports<GET_ALL_REPORTS>(Report::ALL);
}

template <int Command>
void LordCityAffairsProxy::listenForRanks(Rank kind) {
  onGranted<Command>([this, kind](const RankAnswer& answer, const WhichCity& asked) {
    Ranks& ranks = ranks_[{kind, asked.cityId}];
    ranks.clear();
    for (const LordCityRankEntry& entry : answer.ranks) {
      if (entry.rank > 0) {
        ranks[entry.rank] = entry;
      } else {
        logger::error("城池排行的名次有误：{} {}", entry.rank, entry.name);
      }
    }
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITYRANK_UPDATE);
  });
}

template <int Command>
void LordCityAffairsProxy::listenForReports(Report kind) {
  onGranted<Command>([this, kind](const ReportsAnswer& answer, const WhichCity& asked) {
    auto& reports = reports_[{kind, asked.cityId}];
    reports = answer.reports;
    std::ranges::stable_sort(reports, std::greater(), &LordCityReport::time);
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITYRECORD_UPDATE);
  });
}

void LordCityAffairsProxy::initSyncData(const Message& snapshot) {
  setRewardCount(fromSnapshot<RewardSnapshot>(snapshot).cityBattleReward);
  buffs_.clear();  // if the answer to a purchase was lost with the link, the next level costs more than they say
}

// A reply that was on its way when the link broke may be lost: the player is asked once more.
void LordCityAffairsProxy::forgetRequests() {
  invitations_.merge(answeredInvitations_);
  answeredInvitations_.clear();
}

// Questions that were open when the link broke are asked again.
void LordCityAffairsProxy::afterInitSyncData(const Message&) {
  constexpr int delay = 500;  // ms, until the login has closed all popups
  TimerManager::addOnce(delay, handler(this, &LordCityAffairsProxy::repeatInvitations));
}

void LordCityAffairsProxy::repeatInvitations() const {
  for (const auto& [cityId, invitation] : invitations_) notifyInvited(cityId);
}

// The next account has its own vote and rewards.
void LordCityAffairsProxy::resetAttr() {
  votes_.clear();
  buffs_.clear();
  ranks_.clear();
  reports_.clear();
  isQualified_ = false;
  qualifiedLegions_.reset();
  viceChoice_.reset();
  invitations_.clear();
  rewardCount_ = 0;
  invitingCityId_ = 0;
}

void LordCityAffairsProxy::onRefused() {
  proxy<LordCityProxy>().askCities();  // their rewards
  for (const auto& [cityId, vote] : votes_) askVotes(cityId);
  for (const auto& [cityId, buffs] : buffs_) askBuffs(cityId);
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
  viceChoice_ = ViceChoice{cityId, host ? host->hostLegion : ""};
}

bool LordCityAffairsProxy::appointChildLegion(int cityId, int64_t legionId) {
  if (!request<INVITE_VICE_LEGION>(WhichLegion{cityId, legionId})) return false;
  invitingCityId_ = cityId;
  return true;
}

void LordCityAffairsProxy::answerInvitation(int cityId, bool accepts) {
  if (!getInvitation(cityId)) return;
  if (!requestFree<ANSWER_INVITATION>(InvitationReply{cityId, accepts ? ACCEPTS : REFUSES})) return;

  answeredInvitations_.insert(invitations_.extract(cityId));
  say(accepts ? 370099 : 370098);  // 已接受邀请 / 已拒绝邀请
}

bool LordCityAffairsProxy::takeCityReward(int cityId) { return requestFree<TAKE_CITY_REWARD>(WhichCity{cityId}); }

void LordCityAffairsProxy::setRewardCount(int num) {
  rewardCount_ = std::max(0, num);
  proxy<BattleActivityProxy>().updateRedPoint();
}

void LordCityAffairsProxy::askQualify() { query<GET_QUALIFIED_LEGIONS>(); }

void LordCityAffairsProxy::askRank(Rank kind, int cityId) {
  switch (kind) {
    case Rank::PLAYERS:
      return query<GET_PLAYER_RANKS>(WhichCity{cityId});
    case Rank::LEGIONS:
      return query<GET_LEGION_RANKS>(WhichCity{cityId});
    case Rank::MEMBERS:
      return query<GET_MEMBER_RANKS>(WhichCity{cityId});
  }
}

void LordCityAffairsProxy::askReports(Report kind, int cityId) {
  if (kind == Report::OWN) {
    query<GET_OWN_REPORTS>(WhichCity{cityId});
  } else {
    query<GET_ALL_REPORTS>(WhichCity{cityId});
  }
}
