// The skills that the role has learnt, as the login told.
#pragma once
#include "game/proxy/basic_proxy.h"

struct SkillInfo {
  int skillId = 0, level = 0;
  FIELDS(skillId, level)
};

class SkillProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override {
    BasicProxy::initSyncData(snapshot);
    skills_ = fromSnapshot<Snapshot>(snapshot).skillInfos;
  }
  const std::vector<SkillInfo>& getSkillListData() const { return skills_; }

 private:
  struct Snapshot {
    std::vector<SkillInfo> skillInfos;
    FIELDS(skillInfos)
  };
  std::vector<SkillInfo> skills_;
};
