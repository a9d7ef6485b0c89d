#include "game/effect_queue_manager.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class TaskTest : public CityTest {
 protected:
  static std::vector<int> ids(const std::vector<TaskInfo>& list) {
    std::vector<int> all;
    for (const TaskInfo& task : list) all.push_back(task.typeId);
    return all;
  }
  static Json task(int family, int id, int num = 0, int state = 0, int accept = 0) {
    return {{"tableType", family}, {"typeId", id}, {"num", num}, {"state", state}, {"accept", accept}};
  }
  // Begins with a player of that level, his city and his tasks.
  static void start(const std::vector<Json>& list, int level = 30, const Json& more = Json::object()) {
    Json login{{"actorInfo", {{"attrInfos", {{{"typeid", Power::POWER_level}, {"value", level}}}}}},
               {"buildingInfos", {{{"buildingType", 1}, {"index", 1}, {"level", 10}}}}};
    login["taskList"] = more;
    login["taskList"]["taskInfos"] = list;
    receive(LOGIN_SNAPSHOT, login.dump());
  }
  static void update(const std::vector<Json>& list) { receive(190000, Json{{"rs", 0}, {"taskInfos", list}}.dump()); }
  int current(TaskInfo::Line line) const {
    const TaskInfo* task = tasks_.getMainTaskListByType(line);
    return task ? task->typeId : 0;
  }

  TaskProxy& tasks_ = proxy<TaskProxy>();
};

// Rows: 1 to 3 are the main line, 347 to 349 branches, 966 and 967 feats.
TEST_F(TaskTest, ranksTheMainTasksByLineAndState) {
  start({task(1, 348), task(1, 347, 3, 1), task(1, 966), task(1, 2), task(1, 1, 1, 1), task(1, 3, 0, 3),
         task(1, 987654)});
  EXPECT_THAT(ids(tasks_.getMainTaskList()), ElementsAre(1, 2, 347, 348, 966));
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::TASK), 2);
  update({task(1, 966, 10, 1), task(1, 349), task(1, 347, 3, 3)});  // changes are merged with the tasks that are held
  EXPECT_THAT(ids(tasks_.getMainTaskList()), ElementsAre(1, 2, 966, 348, 349));
  EXPECT_EQ(tasks_.getMainTaskList2().size(), 3u);
  EXPECT_EQ(current(TaskInfo::MAIN_LINE), 1);
  EXPECT_FALSE(tasks_.getOpenMainTask()) << "the current one is done";
  EXPECT_EQ(current(TaskInfo::BRANCH), 348);

  receive(190001, Json{{"rs", 0}, {"tableType", 1}, {"taskInfos", Json::array({task(1, 2)})}}.dump());
  EXPECT_THAT(ids(tasks_.getMainTaskList()), ElementsAre(2)) << "an answer holds them all";
  EXPECT_EQ(tasks_.getOpenMainTask().num("ID"), 2);
}

// A task for one band of rebels is done or not, and so is one for three stars. Of ten bands he reads how many are left.
TEST_F(TaskTest, countsWhatTakesSeveralTries) {
  start({task(1, 1), task(1, 3), task(1, 966, 4)});
  for (const TaskInfo& task : tasks_.getMainTaskList()) EXPECT_EQ(task.isWhole(), task.typeId != 966) << task.typeId;
}

TEST_F(TaskTest, aFinishedBranchComesBeforeAnEarlierOne) {
  start({task(1, 347), task(1, 349, 5, 1)});
  EXPECT_EQ(current(TaskInfo::BRANCH), 349);
  start({task(1, 348), task(1, 347)});
  EXPECT_EQ(current(TaskInfo::BRANCH), 347);
}

TEST_F(TaskTest, theServerCountsWhatThePlayerDoes) {
  logIn();
  ASSERT_EQ(current(TaskInfo::MAIN_LINE), 62);  // the residence stands at level 16
  int64_t experience = attribute(Power::POWER_exp);
  tasks_.takeReward(*tasks_.getMainTaskListByType(TaskInfo::MAIN_LINE));
  passTime(0.2);
  EXPECT_NE(attribute(Power::POWER_exp), experience);
  ASSERT_EQ(current(TaskInfo::MAIN_LINE), 10);  // 50 horsemen
  auto horsemen = [this] { return tasks_.getMainTaskListByType(TaskInfo::MAIN_LINE)->num; };
  EXPECT_EQ(horsemen(), 0);
  passTime(7200);  // 80 horsemen were in training
  EXPECT_EQ(horsemen(), 50);
  EXPECT_FALSE(tasks_.getOpenMainTask());
  server_.forgetSent();
  TaskInfo taken = *tasks_.getMainTaskListByType(TaskInfo::MAIN_LINE);
  tasks_.takeReward(taken);
  passTime(0.2);
  ASSERT_EQ(current(TaskInfo::MAIN_LINE), 1004);
  tasks_.takeReward(taken);  // taken twice: the client asks for the true state
  passTime(0.2);
  EXPECT_TRUE(server_.wasSent(190000, "{}"));
  bag_.useItem({1035, 1});
  passTime(0.2);
  EXPECT_FALSE(tasks_.getOpenMainTask());
}

