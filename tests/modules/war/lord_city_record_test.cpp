// What is told of the fights for a lord city.
#include "game/modules/war.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "modules/module_test.h"
#include "modules/war/lord_city_record/lord_city_record_module.h"
#include "platform/scene/list_view.h"
#include "platform/scene/pictures.h"

namespace {

class LordCityRecordTest : public ModuleTest {};

// The server has decided who has won, also where the player has defended the city.
TEST_F(LordCityRecordTest, aFightIsCalledWhatTheServerCallsIt) {
  constexpr int city = 2, won = 0, lost = 1;
  open({});
  state_.openModule(Modules::LordCityRecordModule, {city});
  passTime(1);
  auto& panel = screen(Modules::LordCityRecordModule).getPanel<LordCityRecordSinglePanel>();
  ListView& list = panel.getPanelRoot().find("list");

  for (auto [result, badge] : {std::pair(lost, "images/component/fail.png"), {won, "images/component/win.png"}}) {
    proxy<LordCityAffairsProxy>().askReports(LordCityAffairsProxy::Report::OWN, city);
    const Json fight{{"result", result}, {"attackerName", "曹操"}, {"defenderName", "刘备"}};
    receive(LordCityAffairsProxy::GET_OWN_REPORTS, Json{{"rs", 0}, {"reports", Json::array({fight})}});
    passTime(0.1);

    Sprite& shownBadge = list.item(0)->find("result");
    EXPECT_EQ(shownBadge.frame().pixels, Pictures::find(badge).pixels) << badge;
  }
}

}  // namespace
