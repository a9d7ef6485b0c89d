#include "game/proxy/player/task_proxy.h"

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

int TaskProxy::redPoint() const { return int(std::ranges::count(mainTasks_, TaskInfo::FINISHED, &TaskInfo::state)); }
