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

namespace {

constexpr int64_t kIronSwordId = 501;                  // the sword that the player's first general wears
constexpr int kAttack = SoldierDefine::POWER_atkRate;  // what swords raise

class EquipScreensTest : public ModuleTest {
 protected:
  BasicModule& equipScreen() { return screen(Modules::EquipModule); }
  template <class P>
  Node& rootOf() {
    return equipScreen().getPanel<P>().getPanelRoot();
  }

  static Json ironSword(int level, int exp, int position) {
    Json sword{{"id", kIronSwordId}, {"typeid", 11}, {"type", 1}, {"quality", 2}, {"upproperty", kAttack}};
    sword["level"] = level;
    sword["exp"] = exp;
    sword["position"] = position;
    return sword;
  }
  static void deliverEquipment(const std::vector<Json>& pieces) {
    receive(THINGS_DELIVERED, Json{{"equipinfos", pieces}});
  }

  EquipProxy& equips_ = proxy<EquipProxy>();
};

TEST_F(EquipScreensTest, aLockedPostTellsWhenItOpens) {
  open({Modules::EquipModule});
  constexpr int openPost = 1, lockedPost = 3;
  equipScreen().show<EquipMainPanelNewPanel>(lockedPost);
  Node& panel = rootOf<EquipMainPanelNewPanel>();
  EXPECT_TRUE(panel.find("page/lock")->isVisible());
  EXPECT_EQ(textOf(panel, "page/lock/txt"), "主公25级开启");
  EXPECT_EQ(textOf(panel, "facts/nameTxt"), "无武将");

  Taps::press(panel.find("btnOneKey"));
  EXPECT_TRUE(equips_.takeOff(kIronSwordId)) << "the tap on a locked post has sent no request";

  equipScreen().show<EquipMainPanelNewPanel>(openPost);
  EXPECT_FALSE(panel.find("page/lock")->isVisible());
  EXPECT_FALSE(panel.find("page/slot1/badge")->isVisible()) << "this slot holds something already";
  EXPECT_EQ(textOf(panel, "page/slot2/badge/dotNum"), "1");
}

TEST_F(EquipScreensTest, whatIsWornFollowsTheModel) {
  open({Modules::EquipModule});
  equipScreen().show<EquipSelectPanel>(EquipPlace{1, kAttack});
  Node& panel = rootOf<EquipSelectPanel>();
  EXPECT_EQ(textOf(panel, "worn/nameTxt"), "精铁剑 Lv.6");

  const Json bronzeSword =
      Json::parse(R"({"id": 504, "typeid": 1, "type": 1, "quality": 1, "level": 1, "position": 1, "upproperty": 12})");
  deliverEquipment({bronzeSword, ironSword(6, 0, EquipProxy::HOUSE)});
  passTime(1);
  EXPECT_EQ(textOf(panel, "worn/nameTxt"), "青铜剑 Lv.1");

  receive(THINGS_DELIVERED, R"({"equipinfos": [{"id": 504, "typeid": 0}]})");  // the sword is gone
  passTime(1);
  EXPECT_FALSE(panel.find("worn")->isVisible());
  EXPECT_EQ(textOf(panel, "nobodyTxt"), "第1号武将未穿戴");
}

TEST_F(EquipScreensTest, aPieceThatIsPutOnFromAGeneralsPageLeadsBackToIt) {
  open({Modules::EquipModule});
  equipScreen().show<EquipMainPanelNewPanel>(1);
  Node& generalsPage = rootOf<EquipMainPanelNewPanel>();
  Taps::press(generalsPage.find("page/slot1"));

  deliverEquipment({ironSword(6, 0, EquipProxy::HOUSE)});
  Button& wear = rootOf<EquipInfoPanel>().find("changeBtn");
  EXPECT_EQ(wear.text(), "穿戴");

  Taps::press(wear);
  passTime(1);
  EXPECT_TRUE(generalsPage.isVisible());
}

TEST_F(EquipScreensTest, theBarPassesEveryLevelThatWasGained) {
  open({Modules::EquipModule});
  equipScreen().show<EquipUpNewPanel>(kIronSwordId);
  Node& panel = rootOf<EquipUpNewPanel>();
  EXPECT_EQ(textOf(panel, "piece/expBar/num"), "40/240");

  deliverEquipment({ironSword(8, 80, 1)});
  std::vector<std::string> shownNames;
  for (int frame = 0; frame < 200; ++frame) {
    const std::string name = textOf(panel, "piece/nameTxt");
    if (shownNames.empty() || shownNames.back() != name) shownNames.push_back(name);
    passTime(0.02);
  }
  EXPECT_EQ(shownNames, (std::vector<std::string>{"精铁剑 Lv.6", "精铁剑 Lv.7", "精铁剑 Lv.8"}));
  EXPECT_EQ(textOf(panel, "piece/expBar/num"), "80/320");

  deliverEquipment({ironSword(20, 0, 1)});
  EXPECT_EQ(textOf(panel, "piece/expBar/num"), "已满级");
  EXPECT_EQ(textOf(panel, "piece/nextTxt"), "已满级");
}

TEST_F(EquipScreensTest, aSoulIsRaisedByItsNextPoint) {
  open({Modules::EquipModule, Modules::EquipSoulModule});
  Node& panel = screen(Modules::EquipSoulModule).getPanel<EquipSoulPanel>().getPanelRoot();
  ListView& list = panel.find("list");
  Node& soul = *list.item(1);  // at level 3
  EXPECT_EQ(textOf(panel, "facts/pointsTxt"), "2");
  EXPECT_TRUE(soul.find("point4")->isTouchEnabled());
  EXPECT_FALSE(soul.find("point3")->isTouchEnabled());

  Taps::press(soul.find("point4"));
  receive(EquipProxy::RAISE_SOUL, R"({"rs": 0, "num": 19})");
  passTime(0.2);
  EXPECT_EQ(textOf(soul, "lvTxt"), "Lv.3") << "the old level stays while the link fills";

  Taps::press(soul.find("point4"));
  passTime(0.3);
  EXPECT_EQ(textOf(soul, "lvTxt"), "Lv.4");
  EXPECT_EQ(textOf(panel, "facts/pointsTxt"), "1");
  EXPECT_TRUE(soul.find("point5")->isTouchEnabled());
}

// The link was renewed while the screens were open, and the server knows better.
TEST_F(EquipScreensTest, aNewSnapshotIsShownAtOnce) {
  open({Modules::EquipModule, Modules::PartsModule});
  Node& generals = rootOf<EquipHeroChangePanel>();
  Node& ordnance = screen(Modules::PartsModule).getPanel<PartsMainPanel>().getPanelRoot();
  EXPECT_NE(textOf(generals, "posts/card1/general/nameTxt"), "无武将");
  EXPECT_NE(textOf(ordnance, "bottom/sum1/valueTxt"), "+1.75%");

  Json snapshot = world_.player.snapshot();
  snapshot["generalinfo"] = Json::array();
  snapshot["odInfos"] = {{{"id", 1}, {"typeid", 4201}, {"type", 2}, {"part", 1}, {"quality", 5}, {"position", 1}}};
  logInAgain(snapshot);
  EXPECT_EQ(textOf(generals, "posts/card1/general/nameTxt"), "无武将");
  EXPECT_EQ(textOf(ordnance, "bottom/sum1/valueTxt"), "+1.75%");
}

TEST_F(EquipScreensTest, nobodyIsOfferedOnceTheLastAdviserHasAPost) {
  open({Modules::ConsigliereModule});
  receive(ConsigliereProxy::ADVISERS_CHANGED, R"({"rs": 0, "adviserinfos": [{"id": 1, "typeId": 401}]})");
  BasicModule& advisers = screen(Modules::ConsigliereModule);
  advisers.getMainPanel()->selectTab(ConsigliereForeignPanel::NAME);
  Node& posts = advisers.getPanel<ConsigliereForeignPanel>().getPanelRoot();
  changeAttributes({{PlayerPowerDefine::POWER_level, 60}});  // at which all posts are open

  Taps::press(posts.find("grid/post1"));
  EXPECT_TRUE(posts.find("grid/pane")->isVisible());

  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 1, "typeId": 401, "pos": 1}]})");
  EXPECT_FALSE(posts.find("grid/pane")->isVisible());
  EXPECT_TRUE(posts.find("grid/post1/relieveBtn")->isVisible());
}

}  // namespace
