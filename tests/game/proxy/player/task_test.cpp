#include "game/effect_queue_manager.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/world/bandit_dungeon_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using enum TaskProxy::Command;

// Rows of MainMissionConfig, named after what they ask for: kResidence3 wants the residence at level 3. The main line:
constexpr int kFirstBandits = 1, kResidence3 = 2, kFirstStage = 3, kThirdStage = 5, kIronMine = 8, kFiftyCavalry = 10;
constexpr int kFiveBandits = 61, kResidence16 = 62, kUseItem = 1004;
// Branches in their order, and a feat.
constexpr int kIronMine3 = 347, kLumberCamp4 = 348, kQuarry5 = 349;
constexpr int kTenBandits = 966;

class TaskTest : public CityTest {
 protected:
  using enum TaskInfo::Family;
  using enum TaskInfo::State;
  using enum TaskInfo::Line;

  // `num` is how far the player has come.
  static Json task(TaskInfo::Family family, int id, int num = 0, TaskInfo::State state = RUNNING) {
    return {{"tableType", family}, {"typeId", id}, {"num", num}, {"state", state}};
  }
  // `more` are further fields of the snapshot's list of tasks.
  static void logInWithTasks(const std::vector<Json>& tasks, int level = 30, const Json& more = Json::object()) {
    Json snapshot{{"actorInfo", {{"attrInfos", attributeRecords({{Power::POWER_level, level}})}}},
                  {"buildingInfos", {{{"buildingType", BuildingTypeConfig::COMMAND}, {"index", 1}, {"level", 10}}}}};
    snapshot["taskList"] = more;
    snapshot["taskList"]["taskInfos"] = tasks;
    receive(LOGIN_SNAPSHOT, snapshot);
  }
  static void changeTasks(const std::vector<Json>& changed) {
    receive(ASK_TASKS, Json{{"rs", 0}, {"taskInfos", changed}});
  }
  static std::vector<int> idsOf(const std::vector<TaskInfo>& tasks) {
    std::vector<int> ids;
    for (const TaskInfo& task : tasks) ids.push_back(task.typeId);
    return ids;
  }
  int currentTask(TaskInfo::Line line) const {  // 0: the line has none
    const TaskInfo* task = tasks_.getMainTaskListByType(line);
    return task ? task->typeId : 0;
  }

  TaskProxy& tasks_ = proxy<TaskProxy>();
};

TEST_F(TaskTest, mainTasksStandInOrderOfLineAndState) {
  constexpr int unknown = 987654;
  logInWithTasks({task(MAIN, kLumberCamp4), task(MAIN, kIronMine3, 3, FINISHED), task(MAIN, kTenBandits),
                  task(MAIN, kResidence3), task(MAIN, kFirstBandits, 1, FINISHED), task(MAIN, kFirstStage, 0, REWARDED),
                  task(MAIN, unknown)});
  EXPECT_THAT(idsOf(tasks_.getMainTaskList()),
              ElementsAre(kFirstBandits, kResidence3, kIronMine3, kLumberCamp4, kTenBandits));
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::TASK), 2);

  changeTasks({task(MAIN, kTenBandits, 10, FINISHED), task(MAIN, kQuarry5), task(MAIN, kIronMine3, 3, REWARDED)});
  EXPECT_THAT(idsOf(tasks_.getMainTaskList()),
              ElementsAre(kFirstBandits, kResidence3, kTenBandits, kLumberCamp4, kQuarry5));
  EXPECT_EQ(tasks_.getMainTaskList2().size(), 3u);
  EXPECT_EQ(currentTask(MAIN_LINE), kFirstBandits);
  EXPECT_FALSE(tasks_.getOpenMainTask()) << "the current one is done";
  EXPECT_EQ(currentTask(BRANCH), kLumberCamp4);

  const Json left = Json::array({task(MAIN, kResidence3)});
  receive(TAKE_REWARD, Json{{"rs", 0}, {"tableType", MAIN}, {"taskInfos", left}});
  EXPECT_THAT(idsOf(tasks_.getMainTaskList()), ElementsAre(kResidence3)) << "this answer holds them all";
  EXPECT_EQ(tasks_.getOpenMainTask().num("ID"), kResidence3);
}

