// The player's tasks.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"

struct TaskInfo {
  static constexpr int MAIN = 1;      // tableType
  static constexpr int FINISHED = 1;  // state: the reward waits
  int tableType = 0, typeId = 0, num = 0, state = 0;
  FIELDS(tableType, typeId, num, state)
};

class TaskProxy final : public BasicProxy {
 public:
  TaskProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  const std::vector<TaskInfo>& getMainTaskList() const { return mainTasks_; }
  Row getOpenMainTask() const;  // of MainMissionConfig: what the main line asks for now; none once it is done

 private:
  int redPoint() const;
  std::vector<TaskInfo> mainTasks_;
};
