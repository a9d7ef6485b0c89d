#include "modules/city/toolbar/task_tips.h"

#include "component/screen/effects.h"
#include "component/widget/player/task_progress.h"
#include "framework/app_event.h"
#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/guide_manager.h"
#include "game/modules/world.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr float kNameGap = 4;

// Whether the player has begun the task, and needs no hint. If it asks for several fields, one that is being built is
// enough here, while TaskProxy leads him on to the next.
bool isBegun(const TaskInfo* task) {
  if (!task || task->state == TaskInfo::FINISHED) return false;

  auto isNew = [](const Building& field) { return field->level == 0 && field->levelTime > 0; };
  if (task->goal() == TaskInfo::BUILD_FIELDS)
    return std::ranges::any_of(proxy<BuildingProxy>().getAllOutdoorBuilding(), isNew);
  return TaskProxy::isUnderWay(*task);
}

}  // namespace

TaskTips::TaskTips(Node& layout) : BasicComponent(layout) {
  for (Tip& tip : tips_) tip.done.setPlaying(false);
  hint_.find<Text>("txt").setText(TextWords::get(145));  // 点击这里继续任务

  // Any touch of the screen sends these two.
  MsgCenter::addEventListener(AppEvent::UNLOCK_BEGIN_EVENT, handler(this, &TaskTips::onTouchBegan));
  MsgCenter::addEventListener(AppEvent::UNLOCK_EVENT, handler(this, &TaskTips::onTouchEnded));
  MsgCenter::addEventListener(AppEvent::SCENE_ENTER_EVENT, handler(this, &TaskTips::decideHintSoon));

  update();
  decideHintSoon();
}

// If one of the two lines has no task, the other takes its place.
void TaskTips::update() {
  for (Tip& tip : tips_) {
    const TaskInfo* task = proxy<TaskProxy>().getMainTaskListByType(tip.line);
    tip.task = task ? std::optional(*task) : std::nullopt;
    tip.root.setVisible(task != nullptr);
    if (task) drawTip(tip);
  }
  panel_.arrange();
}

void TaskTips::drawTip(Tip& tip) {
  onTap(tip.root, &TaskTips::onTaskTipsTouch, Step{tip.line, tip.task->typeId, tip.task->state});
  tip.name.setText(tip.task->conf.text("name"));
  tip.progress.setX(tip.name.x() + tip.name.width() + kNameGap);

  RichLine progress = taskProgress(*tip.task, TaskFigures::SHORT);
  progress.insert(progress.begin(), RichText("("));
  progress.emplace_back(")");
  RichLabel::on(tip.progress).setString({progress});
  tip.done.setPlaying(tip.task->isReached());
}

// ---- the hint

// When the city is entered, an interrupted guide may go on. Whether a hint is needed is known only after that.
void TaskTips::decideHintSoon() {
  setHintVisible(false);
  TimerManager::addOnce(0, handler(this, &TaskTips::updateHint));
}

void TaskTips::onTouchBegan() {
  TimerManager::remove(handler(this, &TaskTips::updateHint));
  setHintVisible(false);
}

void TaskTips::onTouchEnded() {
  constexpr int idleTime = 5000;  // ms
  TimerManager::addOnce(idleTime, handler(this, &TaskTips::updateHint));
}

bool TaskTips::needsHint() const {
  constexpr int firstLevel = 5, lastLevel = 20;
  const GameUi& ui = GameUi::current();
  int level = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level);
  bool isAtWork = isBegun(proxy<TaskProxy>().getMainTaskListByType(TaskInfo::MAIN_LINE));
  bool isBeginner = firstLevel <= level && level <= lastLevel;
  return isBeginner && !isAtWork && !ui.isStartGuide() && !ui.isModuleShow(Modules::MapModule) &&
         GuideManager::hasLink();
}

void TaskTips::updateHint() { setHintVisible(needsHint()); }

void TaskTips::checkHint() {
  if (hint_.isVisible() && !needsHint()) setHintVisible(false);
}

void TaskTips::setHintVisible(bool visible) {
  hint_.setVisible(visible);
  // The hint's hand reaches over the chat's line, which otherwise takes the taps there.
  constexpr int beforeChat = 1, behindChat = -1;
  panel_.setZ(visible ? beforeChat : behindChat);
  for (const char* effect : {"ring", "hand"}) hint_.find<Effect>(effect).setPlaying(visible);
}

void TaskTips::onTaskTipsTouch(const Step& step) {
  Tip& tip = *std::ranges::find(tips_, step.line, &Tip::line);
  const auto& task = tip.task;
  if (!task) return;

  if (task->state != TaskInfo::FINISHED) return proxy<TaskProxy>().leadThereAndBack(*task);
  if (!proxy<TaskProxy>().takeReward(*task)) return;

  Node& root = tip.root;
  Effects::playInMiddle(tip.claimEffect, root, {.once = true});
}
