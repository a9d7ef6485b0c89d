// The way from a task to the place where it is done, and back when that has happened.
#include "framework/config_data_manager.h"
#include "game/effect_queue_manager.h"
#include "game/game_ui.h"
#include "game/guide_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/modules/war.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/say.h"
#include "game/text_words.h"

namespace {
constexpr int campaignGuide = 105;  // guideID: to the stage that finishcond1 names

bool isStillAt(const Row& task) {
  const GameUi& ui = GameUi::current();
  std::string target(task.text("jumpmodule", ""));
  if (auto to = proxy<BuildingProxy>().getBuildConfigByModuleName(target); to && !target.empty())
    target = to->moduleName;
  if (!target.empty() && target != Modules::RegionModule.name) return ui.isModuleShow(target);
  return ui.isModuleShow(Modules::RegionModule) || ui.isModuleShow(Modules::DungeonModule);
}
}  // namespace

void TaskProxy::follow(const TaskInfo& task) {
  guided_ = task;
  isGuiding_ = true;
  lead(task);
}

void TaskProxy::lead(const TaskInfo& task) {
  int guide = task.conf.num("guideID", 0);
  if (guide != 0 && guide != campaignGuide && GuideManager::trigger(guide, true)) return;
  if (guide == campaignGuide) {
    Row stage = ConfigDataManager::find(ConfigData::EventConfig, task.conf.num("finishcond1"));
    stage_ = {stage.num("chapter"), stage.num("sort")};
    ModuleJumpManager::jump(Modules::RegionModule);
    GuideManager::trigger(campaignGuide, true);
    return;
  }
  if (task.line() != TaskInfo::BRANCH) recruit_ = task;
  ModuleJumpManager::jump(std::string(task.conf.text("jumpmodule", "")), std::string(task.conf.text("reaches", "")));
}

// Asked once a task: the flag goes when the question is queued.
void TaskProxy::onProgress() {
  const TaskInfo* current = getMainTaskListByType(TaskInfo::MAIN_LINE);
  if (!isGuiding_ || !current || current->conf.num("windscontrol") == 0) return;
  if (!guided_ || guided_->typeId != current->typeId) {
    isGuiding_ = false;
    return;
  }
  if (!current->isReached()) return;
  isGuiding_ = false;
  if (std::string target(guided_->conf.text("jumpmodule", "")); !target.empty()) {
    auto to = proxy<BuildingProxy>().getBuildConfigByModuleName(target);
    if (!to) return say(356);
    // The player has left the place already.
    if (to->moduleName != Modules::RegionModule.name && !GameUi::current().isModuleShow(to->moduleName)) return;
  }
  EffectQueueManager::addEffect(EffectQueueType::MessageBox, handler(this, &TaskProxy::showFinished, guided_->conf));
}

// By the time that its turn comes, and again when he answers, the player may follow another task.
void TaskProxy::showFinished(const Row& task, const EffectTurn& turn) {
  if (!isStillAt(task)) return;
  GameUi::current().showMessageBox({.content = TextWords::get(1338, task.text("name")),
                                    .onOk = handler(this, &TaskProxy::onGoBack, task),
                                    .turn = turn});
}

// Home, where the reward waits.
void TaskProxy::onGoBack(const Row& task) {
  GameUi& ui = GameUi::current();
  const std::string home(Modules::MainSceneModule.name);
  std::string target(task.text("jumpmodule", ""));
  if (auto to = proxy<BuildingProxy>().getBuildConfigByModuleName(target); to && !target.empty())
    target = to->moduleName;
  if (target == home) {
    MsgCenter::sendNotification(AppEvent::PROXY_TASK_GUIDE, {std::string(task.text("reaches", ""))});
  } else {
    if (target.empty() || target == Modules::RegionModule.name) {
      for (std::string_view module : {Modules::RegionModule.name, Modules::DungeonModule.name})
        if (ui.isModuleShow(module)) ui.closeModule({std::string(module), true});
    } else if (ui.isModuleShow(target)) {
      ui.closeModule({target});
    }
    ui.openModule({home});
  }
}
