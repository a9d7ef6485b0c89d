// The popup that asks how many.
#include "component/widget/trade/ui_goods_panel.h"
#include "game/answering.h"
#include "game/modules/trade.h"
#include "modules/module_test.h"

namespace {

class GoodsTest : public ModuleTest {};

TEST_F(GoodsTest, thePopupClosesOnceItsSellerIsGone) {
  constexpr int woodenChest = 2048;
  open({Modules::ShopModule});
  BasicModule& shop = screen(Modules::ShopModule);
  std::optional<GoodsOffer> offer(
      {.goods = {GamePowerConfig::Item, woodenChest}, .price = 5, .onSure = {}, .seller = {{.stock = 3}}});
  shop.show<UIGoodsPanel>(handler([&offer] { return offer; }));
  passTime(0.5);
  auto& popup = shop.getPanel<UIGoodsPanel>();

  const Answering answer(Clock::seconds());
  popup.onSold(2);
  EXPECT_TRUE(popup.isVisible()) << "the player can still buy what is left";

  offer.reset();
  popup.onSold(0);
  passTime(0.2);  // it fades
  EXPECT_FALSE(popup.isVisible());
}

}  // namespace
