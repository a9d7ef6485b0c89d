#include "game/proxy/player/rank_proxy.h"

#include "platform/core/clock.h"

namespace {

constexpr int kRefreshInterval = 300;              // seconds for which known rank lists will do
constexpr int kResourceOrder[] = {1, 2, 4, 3, 5};  // WorldResRankInfo::type, in the order of the screen

struct RankAnswer {
  std::vector<RankListInfo> rankListInfo;
  FIELDS(rankListInfo)
};
struct ResRankAnswer {
  std::vector<WorldResRankInfo> worldResRankInfos;
  FIELDS(worldResRankInfos)
};
struct RankSnapshot {
  std::vector<RankListInfo> rankinfos;
  std::vector<WorldResRankInfo> worldResRankInfos;
  FIELDS(rankinfos, worldResRankInfos)
};

}  // namespace

RankProxy::RankProxy() {
  onMessage<ASK_RANKS>([this](const RankAnswer& answer) { setRanks(answer.rankListInfo); });
  onMessage<ASK_RESOURCE_RANKS>([this](const ResRankAnswer& answer) { setResRanks(answer.worldResRankInfos); });
}

void RankProxy::initSyncData(const Message& snapshot) {
  auto login = fromSnapshot<RankSnapshot>(snapshot);
  // Lists that the snapshot leaves out stay unknown: screens ask for them.
  if (!login.rankinfos.empty()) setRanks(std::move(login.rankinfos));
  if (!login.worldResRankInfos.empty()) setResRanks(std::move(login.worldResRankInfos));
}

void RankProxy::resetAttr() {
  ranks_.reset();
  resRanks_.reset();
  lastRefreshTime_ = 0;
}

void RankProxy::askForRanks() {
  if (Clock::now() - lastRefreshTime_ > kRefreshInterval) query<ASK_RANKS>();
}

const RankListInfo* RankProxy::getRankList(int typeId) { return ranks_ ? &(*ranks_)[typeId] : nullptr; }

void RankProxy::setRanks(std::vector<RankListInfo> lists) {
  if (!ranks_) ranks_.emplace();
  for (RankListInfo& list : lists) (*ranks_)[list.typeId] = std::move(list);
  lastRefreshTime_ = Clock::now();
  MsgCenter::sendNotification(AppEvent::PROXY_RANK_INFO_UPDATE);
}

void RankProxy::setResRanks(std::vector<WorldResRankInfo> points) {
  resRanks_.emplace();
  std::ranges::stable_sort(points, std::greater(), &WorldResRankInfo::lv);
  for (int type : kResourceOrder) {
    for (const WorldResRankInfo& point : points)
      if (point.type == type && !point.rankPlayerInfos.empty()) resRanks_->push_back(point);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_RESRANK_INFO_UPDATE);
}
