// The screens of the buildings that produce.
#include "component/screen/tap.h"
#include "game/modules/city.h"
#include "game/proxy/player/task_proxy.h"
#include "game/text_words.h"
#include "modules/city/barrack/recruiting_panel.h"
#include "modules/module_test.h"
#include "platform/scene/touch.h"

namespace {

constexpr BuildingPos kBarracks{BuildingTypeConfig::BARRACK, 2};
constexpr BuildingPos kDrillGround{BuildingTypeConfig::REFORM, 4};
constexpr BuildingPos kAcademy{BuildingTypeConfig::SCIENCE, 12};

constexpr int kTrainCavalry = 10, kResearchInfantryArmour = 41;  // rows of MainMissionConfig

constexpr Vec2 kMiddle{320, 160};            // of the wheel with the four arms
constexpr double kQuick = 0.1, kSlow = 0.6;  // seconds that a finger takes on it

class ProductionScreenTest : public ModuleTest {
 protected:
  void openRecruiting(BuildingPos building) { openPanel(Modules::BarrackModule, building, "BarrackRecruitPanel"); }
  void openResearch() { openPanel(Modules::ScienceMuseumModule, kAcademy, "ScienceResearchPanel"); }
  // Opens the screen anew, also if it is open already. From then on, widget() looks in this panel.
  void openPanel(ModuleName<BuildingPos> screen, BuildingPos building, const std::string& panel) {
    module_ = screen.name;
    panel_ = panel;
    if (state_.isModuleShow(screen.name)) {
      state_.closeModule({std::string(screen.name)});
      passTime(1);
    }
    state_.openModule(screen, building, panel);
    passTime(1);
  }

  Node& widget(std::string_view path) { return state_.getModule(module_)->getPanel(panel_)->getPanelRoot().find(path); }
  std::string soldiersInFront() { return textOf(widget("army/info/nameTxt")); }

  void dragWheel(Vec2 from, float distance, double seconds) {
    Node& wheel = widget("army/stage/wheel");
    const Vec2 to = from + Vec2{distance, 0};
    Touch::began(0, wheel.toWorld(from));
    passTime(seconds);
    Touch::moved(0, wheel.toWorld(to));
    Touch::ended(0, wheel.toWorld(to));
    passTime(0.02);
  }

  // The server tells the current main task, as it does when the reward of the one before is taken.
  static void receiveMainTask(int task) {
    const Json info{{"tableType", TaskInfo::MAIN}, {"typeId", task}};
    receive(TaskProxy::TAKE_REWARD, Json{{"rs", 0}, {"tableType", TaskInfo::MAIN}, {"taskInfos", Json::array({info})}});
  }

  std::string_view module_;
  std::string panel_;
};

TEST_F(ProductionScreenTest, aFingerTurnsTheWheelToTheNearestArm) {
  open({});
  openRecruiting(kBarracks);
  EXPECT_EQ(soldiersInFront(), "刀兵");

  constexpr Vec2 leftEdge{40, 160}, left{100, 160}, right{600, 160};
  const struct {
    Vec2 from;
    float distance;  // to the right
    double seconds;
    const char* soldiers;  // in front afterwards
  } gestures[] = {
      // A flick goes on by one arm.
      {kMiddle, -40, kQuick, "骑兵"},
      {kMiddle, 40, kQuick, "刀兵"},
      {kMiddle, 40, kQuick, "弓兵"},
      {kMiddle, -40, kQuick, "刀兵"},
      // A tap beside the middle fetches the neighbour.
      {kMiddle, 4, kQuick, "刀兵"},
      {right, 0, kQuick, "骑兵"},
      {leftEdge, 0, kQuick, "刀兵"},
      // A slow finger turns the wheel, which then goes to the nearest arm.
      {right, 0, kSlow, "刀兵"},
      {left, 230, kSlow, "弓兵"},
      {right, -230, kSlow, "刀兵"},
      {left, 460, kSlow, "弓兵"},
      {right, -150, kSlow, "弓兵"},
  };
  for (const auto& [from, distance, seconds, soldiers] : gestures) {
    dragWheel(from, distance, seconds);
    EXPECT_EQ(soldiersInFront(), soldiers) << distance << " in " << seconds;
  }
}

TEST_F(ProductionScreenTest, aLockedGradeCanOnlyBeLookedAtAndTheChoiceIsRemembered) {
  open({});
  openRecruiting(kBarracks);
  EXPECT_EQ(textOf(widget("army/countTxt")), TextWords::get(806, 100));  // 数量：100

  Taps::press(widget("army/grades/grade2"));
  EXPECT_EQ(soldiersInFront(), "朴刀兵");
  Node& recruit = widget("army/recruitBtn");
  EXPECT_TRUE(recruit.isTouchEnabled());

  passTime(0.5);
  Taps::press(widget("army/grades/grade3"));
  EXPECT_TRUE(widget("army/stage/wheel/figure1/lock").isVisible());
  EXPECT_FALSE(recruit.isTouchEnabled());

  openRecruiting(kDrillGround);
  EXPECT_EQ(soldiersInFront(), "朴刀兵") << "the lowest grade that is made of others";
  EXPECT_FALSE(widget("army/grades/grade1").isVisible());

  openRecruiting(kBarracks);
  EXPECT_EQ(soldiersInFront(), "斩马刀兵");
}

TEST_F(ProductionScreenTest, everyArmKeepsItsGradeWhileTheWheelTurns) {
  open({});
  openRecruiting(kBarracks);
  Taps::press(widget("army/grades/grade2"));
  dragWheel(kMiddle, -40, kQuick);
  EXPECT_EQ(soldiersInFront(), "骑兵");
  dragWheel(kMiddle, 40, kQuick);
  EXPECT_EQ(soldiersInFront(), "朴刀兵");

  Node& highest = widget("army/grades/grade6");
  EXPECT_TRUE(highest.isVisible() && highest.find("lock")->isVisible());
  EXPECT_FALSE(highest.isTouchEnabled());
}

TEST_F(ProductionScreenTest, theMainTaskChoosesAndMarksItsSoldiers) {
  open({});
  receiveMainTask(kTrainCavalry);
  openRecruiting(kBarracks);
  EXPECT_EQ(soldiersInFront(), "刀兵") << "the player came by himself, not through the task";
  Node& mark = widget("army/grades/grade1/taskImg");
  EXPECT_FALSE(mark.isVisible());

  auto& tasks = proxy<TaskProxy>();
  tasks.leadThereAndBack(*tasks.getMainTaskListByType(TaskInfo::MAIN_LINE));
  openRecruiting(kBarracks);
  EXPECT_EQ(soldiersInFront(), "骑兵");
  EXPECT_TRUE(mark.isVisible());

  Taps::press(widget("army/grades/grade2"));
  openRecruiting(kBarracks);
  EXPECT_EQ(soldiersInFront(), "轻骑兵") << "the task leads there once";
}

TEST_F(ProductionScreenTest, theMainTaskMarksItsScienceWhereverThatStands) {
  open({});
  openResearch();
  ListView& list = widget("scienceList").as<ListView>();
  auto markedSciences = [&list] {
    std::string names;
    for (int i = 0; i < list.count(); ++i) {
      if (Node* row = list.item(i); row && row->child("taskImg")) names += textOf(*row, "nameTxt");
    }
    return names;
  };
  EXPECT_EQ(markedSciences(), "");

  receiveMainTask(kResearchInfantryArmour);
  EXPECT_EQ(markedSciences(), "刀兵盔甲");

  receive(BuildingProxy::PRODUCE,
          R"({"rs": 0, "buildingType": 8, "index": 12, "productionInfo": {"typeid": 2, "num": 5, "state": 2,
      "order": 9}})");
  EXPECT_EQ(markedSciences(), "刀兵盔甲") << "it waits in the second row";

  receive(TaskProxy::ASK_TASKS, R"({"rs": 0, "taskInfos": [{"tableType": 1, "typeId": 41, "num": 3, "state": 1}]})");
  EXPECT_EQ(markedSciences(), "") << "the task is done";
}

