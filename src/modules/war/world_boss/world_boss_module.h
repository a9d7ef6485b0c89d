// The world boss runs over a battlefield, and everybody's armies after him.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/war/world_boss_proxy.h"

class WorldBossModule : public BasicModule {
 public:
  WorldBossModule();
  int activityId() const { return activityId_; }

 private:
  void readGround(const ExtraMsg&) override;
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void findActivity();
  void onActivities();

  int activityId_ = 0;
  bool isActivityOpen_ = false;
};
