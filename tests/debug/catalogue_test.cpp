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

namespace {

using testing::IsEmpty;

class CatalogueTest : public testing::Test {
 protected:
  CatalogueTest() {
    Clock::stepByHand(1'772'589'600);
    EXPECT_EQ(Director::open("test", 160, 240), "");
    // The test that writes a table writes this one.
    const std::string table = "excelConfig/ZhenfaConfig.json";
    Files::createFolder(folder_ / "excelConfig");
    Files::writeFile(folder_ / table, Files::read(table));
    Files::searchFirst(folder_ / "");
  }
  ~CatalogueTest() override {
    game_.reset();
    Director::close();
  }

  void begin(const std::string& test) {
    tools_.emplace(test);
    game_ = std::make_unique<Game>(&*tools_);
    passTime(0.5);
  }
  static void passTime(double seconds) {
    constexpr double step = 0.1;
    for (double passed = 0; passed < seconds; passed += step) {
      Clock::step(step);
      Director::undrawnFrame(step);
    }
  }
  static TestState& state() { return static_cast<TestState&>(GameBaseState::current()); }
  static BasicModule& module() { return *state().getModule("DeveloperTestModule"); }
  static TestPanel& page() { return module().getPanel<TestPanel>(); }
  static std::string textOf(const char* path) {
    Text& text = page().getPanelRoot().find(path);
    return text.text();
  }
  static std::string shown() { return textOf("head/nameTxt"); }
  static void tap(Vec2 at) {
    passTime(1.2);  // he has seen what lies there
    Touch::began(0, at);
    passTime(0.1);
    Touch::ended(0, at);
    passTime(0.3);
  }

  DataFolder folder_;
  std::optional<DebugTools> tools_;
  std::unique_ptr<Game> game_;
};

TEST_F(CatalogueTest, allRunWithoutFaults) {
  begin("");
  EXPECT_EQ(shown(), "playCCB");
  std::set<std::string> names;
  for (const DeveloperTest& test : TestState::catalogue()) {
    EXPECT_TRUE(names.insert(test.name).second) << test.name << " is there twice";
    state().showTest(test.name);
    passTime(2);
    EXPECT_EQ(shown(), test.name);
    EXPECT_THAT(takeFaults(), IsEmpty()) << test.name;
  }
}

TEST_F(CatalogueTest, keysLeadOnAndAnUnknownNameListsAll) {
  begin("nonsense");
  EXPECT_TRUE(module().getPanel<TestListPanel>().isVisible());
  for (const char* key : {"Right", "Right", "Left", "Space"}) {
    Keyboard::released(key);
    passTime(0.3);
  }
  EXPECT_EQ(shown(), TestState::catalogue()[0].name);
  tap({34, 914});  // the arrow beside the name
  EXPECT_EQ(shown(), TestState::catalogue().back().name);
  tap({320, 914});
  EXPECT_TRUE(module().getPanel<TestListPanel>().isVisible());
  tap({320, 900});
  EXPECT_EQ(shown(), TestState::catalogue()[0].name);
}

TEST_F(CatalogueTest, viewerShowsFiguresOfNineGrades) {
  begin("testSoldierModel");
  Node& viewer = page().stage.find("ModelViewer");
  EditBox& id = viewer.find("idBox");
  Skeleton& figure = viewer.find("figure");
  for (auto [typed, isShown] : {std::pair{"101", true},
                                {"100", false},
                                {"109", true},
                                {"110", false},
                                {"1x", false},
                                {"5", true},
                                {"-99", false},
                                {"", false}}) {
    const auto before = figure.data();
    id.setText(typed);
    Taps::press(viewer.find("playBtn"));
    passTime(0.3);
    const auto wanted = SkeletonData::load(std::string("model/") + typed);
    EXPECT_EQ(figure.data(), isShown ? wanted : before) << typed;
  }
  EXPECT_EQ(figure.animation(), "attack");
}

TEST_F(CatalogueTest, tappedTilesChange) {
  begin("testTiledMap");
  tap({24, 796});
  EXPECT_THAT(textOf("outTxt"), testing::EndsWith("000_001 gid 2"));
  tap({264, 700});
  EXPECT_THAT(textOf("outTxt"), testing::EndsWith("005_003 gid 1"));
  EXPECT_THAT(takeFaults(), IsEmpty());
}

}  // namespace
