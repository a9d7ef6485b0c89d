// The skills of the player himself, which cost books, and whether one can be raised.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"

struct SkillInfo {
  int skillId = 0, level = 0;
  FIELDS(skillId, level)
};

namespace AppEvent {
inline constexpr ProxyEvent<int> PROXY_SKILL_INFO_UPDATE{
    "proxy_skill_info_update"};  // the command that has changed them
inline constexpr ProxyEvent<> PROXY_UPDATE_ICON_EFFECT{"proxy_update_icon_effect"};
}  // namespace AppEvent

class SkillProxy final : public BasicProxy {
 public:
  static constexpr int BOOK = 4012;  // the item

  SkillProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message&) override { isLevelUpSkill(); }
  void resetAttr() override;

  const std::vector<SkillInfo>& getSkillListData() const { return skills_; }
  int getSkillUpData() const { return raised_; }  // the skill that was raised last

  bool isEffectTip() const { return hasHint_; }
  void isLevelUpSkill();  // looks whether there is a hint to give now

  bool levelUp(int skillId, bool buysBooks);
  bool resetSkills();

 private:
  struct Skills {
    int rs = 0;
    std::vector<SkillInfo> skillInfos;
    FIELDS(rs, skillInfos)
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
  void onRaisedResp(const Raised& answer);
  void replace(const std::vector<SkillInfo>& skills, int command);

  std::vector<SkillInfo> skills_;
  int raised_ = 0;
  bool hasHint_ = false;
};
