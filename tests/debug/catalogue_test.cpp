// Every developer test, in the running client.
#include "app/game.h"
#include "component/screen/basic_module.h"
#include "debug/developer_tools.h"
#include "debug/test_panel.h"
#include "debug/test_state.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/skeleton.h"
#include "platform/scene/touch.h"
#include "support/data_folder.h"
#include "support/pass_time.h"

namespace {

using testing::IsEmpty;

class CatalogueTest : public testing::Test {
 protected:
  CatalogueTest() {
    Clock::stepByHand(1'772'589'600);
    EXPECT_EQ(Director::open("test", 160, 240), "");
    // One of the developer's tests writes this table, so the client gets a copy of it.
    const std::string table = "excelConfig/ZhenfaConfig.json";
    Files::writeFile(folder_ / table, Files::read(table));
    Files::searchFirst(folder_ / "");
  }
  ~CatalogueTest() override {
    game_.reset();
    Director::close();
  }

  void startClientWith(const std::string& test) {
    tools_.emplace(test);
    game_ = std::make_unique<Game>(&*tools_);
    passTime(0.5);
  }
  static void passTime(double seconds) { ::passTime(seconds, 0.1); }
  static void tap(Vec2 place) {
    passTime(1.2);  // the player has seen what lies there
    Touch::began(0, place);
    passTime(0.1);
    Touch::ended(0, place);
    passTime(0.3);
  }

  static TestState& state() { return static_cast<TestState&>(GameBaseState::current()); }
  static BasicModule& module() { return *state().getModule("DeveloperTestModule"); }
  static TestPanel& page() { return module().getPanel<TestPanel>(); }
  static bool isListShown() { return module().isShown<TestListPanel>(); }
  static std::string textOf(const char* path) { return page().getPanelRoot().find<Text>(path).text(); }
  static std::string shownTest() { return textOf("head/nameTxt"); }

  DataFolder folder_;
  std::optional<DebugTools> tools_;
  std::unique_ptr<Game> game_;
};

TEST_F(CatalogueTest, everyDeveloperTestRunsWithoutFaults) {
  startClientWith("");
  EXPECT_EQ(shownTest(), "playCCB");

  std::set<std::string> names;
  for (const DeveloperTest& test : TestState::catalogue()) {
    EXPECT_TRUE(names.insert(test.name).second) << test.name << " is there twice";
    state().showTest(test.name);
    passTime(2);
    EXPECT_EQ(shownTest(), test.name);
    EXPECT_THAT(takeFaults(), IsEmpty()) << test.name;
  }
}

TEST_F(CatalogueTest, anUnknownNameListsAllAndKeysAndTapsLeadOn) {
  constexpr Vec2 previousArrow{34, 914}, nameOfTest{320, 914}, firstOfList{320, 900};
  const std::vector<DeveloperTest>& tests = TestState::catalogue();
  startClientWith("nonsense");
  EXPECT_TRUE(isListShown());
  ListView& list = module().getPanel<TestListPanel>().getPanelRoot().find("list");
  EXPECT_EQ(list.count(), std::ssize(tests));

  // To the first test, to the second, back to the first, and this one anew.
  for (const char* key : {"Right", "Right", "Left", "Space"}) {
    Keyboard::released(key);
    passTime(0.3);
  }
  EXPECT_EQ(shownTest(), tests[0].name);

  tap(previousArrow);
  EXPECT_EQ(shownTest(), tests.back().name);

  tap(nameOfTest);
  EXPECT_TRUE(isListShown());
  tap(firstOfList);
  EXPECT_EQ(shownTest(), tests[0].name);
}

TEST_F(CatalogueTest, theViewerShowsFiguresOfNineGrades) {
  startClientWith("testSoldierModel");
  Node& viewer = page().stage.find("ModelViewer");
  EditBox& id = viewer.find("idBox");
  Skeleton& figure = viewer.find("figure");
  const struct {
    const char* typed;
    bool isFigure;
  } cases[] = {{"101", true}, {"100", false}, {"109", true},  {"110", false},
               {"1x", false}, {"5", true},    {"-99", false}, {"", false}};
  for (auto [typed, isFigure] : cases) {
    const auto before = figure.data();
    id.setText(typed);
    Taps::press(viewer.find("playBtn"));
    passTime(0.3);
    const auto typedFigure = SkeletonData::load(std::string("model/") + typed);
    EXPECT_EQ(figure.data(), isFigure ? typedFigure : before) << typed;
  }
  EXPECT_EQ(figure.animation(), "attack");
}

TEST_F(CatalogueTest, tappedTilesChange) {
  constexpr Vec2 tile0_1{24, 796}, tile5_3{264, 700};
  startClientWith("testTiledMap");
  tap(tile0_1);
  EXPECT_THAT(textOf("outTxt"), testing::EndsWith("000_001 gid 2"));
  tap(tile5_3);
  EXPECT_THAT(textOf("outTxt"), testing::EndsWith("005_003 gid 1"));
  EXPECT_THAT(takeFaults(), IsEmpty());
}

}  // namespace