// A task for one band of bandits is done or not, and so is one for three stars. Of ten bands the player reads how many
// are left.
TEST_F(TaskTest, onlyWhatTakesSeveralTriesIsCounted) {
  logInWithTasks({task(MAIN, kFirstBandits), task(MAIN, kFirstStage), task(MAIN, kTenBandits, 4)});
  for (const TaskInfo& task : tasks_.getMainTaskList())
    EXPECT_EQ(task.isWhole(), task.typeId != kTenBandits) << task.typeId;
}

TEST_F(TaskTest, aFinishedBranchComesBeforeAnEarlierOne) {
  logInWithTasks({task(MAIN, kIronMine3), task(MAIN, kQuarry5, 5, FINISHED)});
  EXPECT_EQ(currentTask(BRANCH), kQuarry5);
  logInWithTasks({task(MAIN, kLumberCamp4), task(MAIN, kIronMine3)});
  EXPECT_EQ(currentTask(BRANCH), kIronMine3);
}

TEST_F(TaskTest, theServerCountsWhatThePlayerDoes) {
  logIn();
  ASSERT_EQ(currentTask(MAIN_LINE), kResidence16);
  const int64_t experienceBefore = attribute(Power::POWER_exp);
  tasks_.takeReward(*tasks_.getMainTaskListByType(MAIN_LINE));
  passTime(0.2);
  EXPECT_NE(attribute(Power::POWER_exp), experienceBefore);

  ASSERT_EQ(currentTask(MAIN_LINE), kFiftyCavalry);
  auto countCavalry = [this] { return tasks_.getMainTaskListByType(MAIN_LINE)->num; };
  EXPECT_EQ(countCavalry(), 0);
  passTime(7200);  // 80 cavalry were in training
  EXPECT_EQ(countCavalry(), 50);
  EXPECT_FALSE(tasks_.getOpenMainTask());

  server_.forgetSent();
  const TaskInfo cavalryTask = *tasks_.getMainTaskListByType(MAIN_LINE);
  tasks_.takeReward(cavalryTask);
  passTime(0.2);
  ASSERT_EQ(currentTask(MAIN_LINE), kUseItem);
  tasks_.takeReward(cavalryTask);
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(ASK_TASKS, "{}")) << "after a refusal the client asks for the true state";

  constexpr int silver = 1035;
  bag_.useItem({silver, 1});
  passTime(0.2);
  EXPECT_FALSE(tasks_.getOpenMainTask());
}

TEST_F(TaskTest, theTasksOfADayStandInOrderUntilItEnds) {
  // Rows of DayMissionConfig and of DayActiveConfig.
  constexpr int accepted = 135, threeStars = 123, twoStars = 122, oneStar = 111, alsoOneStar = 121;
  constexpr int nearlyDone = 208, begun = 204, untouched = 209, finished = 201, fromLevel18 = 203;
  Json acceptedTask = task(DAILY, accepted);
  acceptedTask["accept"] = 1;
  logInWithTasks({task(DAILY, oneStar), task(DAILY, threeStars), acceptedTask, task(DAILY, twoStars),
                  task(DAILY, alsoOneStar), task(ACTIVITY, fromLevel18), task(ACTIVITY, begun, 2),
                  task(ACTIVITY, nearlyDone, 2), task(ACTIVITY, finished, 1, FINISHED), task(ACTIVITY, untouched)},
                 12, {{"dayliynum", 2}, {"dayActivityId", 3}});
  EXPECT_THAT(idsOf(tasks_.getDailyTaskList()), ElementsAre(accepted, threeStars, twoStars, oneStar, alsoOneStar));
  EXPECT_EQ(tasks_.getDailyStatus(), TaskProxy::DailyStatus::RUNNING);
  EXPECT_THAT(idsOf(tasks_.getActiveTaskList()), ElementsAre(nearlyDone, begun, untouched, finished, fromLevel18));

  const Json givenUp = Json::array({task(DAILY, accepted)});
  receive(CHANGE_DAILY,
          Json{{"rs", 0}, {"type", TaskProxy::DailyAction::GIVE_UP}, {"dayliynum", 2}, {"taskInfos", givenUp}});
  EXPECT_EQ(tasks_.getDailyStatus(), TaskProxy::DailyStatus::NONE);
  EXPECT_THAT(tasks_.getDailyTaskList().size(), 5u);

  changeTasks({task(DAILY, twoStars, 1)});
  EXPECT_THAT(tasks_.getDailyTaskList().size(), 5u) << "progress in one of them leaves the others";

  role_.setRoleAttrValue(Power::POWER_active, 60);
  EXPECT_EQ(tasks_.getActiveID(), 3);
  EXPECT_TRUE(tasks_.getActiveState());
  tasks_.resetCountSyncData();
  EXPECT_EQ(tasks_.getActiveID(), 1) << "a new day begins with the first box";
  EXPECT_FALSE(tasks_.getActiveState());
  EXPECT_EQ(tasks_.getDailyFinishNumber(), 0);
}

