// The screens of the buildings that produce.
#include "component/screen/tap.h"
#include "game/modules/city.h"
#include "game/proxy/player/task_proxy.h"
#include "game/text_words.h"
#include "modules/city/barrack/barrack_module.h"
#include "modules/city/barrack/recruit_wheel.h"
#include "modules/city/barrack/recruiting_panel.h"
#include "modules/city/science/science_module.h"
#include "modules/module_test.h"
#include "platform/scene/touch.h"

namespace {

class ProductionScreenTest : public ModuleTest {
 protected:
  ProductionScreenTest()
      : ModuleTest([](ModuleRegistry& modules) {
          modules.add<BarrackModule>(Modules::BarrackModule);
          modules.add<ScienceMuseumModule>(Modules::ScienceMuseumModule);
        }) {}
  void show(ModuleName<BuildingPos> screen, BuildingPos building, const std::string& panel) {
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
  std::string text(std::string_view path) {
    Node& found = widget(path);
    auto* button = dynamic_cast<Button*>(&found);
    return button ? button->text() : static_cast<Text&>(found).text();
  }
  void drag(Vec2 from, float way, double seconds) {
    Node& wheel = widget("army/stage/wheel");
    Touch::began(0, wheel.toWorld(from));
    passTime(seconds);
    Touch::moved(0, wheel.toWorld(from + Vec2{way, 0}));
    Touch::ended(0, wheel.toWorld(from + Vec2{way, 0}));
    passTime(0.02);
  }

  std::string_view module_;
  std::string panel_;
};

TEST_F(ProductionScreenTest, aFingerTurnsTheWheelToTheNearestArm) {
  open({});
  show(Modules::BarrackModule, {9, 2}, "BarrackRecruitPanel");
  auto front = [this] { return text("army/info/nameTxt"); };
  EXPECT_EQ(front(), "刀兵");
  const struct {
    Vec2 from;
    float way;
    double seconds;
    const char* arm;
  } gestures[] = {{{320, 160}, -40, 0.1, "骑兵"},  {{320, 160}, 40, 0.1, "刀兵"},  {{320, 160}, 40, 0.1, "弓兵"},
                  {{320, 160}, -40, 0.1, "刀兵"},  {{320, 160}, 4, 0.1, "刀兵"},   {{600, 160}, 0, 0.1, "骑兵"},
                  {{40, 160}, 0, 0.1, "刀兵"},     {{600, 160}, 0, 0.6, "刀兵"},   {{100, 160}, 230, 0.6, "弓兵"},
                  {{600, 160}, -230, 0.6, "刀兵"}, {{100, 160}, 460, 0.6, "弓兵"}, {{600, 160}, -150, 0.6, "弓兵"}};
  for (const auto& [from, way, seconds, arm] : gestures) {
    drag(from, way, seconds);
    EXPECT_EQ(front(), arm) << way << " in " << seconds;
  }
}

TEST_F(ProductionScreenTest, offersWhatCanBePaidAndRemembersTheChoice) {
  open({});
  show(Modules::BarrackModule, {9, 2}, "BarrackRecruitPanel");
  EXPECT_EQ(text("army/countTxt"), TextWords::get(806, 100));
  Taps::press(widget("army/grades/grade2"));
  EXPECT_EQ(text("army/info/nameTxt"), "朴刀兵");
  Node& recruit = widget("army/recruitBtn");
  EXPECT_TRUE(recruit.isTouchEnabled());
  passTime(0.5);
  Taps::press(widget("army/grades/grade3"));  // a locked grade can be looked at
  Node& lock = widget("army/stage/wheel/figure1/lock");
  EXPECT_TRUE(lock.isVisible());
  EXPECT_FALSE(recruit.isTouchEnabled());
  show(Modules::BarrackModule, {10, 4}, "BarrackRecruitPanel");
  EXPECT_EQ(text("army/info/nameTxt"), "朴刀兵");  // the lowest grade that is made of others
  Node& lowest = widget("army/grades/grade1");
  EXPECT_FALSE(lowest.isVisible());
  show(Modules::BarrackModule, {9, 2}, "BarrackRecruitPanel");
  EXPECT_EQ(text("army/info/nameTxt"), "斩马刀兵");
}

TEST_F(ProductionScreenTest, everyArmKeepsItsGradeWhileTheWheelTurns) {
  open({});
  show(Modules::BarrackModule, {9, 2}, "BarrackRecruitPanel");
  Taps::press(widget("army/grades/grade2"));
  drag({320, 160}, -40, 0.1);
  EXPECT_EQ(text("army/info/nameTxt"), "骑兵");
  drag({320, 160}, 40, 0.1);
  EXPECT_EQ(text("army/info/nameTxt"), "朴刀兵");
  Node& highest = widget("army/grades/grade6");
  Node& lock = highest.find("lock");
  EXPECT_TRUE(highest.isVisible() && lock.isVisible());
  EXPECT_FALSE(highest.isTouchEnabled());
}

TEST_F(ProductionScreenTest, theMainTaskChoosesAndMarksItsSoldiers) {
  open({});
  constexpr auto horsemen = R"({"rs": 0, "tableType": 1, "taskInfos": [{"tableType": 1, "typeId": 10}]})";
  receive(190001, horsemen);
  show(Modules::BarrackModule, {9, 2}, "BarrackRecruitPanel");
  EXPECT_EQ(text("army/info/nameTxt"), "刀兵") << "the player came by himself, not through the task";
  Node& mark = widget("army/grades/grade1/taskImg");
  EXPECT_FALSE(mark.isVisible());

  auto& tasks = proxy<TaskProxy>();
  tasks.leadThereAndBack(*tasks.getMainTaskListByType(TaskInfo::MAIN_LINE));
  show(Modules::BarrackModule, {9, 2}, "BarrackRecruitPanel");
  EXPECT_EQ(text("army/info/nameTxt"), "骑兵");
  EXPECT_TRUE(mark.isVisible());
  Taps::press(widget("army/grades/grade2"));
  show(Modules::BarrackModule, {9, 2}, "BarrackRecruitPanel");
  EXPECT_EQ(text("army/info/nameTxt"), "轻骑兵") << "the task leads there once";
}

TEST_F(ProductionScreenTest, theMainTaskMarksItsScienceWhereverThatStands) {
  open({});
  show(Modules::ScienceMuseumModule, {8, 12}, "ScienceResearchPanel");
  auto& list = static_cast<ListView&>(widget("scienceList"));
  auto marked = [&list] {
    std::string names;
    for (int i = 0; i < list.count(); ++i) {
      if (Node* line = list.item(i); line && line->child("taskImg"))
        names += static_cast<Text&>(*line->child("nameTxt")).text();
    }
    return names;
  };
  EXPECT_EQ(marked(), "");
  receive(190001, R"({"rs": 0, "tableType": 1, "taskInfos": [{"tableType": 1, "typeId": 41}]})");
  EXPECT_EQ(marked(), "刀兵盔甲");
  receive(280006, R"({"rs": 0, "buildingType": 8, "index": 12, "productionInfo": {"typeid": 2, "num": 5, "state": 2,
      "order": 9}})");
  EXPECT_EQ(marked(), "刀兵盔甲") << "it waits in the second row";
  receive(190000, R"({"rs": 0, "taskInfos": [{"tableType": 1, "typeId": 41, "num": 3, "state": 1}]})");
  EXPECT_EQ(marked(), "");
}

