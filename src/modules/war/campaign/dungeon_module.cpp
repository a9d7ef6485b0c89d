#include "modules/war/campaign/dungeon_module.h"

#include "framework/config_data_manager.h"
#include "game/audio_manager.h"
#include "game/modules/city.h"
#include "game/modules/world.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "modules/war/campaign/dungeon_map_panel.h"
#include "modules/war/campaign/stage_panels.h"

DungeonModule::DungeonModule() {
  showActionType = ModuleShowType::Animation;
  panels<DungeonMapPanel, DungeonCityInfoPanel, DungeonCityPanel, DungeonRewardPanel>();
  listen(AppEvent::PROXY_BATTLE_REFUSED, &DungeonModule::onRefused);
}

Row DungeonModule::dungeon() {
  auto [type, id] = proxy<DungeonProxy>().getCurrType();
  return ConfigDataManager::find(isChapter() ? ConfigData::ChapterConfig : ConfigData::AdventureConfig, id);
}

void DungeonModule::onOpenModule(const ExtraMsg&) {
  const auto& chapters = proxy<DungeonProxy>().getDungeonListInfo().dungeoInfos;
  if (!dungeon() && !chapters.empty())  // opened by its bare name
    proxy<DungeonProxy>().setCurrType(chapters.front().id, DungeonTarget::CHAPTER);
  int id = proxy<DungeonProxy>().getCurrType().id;
  if (!proxy<DungeonProxy>().getDungeonById(id)) proxy<DungeonProxy>().getDungeon(id);
  AudioManager::playDungeonMusic();
}

void DungeonModule::onHideModule() {
  getPanel<DungeonMapPanel>().leave();
  getPanel<DungeonCityPanel>().hideAtOnce();
  const GameUi& ui = GameUi::current();
  if (ui.isModuleShow(Modules::MainSceneModule))
    AudioManager::playSceneMusic();
  else if (ui.isModuleShow(Modules::MapModule))
    AudioManager::playWorldMusic();
}

// The attack on the map keeps every finger off until the battle covers it.
void DungeonModule::onRefused() { GameUi::current().setMask(false); }

void DungeonModule::openSortie(const CampaignStage& stage) {
  showInstead<DungeonCityPanel>(getPanel<DungeonMapPanel>(), stage);
}
