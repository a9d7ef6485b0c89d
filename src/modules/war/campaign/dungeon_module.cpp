#include "modules/war/campaign/dungeon_module.h"

#include "framework/config_data_manager.h"
#include "game/audio_manager.h"
#include "game/modules/city.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "modules/war/campaign/dungeon_map_panel.h"
#include "modules/war/campaign/stage_panels.h"

DungeonModule::DungeonModule() {
  showActionType = ModuleShowType::Animation;
  addPanels<DungeonMapPanel, DungeonCityInfoPanel, DungeonCityPanel, DungeonRewardPanel>();
}

Row DungeonModule::dungeon() const {
  return ConfigDataManager::find(target_.isChapter() ? ConfigData::ChapterConfig : ConfigData::AdventureConfig,
                                 target_.id);
}

int DungeonModule::ground() const { return std::max(1, dungeon().num("bgicon")); }

const DungeonDetailInfo* DungeonModule::details() const { return proxy<DungeonProxy>().getDungeonById(target_.id); }

std::vector<StarBox> DungeonModule::starBoxes() const {
  Row row = dungeon();
  const DungeonDetailInfo* info = details();
  std::vector<StarBox> allBoxes;

  for (const char* column : {"starOne", "starTwo", "starThree"}) {
    StarBox box{.number = int(allBoxes.size()) + 1, .neededStars = row.num(column)};
    box.rewards = row.cells<int>("rewardId" + std::to_string(box.number));
    if (info && std::ranges::find(info->boxes, box.number) != info->boxes.end()) {
      box.state = StarBox::FULL;
    } else if (info && info->star >= box.neededStars) {
      box.state = StarBox::TAKEN;
    }
    allBoxes.push_back(box);
  }
  return allBoxes;
}

void DungeonModule::readGround(const ExtraMsg& extraMsg) {
  chooseTarget(extraMsg);
  StageMap::loadGround(ground());
}

// Opened by its bare name, the module shows the campaign that it showed last, or else the newest chapter.
void DungeonModule::chooseTarget(const ExtraMsg& extraMsg) {
  if (const DungeonTarget* asked = extraMsg.get(Modules::DungeonModule)) {
    target_ = *asked;
  } else if (!dungeon()) {
    target_ = {DungeonTarget::CHAPTER, proxy<DungeonProxy>().getNewestChapter()};
  }
}

void DungeonModule::onOpenModule(const ExtraMsg& extraMsg) {
  chooseTarget(extraMsg);  // anew: a module that is open already begins with another campaign
  AudioManager::playDungeonMusic();
}

// Asked for another campaign, the module begins anew; for the same one, it stays as the player left it.
void DungeonModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  const DungeonTarget* asked = extraMsg.get(Modules::DungeonModule);
  if (!asked || *asked == target_) return showAskedPanel(extraMsg);
  getPanel<DungeonMapPanel>().leave();
  BasicModule::onOpenedAgain(extraMsg);
}

void DungeonModule::onHideModule() {
  getPanel<DungeonMapPanel>().leave();
  const GameUi& ui = GameUi::current();
  if (ui.isModuleShow(Modules::MainSceneModule)) {
    AudioManager::playSceneMusic();
  } else if (ui.isModuleShow(Modules::MapModule)) {
    AudioManager::playWorldMusic();
  }
}

void DungeonModule::openSortie(const CampaignStage& stage, bool sweeps) {
  showInstead<DungeonCityPanel>(getPanel<DungeonMapPanel>(), stage, sweeps);
}
