#include "game/proxy/player/skill_proxy.h"

#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"

namespace {

struct SkillSnapshot {
  std::vector<SkillInfo> skillInfos;
  FIELDS(skillInfos)
};
struct SkillRequest {
  int skillId = 0, type = 0;
  FIELDS(skillId, type)
};

}  // namespace

SkillProxy::SkillProxy() {
  onGranted<120000>([this](const Skills& all) { replace(all.skillInfos, 120000); });
  onNet<120001>(&SkillProxy::onRaisedResp);
  onGranted<120002>([this](const Reset& all) { replace(all.skillInfo, 120002); });
}
void SkillProxy::initSyncData(const Message& snapshot) {
  resetAttr();
  skills_ = fromSnapshot<SkillSnapshot>(snapshot).skillInfos;
}
void SkillProxy::resetAttr() {
  BasicProxy::resetAttr();
  skills_.clear();
  raised_ = 0;
}

void SkillProxy::isLevelUpSkill() {
  constexpr int levelNeeded = 6, muchLearnt = 10, manyBooks = 10;
  int level = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level);
  int books = proxy<ItemProxy>().getItemNumByType(BOOK);
  hasHint_ = false;
  if (!skills_.empty() && level >= levelNeeded) {
    auto [lowest, highest] = std::ranges::minmax(skills_, {}, &SkillInfo::level);
    hasHint_ = lowest.level < level && lowest.level < books && (highest.level < muchLearnt || books > manyBooks);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ICON_EFFECT);
}

bool SkillProxy::levelUp(int skillId, bool buysBooks) { return ask<120001>(SkillRequest{skillId, buysBooks}); }
bool SkillProxy::resetSkills() { return ask<120002>(); }

void SkillProxy::onRaisedResp(const Raised& answer) {
  if (answer.rs != 0) return;
  raised_ = answer.skillInfo.skillId;
  auto skill = std::ranges::find(skills_, raised_, &SkillInfo::skillId);
  if (skill != skills_.end())
    *skill = answer.skillInfo;
  else  // the first level of it
    skills_.insert(std::ranges::upper_bound(skills_, raised_, {}, &SkillInfo::skillId), answer.skillInfo);
  isLevelUpSkill();
  MsgCenter::sendNotification(AppEvent::PROXY_SKILL_INFO_UPDATE, 120001);
}
void SkillProxy::replace(const std::vector<SkillInfo>& skills, int command) {
  if (skills.empty()) return;
  skills_ = skills;
  std::ranges::sort(skills_, {}, &SkillInfo::skillId);
  isLevelUpSkill();
  MsgCenter::sendNotification(AppEvent::PROXY_SKILL_INFO_UPDATE, command);
}
