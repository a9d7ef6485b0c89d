// The skills of the player himself, which cost books, and whether one can be raised.
#pragma once
#include "game/proxy/basic_proxy.h"

struct SkillInfo {
  int skillId = 0, level = 0;
  FIELDS(skillId, level)
};

namespace AppEvent {
inline constexpr Event<int> PROXY_SKILL_INFO_UPDATE;  // the skill that was raised; 0: all may have changed
inline constexpr Event<> PROXY_UPDATE_ICON_EFFECT;    // isEffectTip() may say something else now
}  // namespace AppEvent

class SkillProxy final : public BasicProxy {
 public:
  static constexpr int BOOK = 4012;  // the item

  SkillProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message&) override { isLevelUpSkill(); }
  void resetAttr() override;

  const std::map<int, int>& getSkillListData() const { return levels_; }  // by skill
  int getLevel(int skillId) const;                                        // 0: not learnt

  bool isEffectTip() const { return hasHint_; }  // whether screens hint that the player can raise a skill
  void isLevelUpSkill();                         // renews the hint after a change of levels or books

  bool levelUp(int skillId, bool buysBooks);
  bool resetSkills();

  // What the server is asked, and what it tells by itself.
  enum Command { SKILLS_CHANGED = 120000, RAISE_SKILL = 120001, RESET_SKILLS = 120002 };

 private:
  void storeSkills(const std::vector<SkillInfo>& skills);
  void notifyScreens(int raisedSkill);  // 0: all may have changed

  std::map<int, int> levels_;
  bool hasHint_ = false;
};
