// The way from a task to the place where it is done, and back when that has happened.
#include <fmt/core.h>

#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/effect_queue_manager.h"
#include "game/game_ui.h"
#include "game/guide_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/war.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/say.h"
#include "game/screen_ways.h"
#include "game/text_words.h"
#include "game/way_home.h"

namespace {
constexpr int kCampaignGuide = 105;  // the guideID that leads to the stage of the campaign that finishcond1 names

// The screen to which the task leads; none if the screen belongs to a building that the city lacks. Tasks that name no
// screen ask for stages of the campaign, which needs no building: RegionModule shows its chapters, DungeonModule the
// stages of a chapter.
std::optional<std::string> screenOf(const Row& task) {
  std::string screen(task.text("jumpmodule", Modules::RegionModule.name));
  auto target = proxy<BuildingProxy>().getBuildConfigByModuleName(screen);
  return target ? std::optional(target->moduleName) : std::nullopt;
}

bool isStillAt(const Row& task) {
  const GameUi& ui = GameUi::current();
  auto screen = screenOf(task);
  bool isCampaign = screen == Modules::RegionModule.name && ui.isModuleShow(Modules::DungeonModule);
  return screen && (isCampaign || ui.isModuleShow(*screen));
}
}  // namespace

void TaskProxy::leadThereAndBack(const TaskInfo& task) {
  followedTask_ = task;
  isGuiding_ = true;
  leadTo(task);
}

bool TaskProxy::isUnderWay(const TaskInfo& task) {
  if (task.state == TaskInfo::FINISHED) return false;
  const auto& city = proxy<BuildingProxy>();
  const int wantedType = task.conf.num("finishcond1");  // of buildings, or of soldiers
  if (task.goal() == TaskInfo::BUILD) {
    return std::ranges::any_of(city.getOneTypeBuildingInfo(wantedType),
                               [](const auto& building) { return building->levelTime > 0; });
  }
  if (task.goal() != TaskInfo::TRAIN_SOLDIERS) return false;

  int soldiers = task.num;  // those who are trained already, then also those in the making
  for (const Building& barracks : city.getOneTypeBuildingInfo(BuildingTypeConfig::BARRACK)) {
    for (const ProductionInfo& order : barracks->productionInfos)
      if (order.typeid_ == wantedType) soldiers += order.num;
  }
  return soldiers >= task.target();
}

void TaskProxy::leadTo(const TaskInfo& task) {
  leadingTask_ = task;
  const bool isBegun = isUnderWay(task);

  // In the barracks the player can speed his soldiers up, instead of paying for more of them.
  if (isBegun && task.goal() == TaskInfo::TRAIN_SOLDIERS) {
    for (const Building& barracks : proxy<BuildingProxy>().getOneTypeBuildingInfo(BuildingTypeConfig::BARRACK)) {
      if (std::ranges::count(barracks->productionInfos, task.conf.num("finishcond1"), &ProductionInfo::typeid_) > 0)
        return void(ModuleJumpManager::jump(fmt::format("BarrackModule9_{}", barracks->index), "RecruitingPanel"));
    }
  }

  // A guide is of no use while what it shows is under way already, or if it leads to a free lot and there is none.
  const bool isUseless = isBegun || ModuleJumpManager::lacksLot(std::string(task.conf.text("jumpmodule", "")));
  const int guide = isUseless ? 0 : task.conf.num("guideID", 0);

  if (guide == kCampaignGuide) {
    Row stage = ConfigDataManager::find(ConfigData::EventConfig, task.conf.num("finishcond1"));
    guidedStage_ = {stage.num("chapter"), stage.num("sort")};
    ModuleJumpManager::jump(Modules::RegionModule);
  }
  bool isGuided = false;
  if (guide != 0) isGuided = GuideManager::trigger(guide, GuideManager::IfSeen::REPEAT);
  if (!isGuided && guide != kCampaignGuide) ScreenWays::toTask(task.conf);
}

// The player is asked once for each task: isGuiding_ ends when the question is queued.
void TaskProxy::onProgress() {
  const TaskInfo* current = getMainTaskListByType(TaskInfo::MAIN_LINE);
  const bool mayAsk = current && current->conf.num("windscontrol") != 0;
  if (!isGuiding_ || !mayAsk) return;

  if (!followedTask_ || followedTask_->typeId != current->typeId) {
    isGuiding_ = false;
    return;
  }
  if (!current->isReached()) return;

  isGuiding_ = false;
  // The player may have pulled the task's building down since.
  if (!screenOf(followedTask_->conf)) return say(356);  // 尚未建造该建筑
  EffectQueueManager::addEffect(EffectQueueType::MessageBox,
                                handler(this, &TaskProxy::askToGoHome, followedTask_->conf));
}

// By the time that the question's turn comes, the player may follow another task.
void TaskProxy::askToGoHome(const Row& task, const EffectTurn& turn) {
  if (!isStillAt(task)) return;
  // 任务“{}”已完成，是否返回主城领取奖励？
  GameUi::current().showMessageBox({.content = TextWords::get(1338, task.text("name")),
                                    .onOk = handler(&goHome),  // where the reward waits
                                    .effectTurn = turn});
}
