#include "game/subcontract.h"

#include <algorithm>

#include <fmt/core.h>

#include "game/game_config.h"
#include "game/version_manager.h"
#include "platform/core/key_value_store.h"
#include "platform/core/until_restart.h"

namespace {

constexpr int kNeverInstalled = -100, kRemoved = -1000;  // both mean that the module isn't installed

struct State {
  std::vector<Subcontract::Package> packages{
      {"LegionModule",
       {"LegionWelfareModule", "LegionSceneModule", "LegionScienceTechModule", "LegionApplyModule", "LegionModule",
        "LegionHallModule", "LegionShopModule", "LegionAdviceModule", "LegionHelpModule", "LegionCombatCenterModule",
        "DungeonXModule", "LegionTaskModule"}},
      {"PartsModule", {"PartsModule", "PartsWarehouseModule", "PartsStrengthenModule"}},
      {"ConsigliereModule", {"ConsigliereModule", "ConsigliereImgModule", "ConsigliereRecruitModule", "ConsortModule"}},
      {"ActivityCenterModule",
       {"ActivityCenterModule", "PullBarActivityModule", "GeneralAndSoldierModule", "ChargeShareModule",
        "RedPacketModule", "VipBoxModule", "PartsGodModule", "VipRebateModule", "DayTurntableModule",
        "EmperorAwardModule", "EmperorCityModule", "EmperorReportModule", "LegionRichModule", "LuckTurntableModule",
        "ChangeLuckModule", "RichPowerfulVillageModule"}},
      {"SettingModule", {"SettingModule", "BigStationModule"}},
      {"HeroModule", {"HeroPokedexModule"}},
      {"WarlordsModule", {"WarlordsModule", "WarlordsFieldModule", "WarlordsRankModule"}},
      {"HeroTreaModule", {"HeroTreaPutModule", "HeroTreaTrainModule", "HeroTreaWarehouseModule"}},
      {"LordCityModule", {"LordCityModule", "LordCityRankModule", "LordCityRecordModule", "WorldBossModule"}},
      {"ProvincialExamModule", {"ProvincialExamModule", "PalaceExamModule"}},
      {"SpringSquibModule", {"SpringSquibModule", "SmashEggModule", "ActivityShopModule", "CollectBlessModule"}},
      {"CookingWineModule", {"CookingWineModule", "DayRechargeModule", "MartialTeachModule"}},
      {"RebelsModule", {"RebelsModule"}},
      {"BroadSealModule", {"BroadSealModule"}},
      {"JingJueCityModule", {"JingJueCityModule"}},
      {"LionTurntableModule", {"LionTurntableModule", "RechargeRebateModule"}},
      {"GiftBagModule", {"GiftBagModule"}},
      {"MilitaryModule", {"MilitaryModule"}},
      {"WorldHelpModule", {"WorldHelpModule"}},
  };
};
UntilRestart<State> state;

}  // namespace

Subcontract::Package* Subcontract::packageOf(std::string_view module) {
  for (Package& package : state->packages)
    if (std::ranges::find(package.modules, module) != package.modules.end()) return &package;
  return nullptr;
}

int Subcontract::getVersion(std::string_view moduleName, std::optional<std::string_view> prefix) {
  return int(KeyValueStore::versions().getInteger(getLocalKey(moduleName, prefix), kNeverInstalled));
}

void Subcontract::setVersion(std::string_view moduleName, int version) {
  KeyValueStore::versions().setInteger(getLocalKey(moduleName), version);
}

void Subcontract::removeAllSubcontract(std::optional<std::string_view> prefix) {
  for (Package& package : state->packages) {
    for (std::string_view module : package.modules) KeyValueStore::versions().remove(getLocalKey(module, prefix));
    KeyValueStore::versions().setInteger(getLocalKey(package.moduleName, prefix), kRemoved);
    package.finish = false;
  }
}

bool Subcontract::areAnnounced(std::string_view prefix) {
  auto isAnnounced = [prefix](std::string_view name) {
    int version = getVersion(name, prefix);
    auto announced = VersionManager::getModuleVersionInfo(name);
    return version == kNeverInstalled || version == kRemoved || (announced && version <= announced->version);
  };
  return std::ranges::all_of(state->packages, [&](const Package& package) {
    return isAnnounced(package.moduleName) && std::ranges::all_of(package.modules, isAnnounced);
  });
}

std::string Subcontract::getLocalKey(std::string_view moduleName, std::optional<std::string_view> prefix) {
  std::string_view own = GameConfig::run().isPre ? "pre" : "";
  return fmt::format("{}{}{}", prefix.value_or(own), moduleName, GameConfig::build().mainVersion);
}
