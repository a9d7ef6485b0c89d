// What the pages of the bag show.
#include "component/screen/tap.h"
#include "component/widget/player/ui_resource_buy.h"
#include "component/widget/trade/ui_goods_panel.h"
#include "component/widget/ui_move_btn.h"
#include "game/modules/player.h"
#include "game/player_power_define.h"
#include "game/text_words.h"
#include "modules/module_test.h"
#include "modules/player/bag/bag_item_panel.h"

namespace {

class BagPagesTest : public ModuleTest {
 protected:
  BagPagesTest() : ModuleTest([](ModuleRegistry& modules) { modules.add<BagModule>(Modules::BagModule); }) {}
  // Opens the bag with nothing but these items in it.
  void openWith(const Json& items) {
    auto info = world.player.snapshot();
    for (const Json& old : info["itemList"]) world.player.add({GamePowerConfig::Item, old["typeid"], -99999});
    for (const auto& [id, num] : items.items())
      world.player.add({GamePowerConfig::Item, std::stoi(id), num.get<int64_t>()});
    world.player.takeChanges();
    open({Modules::BagModule.name});
  }
  BasicModule& bag() { return *state.getModule(Modules::BagModule.name); }
  Node& cell(int index) {
    ListView& list = bag().getPanel<BagAllItemPanel>().getPanelRoot().find("itemList");
    return list.item(index / 3)->find("itemBtn" + std::to_string(index % 3 + 1));
  }
  std::string text(int index, const char* path) {
    Node& widget = cell(index).find(path);
    auto* button = dynamic_cast<Button*>(&widget);
    return button ? button->text() : static_cast<Text&>(widget).text();
  }
};

TEST_F(BagPagesTest, eachItemHasTheButtonThatFitsIt) {
  openWith({{"2048", 1}, {"4062", 12}, {"4012", 5}, {"123456", 2}});
  EXPECT_EQ(text(0, "btnUse"), "使用");
  EXPECT_EQ(text(1, "nameTxt"), "战法秘籍");
  Node& look = cell(1).find("btnLook");
  EXPECT_TRUE(look.isVisible());
  EXPECT_EQ(text(2, "btnUse"), "合成");
  EXPECT_EQ(text(3, "nameTxt"), "123456");
  EXPECT_FALSE(cell(4).isVisible() || cell(5).isVisible());
  EXPECT_TRUE(bag().getWidget("BagAllItemPanel", "item2048"));
  EXPECT_FALSE(bag().getWidget("BagAllItemPanel", "item4012"));
}

TEST_F(BagPagesTest, anItemThatCoolsDownShowsHowLong) {
  openWith({{"3121", 2}});
  receive(90009, R"({"rs": 0, "itemCDInfoList": [{"cdgroup": 1, "remainTime": 90, "allTime": 300}]})");
  pass(1.1);
  Dial& dial = cell(0).find("cooldown");
  EXPECT_TRUE(dial.isVisible());
  EXPECT_NEAR(dial.percent(), 30, 1);
  EXPECT_EQ(text(0, "cooldown/timeTxt"), "1m");
  pass(31);
  EXPECT_EQ(text(0, "cooldown/timeTxt").back(), 's');
  pass(60);
  EXPECT_FALSE(dial.isVisible());
}

TEST_F(BagPagesTest, whatNoItemRefillsIsNotOffered) {
  openWith({});
  bag().show<UIResourceBuy>(UIResourceBuy::listFor(PlayerPowerDefine::POWER_prestigeLevel));
  EXPECT_FALSE(bag().getPanel<UIResourceBuy>().isVisible());
  bag().show<UIResourceBuy>(UIResourceBuy::listFor(PlayerPowerDefine::POWER_food));
  EXPECT_TRUE(bag().getPanel<UIResourceBuy>().isVisible());
}

TEST_F(BagPagesTest, atMostAHundredAreUsedAtOnce) {
  openWith({{"2048", 250}});
  Taps::press(cell(0).find("btnUse"));
  pass(0.5);
  auto& popup = bag().getPanel<UIGoodsPanel>();
  UIMoveBtn& slider = UIMoveBtn::on(popup.getPanelRoot().find("slider"));
  EXPECT_EQ(slider.count(), 100);
}

}  // namespace
