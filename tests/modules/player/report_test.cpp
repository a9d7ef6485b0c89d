#include "modules/player/report/report_module.h"

#include "component/screen/overlays.h"
#include "component/screen/tap.h"
#include "game/modules/player.h"
#include "game/text_words.h"
#include "modules/module_test.h"

namespace {

class ReportTest : public ModuleTest {
 protected:
  ReportTest() : ModuleTest([](ModuleRegistry& modules) { modules.add<ReportModule>(Modules::ReportModule); }) {}
  void report(uint64_t player) {
    if (!Director::scene()) open({});
    state_.openModule(Modules::ReportModule, {true, Id{player}, "吕布"});
    passTime(0.6);
  }
  Node& root() { return state_.getModule(Modules::ReportModule.name)->getPanel<ReportPanel>().getPanelRoot(); }
  std::vector<std::string> confirm() {
    UISysMessage::takeShown();
    Taps::press(root().find("sureBtn"));
    passTime(0.5);
    return UISysMessage::takeShown();
  }
};

TEST_F(ReportTest, wantsALineAndAWordOfExplanation) {
  report(7);
  EXPECT_EQ(confirm(), std::vector{TextWords::get(919)});
  Taps::press(root().find("reason1"));
  EXPECT_EQ(confirm(), std::vector{TextWords::get(920)}) << "no lines have come";
  receive(140010, R"({"rs": 0, "reportInfo": [{"reportId": 1, "context": "nil", "playerId": "7"},
                                              {"reportId": 2, "context": "懦夫", "type": 1}]})");
  EXPECT_TRUE(confirm().empty());
  receive(140011, R"({"rs": 0})");
  EXPECT_EQ(UISysMessage::takeShown(), std::vector{TextWords::get(921)});
}

// The lines of a player who was looked at before may come late.
TEST_F(ReportTest, showsNobodyElsesLines) {
  report(7);
  report(8);
  receive(140010, R"({"rs": 0, "reportInfo": [{"reportId": 2, "context": "懦夫", "playerId": "7"}]})");
  Taps::press(root().find("reason1"));
  EXPECT_EQ(confirm(), std::vector{TextWords::get(920)});
}

}  // namespace
