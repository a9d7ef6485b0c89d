#include "component/screen/game_layer.h"
#include "component/widget/army/ui_soldier_info.h"
#include "game/proxy/army/soldier_proxy.h"
#include "modules/module_test.h"
#include "modules/subjects.h"

namespace {

constexpr int kSabres = 101, kSharpshooters = 406;  // the player never had any sharpshooters

class SoldierInfoTest : public ModuleTest {
 protected:
  SoldierInfoTest() : ModuleTest(addArmyModules) {}
  static Node& find(std::string_view path) {
    Node& layer = GameLayer::current().getLayer(ModuleLayer::UI_POP_LAYER);
    return layer.find("UISoldierInfo/UISoldierInfo")->find(path);
  }
  static std::string text(std::string_view path) { return static_cast<Text&>(find(path)).text(); }
  static std::string fact(int id) {
    std::string name = "fact" + std::to_string(id);
    return text(name + "/valueTxt") + text(name + "/gainTxt");
  }
};

TEST_F(SoldierInfoTest, TellsWhatTheSharersSoldiersAreWorth) {
  open({});
  using Power = SoldierDefine;
  UISoldierInfo::showShared(102, {{{Power::POWER_hpMax, 700},
                                   {Power::POWER_hitRate, 1250},
                                   {Power::POWER_critRate, 300},
                                   {Power::POWER_wreck, 1500},
                                   {Power::POWER_critdam, 500},
                                   {Power::POWER_load, 900}}});
  EXPECT_EQ(fact(Power::POWER_hpMax), "620+80");
  EXPECT_EQ(fact(Power::POWER_hitRate), "0%+12.5%");
  EXPECT_EQ(fact(Power::POWER_critRate), "3%");
  EXPECT_EQ(fact(Power::POWER_wreck), "0+15");
  EXPECT_EQ(fact(Power::POWER_critdam), "0%+5%");
  EXPECT_EQ(fact(Power::POWER_load), "1200") << "less than usual is no gain";
  EXPECT_EQ(fact(Power::POWER_atk), "52+52") << "the sharer has not told it";
  EXPECT_FALSE(find("shareBtn").isVisible());
  EXPECT_FALSE(find("numTxt").isVisible());
}

TEST_F(SoldierInfoTest, OnlySoldiersThatThePlayerHasCanBeShared) {
  open({});
  int held = proxy<SoldierProxy>().getSoldierCountById(kSabres);
  ASSERT_GT(held, 0);
  UISoldierInfo::show(kSabres);
  EXPECT_TRUE(find("shareBtn").isTouchEnabled());
  EXPECT_EQ(text("numTxt"), "*" + std::to_string(held));
  EXPECT_NE(text("fact1/gainTxt"), "");

  UISoldierInfo::show(kSharpshooters);
  EXPECT_TRUE(find("shareBtn").isVisible());
  EXPECT_FALSE(find("shareBtn").isTouchEnabled());
  EXPECT_FALSE(find("numTxt").isVisible());

  UISoldierInfo::showKind(kSabres);
  EXPECT_FALSE(find("shareBtn").isVisible());
  EXPECT_EQ(fact(SoldierDefine::POWER_hpMax), "300");
}

}  // namespace
