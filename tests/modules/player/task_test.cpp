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

class TaskScreenTest : public ModuleTest {
 protected:
  TaskScreenTest() : ModuleTest([](ModuleRegistry& modules) { modules.add<TaskModule>(Modules::TaskModule); }) {}
  void openWith(const std::vector<std::pair<Line, TaskInfo::State>>& tasks) {
    if (!Director::scene()) open({});
    receive(LOGIN_SNAPSHOT, world_.player.snapshot().dump());
    Json infos = Json::array();
    for (auto [line, state] : tasks) {
      infos.push_back({{"tableType", TaskInfo::MAIN},
                       {"typeId", ConfigDataManager::find(ConfigData::MainMissionConfig, {{"type", line}}).num("ID")},
                       {"state", int(state)}});
    }
    receive(190000, Json{{"rs", 0}, {"taskInfos", infos}}.dump());
    state_.openModule(Modules::TaskModule);
    passTime(1);
  }
  BasicModule& module() { return *state_.getModule(Modules::TaskModule.name); }
  template <class P>
  Node& root() {
    return module().getPanel<P>().getPanelRoot();
  }
};

TEST_F(TaskScreenTest, theStoryStandsAboveOneOtherLine) {
  const struct {
    std::vector<std::pair<Line, TaskInfo::State>> tasks;
    bool hasTop;
    int heading;  // the list's; 0: it has none
    int tab;
  } cases[] = {{{{TaskInfo::MAIN_LINE, TaskInfo::RUNNING}}, true, 0, 1301},
               {{{TaskInfo::BRANCH, TaskInfo::RUNNING}}, false, 0, 1341},
               {{{TaskInfo::MAIN_LINE, TaskInfo::RUNNING}, {TaskInfo::BRANCH, TaskInfo::RUNNING}}, true, 1341, 1301},
               {{{TaskInfo::MAIN_LINE, TaskInfo::RUNNING},
                 {TaskInfo::BRANCH, TaskInfo::RUNNING},
                 {TaskInfo::FEATS, TaskInfo::FINISHED}},
                true,
                1344,
                1301}};
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    openWith(one.tasks);
    Node& page = root<MainTaskPanel>();
    Node& second = page.find("second");
    EXPECT_EQ(page.find("top")->isVisible(), one.hasTop);
    EXPECT_EQ(second.isVisible(), one.heading != 0);
    Text& heading = second.find("titleTxt");
    if (one.heading) {
      EXPECT_EQ(heading.text(), TextWords::get(one.heading));
    }
    EXPECT_EQ(TabStrip::on(root<TaskPanel>().find("tabs")).tab(0).text(), TextWords::get(one.tab));
    state_.closeModule({Modules::TaskModule});
    passTime(0.5);
  }
}

TEST_F(TaskScreenTest, withoutThemTheExploitsAreAllThereIs) {
  openWith({});
  EXPECT_FALSE(root<MainTaskPanel>().isVisible());
  TabStrip& tabs = TabStrip::on(root<TaskPanel>().find("tabs"));
  EXPECT_EQ(tabs.selected(), 1);
  EXPECT_FALSE(tabs.tab(0).isVisible());
}

TEST_F(TaskScreenTest, aChestTellsAllTheExperienceThatItGives) {
  openWith({});
  auto& role = proxy<RoleProxy>();
  role.setRoleAttrValue(PlayerPowerDefine::POWER_level, 2);
  role.setRoleAttrValue(PlayerPowerDefine::POWER_exploitsAdd, 13);
  constexpr int ofExperience = 2;
  auto gifts = chestRewards(ConfigDataManager::find(ConfigData::ActiveMissionRewardConfig, ofExperience));
  EXPECT_EQ(gifts.back().num, 15255);  // 13500 and 13%
}

}  // namespace
