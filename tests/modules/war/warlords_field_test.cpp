// The battlefield of the legions' war.
#include "game/modules/war.h"
#include "modules/module_test.h"
#include "modules/subjects.h"
#include "modules/war/warlords_field/warlords_field_module.h"

namespace {

class WarlordsFieldTest : public ModuleTest {
 protected:
  WarlordsFieldTest() : ModuleTest(addWarModules) {}
  static void tellOfFight(int id) {
    const Json fight{{"battleId", id}, {"attackTeam", {{"playerName", std::to_string(id)}}}, {"wins", 1}};
    receive(330006, Json{{"type", 1}, {"reportInfos", {{"type", 1}, {"fightInfo", fight}}}}.dump());
  }
};

TEST_F(WarlordsFieldTest, whatIsReadStaysInPlaceWhileNewReportsComeIn) {
  open({});
  constexpr int first = 1, read = 5, last = 15;
  for (int id = first; id <= last; ++id) tellOfFight(id);
  state_.openModule({std::string(Modules::WarlordsFieldModule.name)});
  passTime(1);
  ListView& list = state_.getModule(Modules::WarlordsFieldModule.name)
                       ->getPanel(WarlordsFieldAllPanel::NAME)
                       ->getPanelRoot()
                       .find("list");
  list.jumpToBottom();
  const auto nameAt = [&list](int row) { return list.item(row)->find<Text>("fight/left/nameTxt").text(); };
  ASSERT_EQ(nameAt(last - read), "5");
  const Rect place = list.item(last - read)->worldBox();
  tellOfFight(last + 1);
  EXPECT_EQ(nameAt(last - read), "5");
  EXPECT_EQ(list.item(last - read)->worldBox().y, place.y);
  list.jumpTo(1);  // nearly at the top
  passTime(1);
  EXPECT_EQ(nameAt(0), std::to_string(last + 1));
}

}  // namespace
