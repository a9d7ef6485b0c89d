#include "game/proxy/world/rebels_proxy.h"

#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/war/battle_activity_proxy.h"

namespace {

struct Snapshot {
  int rebelArmyReward = 0;
  FIELDS(rebelArmyReward)
};
struct WhichReward {
  int type = 0;
  FIELDS(type)
};

}  // namespace

struct RebelsProxy::Raid {
  int rs = 0, alreadyKill = 0, canKill = 0, endTime = 0, eliteinTime = 0, headerTime = 0;
  std::vector<RebelArmyInfo> rebelArmyMobinfos, rebelArmyEliteinfos, rebelArmyHeaderinfos;
  FIELDS(rs, alreadyKill, canKill, endTime, eliteinTime, headerTime, rebelArmyMobinfos, rebelArmyEliteinfos,
         rebelArmyHeaderinfos)
};
struct RebelsProxy::Ranks {
  int rs = 0, myRank = 0, legionRank = 0;
  RebelsKills alreadyKillInfos, legionAlreadyKillInfos;
  std::vector<RebelsRankInfo> playerAankInfos, legionAankInfos;
  FIELDS(rs, myRank, legionRank, alreadyKillInfos, legionAlreadyKillInfos, playerAankInfos, legionAankInfos)
};
struct RebelsProxy::RewardTaken {
  int rs = 0;
  RebelsRank type{};
  FIELDS(rs, type)
};

RebelsProxy::RebelsProxy() {
  onGranted<GET_RAID>(&RebelsProxy::onRaid);
  onGranted<GET_RANKS>(&RebelsProxy::onRanks);
  onGranted<GET_LAST_RAID>([this](const RebelsPreWeekInfo& answer) {
    lastRaid_ = answer;
    checkRewards();
  });
  onGranted<TAKE_REWARD>(&RebelsProxy::onRewardTaken);
  onMessage<REWARD_READY>([this](const ResultAnswer&) {
    setRewardReady(true);
    MsgCenter::sendNotification(AppEvent::PROXY_REBELS_REWARD_READY);
  });

  proxy<BattleActivityProxy>().setRewardCounter(ServerAction::REBELS,
                                                handler(this, &RebelsProxy::getRankRewardRedPointCount));
}

void RebelsProxy::initSyncData(const Message& snapshot) {
  resetAttr();
  setRewardReady(fromSnapshot<Snapshot>(snapshot).rebelArmyReward == 1);
}

void RebelsProxy::resetAttr() {
  kills_ = 0;
  maxKills_ = 0;
  armies_.reset();
  rankings_ = {};
  lastRaid_.reset();
  isRewardReady_ = false;
}

bool RebelsProxy::isInActivity() const {
  const ServerActivityInfo* raid = proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::REBELS);
  return raid && raid->state == ServerActivityInfo::OPEN;
}

// ---- the raid

void RebelsProxy::onRaid(const Raid& raid) {
  if (raid.alreadyKill >= 0) kills_ = raid.alreadyKill;  // below 0: it hasn't changed
  maxKills_ = raid.canKill;
  pushRemainTime(RAID_END, raid.endTime);
  // When rebels of a higher grade appear, the raid is asked for again, to learn where they stand.
  askWhenOver(appearanceKey(REBELS_TYPE_2), raid.eliteinTime, handler(this, &RebelsProxy::askRaid));
  askWhenOver(appearanceKey(REBELS_TYPE_3), raid.headerTime, handler(this, &RebelsProxy::askRaid));
  armies_ = {{raid.rebelArmyMobinfos, raid.rebelArmyEliteinfos, raid.rebelArmyHeaderinfos}};
  MsgCenter::sendNotification(AppEvent::PROXY_REBELS_ACTIVITY_INFO);
}

