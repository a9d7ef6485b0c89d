#include "game/proxy/player/skill_proxy.h"

#include "framework/look_up.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

struct Skills {
  std::vector<SkillInfo> skillInfos;
  FIELDS(skillInfos)
};
struct SkillRequest {
  int skillId = 0;
  int type = 0;  // 1: buys the books that are missing
  FIELDS(skillId, type)
};
struct Raised {
  int rs = 0;
  SkillInfo skillInfo;
  FIELDS(rs, skillInfo)
};
struct Reset {
  int rs = 0;
  std::vector<SkillInfo> skillInfo;
  FIELDS(rs, skillInfo)
};

constexpr int kAllSkills = 0;  // in place of a raised skill: all may have changed

}  // namespace

SkillProxy::SkillProxy() {
  onMessage<SKILLS_CHANGED>([this](const Skills& all) {
    if (all.skillInfos.empty()) return;
    storeSkills(all.skillInfos);
    notifyScreens(kAllSkills);
  });
  onGranted<RAISE_SKILL>([this](const Raised& answer) {
    levels_[answer.skillInfo.skillId] = answer.skillInfo.level;
    notifyScreens(answer.skillInfo.skillId);
  });
  onGranted<RESET_SKILLS>([this](const Reset& all) {
    if (all.skillInfo.empty()) return;  // the answer lacks them: after a reset the server tells all, at level 0
    storeSkills(all.skillInfo);
    say(Words::done);
    notifyScreens(kAllSkills);
  });
}

void SkillProxy::initSyncData(const Message& snapshot) { storeSkills(fromSnapshot<Skills>(snapshot).skillInfos); }
void SkillProxy::resetAttr() { levels_.clear(); }

int SkillProxy::getLevel(int skillId) const { return lookUpOrEmpty(levels_, skillId); }

void SkillProxy::storeSkills(const std::vector<SkillInfo>& skills) {
  levels_.clear();
  for (const auto& [skill, level] : skills) levels_[skill] = level;
}

void SkillProxy::notifyScreens(int raisedSkill) {
  isLevelUpSkill();  // renews the hint
  MsgCenter::sendNotification(AppEvent::PROXY_SKILL_INFO_UPDATE, raisedSkill);
}

void SkillProxy::isLevelUpSkill() {
  constexpr int levelNeeded = 6, highLevel = 10, manyBooks = 10;
  int level = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level);
  int books = proxy<ItemProxy>().getItemNumByType(BOOK);

  hasHint_ = false;
  if (!levels_.empty() && level >= levelNeeded) {
    auto levelOf = [](const auto& skill) { return skill.second; };
    auto [lowestSkill, highestSkill] = std::ranges::minmax_element(levels_, {}, levelOf);
    int lowest = lowestSkill->second;
    int highest = highestSkill->second;
    // From level 5 to level 6 a skill takes 6 books, and so on.
    const bool canRaiseLowest = lowest < level && lowest < books;
    // Once a skill has a high level, the game gives the hint only to players with many books.
    hasHint_ = canRaiseLowest && (highest < highLevel || books > manyBooks);
  }

  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ICON_EFFECT);
}

bool SkillProxy::levelUp(int skillId, bool buysBooks) { return request<RAISE_SKILL>(SkillRequest{skillId, buysBooks}); }
bool SkillProxy::resetSkills() { return request<RESET_SKILLS>(); }
