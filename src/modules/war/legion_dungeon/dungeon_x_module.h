// The legion's own campaign: a chapter's five strongholds, which the whole legion wears down, and the boxes they leave.
#pragma once
#include "component/screen/basic_module.h"

struct LegionDungeonEventInfo;

class DungeonXModule : public BasicModule {
 public:
  DungeonXModule();
  int chapter() const { return chapter_; }
  void openSortie(const LegionDungeonEventInfo& stronghold);

 private:
  void readGround(const ExtraMsg&) override;
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void onBoxOpened();

  int chapter_ = 0;
};
