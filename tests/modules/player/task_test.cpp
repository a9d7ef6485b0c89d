// What the task screen shows first, depending on which lines have tasks.
#include "component/widget/tab_strip.h"
#include "framework/config_data_manager.h"
#include "game/modules/player.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "modules/module_test.h"
#include "modules/player/task/main_task_panel.h"
#include "modules/player/task/task_module.h"
#include "modules/player/task/task_rewards.h"

namespace {

using Line = TaskInfo::Line;

// Headings, as TextWords numbers them.
constexpr int kMainTasks = 1301, kBranches = 1341, kFeats = 1344;

class TaskScreenTest : public ModuleTest {
 protected:
  enum Tab { MAIN_TAB, EXPLOITS_TAB };

  // Opens the screen of a player who has a task of each of these lines.
  void openWithTasks(const std::vector<std::pair<Line, TaskInfo::State>>& tasks) {
    if (!Director::scene()) open({});
    receive(LOGIN_SNAPSHOT, world_.player.snapshot());  // ends the tasks that were told before
    Json infos = Json::array();
    for (auto [line, state] : tasks) {
      infos.push_back({{"tableType", TaskInfo::MAIN},
                       {"typeId", ConfigDataManager::find(ConfigData::MainMissionConfig, {{"type", line}}).num("ID")},
                       {"state", int(state)}});
    }
    receive(TaskProxy::ASK_TASKS, Json{{"rs", 0}, {"taskInfos", infos}});

    state_.openModule(Modules::TaskModule);
    passTime(1);
  }
  template <class P>
  Node& rootOf() {
    return screen(Modules::TaskModule).getPanel<P>().getPanelRoot();
  }
  TabStrip& tabs() { return TabStrip::on(rootOf<TaskPanel>().find("tabs")); }
};

TEST_F(TaskScreenTest, theMainTaskStandsAboveTheTasksOfOneOtherLine) {
  constexpr int none = 0;
  const struct {
    std::vector<std::pair<Line, TaskInfo::State>> tasks;
    bool hasTaskAboveList;
    int listHeading;
    int tabTitle;
  } cases[] = {
      {{{TaskInfo::MAIN_LINE, TaskInfo::RUNNING}}, true, none, kMainTasks},
      {{{TaskInfo::BRANCH, TaskInfo::RUNNING}}, false, none, kBranches},
      {{{TaskInfo::MAIN_LINE, TaskInfo::RUNNING}, {TaskInfo::BRANCH, TaskInfo::RUNNING}}, true, kBranches, kMainTasks},
      {{{TaskInfo::MAIN_LINE, TaskInfo::RUNNING},
        {TaskInfo::BRANCH, TaskInfo::RUNNING},
        {TaskInfo::FEATS, TaskInfo::FINISHED}},
       true,
       kFeats,
       kMainTasks}};
  for (const auto& one : cases) {
    SCOPED_TRACE("case " + std::to_string(&one - cases));
    openWithTasks(one.tasks);
    Node& page = rootOf<MainTaskPanel>();
    EXPECT_EQ(page.find("top")->isVisible(), one.hasTaskAboveList);
    EXPECT_EQ(page.find("second")->isVisible(), one.listHeading != none);
    if (one.listHeading != none) {
      EXPECT_EQ(textOf(page, "second/titleTxt"), TextWords::get(one.listHeading));
    }
    EXPECT_EQ(tabs().tab(MAIN_TAB).text(), TextWords::get(one.tabTitle));

    state_.closeModule(Modules::TaskModule);
    passTime(0.5);
  }
}

TEST_F(TaskScreenTest, withoutMainTasksTheScreenBeginsWithTheExploits) {
  openWithTasks({});
  EXPECT_FALSE(rootOf<MainTaskPanel>().isVisible());
  EXPECT_EQ(tabs().selected(), EXPLOITS_TAB);
  EXPECT_FALSE(tabs().tab(MAIN_TAB).isVisible());
}

TEST_F(TaskScreenTest, aChestTellsAllTheExperienceThatItGives) {
  openWithTasks({});
  auto& role = proxy<RoleProxy>();
  role.setRoleAttrValue(PlayerPowerDefine::POWER_level, 2);
  role.setRoleAttrValue(PlayerPowerDefine::POWER_exploitsAdd, 13);

  constexpr int withExperience = 2;
  const auto rewards = chestRewards(ConfigDataManager::find(ConfigData::ActiveMissionRewardConfig, withExperience));
  EXPECT_EQ(rewards.back().num, 15255);  // 13500 and 13%
}

}  // namespace
