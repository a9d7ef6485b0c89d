// The screens of the generals and their equipment, by what the model says.
#include "component/screen/tap.h"
#include "game/modules/gear.h"
#include "modules/gear/consigliere/consigliere_foreign_panel.h"
#include "modules/gear/equip/equip_hero_change_panel.h"
#include "modules/gear/equip/equip_info_panel.h"
#include "modules/gear/equip/equip_main_panel.h"
#include "modules/gear/equip/equip_select_panel.h"
#include "modules/gear/equip/equip_up_panel.h"
#include "modules/gear/equip_soul/equip_soul_module.h"
#include "modules/gear/parts/parts_main_panel.h"
#include "modules/module_test.h"
#include "modules/subjects.h"

namespace {

class EquipScreensTest : public ModuleTest {
 protected:
  EquipScreensTest() : ModuleTest(addGearModules) {}
  BasicModule& equip() { return *state_.getModule(Modules::EquipModule.name); }
  template <class P>
  Node& root() {
    return equip().getPanel<P>().getPanelRoot();
  }
  static std::string text(Node& root, const char* path) {
    Text& text = root.find(path);
    return text.text();
  }
  EquipProxy& equips_ = proxy<EquipProxy>();
};

TEST_F(EquipScreensTest, aLockedPostTellsWhenItOpens) {
  open({Modules::EquipModule.name});
  equip().show<EquipMainPanelNewPanel>(3);
  Node& page = root<EquipMainPanelNewPanel>();
  EXPECT_TRUE(page.find("page/lock")->isVisible());
  EXPECT_EQ(text(page, "page/lock/txt"), "主公25级开启");
  EXPECT_EQ(text(page, "facts/nameTxt"), "无武将");
  Taps::press(page.find("btnOneKey"));
  EXPECT_TRUE(equips_.takeOff(501));  // possible, so no other request is under way

  equip().show<EquipMainPanelNewPanel>(1);
  EXPECT_FALSE(page.find("page/lock")->isVisible());
  EXPECT_FALSE(page.find("page/slot1/badge")->isVisible());  // this slot holds something already
  EXPECT_EQ(text(page, "page/slot2/badge/num"), "1");
}

TEST_F(EquipScreensTest, whatIsWornFollowsTheModel) {
  open({Modules::EquipModule.name});
  equip().show<EquipSelectPanel>(EquipPlace{1, 12});
  Node& panel = root<EquipSelectPanel>();
  EXPECT_EQ(text(panel, "worn/nameTxt"), "精铁剑 Lv.6");
  receive(THINGS_DELIVERED, R"({"equipinfos": [
    {"id": 504, "typeid": 1, "type": 1, "quality": 1, "level": 1, "position": 1, "upproperty": 12},
    {"id": 501, "typeid": 11, "type": 1, "quality": 2, "level": 6, "position": 0, "upproperty": 12}]})");
  passTime(1);
  EXPECT_EQ(text(panel, "worn/nameTxt"), "青铜剑 Lv.1");
  receive(THINGS_DELIVERED, R"({"equipinfos": [{"id": 504, "typeid": 0}]})");
  passTime(1);
  EXPECT_FALSE(panel.find("worn")->isVisible());
  EXPECT_EQ(text(panel, "nobodyTxt"), "第1号武将未穿戴");
}

TEST_F(EquipScreensTest, whoPutsAPieceOnFromItsGeneralStaysWithHim) {
  open({Modules::EquipModule.name});
  equip().show<EquipMainPanelNewPanel>(1);
  Node& page = root<EquipMainPanelNewPanel>();
  Taps::press(page.find("page/slot1"));
  receive(THINGS_DELIVERED, R"({"equipinfos": [
    {"id": 501, "typeid": 11, "type": 1, "quality": 2, "level": 6, "position": 0, "upproperty": 12}]})");
  EXPECT_EQ(root<EquipInfoPanel>().find<Button>("changeBtn").text(), "穿戴");
  Taps::press(root<EquipInfoPanel>().find("changeBtn"));
  passTime(1);
  EXPECT_TRUE(page.isVisible());
}

