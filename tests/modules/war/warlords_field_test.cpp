// The battlefield of the legions' war.
#include "game/modules/war.h"
#include "modules/module_test.h"
#include "modules/war/warlords_field/warlords_field_module.h"

namespace {

class WarlordsFieldTest : public ModuleTest {
 protected:
  // The attacker's name is the number of the fight.
  static void receiveReport(int id) {
    const Json fight{{"battleId", id}, {"attackTeam", {{"playerName", std::to_string(id)}}}, {"wins", 1}};
    receive(LegionWarProxy::REPORT_CAME, Json{{"type", 1}, {"reportInfos", {{"type", 1}, {"fightInfo", fight}}}});
  }
};

TEST_F(WarlordsFieldTest, whatIsReadStaysInPlaceWhileNewReportsComeIn) {
  open({});
  constexpr int first = 1, read = 5, last = 15;
  for (int id = first; id <= last; ++id) receiveReport(id);
  state_.openModule(Modules::WarlordsFieldModule);
  passTime(1);
  ListView& list =
      screen(Modules::WarlordsFieldModule).getPanel(WarlordsFieldAllPanel::NAME)->getPanelRoot().find("list");
  auto attackerIn = [&list](int row) { return textOf(*list.item(row), "fight/left/nameTxt"); };

  list.jumpToBottom();
  constexpr int readRow = last - read;  // the newest report stands first
  ASSERT_EQ(attackerIn(readRow), "5");
  const Rect place = list.item(readRow)->worldBox();

  receiveReport(last + 1);
  EXPECT_EQ(attackerIn(readRow), "5");
  EXPECT_EQ(list.item(readRow)->worldBox().y, place.y);

  list.jumpTo(1);  // nearly at the top
  passTime(1);
  EXPECT_EQ(attackerIn(0), std::to_string(last + 1));
}

}  // namespace