TEST_F(TaskTest, theDaysTasks) {
  start({task(2, 111), task(2, 123), task(2, 135, 0, 0, 1), task(2, 122), task(2, 121), task(3, 203), task(3, 204, 2),
         task(3, 208, 2), task(3, 201, 1, 1), task(3, 209)},
        12, {{"dayliynum", 2}, {"dayActivityId", 3}});
  EXPECT_THAT(ids(tasks_.getDailyTaskList()), ElementsAre(135, 123, 122, 111, 121));
  EXPECT_EQ(tasks_.getDailyStatus(), TaskProxy::DailyStatus::RUNNING);
  EXPECT_THAT(ids(tasks_.getActiveTaskList()), ElementsAre(208, 204, 209, 201, 203));  // 203 opens at level 18
  receive(190002, Json{{"rs", 0}, {"type", 2}, {"dayliynum", 2}, {"taskInfos", Json::array({task(2, 135)})}}.dump());
  EXPECT_EQ(tasks_.getDailyStatus(), TaskProxy::DailyStatus::NONE);
  EXPECT_THAT(tasks_.getDailyTaskList().size(), 5u);
  update({task(2, 122, 1)});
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
  start({task(3, 203)}, 30, {{"dayActivityId", 4}, {"hasGetMaxId", 3}});
  role_.setRoleAttrValue(Power::POWER_active, 1000);
  receive(190000, R"({"rs": 0, "dayActivityId": 5, "hasGetMaxId": 4})");
  EXPECT_EQ(tasks_.getActiveID(), 5) << "no task has changed with it";
  EXPECT_TRUE(tasks_.getActiveState());
  receive(190003, R"({"rs": 0, "dayActivityId": 5, "hasGetMaxId": 5})");
  EXPECT_FALSE(tasks_.getActiveState());
}

TEST_F(TaskTest, theServerOffersFiveTasksADay) {
  logIn();
  using Action = TaskProxy::DailyAction;
  ASSERT_EQ(tasks_.getDailyTaskList().size(), 5u);
  auto change = [&](Action action, size_t which = 0) {
    tasks_.changeDaily(action, tasks_.getDailyTaskList()[which].typeId);
    passTime(0.2);
    return tasks_.getDailyStatus();
  };
  EXPECT_EQ(change(Action::ACCEPT, 2), TaskProxy::DailyStatus::RUNNING);
  change(Action::ACCEPT, 3);
  EXPECT_EQ(awaitMessage(), "请先完成或放弃已接受的任务");
  EXPECT_EQ(change(Action::FINISH), TaskProxy::DailyStatus::FINISHED);
  int64_t silver = attribute(Power::POWER_tael);
  tasks_.takeReward(tasks_.getDailyTaskList()[0]);
  passTime(0.2);
  EXPECT_EQ(tasks_.getDailyFinishNumber(), 1);
  EXPECT_GT(attribute(Power::POWER_tael), silver);
  EXPECT_EQ(tasks_.getDailyStatus(), TaskProxy::DailyStatus::NONE);

  EXPECT_GT(attribute(Power::POWER_active), 0) << "for having logged in";
  EXPECT_FALSE(tasks_.getActiveState());
  tasks_.takeActiveBox();
  EXPECT_EQ(awaitMessage(), "活跃度不足");
}

