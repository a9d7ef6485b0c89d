#include "game/proxy/gear/lottery_proxy.h"

#include "game/winnings.h"

namespace {

struct InfosAnswer {
  int rs = 0;
  std::vector<EquipLotterInfo> equipLotterInfos;
  FIELDS(rs, equipLotterInfos)
};
struct DrawRequest {
  int type = 0;
  FIELDS(type)
};

}  // namespace

std::vector<RewardItem> LotteryDraw::won() const {
  std::vector<RewardItem> all;
  for (int kind : equips) all.push_back({GamePowerConfig::General, kind, 1});
  return all;
}

LotteryProxy::LotteryProxy() {
  onGranted<ASK_INFOS>([this](const InfosAnswer& answer) {
    storeInfos(answer.equipLotterInfos);
    MsgCenter::sendNotification(AppEvent::PROXY_LOTTERY_INFOS_CHANGE);
  });
  onGranted<DRAW>([this](const LotteryDraw& answer) {
    storeInfos(answer.equipLotterInfos);
    showWinnings(AppEvent::PROXY_BUY_LOTTERY, answer, answer.won());
  });
}

// The countdowns to free draws have ended with the old link to the server.
void LotteryProxy::afterInitSyncData(const Message&) {
  const bool hasLookedAtDraws = getInfo(KINDS);  // the server tells of all kinds at once
  if (hasLookedAtDraws) askInfos();
}

void LotteryProxy::resetAttr() { infos_ = {}; }

const EquipLotterInfo* LotteryProxy::getInfo(int kind) const {
  const EquipLotterInfo& info = infos_.at(size_t(kind) - 1);
  return info.type == kind ? &info : nullptr;
}

void LotteryProxy::storeInfos(const std::vector<EquipLotterInfo>& infos) {
  for (const EquipLotterInfo& info : infos) {
    if (info.type < 1 || info.type > KINDS) continue;
    infos_[size_t(info.type) - 1] = info;
    const int secondsToFreeDraw = info.freeTimes > 0 ? 0 : info.time;
    pushRemainTime(key(info.type), secondsToFreeDraw, ASK_INFOS, &LotteryProxy::askInfos);
  }
}

void LotteryProxy::askInfos() { query<ASK_INFOS>(); }
bool LotteryProxy::draw(int type) { return request<DRAW>(DrawRequest{type}); }
