#include "game/proxy/player/task_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

struct TaskSnapshot {
  struct List {
    std::vector<TaskInfo> taskInfos;
    FIELDS(taskInfos)
  };
  List taskList;
  FIELDS(taskList)
};

}  // namespace

TaskProxy::TaskProxy() { proxy<RedPointProxy>().count(RedPointType::TASK, handler(this, &TaskProxy::redPoint)); }

void TaskProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  mainTasks_ = fromSnapshot<TaskSnapshot>(snapshot).taskList.taskInfos;
  std::erase_if(mainTasks_, [](const TaskInfo& task) { return task.tableType != TaskInfo::MAIN; });
}
void TaskProxy::resetAttr() {
  BasicProxy::resetAttr();
  mainTasks_.clear();
}

Row TaskProxy::getOpenMainTask() const {
  constexpr int mainLine = 1;
  const TaskInfo* current = nullptr;
  Row mission;
  for (const TaskInfo& task : mainTasks_) {
    Row row = ConfigDataManager::find(ConfigData::MainMissionConfig, task.typeId);
    if (!row || row.num("type") != mainLine) continue;
    if (!current || row.num("showorder") < mission.num("showorder")) current = &task, mission = row;
  }
  bool isDone = current && (current->state == TaskInfo::FINISHED || current->num >= mission.num("finishcond2"));
  return isDone ? Row() : mission;
}

int TaskProxy::redPoint() const { return int(std::ranges::count(mainTasks_, TaskInfo::FINISHED, &TaskInfo::state)); }
