// What the pages of the bag show.
#include "component/screen/tap.h"
#include "component/widget/player/ui_resource_buy.h"
#include "component/widget/trade/ui_goods_panel.h"
#include "component/widget/ui_move_btn.h"
#include "game/modules/player.h"
#include "game/player_power_define.h"
#include "modules/module_test.h"
#include "modules/player/bag/bag_item_panel.h"

namespace {

// Rows of ItemConfig.
constexpr int kWoodenChest = 2048, kTruce = 3121, kArtManual = 4012, kYeast = 4062;
constexpr int kUnknownItem = 123456;

class BagPagesTest : public ModuleTest {
 protected:
  // Opens the bag of a player who holds just these items.
  void openBagWith(const std::vector<std::pair<int, int>>& typesAndCounts) {
    constexpr int all = 99999;
    const Json before = world_.player.snapshot();
    for (const Json& item : before["itemList"]) world_.player.add({GamePowerConfig::Item, item["typeid"], -all});
    for (auto [type, count] : typesAndCounts) world_.player.add({GamePowerConfig::Item, type, count});

    open({Modules::BagModule});
  }
  BasicModule& bag() { return screen(Modules::BagModule); }
  Node& cell(int index) {
    constexpr int cellsInRow = 3;
    ListView& list = bag().getPanel<BagAllItemPanel>().getPanelRoot().find("itemList");
    return list.item(index / cellsInRow)->find("itemBtn" + std::to_string(index % cellsInRow + 1));
  }
};

TEST_F(BagPagesTest, eachItemHasTheButtonThatFitsIt) {
  openBagWith({{kWoodenChest, 1}, {kYeast, 12}, {kArtManual, 5}, {kUnknownItem, 2}});

  EXPECT_EQ(textOf(cell(0), "btnUse"), "使用");

  EXPECT_EQ(textOf(cell(1), "nameTxt"), "战法秘籍");
  EXPECT_TRUE(cell(1).find("btnLook")->isVisible());

  EXPECT_EQ(textOf(cell(2), "btnUse"), "合成");

  EXPECT_EQ(textOf(cell(3), "nameTxt"), "123456");
  EXPECT_FALSE(cell(4).isVisible() || cell(5).isVisible());

  // What the guide can point at.
  EXPECT_TRUE(bag().getWidget("BagAllItemPanel", "item2048"));
  EXPECT_FALSE(bag().getWidget("BagAllItemPanel", "item4012"));
}

TEST_F(BagPagesTest, anItemThatCoolsDownShowsHowLong) {
  openBagWith({{kTruce, 2}});

  receive(ItemProxy::COOLDOWNS_CHANGED,
          R"({"rs": 0, "itemCDInfoList": [{"cdgroup": 1, "remainTime": 90, "allTime": 300}]})");
  passTime(1.1);
  Dial& dial = cell(0).find("cooldown");
  EXPECT_TRUE(dial.isVisible());
  EXPECT_NEAR(dial.percent(), 30, 1);
  EXPECT_EQ(textOf(cell(0), "cooldown/timeTxt"), "1m");

  passTime(31);
  EXPECT_EQ(textOf(cell(0), "cooldown/timeTxt").back(), 's');

  passTime(60);
  EXPECT_FALSE(dial.isVisible());
}

TEST_F(BagPagesTest, onlyResourcesThatItemsRefillAreOffered) {
  openBagWith({});
  auto isOffered = [this](int resource) {
    bag().show<UIResourceBuy>(UIResourceBuy::listFor(resource));
    return bag().isShown<UIResourceBuy>();
  };

  EXPECT_FALSE(isOffered(PlayerPowerDefine::POWER_prestigeLevel));
  EXPECT_TRUE(isOffered(PlayerPowerDefine::POWER_food));
}

TEST_F(BagPagesTest, atMostAHundredAreUsedAtOnce) {
  openBagWith({{kWoodenChest, 250}});

  Taps::press(cell(0).find("btnUse"));
  passTime(0.5);

  UIMoveBtn& slider = UIMoveBtn::on(bag().getPanel<UIGoodsPanel>().getPanelRoot().find("slider"));
  EXPECT_EQ(slider.count(), 100);
}

}  // namespace