TEST_F(ProductionScreenTest, aDrillGroundThatIsNotBuiltHasOneTab) {
  open({});
  receive(BuildingProxy::UPGRADES_CHANGED, R"({"buildingShortInfos": [{"buildingType": 10, "index": 4, "level": 0}]})");
  openPanel(Modules::BarrackModule, kDrillGround, "");
  Node& recruitingTab = *screen(Modules::BarrackModule).getWidget("BarrackPanel", "tabBtn2");
  EXPECT_FALSE(recruitingTab.isVisible());

  receive(BuildingProxy::UPGRADES_CHANGED, R"({"buildingShortInfos": [{"buildingType": 10, "index": 4, "level": 1}]})");
  EXPECT_TRUE(recruitingTab.isVisible());
}

TEST_F(ProductionScreenTest, theHandLeavesWithTheOrderThatItPointsAt) {
  open({});
  Json orders = Json::array();
  for (int order = 1; order <= 9; ++order) {
    const int state = order == 1 ? ProductionInfo::RUNNING : ProductionInfo::WAITING;
    orders.push_back({{"typeid", 101}, {"num", order}, {"state", state}, {"order", order}});
  }
  const Json barracks{{"buildingType", 9}, {"index", 2}, {"level", 10}, {"productionInfos", orders}};
  receive(LOGIN_SNAPSHOT, Json{{"buildingInfos", Json::array({barracks})}});
  openPanel(Modules::BarrackModule, kBarracks, RecruitingPanel::NAME);

  ListView& list = widget("orderList").as<ListView>();
  auto rowsWithHand = [&list] {
    std::string rows;
    for (int i = 0; i < list.count(); ++i) {
      Node* row = list.item(i);
      const bool hasHand = row && row->children().size() > list.model()->children().size();
      if (hasHand) rows += std::to_string(i);
    }
    return rows;
  };

  state_.getModule(module_)->getPanel<RecruitingPanel>().playEffect();
  EXPECT_EQ(rowsWithHand(), "0");

  list.scrollTo(100, 0.1f);
  passTime(0.5);
  EXPECT_EQ(rowsWithHand(), "");
}

TEST_F(ProductionScreenTest, aSciencesStateShowsInItsRow) {
  open({});
  openResearch();
  ListView& list = widget("scienceList").as<ListView>();
  EXPECT_EQ(list.count(), 17);
  Node& running = *list.item(0);
  Node& idle = *list.item(1);
  EXPECT_TRUE(running.find("cancelBtn")->isVisible() && idle.find("upBtn")->isVisible());

  // A science at its highest level has nothing more to research.
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 8, "index": 12, "level": 30,
                                                 "technologyInfos": [{"typeid": 1, "level": 80}]}]})");
  openResearch();
  Node& highest = *list.item(0);
  EXPECT_EQ(textOf(highest, "lvTxt"), "Lv.80");
  EXPECT_FALSE(highest.find("upBtn")->isVisible() || highest.find("clockImg")->isVisible());
}

}  // namespace
