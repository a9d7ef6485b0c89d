#include "component/screen/game_layer.h"
#include "component/widget/army/ui_soldier_info.h"
#include "game/proxy/army/soldier_proxy.h"
#include "modules/module_test.h"

namespace {

// Rows of ArmKindsConfig.
constexpr int kInfantry = 101, kInfantryOfGrade2 = 102;
constexpr int kArchersOfGrade6 = 406;  // the player never had any

class SoldierInfoTest : public ModuleTest {
 protected:
  static Node& widget(std::string_view path) {
    Node& layer = GameLayer::current().getLayer(ModuleLayer::UI_POP_LAYER);
    return layer.find("UISoldierInfo/UISoldierInfo")->find(path);
  }
  // Such as "620+80": what soldiers of the kind have, and what their owner has added.
  static std::string valueAndGain(int attribute) {
    Node& fact = widget("fact" + std::to_string(attribute));
    return textOf(fact, "valueTxt") + textOf(fact, "gainTxt");
  }
};

TEST_F(SoldierInfoTest, sharedSoldiersAreWorthWhatTheirOwnerTells) {
  open({});
  using Power = SoldierDefine;
  UISoldierInfo::showShared(kInfantryOfGrade2, {{{Power::POWER_hpMax, 700},
                                                 {Power::POWER_hitRate, 1250},
                                                 {Power::POWER_critRate, 300},
                                                 {Power::POWER_wreck, 1500},
                                                 {Power::POWER_critdam, 500},
                                                 {Power::POWER_load, 900}}});
  EXPECT_EQ(valueAndGain(Power::POWER_hpMax), "620+80");
  EXPECT_EQ(valueAndGain(Power::POWER_hitRate), "0%+12.5%");
  EXPECT_EQ(valueAndGain(Power::POWER_critRate), "3%");
  EXPECT_EQ(valueAndGain(Power::POWER_wreck), "0+15");
  EXPECT_EQ(valueAndGain(Power::POWER_critdam), "0%+5%");
  EXPECT_EQ(valueAndGain(Power::POWER_load), "1200") << "less than usual is no gain";
  EXPECT_EQ(valueAndGain(Power::POWER_atk), "52+52") << "the sharer has not told it";

  EXPECT_FALSE(widget("shareBtn").isVisible());
  EXPECT_FALSE(widget("numTxt").isVisible());
}

TEST_F(SoldierInfoTest, onlySoldiersThatThePlayerHasCanBeShared) {
  open({});
  const int held = proxy<SoldierProxy>().getSoldierCountById(kInfantry);
  ASSERT_GT(held, 0);
  UISoldierInfo::show(kInfantry);
  EXPECT_TRUE(widget("shareBtn").isTouchEnabled());
  EXPECT_EQ(textOf(widget("numTxt")), "*" + std::to_string(held));
  EXPECT_NE(textOf(widget("fact1/gainTxt")), "");

  UISoldierInfo::show(kArchersOfGrade6);
  EXPECT_TRUE(widget("shareBtn").isVisible());
  EXPECT_FALSE(widget("shareBtn").isTouchEnabled());
  EXPECT_FALSE(widget("numTxt").isVisible());

  UISoldierInfo::showKind(kInfantry);
  EXPECT_FALSE(widget("shareBtn").isVisible());
  EXPECT_EQ(valueAndGain(SoldierDefine::POWER_hpMax), "300");
}

}  // namespace