TEST_F(TaskTest, exploitsAndTheirBoxes) {
  Json done = task(4, 1, 3);
  Json open = task(4, 2);
  done["finishTimes"] = 1;
  start({done, open, task(4, 4), task(4, 10)}, 12, {{"exploitHasget", {1}}});
  role_.setRoleAttrValue(Power::POWER_exploits, 55);
  auto all = tasks_.getItemsData();
  EXPECT_EQ(all[0].conf.num("ID"), 2);
  EXPECT_EQ(all[2].conf.num("ID"), 1);
  EXPECT_EQ(all[2].state, ExploitTask::DONE);
  EXPECT_EQ(all[3].state, ExploitTask::LOCKED);
  EXPECT_EQ(tasks_.getCont2(), 1);  // chests of 25 and 50 points are reached, one is taken
  role_.setRoleAttrValue(Power::POWER_level, 11);
  EXPECT_EQ(tasks_.getCont2(), 0) << "no badge for a page that is closed";
  role_.setRoleAttrValue(Power::POWER_level, 12);
  EXPECT_TRUE(tasks_.isExploitBoxTaken(11)) << "the box in the same place, but for higher levels";
  receive(190004, R"({"rs": -3, "id": 2})");
  EXPECT_EQ(tasks_.getCont2(), 0);
  tasks_.resetCountSyncData();
  EXPECT_THAT(tasks_.getExploitHasget(), IsEmpty());
  EXPECT_EQ(tasks_.getItemsData()[0].conf.num("ID"), 1) << "open again";
}

TEST_F(TaskTest, anExploitWithoutLimitStaysOpen) {
  Json endless = task(4, 14, 3);
  endless["finishTimes"] = 5;
  start({endless}, 60);
  auto all = tasks_.getItemsData();
  auto found = std::ranges::find(all, 14, [](const ExploitTask& exploit) { return exploit.conf.num("ID"); });
  ASSERT_NE(found, all.end());
  EXPECT_TRUE(found->isEndless());
  EXPECT_EQ(found->state, ExploitTask::OPEN);
}

class TaskGuideTest : public TaskTest {
 protected:
  void SetUp() override { connect(); }  // without a link the player would be asked about that, too
  void lead(int id) {
    start({task(1, id)});
    tasks_.leadThereAndBack(*tasks_.getMainTaskListByType(TaskInfo::MAIN_LINE));
  }
};

TEST_F(TaskGuideTest, callsThePlayerBackOnce) {
  start({task(1, 61)});  // bandits on the map
  receive(340002, R"({"infos": [{"id": 1, "x": 118, "y": 43, "eventId": 15}]})");
  tasks_.leadThereAndBack(*tasks_.getMainTaskListByType(TaskInfo::MAIN_LINE));
  ASSERT_FALSE(ui_->openedModules.empty());
  EXPECT_EQ(ui_->openedModules.back().moduleName, "MapModule");
  update({task(1, 61, 0)});
  EXPECT_TRUE(ui_->boxes.empty());
  update({task(1, 61, 5, 1), task(1, 347)});
  update({task(1, 61, 5, 1)});
  passTime(1);
  ASSERT_EQ(ui_->boxes.size(), 1u);
  tasks_.leadThereAndBack(*tasks_.getMainTaskListByType(TaskInfo::BRANCH));  // the player goes on before he answers
  ui_->openModule({"TeamModule"});                                           // a screen opens over the map
  ui_->boxes.back().onOk();
  EXPECT_EQ(ui_->openedModules.back().moduleName, "MainSceneModule");
  EXPECT_THAT(ui_->shownModules, testing::Each("MainSceneModule"));
  ui_->closeMessageBox(1);
  passTime(1);
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(TaskGuideTest, leadsToTheStageOfTheCampaign) {
  lead(5);  // 1-3
  ASSERT_GE(ui_->openedModules.size(), 2u);
  EXPECT_EQ(ui_->openedModules.end()[-2].moduleName, "RegionModule");
  EXPECT_EQ(ui_->openedModules.back().moduleName, "GuideModule");  // the guide points at the stage
  EXPECT_EQ(tasks_.getGuideDungeonInfo().chapter, 101);
  EXPECT_EQ(tasks_.getGuideDungeonInfo().place, 3);
}

TEST_F(TaskGuideTest, pointsAtNoEmptyLotWhereThereIsNone) {
  Json login{{"taskList", {{"taskInfos", Json::array({task(1, 8)})}}}};  // an iron mine
  for (int lot = 8; lot <= 12; ++lot)
    login["buildingInfos"].push_back({{"buildingType", 4}, {"index", lot}, {"level", 1}});
  receive(LOGIN_SNAPSHOT, login.dump());
  tasks_.leadThereAndBack(*tasks_.getMainTaskListByType(TaskInfo::MAIN_LINE));
  EXPECT_TRUE(ui_->openedModules.empty());
  EXPECT_THAT(ui_->messages, ElementsAre(TextWords::get(356)));
}

TEST_F(TaskGuideTest, forgetsAPlayerWhoDoesSomethingElse) {
  lead(1);
  update({task(1, 1, 0, 3), task(1, 10)});
  update({task(1, 10, 50, 1)});
  passTime(1);
  EXPECT_TRUE(ui_->boxes.empty());
}

}  // namespace
