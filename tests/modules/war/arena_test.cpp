// The arena's screens.
#include "game/modules/war.h"
#include "modules/module_test.h"
#include "modules/war/arena_mail/arena_mail_info_panel.h"

namespace {

class ArenaScreenTest : public ModuleTest {};

TEST_F(ArenaScreenTest, aReportCoversListsThatWereBuiltLater) {
  open({});
  ArenaReportDetail report;
  report.id = 5;
  state_.openModule(ModuleOpenMsg{Modules::ArenaMailModule, {"", report}});
  passTime(1);

  BasicModule& mail = screen(Modules::ArenaMailModule);
  BasicPanel& openReport = *mail.getPanel(ArenaMailInfoPanel::NAME);
  BasicPanel& list = *mail.getPanel(ArenaMailPerPanel::NAME);
  ASSERT_TRUE(openReport.isOpen() && list.isOpen());
  EXPECT_GT(openReport.getPanelRoot().index(), list.getPanelRoot().index());
}

}  // namespace