TEST_F(ProductionScreenTest, aDrillGroundThatIsNotBuiltHasOneTab) {
  open({});
  receive(280016, R"({"buildingShortInfos": [{"buildingType": 10, "index": 4, "level": 0}]})");
  show(Modules::BarrackModule, {10, 4}, "");
  BasicModule& barracks = *state_.getModule(Modules::BarrackModule.name);
  Node& recruits = *barracks.getWidget("BarrackPanel", "tabBtn2");
  EXPECT_FALSE(recruits.isVisible());
  receive(280016, R"({"buildingShortInfos": [{"buildingType": 10, "index": 4, "level": 1}]})");
  EXPECT_TRUE(recruits.isVisible());
}

TEST_F(ProductionScreenTest, theHandLeavesWithTheOrderThatItPointsAt) {
  open({});
  Json orders = Json::array();
  for (int order = 1; order <= 9; ++order)
    orders.push_back({{"typeid", 101}, {"num", order}, {"state", order == 1 ? 1 : 2}, {"order", order}});
  Json barracks{{"buildingType", 9}, {"index", 2}, {"level", 10}, {"productionInfos", orders}};
  receive(LOGIN_SNAPSHOT, Json{{"buildingInfos", Json::array({barracks})}}.dump());
  show(Modules::BarrackModule, {9, 2}, RecruitingPanel::NAME);
  state_.getModule(module_)->getPanel<RecruitingPanel>().playEffect();
  auto& list = static_cast<ListView&>(widget("orderList"));
  auto pointedAt = [&list] {
    std::string rows;
    for (int i = 0; i < list.count(); ++i) {
      if (Node* row = list.item(i); row && row->children().size() > list.model()->children().size())
        rows += std::to_string(i);
    }
    return rows;
  };
  EXPECT_EQ(pointedAt(), "0");
  list.scrollTo(100, 0.1f);
  passTime(0.5);
  EXPECT_EQ(pointedAt(), "");
}

TEST_F(ProductionScreenTest, aSciencesStateShowsInItsRow) {
  open({});
  show(Modules::ScienceMuseumModule, {8, 12}, "ScienceResearchPanel");
  auto& list = static_cast<ListView&>(widget("scienceList"));
  EXPECT_EQ(list.count(), 17);
  Node& running = *list.item(0);
  Node& idle = *list.item(1);
  Node& cancel = running.find("cancelBtn");
  Node& research = idle.find("upBtn");
  EXPECT_TRUE(cancel.isVisible() && research.isVisible());
  // A science at its highest level has nothing more to research.
  receive(LOGIN_SNAPSHOT, R"({"buildingInfos": [{"buildingType": 8, "index": 12, "level": 30,
                     "technologyInfos": [{"typeid": 1, "level": 80}]}]})");
  show(Modules::ScienceMuseumModule, {8, 12}, "ScienceResearchPanel");
  Node& first = *list.item(0);
  Node& up = first.find("upBtn");
  Node& clock = first.find("clockImg");
  Text& level = first.find("lvTxt");
  EXPECT_EQ(level.text(), "Lv.80");
  EXPECT_FALSE(up.isVisible() || clock.isVisible());
}

}  // namespace
