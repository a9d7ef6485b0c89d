// The battle screen: plays the report that it is opened with, then shows what came of it.
#pragma once
#include <memory>

#include "component/screen/basic_module.h"
#include "game/proxy/war/battle_report.h"

class Battle;

class BattleModule final : public BasicModule {
 public:
  BattleModule();
  ~BattleModule() override;

 private:
  void readGround(const ExtraMsg& extraMsg) override;
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void rememberHeldDuringFight();
  void onBattleOver();

  std::shared_ptr<const BattleReport> report_;
  std::unique_ptr<Battle> battle_;
};