TEST_F(TaskTest, theLastBoxIsTakenOnce) {
  constexpr int anyTask = 203;
  logInWithTasks({task(ACTIVITY, anyTask)}, 30, {{"dayActivityId", 4}, {"hasGetMaxId", 3}});
  role_.setRoleAttrValue(Power::POWER_active, 1000);

  receive(ASK_TASKS, R"({"rs": 0, "dayActivityId": 5, "hasGetMaxId": 4})");
  EXPECT_EQ(tasks_.getActiveID(), 5) << "no task has changed with it";
  EXPECT_TRUE(tasks_.getActiveState());

  receive(TAKE_ACTIVE_BOX, R"({"rs": 0, "dayActivityId": 5, "hasGetMaxId": 5})");
  EXPECT_FALSE(tasks_.getActiveState());
}

TEST_F(TaskTest, theServerOffersFiveTasksADay) {
  using Action = TaskProxy::DailyAction;
  using Status = TaskProxy::DailyStatus;
  logIn();
  ASSERT_EQ(tasks_.getDailyTaskList().size(), 5u);
  auto change = [this](Action action, size_t place) {
    tasks_.changeDaily(action, tasks_.getDailyTaskList()[place].typeId);
    passTime(0.2);
  };

  change(Action::ACCEPT, 2);
  EXPECT_EQ(tasks_.getDailyStatus(), Status::RUNNING);
  change(Action::ACCEPT, 3);
  EXPECT_EQ(awaitMessage(), "请先完成或放弃已接受的任务");

  constexpr size_t acceptedOne = 0;  // it comes first
  change(Action::FINISH, acceptedOne);
  EXPECT_EQ(tasks_.getDailyStatus(), Status::FINISHED);
  const int64_t silverBefore = attribute(Power::POWER_tael);
  tasks_.takeReward(tasks_.getDailyTaskList()[acceptedOne]);
  passTime(0.2);
  EXPECT_EQ(tasks_.getDailyFinishNumber(), 1);
  EXPECT_GT(attribute(Power::POWER_tael), silverBefore);
  EXPECT_EQ(tasks_.getDailyStatus(), Status::NONE);

  EXPECT_GT(attribute(Power::POWER_active), 0) << "for having logged in";
  EXPECT_FALSE(tasks_.getActiveState());
  tasks_.takeActiveBox();
  EXPECT_EQ(awaitMessage(), "活跃度不足");
}

TEST_F(TaskTest, exploitsAndTheirBoxesCountByTheDay) {
  constexpr int done = 1, open = 2, alsoOpen = 4, fromLevel25 = 10;  // rows of ActiveMissionConfig
  Json doneTask = task(EXPLOIT, done, 3);
  doneTask["finishTimes"] = 1;
  logInWithTasks({doneTask, task(EXPLOIT, open), task(EXPLOIT, alsoOpen), task(EXPLOIT, fromLevel25)}, 12,
                 {{"exploitHasget", {1}}});
  role_.setRoleAttrValue(Power::POWER_exploits, 55);

  const std::vector<ExploitTask> exploits = tasks_.getItemsData();
  EXPECT_EQ(exploits[0].conf.num("ID"), open);
  EXPECT_EQ(exploits[2].conf.num("ID"), done);
  EXPECT_EQ(exploits[2].state, ExploitTask::DONE);
  EXPECT_EQ(exploits[3].state, ExploitTask::LOCKED);

  EXPECT_EQ(tasks_.getCont2(), 1) << "the boxes for 25 and 50 points are reached, and one of them is taken";
  role_.setRoleAttrValue(Power::POWER_level, 11);
  EXPECT_EQ(tasks_.getCont2(), 0) << "no badge for a page that is closed";
  role_.setRoleAttrValue(Power::POWER_level, 12);
  EXPECT_TRUE(tasks_.isExploitBoxTaken(11)) << "the box in the same place, but for higher levels";

  constexpr int alreadyTaken = -3;
  receive(TAKE_EXPLOIT_BOX, Json{{"rs", alreadyTaken}, {"id", 2}});
  EXPECT_EQ(tasks_.getCont2(), 0);

  tasks_.resetCountSyncData();
  EXPECT_THAT(tasks_.getExploitHasget(), IsEmpty());
  EXPECT_EQ(tasks_.getItemsData()[0].conf.num("ID"), done) << "open again";
}

