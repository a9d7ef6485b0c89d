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

// Whether the player has set to work on the task, and needs no hint. One field that is being built is enough, although
// TaskProxy leads him on to the next lot if the task asks for several.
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
  MsgCenter::addEventListener(AppEvent::SCENE_ENTER_EVENT, handler(this, &TaskTips::awaitGuide));

  update();
  awaitGuide();
}

// If one of the two lines has no task, the other takes its place.
void TaskTips::update() {
  for (Tip& tip : tips_) {
    const TaskInfo* task = proxy<TaskProxy>().getMainTaskListByType(tip.line);
    tip.task = task ? std::optional(*task) : std::nullopt;
    tip.root.setVisible(task != nullptr);
    if (task) draw(tip);
  }
  both_.arrange();
}

void TaskTips::draw(Tip& tip) {
  onHarmlessTap(tip.root, &TaskTips::onTaskTipsTouch, Step{tip.line, tip.task->typeId, tip.task->state});
  tip.name.setText(tip.task->conf.text("name"));
  tip.progress.setX(tip.name.x() + tip.name.width() + kNameGap);

  RichLine progress = taskProgress(*tip.task, TaskFigures::SHORT);
  progress.insert(progress.begin(), RichText("("));
  progress.emplace_back(")");
  RichLabel::on(tip.progress).setString({progress});
  tip.done.setPlaying(tip.task->isReached());
}

// ---- the hint

// A guide that was interrupted goes on when the city is entered. This is built before, behind the loading screen.
void TaskTips::awaitGuide() {
  setHint(false);
  TimerManager::addOnce(0, handler(this, &TaskTips::showHint));
}

void TaskTips::onTouchBegan() {
  TimerManager::remove(handler(this, &TaskTips::showHint));
  setHint(false);
}

void TaskTips::onTouchEnded() {
  constexpr int idle = 5000;  // ms
  TimerManager::addOnce(idle, handler(this, &TaskTips::showHint));
}

bool TaskTips::needsHint() const {
  constexpr int firstLevel = 5, lastLevel = 20;
  const GameUi& ui = GameUi::current();
  int level = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level);
  bool isAtWork = isBegun(proxy<TaskProxy>().getMainTaskListByType(TaskInfo::MAIN_LINE));
  return firstLevel <= level && level <= lastLevel && !isAtWork && !ui.isStartGuide() &&
         !ui.isModuleShow(Modules::MapModule) && GuideManager::hasLink();
}

void TaskTips::showHint() { setHint(needsHint()); }

void TaskTips::checkHint() {
  if (hint_.isVisible() && !needsHint()) setHint(false);
}

void TaskTips::setHint(bool visible) {
  hint_.setVisible(visible);
  both_.setZ(visible ? 1 : 0);  // its hand reaches over the line of the chat, which otherwise takes the taps there
  for (const char* effect : {"ring", "hand"}) hint_.find<Effect>(effect).setPlaying(visible);
}

void TaskTips::onTaskTipsTouch(const Step& step) {
  Tip& tip = *std::ranges::find(tips_, step.line, &Tip::line);
  const auto& task = tip.task;
  if (!task) return;

  if (task->state != TaskInfo::FINISHED) return proxy<TaskProxy>().follow(*task);
  if (!proxy<TaskProxy>().takeReward(*task)) return;

  Node& root = tip.root;
  Effects::play(tip.claim, root, {.once = true}).setPosition(root.width() / 2, root.height() / 2);
}
