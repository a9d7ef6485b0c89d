#include "game/modules/player.h"
#include "modules/player/bag/bag_module.h"
#include "modules/player/especial_use/especial_use_module.h"
#include "modules/player/fighting_cap/fighting_cap_module.h"
#include "modules/player/gain/gain_module.h"
#include "modules/player/head_and_pendant/head_and_pendant_module.h"
#include "modules/player/person_info/person_info_module.h"
#include "modules/player/rank/rank_module.h"
#include "modules/player/real_name/real_name_module.h"
#include "modules/player/report/report_module.h"
#include "modules/player/setting/setting_module.h"
#include "modules/player/task/task_module.h"
#include "modules/subjects.h"

void addPlayerModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<BagModule>(Modules::BagModule);
  modules.add<EspecialGoodsUseModule>(Modules::EspecialGoodsUseModule);
  modules.add<FightingCapModule>(Modules::FightingCapModule);
  modules.add<GainModule>(Modules::GainModule);
  modules.add<HeadAndPendantModule>(Modules::HeadAndPendantModule);
  modules.add<PersonInfoModule>(Modules::PersonInfoModule);
  modules.add<RankModule>(Modules::RankModule);
  modules.add<RealNameModule>(Modules::RealNameModule);
  modules.add<ReportModule>(Modules::ReportModule);
  modules.add<SettingModule>(Modules::SettingModule);
  modules.add<TaskModule>(Modules::TaskModule);
}