TEST_F(TaskTest, anExploitWithoutLimitStaysOpen) {
  constexpr int winOnTheMap = 14;
  Json endless = task(EXPLOIT, winOnTheMap, 3);
  endless["finishTimes"] = 5;
  logInWithTasks({endless}, 60);

  const std::vector<ExploitTask> exploits = tasks_.getItemsData();
  auto found =
      std::ranges::find(exploits, winOnTheMap, [](const ExploitTask& exploit) { return exploit.conf.num("ID"); });
  ASSERT_NE(found, exploits.end());
  EXPECT_TRUE(found->isEndless());
  EXPECT_EQ(found->state, ExploitTask::OPEN);
}

// ---- the way to a task, and back

class TaskGuideTest : public TaskTest {
 protected:
  void SetUp() override { connect(); }  // without a link the player would be asked about that, too

  void follow(TaskInfo::Line line) { tasks_.leadThereAndBack(*tasks_.getMainTaskListByType(line)); }
};

TEST_F(TaskGuideTest, whoHasDoneATaskIsAskedOnceToComeBack) {
  logInWithTasks({task(MAIN, kFiveBandits)});
  receive(BanditDungeonProxy::CAMPS_CHANGED, R"({"infos": [{"id": 1, "x": 118, "y": 43, "eventId": 15}]})");
  follow(MAIN_LINE);
  ASSERT_FALSE(ui_->openedModules.empty());
  EXPECT_EQ(ui_->openedModules.back().moduleName, "MapModule");

  changeTasks({task(MAIN, kFiveBandits, 0)});
  EXPECT_TRUE(ui_->boxes.empty());
  changeTasks({task(MAIN, kFiveBandits, 5, FINISHED), task(MAIN, kIronMine3)});
  changeTasks({task(MAIN, kFiveBandits, 5, FINISHED)});
  passTime(1);
  ASSERT_EQ(ui_->boxes.size(), 1u);

  follow(BRANCH);                   // the player goes on before he answers
  ui_->openModule({"TeamModule"});  // a screen opens over the map
  ui_->boxes.back().onOk();
  EXPECT_EQ(ui_->openedModules.back().moduleName, "MainSceneModule");
  EXPECT_THAT(ui_->shownModules, testing::Each("MainSceneModule"));

  ui_->closeMessageBox(1);
  passTime(1);
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(TaskGuideTest, aTaskLeadsToItsStageOfTheCampaign) {
  logInWithTasks({task(MAIN, kThirdStage)});
  follow(MAIN_LINE);

  ASSERT_GE(ui_->openedModules.size(), 2u);
  EXPECT_EQ(ui_->openedModules.end()[-2].moduleName, "RegionModule");
  EXPECT_EQ(ui_->openedModules.back().moduleName, "GuideModule");  // the guide points at the stage
  EXPECT_EQ(tasks_.getGuideDungeonInfo().chapter, 101);
  EXPECT_EQ(tasks_.getGuideDungeonInfo().place, 3);
}

TEST_F(TaskGuideTest, whereNoFieldIsEmptyNoneIsPointedAt) {
  constexpr int lumberCamp = 4;
  Json snapshot{{"taskList", {{"taskInfos", Json::array({task(MAIN, kIronMine)})}}}};
  for (int field = 8; field <= 12; ++field)
    snapshot["buildingInfos"].push_back({{"buildingType", lumberCamp}, {"index", field}, {"level", 1}});
  receive(LOGIN_SNAPSHOT, snapshot);
  follow(MAIN_LINE);

  EXPECT_TRUE(ui_->openedModules.empty());
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(356)));  // 尚未建造该建筑
}

TEST_F(TaskGuideTest, whoDoesSomethingElseIsNotAskedToComeBack) {
  logInWithTasks({task(MAIN, kThirdStage)});
  follow(MAIN_LINE);

  changeTasks({task(MAIN, kThirdStage, 0, REWARDED), task(MAIN, kFiveBandits)});
  changeTasks({task(MAIN, kFiveBandits, 5, FINISHED)});
  passTime(1);
  EXPECT_TRUE(ui_->boxes.empty());
}

}  // namespace