RebelsProxy::Appearance RebelsProxy::getNextRebelsTypeAndAppearRemainTime() const {
  for (int type : {REBELS_TYPE_2, REBELS_TYPE_3})
    if (int64_t seconds = getRemainTime(appearanceKey(type)); seconds > 0) return {type, seconds};
  return {};
}

const std::vector<RebelArmyInfo>* RebelsProxy::getRebelsList(int type) const {
  return armies_ ? &armies_->at(size_t(std::clamp(type, REBELS_TYPE_1, REBELS_TYPE_3)) - 1) : nullptr;
}

int RebelsProxy::getAllKillNumByType(int type) const {
  const auto* armies = getRebelsList(type);
  auto isLeft = [](const RebelArmyInfo& army) { return army.state != RebelArmyInfo::DEAD; };
  return armies ? int(std::ranges::count_if(*armies, isLeft)) : 0;
}

Row RebelsProxy::kindOf(int type) {
  return ConfigDataManager::find(ConfigData::ArmyGoDesignConfig, {{"monsterType", type}});
}

// ---- ranks and rewards

void RebelsProxy::onRanks(const Ranks& ranks) {
  rankings_ = {Ranking{ranks.myRank, ranks.alreadyKillInfos, ranks.playerAankInfos},
               Ranking{ranks.legionRank, ranks.legionAlreadyKillInfos, ranks.legionAankInfos}};
  MsgCenter::sendNotification(AppEvent::PROXY_REBELS_RANK_UPDATE);
}

bool RebelsProxy::takeReward(RebelsRank rank) { return requestFree<TAKE_REWARD>(WhichReward{int(rank)}); }

void RebelsProxy::onRewardTaken(const RewardTaken& taken) {
  if (!lastRaid_) return;
  int& state = taken.type == RebelsRank::PLAYER ? lastRaid_->playerRewardState : lastRaid_->legionRewardState;
  state = RebelsPreWeekInfo::TAKEN;
  checkRewards();
}

// To be called only when the last raid is known.
void RebelsProxy::checkRewards() {
  setRewardReady(lastRaid_->playerRewardState == RebelsPreWeekInfo::READY ||
                 lastRaid_->legionRewardState == RebelsPreWeekInfo::READY);
}

void RebelsProxy::setRewardReady(bool isReady) {
  isRewardReady_ = isReady;
  proxy<BattleActivityProxy>().updateRedPoint();
  MsgCenter::sendNotification(AppEvent::PROXY_REBELS_REWARD_UPDATE);
}

std::vector<Row> RebelsProxy::getRewardDataList(RebelsRank rank) {
  Row raid = ConfigDataManager::find(ConfigData::ArmyGoActiveConfig, 1);  // the first row holds for all raids
  int rankingId = raid.num(rank == RebelsRank::PLAYER ? "personRankingId" : "legionRankingId");
  int rewardsId = ConfigDataManager::find(ConfigData::CurrentRankingConfig, rankingId).num("rankingreward");
  return ConfigDataManager::filter(ConfigData::CRankingRewardConfig, {{"rankingreward", rewardsId}});
}

int64_t RebelsProxy::getKillScoreByKillInfo(const RebelsKills& kills) {
  int64_t score = 0;
  for (const RebelsKillInfo& kill : kills) score += int64_t(kill.num) * kindOf(kill.type).num("monsterIntegral");
  return score;
}

RichLine RebelsProxy::getRichTextInfoByKillInfo(const RebelsKills& kills) {
  RichLine line;
  for (int type = REBELS_TYPE_1; type <= REBELS_TYPE_3; ++type) {
    const RebelsKillInfo* kill = lookUp(kills, type, &RebelsKillInfo::type);
    const int quality = type + 1;  // the slashes have the colour of quality 1
    if (!line.empty()) line.push_back({" / ", ColorUtils::getRichColorByQuality(1)});
    line.push_back({std::to_string(kill ? kill->num : 0), ColorUtils::getRichColorByQuality(quality)});
  }
  return line;
}
