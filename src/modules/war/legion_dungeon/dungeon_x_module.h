// The legion's own campaign: a chapter's five strongholds, which the whole legion wears down, and the boxes they leave.
// DungeonXProxy knows which chapter (setCurChapterID).
#pragma once
#include "component/screen/basic_module.h"

struct LegionDungeonEventInfo;

class DungeonXModule : public BasicModule {
 public:
  DungeonXModule();
  void openSortie(const LegionDungeonEventInfo& stronghold);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onBox();
};