TEST_F(EquipScreensTest, theBarPassesEveryLevelThatWasGained) {
  open({Modules::EquipModule.name});
  equip().show<EquipUpNewPanel>(int64_t(501));
  Node& panel = root<EquipUpNewPanel>();
  EXPECT_EQ(text(panel, "piece/expBar/num"), "40/240");
  receive(THINGS_DELIVERED, R"({"equipinfos": [
    {"id": 501, "typeid": 11, "type": 1, "quality": 2, "level": 8, "exp": 80, "position": 1, "upproperty": 12}]})");
  std::vector<std::string> names;
  for (int i = 0; i < 200; ++i, passTime(0.02))
    if (std::string name = text(panel, "piece/nameTxt"); names.empty() || names.back() != name) names.push_back(name);
  EXPECT_EQ(names, (std::vector<std::string>{"精铁剑 Lv.6", "精铁剑 Lv.7", "精铁剑 Lv.8"}));
  EXPECT_EQ(text(panel, "piece/expBar/num"), "80/320");

  receive(THINGS_DELIVERED, R"({"equipinfos": [
    {"id": 501, "typeid": 11, "type": 1, "quality": 2, "level": 20, "position": 1, "upproperty": 12}]})");
  EXPECT_EQ(text(panel, "piece/expBar/num"), "已满级");
  EXPECT_EQ(text(panel, "piece/nextTxt"), "已满级");
}

TEST_F(EquipScreensTest, aSoulIsRaisedByItsNextPoint) {
  open({Modules::EquipModule.name, Modules::EquipSoulModule.name});
  Node& panel = state_.getModule(Modules::EquipSoulModule.name)->getPanel<EquipSoulPanel>().getPanelRoot();
  ListView& list = panel.find("list");
  Node& soul = *list.item(1);  // a soul at level 3
  EXPECT_EQ(text(panel, "facts/pointsTxt"), "2");
  EXPECT_TRUE(soul.find("point4")->isTouchEnabled());
  EXPECT_FALSE(soul.find("point3")->isTouchEnabled());
  Taps::press(soul.find("point4"));
  receive(290004, R"({"rs": 0, "num": 19})");
  passTime(0.2);
  EXPECT_EQ(text(soul, "lvTxt"), "Lv.3");  // the old level stays while the link fills
  Taps::press(soul.find("point4"));
  passTime(0.3);
  EXPECT_EQ(text(soul, "lvTxt"), "Lv.4");
  EXPECT_EQ(text(panel, "facts/pointsTxt"), "1");
  EXPECT_TRUE(soul.find("point5")->isTouchEnabled());
}

// The link was renewed while they were open, and the server knows better.
TEST_F(EquipScreensTest, aNewSnapshotIsShownAtOnce) {
  open({Modules::EquipModule.name, Modules::PartsModule.name});
  Node& generals = root<EquipHeroChangePanel>();
  Node& ordnance = state_.getModule(Modules::PartsModule.name)->getPanel<PartsMainPanel>().getPanelRoot();
  EXPECT_NE(text(generals, "posts/card1/general/nameTxt"), "无武将");
  EXPECT_NE(text(ordnance, "bottom/sum1/valueTxt"), "+1.75%");
  Json snapshot = world_.player.snapshot();
  snapshot["generalinfo"] = Json::array();
  snapshot["odInfos"] = {{{"id", 1}, {"typeid", 4201}, {"type", 2}, {"part", 1}, {"quality", 5}, {"position", 1}}};
  logInAgain(snapshot);
  EXPECT_EQ(text(generals, "posts/card1/general/nameTxt"), "无武将");
  EXPECT_EQ(text(ordnance, "bottom/sum1/valueTxt"), "+1.75%");
}

TEST_F(EquipScreensTest, nobodyIsOfferedOnceTheLastAdviserHasAPost) {
  open({Modules::ConsigliereModule.name});
  receive(260000, R"({"rs": 0, "adviserinfos": [{"id": 1, "typeId": 401}]})");
  BasicModule& advisers = *state_.getModule(Modules::ConsigliereModule.name);
  advisers.getMainPanel()->selectTab(ConsigliereForeignPanel::NAME);
  Node& posts = advisers.getPanel<ConsigliereForeignPanel>().getPanelRoot();
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 110, "value": 60}]})");  // at which all posts are open
  Taps::press(posts.find("grid/post1"));
  EXPECT_TRUE(posts.find("grid/pane")->isVisible());
  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 1, "typeId": 401, "pos": 1}]})");
  EXPECT_FALSE(posts.find("grid/pane")->isVisible());
  EXPECT_TRUE(posts.find("grid/post1/relieveBtn")->isVisible());
}

}  // namespace
