#include "play/play.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/scene/action.h"
#include "platform/scene/director.h"
#include "platform/scene/text.h"

namespace {

class PlayTest : public testing::Test {
 protected:
  void SetUp() override {
    Clock::stepByHand(0);
    ASSERT_EQ(Director::open("play", 640, 960), "");
    Director::runScene(scene);
    setenv("PLAY_SHOTS", testing::TempDir().c_str(), 1);
    panel.setName("BagPanel"), panel.setSize(640, 960);
    Text& title = panel.add<Text>("背包 (12)");
    title.setName("titleTxt"), title.setPosition(300, 900);
    Node& list = panel.add<Node>();
    list.setName("listView");
    Node& inner = list.add<Node>();
    for (const char* name : {"木材", "铁矿"}) {
      Node& row = inner.add<Node>();
      row.setName("row");
      row.add<Text>(name).setName("nameTxt");
    }
  }
  void TearDown() override { Director::close(); }

  std::string play(const std::string& lines) {
    std::filesystem::path folder = testing::TempDir() + "play_" + std::to_string(getpid());  // tests run side by side
    std::filesystem::create_directory(folder);
    std::string file = folder / "lines.txt";
    std::ofstream(file) << lines;
    Shell shell;
    std::string failure = Play(shell).run(file);
    return failure.empty() ? "" : failure.substr(file.size() + 1);
  }
  std::shared_ptr<Node> scene = std::make_shared<Node>();
  Node& panel = scene->add<Node>();
  Owner owner;
};

TEST_F(PlayTest, holdsWhenWhatIsExpectedIsThere) {
  EXPECT_EQ(play(R"(
# a comment
expect shown BagPanel
expect hidden ShopPanel
expect text BagPanel titleTxt 背包 (12)
expect text BagPanel titleTxt ~背包
expect text BagPanel listView[1]/nameTxt 铁矿
)"),
            "");
}

TEST_F(PlayTest, saysWhereAndWhatWasFound) {
  const std::pair<const char*, const char*> cases[] = {
      {"\nexpect text BagPanel titleTxt 商店",
       "2: expect text BagPanel titleTxt 商店\n  expected: 商店\n  found:    背包 \\(12\\)\n  picture: "
       "+lines-2.png"},
      {"expect shown ShopPanel", "expected: ShopPanel shown\n  found: +BagPanel, titleTxt, listView"},
      {"expect hidden BagPanel", "it is shown"},
      {"expect text BagPanel list/x 1", "expected: list in BagPanel\n  found: +titleTxt, listView"},
      {"expect text BagPanel listView[7] 1", "2 rows"},
      {"expcet shown BagPanel", "expected: one of: frame, start"},
      {"wait long", "expected: seconds\n  found: +long"},
      {"wait 1 2", "expected: the end of the line\n  found: +2"},
      {"frame 1080 1920", "an open window"},
      {"open BagModule", "the client does not run"},
  };
  for (auto& [lines, message] : cases) EXPECT_THAT(play(lines), testing::ContainsRegex(message));
}

TEST_F(PlayTest, tellsTheServerWhatToDo) {
  EXPECT_EQ(play("server answer 280001 {\"buildingShortInfos\": []}\nserver push 280016\nserver silent 2\nserver drop\n"
                 "server raw 0100ffff"),
            "");
  EXPECT_THAT(play("server push 280016 {\"level\": 1}"), testing::HasSubstr("Cannot find field"));
  EXPECT_THAT(play("server wait"), testing::HasSubstr("answer, push, drop, silent or raw"));
  EXPECT_THAT(play("expect sent 280001 {\"type\": 1}"), testing::HasSubstr("found:    nothing"));
}

TEST_F(PlayTest, waitsForAWidgetThatSlidesIn) {
  panel.setPosition(-640, 0);
  panel.run(act::sequence(act::delay(0.5f), act::moveTo(0.5f, {0, 0})));
  EXPECT_EQ(play("tap BagPanel titleTxt"), "");
  EXPECT_GT(Clock::seconds(), 1);
  EXPECT_LT(Clock::seconds(), 1.3);
  panel.run(act::forever(act::sequence(act::moveBy(1, {99, 0}), act::moveBy(1, {-99, 0}))));
  EXPECT_THAT(play("tap BagPanel titleTxt"), testing::HasSubstr("it moves"));
}

TEST_F(PlayTest, aFaultFailsTheStepThatMeetsIt) {
  scene->run(
      act::sequence(act::delay(1), act::call(handler(&owner, [] { reportFault("no layout ShopPanel"); }))));
  EXPECT_THAT(play("wait 0.5\nwait 1"),
              testing::StartsWith("2: wait 1\n  expected: no fault\n  found:    no layout"));
}

}  // namespace
