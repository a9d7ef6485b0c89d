#include "game/proxy/legion/legion_task_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/legion/legion_proxy.h"
#include "platform/core/clock.h"

LegionTaskProxy::LegionTaskProxy() {
  struct Tasks {
    int rs = 0;
    LegionTaskInfo info;
    FIELDS(rs, info)
  };
  struct News {
    int rs = 0;
    std::vector<LegionNewsInfo> stinfos;
    FIELDS(rs, stinfos)
  };

  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, &LegionTaskProxy::resetAttr));
  onGranted<GET_TASKS>([this](const Tasks& answer) { onTasks(answer.info); });
  onGranted<GET_NEWS>([this](const News& answer) {
    news_ = answer.stinfos;
    std::ranges::stable_sort(*news_, std::greater(), &LegionNewsInfo::time);
    MsgCenter::sendNotification(AppEvent::PROXY_LEGION_ADVICE_INFO_UPDATE);
  });
}

void LegionTaskProxy::initSyncData(const Message& snapshot) {
  struct TaskSnapshot {
    std::optional<LegionTaskInfo> legionTask;
    FIELDS(legionTask)
  };
  tasks_ = fromSnapshot<TaskSnapshot>(snapshot).legionTask;
  tasksTime_.reset();  // the snapshot may leave out the tasks, so the next visit asks for them
}

void LegionTaskProxy::resetAttr() {
  tasks_.reset();
  tasksTime_.reset();
  news_.reset();
}

void LegionTaskProxy::resetCountSyncData() {
  if (proxy<RoleProxy>().hasLegion()) askTasks();
}

int LegionTaskProxy::getOpenLevel() {
  return ConfigDataManager::find(ConfigData::MiscellanyConfig, 1).num("legionTaskOpenLv");
}

void LegionTaskProxy::askTasksIfOld() const {
  if (!tasksTime_ || Clock::seconds() - *tasksTime_ > refreshTime) askTasks();
}

// The server leaves the tasks out when only the figures have changed.
void LegionTaskProxy::onTasks(const LegionTaskInfo& info) {
  tasksTime_ = Clock::seconds();
  std::vector<LegionTaskEntry> knownTasks = tasks_ ? std::move(tasks_->taskList) : std::vector<LegionTaskEntry>();
  tasks_ = info;
  if (info.taskList.empty()) tasks_->taskList = std::move(knownTasks);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_TASKINFO_UPDATE);
}

std::optional<std::vector<LegionNewsInfo>> LegionTaskProxy::getNews(LegionNewsInfo::Kind kind) const {
  auto ofKind = news_;
  if (ofKind) std::erase_if(*ofKind, [kind](const LegionNewsInfo& news) { return news.bigtype != kind; });
  return ofKind;
}
