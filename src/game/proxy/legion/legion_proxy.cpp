#include "game/proxy/legion/legion_proxy.h"

#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

struct LegionProxy::MineAnswer {
  int rs = 0;
  LegionMineInfo mineInfo;
  std::vector<LegionMemberInfo> memberInfos;
  FIELDS(rs, mineInfo, memberInfos)
};

LegionProxy::LegionProxy() { onGranted<220200>(&LegionProxy::onMine); }

void LegionProxy::resetAttr() {
  BasicProxy::resetAttr();
  mineInfo_ = {};
  members_.clear();
}

void LegionProxy::onMine(const MineAnswer& answer) {
  mineInfo_ = answer.mineInfo;
  members_.clear();
  for (const LegionMemberInfo& member : answer.memberInfos) members_[member.id] = member;
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_UPDATE);
}

std::vector<LegionMemberInfo> LegionProxy::getMemberInfoList(bool withPlayer) const {
  std::vector<LegionMemberInfo> all;
  const Id own = proxy<RoleProxy>().getPlayerId();
  for (const auto& [id, member] : members_)
    if (withPlayer || id != own) all.push_back(member);
  return all;
}

int LegionProxy::getMineJob() const {
  auto own = members_.find(proxy<RoleProxy>().getPlayerId());
  return own == members_.end() ? 0 : own->second.job;
}
std::string LegionProxy::getJobName(int job) const {
  constexpr int firstRank = 5, leader = 7;
  return TextWords::get(3130 + std::clamp(job, firstRank, leader));
}
