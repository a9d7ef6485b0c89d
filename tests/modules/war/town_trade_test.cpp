// What a town gives for resources.
#include "component/widget/ui_icon.h"
#include "game/modules/war.h"
#include "game/proxy/war/city_war_proxy.h"
#include "modules/module_test.h"
#include "modules/war/town_trade/town_trade_module.h"

namespace {

class TownTradeTest : public ModuleTest {
 protected:
  int64_t amountOn(const char* icon) {
    BasicPanel& panel = screen(Modules::TownTradeModule).getPanel<TownTradeResPanel>();
    return UIIcon::on(panel.getPanelRoot().find(icon)).item().num;
  }
};

TEST_F(TownTradeTest, aTradeTellsAllThatItBrings) {
  constexpr int town = 2;
  world_.player.info["legionLevel"] = 3;  // each level pays 4000
  open({});
  for (auto [percent, gained] : {std::pair(150, 18000), {115, 13800}, {80, 9600}}) {
    proxy<CityWarProxy>().askTradeOffers(town);
    receive(CityWarProxy::GET_TRADE_OFFERS,
            Json{{"rs", 0}, {"exchangeInfoList", Json::array({{{"exchangeRatio", percent}}})}});
    state_.openModule(Modules::TownTradeModule, {town});
    passTime(1);
    EXPECT_EQ(amountOn("scales/paid"), 12000);
    EXPECT_EQ(amountOn("scales/got"), gained) << percent;
  }
}

}  // namespace
