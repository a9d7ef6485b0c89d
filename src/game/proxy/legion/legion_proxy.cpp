#include "game/proxy/legion/legion_proxy.h"

#include "game/proxy/player/role_proxy.h"

namespace {

struct LegionAnswer {
  int rs = 0;
  std::vector<LegionMemberInfo> memberInfos;
  FIELDS(rs, memberInfos)
};

}  // namespace

LegionProxy::LegionProxy() {
  onNet<220200>([this](const LegionAnswer& answer) {
    if (answer.rs != 0) return;
    members_.clear();
    for (const LegionMemberInfo& member : answer.memberInfos) members_[member.id] = member;
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_UPDATE);
  });
}
void LegionProxy::resetAttr() {
  BasicProxy::resetAttr();
  members_.clear();
}

std::vector<LegionMemberInfo> LegionProxy::getMemberInfoList(bool withPlayer) const {
  std::vector<LegionMemberInfo> all;
  const Id own = proxy<RoleProxy>().getPlayerId();
  for (const auto& [id, member] : members_)
    if (withPlayer || id != own) all.push_back(member);
  return all;
}
