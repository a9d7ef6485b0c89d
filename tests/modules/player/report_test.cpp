#include "modules/player/report/report_module.h"

#include "component/screen/overlays.h"
#include "component/screen/tap.h"
#include "game/modules/player.h"
#include "game/text_words.h"
#include "modules/module_test.h"

namespace {

using enum ChatProxy::Command;

// Texts, as TextWords numbers them.
constexpr int kExplainOtherReason = 919, kNoLineChosen = 920, kReported = 921;

class ReportTest : public ModuleTest {
 protected:
  void openReportOn(uint64_t player) {
    if (!Director::scene()) open({});
    state_.openModule(Modules::ReportModule, {true, Id{player}, "吕布"});
    passTime(0.6);
  }
  Node& widget(const char* path) {
    return screen(Modules::ReportModule).getPanel<ReportPanel>().getPanelRoot().find(path);
  }
  // Yields the short messages that the player is shown for it.
  std::vector<std::string> confirm() {
    std::vector<std::string> messages = messagesAfterPressing(widget("sureBtn"));
    passTime(0.5);
    return messages;
  }
};

TEST_F(ReportTest, aReportNeedsALineAndForOtherReasonsAnExplanation) {
  openReportOn(7);
  EXPECT_EQ(confirm(), std::vector{TextWords::get(kExplainOtherReason)});

  Taps::press(widget("reason1"));
  EXPECT_EQ(confirm(), std::vector{TextWords::get(kNoLineChosen)}) << "no lines have come";

  // The server writes "nil" where a line had no words.
  receive(ASK_WHAT_WAS_SAID, R"({"rs": 0, "reportInfo": [{"reportId": 1, "context": "nil", "playerId": "7"},
                                                         {"reportId": 2, "context": "懦夫", "type": 1}]})");
  EXPECT_TRUE(confirm().empty());

  receive(REPORT_PLAYER, R"({"rs": 0})");
  EXPECT_EQ(UISysMessage::takeShown(), std::vector{TextWords::get(kReported)});
}

TEST_F(ReportTest, linesOfThePlayerLookedAtBeforeComeTooLate) {
  openReportOn(7);
  openReportOn(8);
  receive(ASK_WHAT_WAS_SAID, R"({"rs": 0, "reportInfo": [{"reportId": 2, "context": "懦夫", "playerId": "7"}]})");

  Taps::press(widget("reason1"));
  EXPECT_EQ(confirm(), std::vector{TextWords::get(kNoLineChosen)});
}

}  // namespace
